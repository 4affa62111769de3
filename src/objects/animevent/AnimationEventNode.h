#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace LightQz {

class RuvoStream;

/// What one game event plays, and the rules for interrupting and ending it. All trees share the one node of an event.
class AnimationEventNode {
public:
    /// Event ids run from 0 to this number minus 1.
    static constexpr int32_t kMaxEvents = 128;
    /// The values of `m_endReturn`. With any other value the state machine stays on the leaf.
    static constexpr int32_t kReturnToParent = 0, kReturnToRoot = 1;
    /// The values of `m_sameBreak`. With any other value the event is treated like a different one.
    static constexpr int32_t kReplay = 0, kContinue = 1;

    static constexpr bool IsEventId(int32_t id) { return id >= 0 && id < kMaxEvents; }
    /// Returns null if the event has no node.
    static const AnimationEventNode* Find(int32_t id) {
        return IsEventId(id) ? s_AllAnimationNodes[id].get() : nullptr;
    }
    /// Replaces the node of that event. Null is ignored, and an id outside the table is logged and not stored.
    static void AddExrAnimationNode(std::shared_ptr<AnimationEventNode> node);

    /// Reads a node in the form of `AnimationEventResouce::CurVersion`, and registers it.
    static void LoadNode(RuvoStream& lf);
    /// Writes the newest form. The name keeps the "@" suffix that holds the accompanying-effect id.
    void SaveNode(RuvoStream& lf);

    std::string m_strName;
    int32_t m_AnimEventID = 0;
    float m_fLife = 2;              // as authored; the state machine uses the lengths of the animations
    float m_fProtectedTime = 0.6f;  // the fraction of the life during which the event cannot be interrupted
    int32_t m_endReturn = kReturnToRoot;
    int32_t m_sameBreak = kReplay;
    std::vector<int32_t> m_uAnimationID;  // played one after the other
    float m_fAnimationFade = 0.2f;        // as authored; the state machine uses `AnimationEventGroup`
    int32_t m_uBreakLevel = 1;            // the priority
    int32_t m_uConcomitantID = 0;
    int32_t m_nGroup = 0;  // the row and column in the fade table

    static std::array<std::shared_ptr<AnimationEventNode>, kMaxEvents> s_AllAnimationNodes;
};

}  // namespace LightQz
