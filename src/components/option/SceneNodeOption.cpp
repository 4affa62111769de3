// The operations of SceneNodeOption on its records. SceneNodeOptionCache.cpp builds the records.

#include "components/option/SceneNodeOption.h"

#include "components/collision/ECCollider.h"
#include "components/effects/CustomAnimationController.h"
#include "data/render/MeshEx.h"
#include "data/render/RenderObjectVisiableMask.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/particles/ParticleSystem.h"
#include "runtime/physics/Collider.h"

namespace LightQz {

using runtime::Vec3;
using runtime::Vec4;

namespace {

/// Visits the record and its siblings, unless there is no record.
template <class Visit>
void VisitWithSiblings(SCENENODEOPTIONS* record, Visit visit) {
    if (record != nullptr) {
        record->WithSiblings(visit);
    }
}

template <class Volume>
void ResetPickVolume(std::unique_ptr<ECCollider>& volume, runtime::Transform& transform, Vec3 min, Vec3 max) {
    if (dynamic_cast<Volume*>(volume.get()) == nullptr) {
        volume = std::make_unique<Volume>(&transform);
    }
    static_cast<Volume&>(*volume).ResetMinMax(min, max);
}

}  // namespace

// Finding records -----------------------------------------------------------------------------------------------

runtime::Renderer* SceneNodeOption::RootRenderer() const {
    return _op != nullptr ? _op->_render.Get() : nullptr;
}

SCENENODEOPTIONS* SceneNodeOption::Addressed(NodeName name) const {
    return IsRootName(name) ? _op.get() : GetChildByName(*name);
}

SCENENODEOPTIONS* SceneNodeOption::AddressedIfRendered(NodeName name) const {
    return _CheckRenderer() ? Addressed(name) : nullptr;
}

template <class Visit>
void SceneNodeOption::ForEachName(Visit visit) const {
    if (_op == nullptr) {
        return;
    }
    visit(*_op);
    for (const auto& [name, record] : _child) {
        // The root record is also a child record after `CatchComponent` has adopted the component's own node.
        if (record != _op) {
            visit(*record);
        }
    }
}

template <class Visit>
void SceneNodeOption::ForEachRecord(Visit visit) const {
    ForEachName([&visit](SCENENODEOPTIONS& record) { record.WithSiblings(visit); });
}

template <class Visit>
void SceneNodeOption::ForEachRendered(Visit visit) const {
    if (_CheckRenderer()) {
        ForEachRecord([&visit](SCENENODEOPTIONS& record) {
            if (record._render) {
                visit(record);
            }
        });
    }
}

runtime::Renderer* SceneNodeOption::GetRenderer(NodeName name) const {
    const SCENENODEOPTIONS* record = Addressed(name);
    return record != nullptr ? record->_render.Get() : nullptr;
}

// Visibility and updates ----------------------------------------------------------------------------------------

void SceneNodeOption::Setvisible(bool value) {
    if (_bVisible != value) {
        _bVisible = value;
        OnVisibleChange();
    }
}

void SceneNodeOption::SetROV(uint32_t mask) {
    ForEachRecord([mask](SCENENODEOPTIONS& record) { record._ROVMask = mask; });
}

void SceneNodeOption::OnVisibleChange() {
    if (_bNeedReCreateAnimator && _bVisible) {
        GlobalConfig::UseDevelop() ? ResetAnimator() : ResetAnimation();
    }
    for (const runtime::Ref<runtime::Renderer>& renderer : m_effectRenderers) {
        if (renderer) {
            renderer->SetEnabled(_bVisible);
        }
    }
    if (_CheckRenderer()) {
        ForEachRecord([this](SCENENODEOPTIONS& record) { _OnVisibleChange(record._render.Get()); });
    }
    for (const runtime::Ref<SceneNodeOption>& hung : _nextOri) {
        if (hung) {
            hung->_bVisible = _bVisible;
            hung->OnVisibleChange();
        }
    }
}

void SceneNodeOption::AddEffectRenderer(runtime::Renderer& renderer) {
    if (auto* option = renderer.GetNode().GetAbove<SceneNodeOption>(true)) {
        option->m_effectRenderers.emplace_back(&renderer);
        if (!option->_bVisible) {
            renderer.SetEnabled(false);
        }
    }
}

void SceneNodeOption::_OnVisibleChange(runtime::Renderer* renderer) const {
    if (renderer == nullptr) {
        return;
    }
    renderer->SetEnabled(_bVisible && (RenderObjectVisiableMask::s_ROVMask & _op->_ROVMask) == 0);
    if (runtime::TypeOf<runtime::MeshRenderer>().Matches(renderer) ||
        runtime::TypeOf<runtime::SkinnedRenderer>().Matches(renderer)) {
        renderer->castsShadows = _bCreateShadow;
        renderer->receivesShadows = _bAccpteShadow;
    }
}

void SceneNodeOption::DirtyAll() {
    OnVisibleChange();
    _bAnimtionChange = _bPostChange = _bExtraChange = true;
}

void SceneNodeOption::Update() {
    if (std::exchange(_bAnimtionChange, false)) {
        ForEachRecord([this](SCENENODEOPTIONS& record) { record.UpdateSpeed(_fUpdateScale); });
    }
    _bPostChange = _bExtraChange = false;
}

// Shaders and materials -----------------------------------------------------------------------------------------

void SceneNodeOption::SetShader(runtime::Shader* sha, NodeName name) {
    SCENENODEOPTIONS* record = name ? GetChildByName(*name) : _op.get();
    if (sha != nullptr && record != nullptr) {
        record->SetShader(sha);
    }
}

runtime::Shader* SceneNodeOption::GetShader(NodeName name) const {
    const SCENENODEOPTIONS* record = Addressed(name);
    return record != nullptr && record->_mtrl ? record->_mtrl->Shader() : nullptr;
}

void SceneNodeOption::SetAllShader(runtime::Shader* sha) {
    if (sha != nullptr) {
        ForEachName([sha](SCENENODEOPTIONS& record) { record.SetShader(sha); });
    }
}

void SceneNodeOption::ReSetAllShader() {
    ForEachName([](SCENENODEOPTIONS& record) { record.ReSetShader(); });
}

void SceneNodeOption::SetMaterial(NodeName name, runtime::Material* material) {
    VisitWithSiblings(AddressedIfRendered(name),
                      [material](SCENENODEOPTIONS& record) { record.SetMaterial(material); });
}

// Colours and textures ------------------------------------------------------------------------------------------

void SceneNodeOption::SetColor(NodeName name, Vec4 vec) {
    if (SCENENODEOPTIONS* record = AddressedIfRendered(name)) {
        record->SetColor(vec);
    }
}

void SceneNodeOption::SetColorV3(float x, float y, float z, NodeName name) {
    if (SCENENODEOPTIONS* record = AddressedIfRendered(name)) {
        record->SetColorV3(x, y, z);
    }
}

void SceneNodeOption::SetAllColor(Vec4 vec) {
    ForEachName([vec](SCENENODEOPTIONS& record) { record.SetColor(vec); });
}

void SceneNodeOption::ReSetMainColor() {
    ForEachName([](SCENENODEOPTIONS& record) { record.ReSetMainColor(); });
}

void SceneNodeOption::SetAlphaWithShader(float alpha) {
    if (_CheckRenderer()) {
        ForEachName([alpha](SCENENODEOPTIONS& record) { record.SetAlphaWithShader(alpha); });
    }
}

void SceneNodeOption::SetFlashLevel(float level) {
    if (_CheckRenderer()) {
        ForEachName([level](SCENENODEOPTIONS& record) {
            if (record._mtrl) {
                record.SetFlashLevel(level);
            }
        });
    }
}

void SceneNodeOption::SetTexture(int32_t slot, runtime::Texture* texture, NodeName name) {
    if (!_CheckRenderer()) {
        return;
    }
    const auto set = [&, id = RenderConfig::TextureID2ID(slot)](SCENENODEOPTIONS& record) {
        if (!record.SetTexture(id, texture) && GlobalConfig::UseDevelop()) {
            LDebug::Error(GetNode().Name(), "--dot not find material so SetTexute fail!");
        }
    };
    if (IsRootName(name)) {
        set(*_op);
        return;
    }
    for (const auto& child : _child) {
        set(*child.second);
    }
}

void SceneNodeOption::SetAllTexture(int32_t slot, runtime::Texture* texture) {
    const int32_t id = RenderConfig::TextureID2ID(slot);
    ForEachName([id, texture](SCENENODEOPTIONS& record) { record.SetTexture(id, texture); });
}

runtime::Texture* SceneNodeOption::RemoveTexture(NodeName name, int32_t propertyId) {
    SCENENODEOPTIONS* record = AddressedIfRendered(name);
    return record != nullptr ? record->RemoveTexture(propertyId) : nullptr;
}

// Material constants --------------------------------------------------------------------------------------------

runtime::Value SceneNodeOption::_GetConst(NodeName name, std::string_view propertyName, eShaderDataType type) const {
    const SCENENODEOPTIONS* record = Addressed(name);
    return record != nullptr ? record->_GetConst(propertyName, type) : runtime::Value();
}

void SceneNodeOption::_SetConst(std::string_view propertyName, const runtime::Value& value, eShaderDataType type,
                                NodeName name) {
    VisitWithSiblings(Addressed(name), [&](SCENENODEOPTIONS& record) { record.SetConst(propertyName, value, type); });
}

void SceneNodeOption::SetMatPropertyVec(NodeName nodeName, std::string_view propertyName, Vec4 vec) {
    if (SCENENODEOPTIONS* record = AddressedIfRendered(nodeName); record != nullptr && !propertyName.empty()) {
        record->SetMaterialVector(propertyName, vec);
    }
}

void SceneNodeOption::SetVector(std::string_view propertyName, Vec4 vec, NodeName name) {
    VisitWithSiblings(Addressed(name), [vec, id = runtime::Shader::Id(propertyName)](SCENENODEOPTIONS& record) {
        if (record._mtrl) {
            record._mtrl->Values().SetVector(id, vec);
        }
    });
}

void SceneNodeOption::SetAllFloat(std::string_view propertyName, float value) {
    if (_op == nullptr || !_op->_mtrl) {
        return;
    }
    const auto set = [=](SCENENODEOPTIONS& record) { record.SetMaterialFloat(propertyName, value); };
    _childCount > 0 ? ForEachRecord(set) : set(*_op);
}

// Shadows and draw order ----------------------------------------------------------------------------------------

void SceneNodeOption::SetOpenShadow(Vec4 direction) {
    ForEachRendered([direction](SCENENODEOPTIONS& record) { record.SetOpenShadow(direction); });
}

void SceneNodeOption::SetCloseShadow() {
    ForEachRendered([](SCENENODEOPTIONS& record) { record.SetCloseShadow(); });
}

void SceneNodeOption::SetSortingOrder(int32_t order) {
    ForEachRendered([order](SCENENODEOPTIONS& record) { record._render->SetSortingOrder(order); });
}

void SceneNodeOption::MoveOpaqueQueueTo(int32_t queue) {
    constexpr int32_t kOpaqueQueue = 2000;
    if (_CheckRenderer() && GlobalConfig::s_RenderOrder == 1 && _op->_mtrl && _op->_mtrl->Queue() == kOpaqueQueue) {
        _op->_mtrl->SetQueue(queue);
    }
}

// Meshes and bounds ---------------------------------------------------------------------------------------------

void SceneNodeOption::_SetMesh(NodeName name, runtime::Mesh* mesh) {
    VisitWithSiblings(AddressedIfRendered(name), [mesh](SCENENODEOPTIONS& record) { record.SetMesh(mesh); });
}

void SceneNodeOption::SetSharePrimitive(const MeshEx* meshObject, NodeName name) {
    _SetMesh(name, meshObject != nullptr ? meshObject->Mesh().Get() : nullptr);
    _bPureNode = meshObject == nullptr;
}

runtime::Mesh* SceneNodeOption::GetSharePrimitive() const {
    return _op != nullptr ? _op->_sharemesh.Get() : nullptr;
}

void SceneNodeOption::GetSharePrimitives(NodeName name, std::vector<runtime::Mesh*>& meshes) const {
    const auto append = [&meshes](SCENENODEOPTIONS& record) {
        if (record._sharemesh) {
            meshes.push_back(record._sharemesh.Get());
        }
    };
    if (_op != nullptr && name == _rootName) {
        append(*_op);
    }
    if (name) {
        VisitWithSiblings(GetChildByName(*name), append);
    }
}

int32_t SceneNodeOption::ChildVertexCount() const {
    int32_t count = 0;
    for (const auto& child : _child) {
        child.second->WithSiblings([&count](const SCENENODEOPTIONS& record) {
            count += record._sharemesh ? record._sharemesh->VertexCount() : 0;
        });
    }
    return count;
}

int32_t SceneNodeOption::GetVertexNum() const {
    const runtime::Mesh* mesh = GetSharePrimitive();
    return mesh != nullptr ? mesh->VertexCount() + ChildVertexCount() : 0;
}

int32_t SceneNodeOption::GetTriangleNum() const {
    if (_op == nullptr) {
        return 0;
    }
    const int32_t root = _op->_sharemesh ? _op->_sharemesh->VertexCount() / 2 : 0;
    return (root + (_childCount > 0 ? ChildVertexCount() : 0)) / 2;
}

void SceneNodeOption::SetVisibleBoundMinMax(NodeName name, Vec3 vmin, Vec3 vmax) {
    VisitWithSiblings(Addressed(name), [=](SCENENODEOPTIONS& record) { record.SetVisibleBoundMinMax(vmin, vmax); });
}

void SceneNodeOption::UpdateVisibleBoundFromExtremes(float ix, float iy, float iz, float ax, float ay, float az,
                                                     NodeName name) {
    SetVisibleBoundMinMax(name, {ix, iy, iz}, {ax, ay, az});
}

void SceneNodeOption::UpdateVisibleBoundSphere(NodeName name, float cx, float cy, float cz, float radius) {
    UpdateVisibleBoundFromExtremes(cx - radius, cy - radius, cz - radius, cx + radius, cy + radius, cz + radius, name);
}

runtime::Bounds SceneNodeOption::GetVisibleBound(NodeName /*name*/) const {
    const runtime::Mesh* mesh = GetSharePrimitive();
    return mesh != nullptr ? mesh->Bounds() : DataConfig::EMPTYBOUND;
}

runtime::Bounds SceneNodeOption::GetVisibleWorldBound() const {
    return _CheckRenderer() ? RootRenderer()->WorldBounds() : DataConfig::EMPTYBOUND;
}

// The pick volume -----------------------------------------------------------------------------------------------

void SceneNodeOption::SetPhysicalBoundMinMax(Vec3 vmin, Vec3 vmax) {
    if (_op == nullptr) {
        return;
    }
    if (GlobalConfig::s_GameType == GlobalConfig::s_GameBolobo) {
        ResetPickVolume<ECSphereCollider>(_op->_collider, Transform(), vmin, vmax);
    } else {
        ResetPickVolume<ECBoxCollider>(_op->_collider, Transform(), vmin, vmax);
    }
}

void SceneNodeOption::RemovePhysicalBound() {
    if (_op != nullptr && !_bNeedCollider) {
        _op->_collider = nullptr;
    }
}

runtime::Bounds SceneNodeOption::GetPhysicalBound() {
    const runtime::Collider* collider = GetNode().Get<runtime::Collider>();
    return (collider != nullptr ? collider : GetNode().Add<runtime::BoxCollider>())->WorldBounds();
}

// Animation -----------------------------------------------------------------------------------------------------

void SceneNodeOption::ResetAnimation() {
    ForEachRecord([](SCENENODEOPTIONS& record) {
        runtime::ClipPlayer* player = record._ani.Get();
        if (player == nullptr || !player->Play()) {
            return;
        }
        for (const auto& state : player->States()) {
            if (state->clip == player->clip) {
                state->time = 0;
            }
        }
    });
}

void SceneNodeOption::ResetAnimator() {
    if (!GlobalConfig::UseDevelop()) {
        return;
    }
    ForEachRecord([](SCENENODEOPTIONS& record) {
        runtime::Animator* animator = record._ator.Get();
        if (animator == nullptr || !animator->ActiveAndEnabled()) {
            return;
        }
        animator->Step(0);
        for (int32_t layer = 0; layer < animator->LayerCount(); ++layer) {
            if (const runtime::Animator::State* state = animator->Current(layer)) {
                animator->Play(state->name, layer, 0.0f);
            }
        }
    });
}

void SceneNodeOption::ReplayCustom() {
    if (_op != nullptr && _op->_cusAtor) {
        ForEachRecord([](SCENENODEOPTIONS& record) { record.ReplayCusAnim(); });
    }
}

void SceneNodeOption::PlayParticleSystem() {
    if (_CheckRenderer()) {
        ForEachRecord([](SCENENODEOPTIONS& record) {
            if (record._particle) {
                record._particle->Play();
            }
        });
    }
}

void SceneNodeOption::SetCombinedEffectSpeed(float speed) {
    if (_ctrl) {
        _ctrl->SetSpeed(speed);
    }
}

}  // namespace LightQz
