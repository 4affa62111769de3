#include "elements/tracks/FrameKeyLerpManager.h"

#include "elements/records/FrameKeys.h"
#include "kernel/config/RenderConfig.h"
#include "objects/engine/ObjectWrapper.h"

namespace LightQz {
namespace {

/// Adds a track for the list if it has keys. `fill` sets the value of a new key from that of a stored one.
template <class Key, class Fill>
void AddKeyTrack(AnimKeyTracks& tracks, eAnimKeyFrameType type, const FrameKeyVector_3DTypeData& list, Fill fill) {
    if (list._keyFrames.empty()) {
        return;
    }
    const auto& track = tracks.emplace_back(std::make_shared<AnimRenderNodeKeyData>());
    track->_type = type;
    for (const FrameKeyVector_3DValueData& stored : list._keyFrames) {
        auto key = std::make_unique<Key>();
        key->_time = stored._frame;
        fill(*key, stored._value);
        track->_keys.push_back(std::move(key));
    }
}

}  // namespace

void FrameKeyLerpManager::InitLerp(ObjectWrapper& object, const FrameKeyElementData& data, runtime::Vec3 srcMapPos,
                                   runtime::Vec3 scale) {
    if (LerpEnable() || !data.IsNeedSave()) {
        return;
    }
    m_Obj = &object;
    const runtime::Quat rotation = runtime::FromEuler(object.GetVecRotate());
    AddKeyTrack<AnimKeyFramePostionData>(m_animKeys, eAnimKeyFrameType::ePos, data.offsetFrame,
                                         [&](auto& key, runtime::Vec3 offset) {
                                             offset = rotation * runtime::Scale(offset, scale);
                                             RenderConfig::Pos2MapWorld(offset);
                                             key._postion = offset + srcMapPos;
                                         });
    AddKeyTrack<AnimKeyFrameRotateQuaternionData>(
        m_animKeys, eAnimKeyFrameType::eRotate, data.rotationFrame,
        [&](auto& key, runtime::Vec3 euler) { key._rotaion = runtime::FromEuler(euler) * rotation; });
    AddKeyTrack<AnimKeyFrameScaleData>(
        m_animKeys, eAnimKeyFrameType::eScale, data.scaleFrame,
        [&](auto& key, runtime::Vec3 factor) { key._scale = runtime::Scale(factor, scale); });
}

void FrameKeyLerpManager::ObjectInit() {
    if (m_Obj) {
        m_animAct.InitData(m_Obj->GetObject(), m_animKeys, false);
        m_animAct.Update(0);
    }
}

void FrameKeyLerpManager::Destroy() {
    m_animAct.Destroy();
    m_animKeys.clear();
    m_Obj = nullptr;
}

}  // namespace LightQz
