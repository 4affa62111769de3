#include "render/effects/trails/ChainBehaviour.h"

#include <algorithm>

#include "components/option/SceneNodeOption.h"
#include "kernel/core/CloneTarget.h"
#include "kernel/data/ObjectTypes.h"
#include "kernel/data/WorldType.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/core/Clock.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {
namespace {

const runtime::Described<LinkBehaviourBase> describedLinkBehaviourBase;
const runtime::Described<ChainBehaviour> describedChainBehaviour;

/// The mesh that all chains share: one unit wide along y and one unit long along z.
runtime::Mesh* ChainStripMesh() {
    static auto& mesh = *new runtime::Ref<runtime::Mesh>;
    if (!mesh) {
        mesh = runtime::Make<runtime::Mesh>();
        mesh->SetPositions({{0, -0.5f, 0}, {0, 0.5f, 0}, {0, -0.5f, 1}, {0, 0.5f, 1}});
        mesh->SetUvs(0, std::vector<runtime::Vec2>{{0, 1}, {0, 0}, {1, 1}, {1, 0}});
        mesh->SetTriangles({0, 1, 2, 1, 3, 2});
    }
    return mesh.Get();
}

}  // namespace

void LinkBehaviourBase::Describe(runtime::TypeInfo<LinkBehaviourBase>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.LinkBehaviourBase")
        .Base<RuvoBehaviour>()
        .Field("srcPos", &LinkBehaviourBase::srcPos)
        .Field("destPos", &LinkBehaviourBase::destPos);
}

void LinkBehaviourBase::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<LinkBehaviourBase>(other);
    RuvoBehaviour::CloneTo(other);
    copy.srcPos = srcPos;
    copy.destPos = destPos;
}

void ChainBehaviour::Describe(runtime::TypeInfo<ChainBehaviour>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.ChainBehaviour")
        .Base<LinkBehaviourBase>()
        .Field("mSubChainNum", &ChainBehaviour::mSubChainNum)
        .Field("mMaterial", &ChainBehaviour::mMaterial)
        .Field("mWidth", &ChainBehaviour::mWidth)
        .Field("mLinkTime", &ChainBehaviour::mLinkTime)
        .Field("materials", &ChainBehaviour::materials)
        .Field("Params", &ChainBehaviour::Params);
}

int ChainBehaviour::GetTrueType() const {
    return static_cast<int>(eOutterBehaviour::eChainBehaviour);
}

void ChainBehaviour::CloneTo(RuvoBehaviour* other) const {
    auto& copy = CloneTarget<ChainBehaviour>(other);
    LinkBehaviourBase::CloneTo(other);
    copy.mSubChainNum = mSubChainNum;
    copy.mMaterial = mMaterial;
    copy.mWidth = mWidth;
    copy.mLinkTime = mLinkTime;
}

RuvoBehaviour* ChainBehaviour::NewEmpty() const {
    return runtime::Make<ChainBehaviour>();
}

void ChainBehaviour::OnEnable() {
    if (!std::exchange(m_IsInited, true)) {
        mMaterial.resize(MAX_SUB_CHAIN);
        for (int32_t i = 0; i < std::min(mSubChainNum, MAX_SUB_CHAIN); ++i) {
            _CreateSubObjects(mMaterial[i].Get());
        }
    }
    mCamera = nullptr;  // A reused effect may belong to another world.
    mTime = 0;
}

void ChainBehaviour::_CreateSubObjects(runtime::Material* material) {
    runtime::Node& strip = *runtime::Node::Create("", &GetNode());
    strip.SetLayer(GetNode().Layer());  // Otherwise only the main world's camera would draw it.
    strip.Add<runtime::MeshFilter>()->SetSharedMesh(ChainStripMesh());
    auto* renderer = strip.Add<runtime::MeshRenderer>();
    renderer->SetSharedMaterial(material);
    SceneNodeOption::AddEffectRenderer(*renderer);
}

runtime::Camera* ChainBehaviour::FindCamera() {
    if (!mCamera && RenderSingleton::Inst != nullptr) {
        mCamera = RenderSingleton::Inst->GetCamera(CullLayerDefine::LayerID2World(GetNode().Layer()));
    }
    return mCamera.Get();
}

void ChainBehaviour::LateUpdate() {
    mTime += runtime::Time::Delta();
    updateParams();
}

void ChainBehaviour::updateParams() {
    const runtime::Vec3 direction = destPos - srcPos;
    const float length = Length(direction);
    if (length < 0.0001f) {
        return;
    }
    runtime::Transform& transform = Transform();
    transform.SetLocalScale({1, mWidth, mTime < mLinkTime ? length * mTime / mLinkTime : length});
    transform.SetPosition(srcPos);
    if (const runtime::Camera* camera = FindCamera()) {
        transform.LookAt(destPos, Cross(Normalize(camera->Transform().Position() - srcPos), direction));
    } else {
        transform.LookAt(destPos);
    }
}

}  // namespace LightQz
