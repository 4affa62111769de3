#pragma once

#include <memory>
#include <vector>

#include "data/anim/AnimKeyFrameAct.h"

namespace LightQz {

/// Moves, turns and scales one scene node by key-frame tracks, as the elements of a map and of a cut-scene have them.
/// Its owner calls `Update` each frame; that allocates nothing. Times are in the unit of the keys'.
class AnimTransformKeyFrame {
public:
    /// Makes a player for each track and puts the node at the first keys. With `autoDelSameNode` it makes none, but
    /// takes out of the tracks what lies inside a run of equal keys.
    void InitData(runtime::Node* bindObj, AnimKeyTracks datas, bool autoDelSameNode);
    void Update(float dTime);
    void Restart(float offset);
    void Stop();
    void Start();
    void Destroy();

    const AnimKeyTracks& Data() const { return m_keyframedata; }
    // The first track of the kind, or null.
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
