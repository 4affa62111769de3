#include "elements/tracks/ScreenTracks.h"

#include <utility>

#include "data/csv/CsvWrapperManager.h"
#include "render/camera/CameraWorld.h"
#include "render/camera/RenderSingleton.h"
#include "render/post/PostEffectCsv.h"
#include "render/post/PostEffectSingleton.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"

namespace LightQz {
namespace {

constexpr float kSpriteDistance = 10;

/// The parameters that the x, y and z of the keys drive.
std::span<const std::string> DrivenParameters(ePostEffectType type) {
    static const std::string depthOfField[] = {"offset", "depth"}, sceneDistortion[] = {"Power", "Offset", "Scale"};
    static const std::string depthDistortion[] = {"strength"}, motionBlur[] = {"density", "range"};
    switch (type) {
        case ePostEffectType::eDepthOfField: return depthOfField;
        case ePostEffectType::eSceneDistortion: return sceneDistortion;
        case ePostEffectType::eDepthDistortionEffect: return depthDistortion;
        case ePostEffectType::eMotionBlurPlus: return motionBlur;
        default: return {};
    }
}

}  // namespace

bool CameraEffectElement::TryEffectLocation() {
    if (!InvolvesPlayer()) {
        return false;
    }
    m_isUsed = true;
    if (const auto& world = RenderSingleton::Inst->GetCameraWorld(eWorldType::eTrueWorld)) {
        world->StartShake({m_data._bIsShakeFocus, m_data.duration(), m_data._fXSpeed, m_data._fYSpeed, m_data._fZSpeed,
                           m_data._fXDecay, m_data._fYDecay, m_data._fZDecay},
                          GetEffectUpdateScaleFactor());
    }
    return true;
}

void CameraEffectElement::OnDestroy(bool toTargetState) {
    if (std::exchange(m_isUsed, false)) {
        if (const auto& world = RenderSingleton::Inst->GetCameraWorld(eWorldType::eTrueWorld)) {
            world->StopShake();
        }
    }
    ElementTrack::OnDestroy(toTargetState);
}

void InstanceTrack::Load(int32_t resID) {
    if (m_resource) {
        return;
    }
    m_resource.Request(resID, [this](bool loaded) {
        if (loaded) {
            OnInstance(m_resource.Instantiate(CullLayerDefine::World2Layer(m_location._WorldType)));
        }
    });
}

void InstanceTrack::OnDestroy(bool toTargetState) {
    ElementTrack::OnDestroy(toTargetState);
    m_resource.Release();
}

bool SpriteElementTrack::TryEffectLocation() {
    Load(m_data._uResID);
    return true;
}

void SpriteElementTrack::OnInstance(runtime::Object* instance) {
    auto* node = dynamic_cast<runtime::Node*>(instance);
    if (node == nullptr) {
        return;
    }
    const auto& world = RenderSingleton::Inst->GetCameraWorld(m_location._WorldType);
    const runtime::Camera* camera = world != nullptr ? world->GetCamera() : nullptr;
    if (camera == nullptr) {
        node->SetActive(false);
        return;
    }
    node->Transform().SetPosition(camera->Transform().Position() + camera->Transform().Forward() * kSpriteDistance);
    node->SetParent(&camera->GetNode(), runtime::Keep::World);
    RenderSingleton::Inst->AddScene(true, *node, m_location._WorldType);
}

bool PostEffectElementTrack::TryEffectLocation() {
    m_hasRunTime = 0;
    m_curve.Start(m_vKeys.offsetFrame);
    m_texName = JudgeNeedTexture();
    m_isUsed = true;
    if (!m_texName.empty() && m_postData._uResID != 0) {
        Load(m_postData._uResID);
    } else {
        AddEffect();
    }
    return true;
}

std::string PostEffectElementTrack::JudgeNeedTexture() const {
    const auto table = CsvWrapperManager::Inst->GetCsv<PostEffectCsv>(eAllCSV::ePostEffect);
    const auto row = table != nullptr ? table->GetCsv(m_postData._ePostEffectType) : nullptr;
    return row != nullptr && !row->needSetTexture.empty() ? row->needSetTexture.front() : std::string();
}

void PostEffectElementTrack::OnInstance(runtime::Object* instance) {
    AddEffect();
    PostEffectSingleton::Inst->SetTexture(m_location._WorldType, m_postData._ePostEffectType, 0, m_texName,
                                          dynamic_cast<runtime::Texture*>(instance));
}

/// The service drops the values of an effect that it does not hold, so they are set after the effect is added.
void PostEffectElementTrack::AddEffect() {
    PostEffectSingleton::Inst->AddPostEffect(m_location._WorldType, m_postData._ePostEffectType, true);
    if (!m_vKeys.offsetFrame._keyFrames.empty()) {
        SetValue(m_curve.Advance(m_hasRunTime));
    }
}

bool PostEffectElementTrack::UpdateCustom(float fDTime) {
    if (m_curve.IsMoving()) {
        m_hasRunTime += fDTime;
        SetValue(m_curve.Advance(m_hasRunTime));
    }
    return true;
}

void PostEffectElementTrack::SetValue(runtime::Vec3 value) const {
    const float values[] = {value.x, value.y, value.z};
    const std::span<const std::string> names = DrivenParameters(m_postData._ePostEffectType);
    for (std::size_t i = 0; i < names.size(); ++i) {
        PostEffectSingleton::Inst->SetFloat(m_location._WorldType, m_postData._ePostEffectType, names[i], values[i]);
    }
}

void PostEffectElementTrack::OnDestroy(bool toTargetState) {
    InstanceTrack::OnDestroy(toTargetState);
    if (std::exchange(m_isUsed, false)) {
        PostEffectSingleton::Inst->RemovePostEffect(m_location._WorldType, m_postData._ePostEffectType, true);
    }
}

}  // namespace LightQz
