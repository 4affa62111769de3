#include "components/option/SCENENODEOPTIONS.h"

#include "components/collision/ECCollider.h"
#include "components/effects/CustomAnimationController.h"
#include "components/option/SceneNodeOption.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/CloneTarget.h"
#include "kernel/pool/PoolManager.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

using runtime::Material;
using runtime::Shader;
using runtime::Vec4;

// Life cycle ----------------------------------------------------------------------------------------------------

SCENENODEOPTIONS::SCENENODEOPTIONS() : PoolObject(kPoolType, "gop") {}
SCENENODEOPTIONS::~SCENENODEOPTIONS() = default;

OptionRecord SCENENODEOPTIONS::New(SceneNodeOption* parent, std::string_view name) {
    OptionRecord record = Take<SCENENODEOPTIONS>();
    record->SetInitData(parent, name);
    return record;
}

void SCENENODEOPTIONS::SetInitData(SceneNodeOption* parent, std::string_view name) {
    _parent = parent;
    _name = name;
}

SceneNodeOption* SCENENODEOPTIONS::Parent() const {
    return _parent.Get();
}

void SCENENODEOPTIONS::DropReferences() {
    _brother.clear();
    _render = nullptr;
    _mtrl = nullptr;
    _sharemesh = nullptr;
    _lastshader = nullptr;
    _particle = nullptr;
    _ani = nullptr;
    _ator = nullptr;
    _cusAtor = nullptr;
    _collider = nullptr;
    _collider2D = nullptr;
    _parent = nullptr;
}

void SCENENODEOPTIONS::Initialize() {
    DropReferences();
    _originColor = {};
    _bSharedMat = false;
    _ROVMask = 0;
}

void SCENENODEOPTIONS::Destroy() {
    if (!_bSharedMat) {
        runtime::Destroy(_mtrl.Get());
    }
    DropReferences();
}

void SCENENODEOPTIONS::CloneTo(LeakTracker* other, bool /*bShallowCopy*/) const {
    CloneTarget<SCENENODEOPTIONS>(other)._ROVMask = _ROVMask;
}

bool SCENENODEOPTIONS::HasProperty(int32_t propertyId) const {
    return _mtrl && _mtrl->Has(propertyId);
}

void SCENENODEOPTIONS::RememberMaterial() {
    if (_mtrl) {
        _lastshader = _mtrl->Shader();
        _lastQueue = _mtrl->Queue();
    }
    if (HasProperty(RenderConfig::s_nColorId)) {
        _originColor = _mtrl->Vector(RenderConfig::s_nColorId);
    }
}

// Shaders and materials -----------------------------------------------------------------------------------------

void SCENENODEOPTIONS::TakeOwnMaterial() {
    if (_render && std::exchange(_bSharedMat, false)) {
        _mtrl = _render->OwnMaterial();
    }
}

void SCENENODEOPTIONS::SetOwnShader(Shader* sha) {
    if (!_render) {
        return;
    }
    TakeOwnMaterial();
    if (_mtrl) {
        _lastshader = _mtrl->Shader();
        _lastQueue = _mtrl->Queue();
        _mtrl->SetShader(sha);
        return;
    }
    Material* original = runtime::Make<Material>(sha);
    _render->SetSharedMaterial(original);
    _mtrl = _render->OwnMaterial();
    runtime::Destroy(original);
}

void SCENENODEOPTIONS::SetShader(Shader* sha) {
    WithSiblings([sha](SCENENODEOPTIONS& record) { record.SetOwnShader(sha); });
}

void SCENENODEOPTIONS::ReSetShader() {
    WithSiblings([](SCENENODEOPTIONS& record) {
        if (!record._mtrl || !record._lastshader) {
            return;
        }
        const Shader* current = record._mtrl->Shader();
        if (current == nullptr || current->Name() != record._lastshader->Name()) {
            record._mtrl->SetShader(record._lastshader.Get());
            if (record._lastQueue != 0) {
                record._mtrl->SetQueue(record._lastQueue);
            }
        }
    });
}

void SCENENODEOPTIONS::ChangeToRTShader() {
    if (!_mtrl || ShaderManager::Inst == nullptr) {
        return;
    }
    // Setting the same shader again would reset the material's queue.
    if (Shader* shader = ShaderManager::Inst->GetRtReplaceShader(_mtrl->Shader()); shader != _mtrl->Shader()) {
        _mtrl->SetShader(shader);
    }
}

void SCENENODEOPTIONS::SetMaterial(Material* material) {
    if (!_render) {
        _mtrl = material;
        return;
    }
    _render->SetSharedMaterial(material);
    if (_mtrl != material && !_bSharedMat) {
        runtime::Destroy(_mtrl.Get());
    }
    _mtrl = _render->OwnMaterial();
}

// Colours and textures ------------------------------------------------------------------------------------------

void SCENENODEOPTIONS::SetColor(Vec4 vec) {
    WithSiblings([vec](SCENENODEOPTIONS& record) {
        record.TakeOwnMaterial();
        if (record._mtrl) {
            record._mtrl->SetColor({vec.x, vec.y, vec.z, vec.w});
        }
    });
}

void SCENENODEOPTIONS::SetColorV3(float x, float y, float z) {
    WithSiblings([=](SCENENODEOPTIONS& record) {
        if (record.HasProperty(RenderConfig::s_nColorId) && !record.HasProperty(RenderConfig::s_nEffectSymbol)) {
            record._mtrl->SetColor({x, y, z, record._mtrl->Color().a});
        }
    });
}

void SCENENODEOPTIONS::ReSetMainColor() {
    WithSiblings([](SCENENODEOPTIONS& record) {
        if (record.HasProperty(RenderConfig::s_nColorId)) {
            record._mtrl->Values().SetVector(RenderConfig::s_nColorId, record._originColor);
        }
    });
}

void SCENENODEOPTIONS::SetAlphaWithShader(float alpha) {
    TakeOwnMaterial();
    if (Material* material = _mtrl.Get()) {
        if (alpha < 1 && ShaderManager::Inst != nullptr) {
            Shader* twin = ShaderManager::Inst->GetTransparentShader(material->Shader());
            if (twin != nullptr && twin != material->Shader()) {
                material->SetShader(twin);
            }
        }
        if (material->Has(RenderConfig::s_nColorId)) {
            Vec4 color = material->Vector(RenderConfig::s_nColorId);
            color.w = alpha;
            material->Values().SetVector(RenderConfig::s_nColorId, color);
        } else if (const Shader* shader = material->Shader()) {
            runtime::Log::Warning(shader->Name() + "do not have color property");
        }
    }
    for (const OptionRecord& sibling : _brother) {
        sibling->SetAlphaWithShader(alpha);
    }
}

void SCENENODEOPTIONS::SetFlashLevel(float level) {
    static const int32_t flashId = Shader::Id("_FlashCol");
    WithSiblings([level](SCENENODEOPTIONS& record) {
        if (record.HasProperty(flashId)) {
            record._mtrl->Values().SetFloat(flashId, level);
        }
    });
}

bool SCENENODEOPTIONS::SetTexture(int32_t propertyId, runtime::Texture* texture) {
    if (!_mtrl) {
        return false;
    }
    WithSiblings([=](SCENENODEOPTIONS& record) {
        if (record._mtrl) {
            record._mtrl->Values().SetTexture(propertyId, texture);
        }
    });
    return true;
}

runtime::Texture* SCENENODEOPTIONS::RemoveTexture(int32_t propertyId) {
    if (!_mtrl) {
        for (const OptionRecord& sibling : _brother) {
            if (sibling->_mtrl) {
                sibling->RemoveTexture(propertyId);
            }
        }
        return nullptr;
    }
    runtime::Texture* texture = _mtrl->GetTexture(propertyId);
    if (texture != nullptr) {
        _mtrl->Values().SetTexture(propertyId, nullptr);
    }
    return texture;
}

// Material constants --------------------------------------------------------------------------------------------

runtime::Value SCENENODEOPTIONS::_GetConst(std::string_view propertyName, eShaderDataType type) const {
    if (!_mtrl) {
        return {};
    }
    const int32_t id = Shader::Id(propertyName);
    switch (type) {
        case eShaderDataType::eFloat:
        case eShaderDataType::eRange: return _mtrl->Float(id);
        case eShaderDataType::eFloat4: return runtime::Value::Pack(_mtrl->Vector(id));
        case eShaderDataType::eFloat4x4: return runtime::Value::Pack(_mtrl->Matrix(id));
        default: return {};
    }
}

void SCENENODEOPTIONS::SetConst(std::string_view propertyName, const runtime::Value& value, eShaderDataType type) {
    const int32_t id = Shader::Id(propertyName);
    if (!HasProperty(id)) {
        return;
    }
    runtime::PropertyBlock& values = _mtrl->Values();
    switch (type) {
        case eShaderDataType::eFloat:
        case eShaderDataType::eRange: {
            double number = 0;
            values.SetFloat(id, value.ToNumber(number) ? static_cast<float>(number) : value.As<float>());
            break;
        }
        case eShaderDataType::eFloat4: values.SetVector(id, value.As<Vec4>()); break;
        case eShaderDataType::eFloat4x4: values.SetMatrix(id, value.As<runtime::Mat4>()); break;
        case eShaderDataType::eFloatArray:
            if (const auto* floats = value.If<std::vector<float>>()) {
                values.SetFloats(id, *floats);
            }
            break;
        case eShaderDataType::eVectorArray:
            if (const auto* vectors = value.If<std::vector<Vec4>>()) {
                values.SetVectors(id, *vectors);
            }
            break;
        default: break;
    }
}

void SCENENODEOPTIONS::SetMaterialFloat(std::string_view propertyName, float value) {
    if (const int32_t id = Shader::Id(propertyName); HasProperty(id)) {
        _mtrl->Values().SetFloat(id, value);
    }
}

void SCENENODEOPTIONS::SetMaterialVector(std::string_view propertyName, Vec4 vec) {
    TakeOwnMaterial();
    if (const int32_t id = Shader::Id(propertyName); HasProperty(id)) {
        _mtrl->Values().SetVector(id, vec);
    }
}

// Shadows, meshes and animation ---------------------------------------------------------------------------------

bool SCENENODEOPTIONS::HasShadowPass() const {
    return _mtrl && _mtrl->FindPass("SHADOW") >= 0;
}

void SCENENODEOPTIONS::SetOpenShadow(Vec4 direction) {
    static const int32_t directionId = Shader::Id("_SDirection");
    if (HasShadowPass()) {
        _mtrl->Values().SetVector(directionId, direction);
        _mtrl->SetPassEnabled("Vertex", true);
    }
}

void SCENENODEOPTIONS::SetCloseShadow() {
    if (HasShadowPass()) {
        _mtrl->SetPassEnabled("Vertex", false);
    }
}

void SCENENODEOPTIONS::SetMesh(runtime::Mesh* mesh) {
    _sharemesh = mesh;
    if (!_render) {
        runtime::Log::Warning("renderer missing!");
    } else if (dynamic_cast<runtime::SkinnedRenderer*>(_render.Get()) != nullptr) {
        runtime::Log::Warning("you should not set this mesh!");
    } else if (auto* filter = _render->GetNode().Get<runtime::MeshFilter>()) {
        filter->SetSharedMesh(mesh);
    }
}

void SCENENODEOPTIONS::SetVisibleBoundMinMax(runtime::Vec3 vmin, runtime::Vec3 vmax) {
    if (_sharemesh) {
        _sharemesh->SetBounds(runtime::Bounds::FromMinMax(vmin, vmax));
    }
}

void SCENENODEOPTIONS::UpdateSpeed(float speed) {
    if (_ani && _ani->clip) {
        for (const auto& state : _ani->States()) {
            state->speed = speed;
        }
    }
    if (_ator && GlobalConfig::UseDevelop()) {
        _ator->speed = speed;
    }
}

void SCENENODEOPTIONS::ReplayCusAnim() {
    if (_cusAtor) {
        _cusAtor->Replay();
    }
}

// SCENENODEOPTIONSPool ------------------------------------------------------------------------------------------

SCENENODEOPTIONSPool::SCENENODEOPTIONSPool(std::optional<std::string> name) : PoolBase(4096) {
    m_name = std::move(name);
}

std::unique_ptr<PoolObject> SCENENODEOPTIONSPool::_Create() {
    return std::make_unique<SCENENODEOPTIONS>();
}

void SCENENODEOPTIONSPool::Delete(PoolObject* obj) {
    if (obj != nullptr) {
        obj->Destroy();
    }
    PoolBase::Delete(obj);
}

}  // namespace LightQz
