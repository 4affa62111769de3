#pragma once

#include <memory>
#include <vector>

#include "data/anim/AnimKeyFrameAct.h"

namespace LightQz {

/// Animates the position, rotation and scale of one node with key-frame tracks, for map and cut-scene elements. Its
/// owner calls `Update` every frame, which does not allocate. Times use the same unit as the keys.
class AnimTransformKeyFrame {
public:
    /// Creates a player for each track and applies the first keys. With `autoDelSameNode` it creates no players and
    /// instead removes the redundant keys inside each run of equal keys.
    void InitData(runtime::Node* bindObj, AnimKeyTracks datas, bool autoDelSameNode);
    void Update(float dTime);
    void Restart(float offset);
    void Stop();
    void Start();
    void Destroy();

    const AnimKeyTracks& Data() const { return m_keyframedata; }
    // These return the first track of their type, or null.
    AnimRenderNodeKeyData* TransfromKeyData() const { return FindTrack(eAnimKeyFrameType::eTransform); }
    AnimRenderNodeKeyData* GetKeyQuaRotateData() const { return FindTrack(eAnimKeyFrameType::eRotate); }

private:
    void AddKeyType(const std::shared_ptr<AnimRenderNodeKeyData>& data, bool autoDelSameNode);
    AnimRenderNodeKeyData* FindTrack(eAnimKeyFrameType type) const;

    std::vector<std::unique_ptr<AnimKeyFrameActBase>> m_keyframeAct;
    AnimKeyTracks m_keyframedata;
    runtime::Ref<runtime::Node> m_bindRendObject;
};

}  // namespace LightQz
