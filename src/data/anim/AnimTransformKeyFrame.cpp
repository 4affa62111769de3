/*
 * Plays a set of tracks on one node by giving each playable track its own player and forwarding
 * the playback calls to all of them. InitData replaces earlier tracks and players, then puts the
 * node in its starting state. The tracks are shared with their creator, so pruning keys here
 * changes the creator's data too.
 */
#include "data/anim/AnimTransformKeyFrame.h"

#include "runtime/core/Log.h"

namespace LightQz {

namespace {

std::unique_ptr<AnimKeyFrameActBase> MakePlayer(eAnimKeyFrameType type) {
    switch (type) {
        case eAnimKeyFrameType::ePos: return std::make_unique<AnimKeyFrameActPostion>();
        case eAnimKeyFrameType::eScale: return std::make_unique<AnimKeyFrameActScale>();
        case eAnimKeyFrameType::eRotate: return std::make_unique<AnimKeyFrameActRotateQuaternion>();
        // AddKeyType logs the null and skips this track; the other tracks are still set up.
        default: return nullptr;
    }
}

/// A run of equal keys keeps its first and its last one; if all are equal, only the first is needed.
void RemoveRepeats(std::vector<std::unique_ptr<AnimKeyFrameBaseData>>& keys) {
    const std::size_t count = keys.size();
    // Needs at least one key, which AddKeyType ensures: the final resize would otherwise add a
    // null key.
    std::size_t kept = 1;
    bool equalBefore = false;
    bool allEqual = true;
    for (std::size_t i = 1; i < count; ++i) {
        // Key i - 1 is still present: it is the last of the kept keys.
        const bool equal = keys[kept - 1]->IsEqual(*keys[i]);
        // The last kept key lies inside a run, so the next key overwrites it. Values A A A B keep
        // the first A, the third A and B; the third A holds the value until its own time.
        if (equal && equalBefore) {
            --kept;
        }
        // Swapping moves dropped keys behind the kept ones, where the resize destroys them.
        keys[kept++].swap(keys[i]);
        equalBefore = equal;
        allEqual = allEqual && equal;
    }
    keys.resize(allEqual ? 1 : kept);
}

}  // namespace

void AnimTransformKeyFrame::InitData(runtime::Node* bindObj, AnimKeyTracks datas, bool autoDelSameNode) {
    m_keyframeAct.clear();
    m_keyframedata = std::move(datas);
    m_bindRendObject = bindObj;
    for (const auto& data : m_keyframedata) {
        AddKeyType(data, autoDelSameNode);
    }
    // Applies the first keys at once, so the node is posed before the first Update.
    for (const auto& player : m_keyframeAct) {
        player->UpdateStartState();
    }
}

void AnimTransformKeyFrame::AddKeyType(const std::shared_ptr<AnimRenderNodeKeyData>& data, bool autoDelSameNode) {
    if (data->_keys.empty()) {
        return;
    }
    if (autoDelSameNode) {
        RemoveRepeats(data->_keys);
        return;
    }
    std::unique_ptr<AnimKeyFrameActBase> player = MakePlayer(data->_type);
    if (player == nullptr) {
        runtime::Log::Error("未知K帧动画类型");
        return;
    }
    player->InitData(m_bindRendObject.Get(), data);
    m_keyframeAct.push_back(std::move(player));
}

void AnimTransformKeyFrame::Update(float dTime) {
    for (const auto& player : m_keyframeAct) {
        player->Update(dTime);
    }
}

void AnimTransformKeyFrame::Restart(float offset) {
    for (const auto& player : m_keyframeAct) {
        // Each player takes its own track's delay out of the same offset.
        player->Restart(offset);
    }
}

void AnimTransformKeyFrame::Stop() {
    for (const auto& player : m_keyframeAct) {
        player->Stop();
    }
}

void AnimTransformKeyFrame::Start() {
    for (const auto& player : m_keyframeAct) {
        player->Start();
    }
}

void AnimTransformKeyFrame::Destroy() {
    // Players hold shares of their tracks, so both lists must be cleared to give up ownership; the
    // creator's shares keep the tracks alive.
    m_keyframeAct.clear();
    m_keyframedata.clear();
    m_bindRendObject = nullptr;
}

// Returns the first match if several tracks have the type. The pointer carries no ownership, so it
// is valid only while someone still holds the track.
AnimRenderNodeKeyData* AnimTransformKeyFrame::FindTrack(eAnimKeyFrameType type) const {
    for (const auto& data : m_keyframedata) {
        if (data->_type == type) {
            return data.get();
        }
    }
    return nullptr;
}

}  // namespace LightQz
