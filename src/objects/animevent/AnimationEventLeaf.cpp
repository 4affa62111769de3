/*
 * Builds the tree of events that may follow one another, and picks the position that answers a new
 * event or follows a finished one. A leaf stores the id of its event and looks the node up at each
 * use, so a replaced node takes effect at once. `GetAnimation` and `GetEndReturnNode` also leave a
 * flag in the leaf on which they are called. As state machines share the leaves, a caller has to
 * read that flag before the next such call.
 */
#include "objects/animevent/AnimationEventLeaf.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "objects/animevent/AEvent.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/animevent/AnimationEventResouce.h"
#include "objects/animevent/AnimationEventTree.h"

namespace LightQz {
namespace {

constexpr int32_t kMaxLeafDepth = 128;
/// A longer life means that the animation loops.
constexpr float kLoopingLife = 999998;

}  // namespace

void AnimationEventLeaf::LoadLeaf(RuvoStream& lf) {
    LoadSubtree(lf, 1);
}

void AnimationEventLeaf::LoadSubtree(RuvoStream& lf, int32_t depth) {
    // Bounds the recursion, so that damaged data cannot exhaust the stack. The first leaf has
    // depth 1, so 128 levels load and the next one throws.
    if (depth > kMaxLeafDepth) {
        throw OutOfRanceError("The depth of an animation-event tree ");
    }
    m_nNodeID = lf.ReadInt();
    if (AnimationEventResouce::CurVersion >= 1) {
        // The id 0 gives an empty list here, which makes `GetAnim` fall back to the node's
        // animations.
        m_reflectionClipID = AnimationEventResouce::ReadAnimations(lf, {});
    }
    if (AnimationEventResouce::CurVersion == 3) {
        // Version 3 has one more integer here. It must be consumed, or the count of children would
        // be read from the wrong place.
        lf.ReadInt();
    }
    for (int32_t left = ReadCountOrZero(lf, AnimationEventResouce::kMinLeafSize); left > 0; --left) {
        auto child = std::make_unique<AnimationEventLeaf>(*m_root);
        // The child is read before it is added, because `AddChild` files it under its event id.
        child->LoadSubtree(lf, depth + 1);
        AddChild(std::move(child));
    }
}

std::unique_ptr<AnimationEventLeaf> AnimationEventLeaf::Clone() const {
    auto copy = std::make_unique<AnimationEventLeaf>(*m_root);
    copy->m_nNodeID = m_nNodeID;
    // The copy points to the original's parent but is not yet among that parent's children. Its
    // own children get the copy as their parent through `AddChild`.
    copy->m_parent = m_parent;
    copy->m_replay = m_replay;
    for (const auto& child : m_fastchilds) {
        if (child != nullptr) {
            copy->AddChild(child->Clone());
        }
    }
    return copy;
}

void AnimationEventLeaf::AddChild(std::unique_ptr<AnimationEventLeaf> child) {
    const int32_t id = child->m_nNodeID;
    if (!AnimationEventNode::IsEventId(id)) {
        LDebug::Error("The event id of an animation-event leaf is out of range: " + std::to_string(id));
        return;
    }
    // Allocates the whole table for the first child and changes nothing for later ones. `Child`
    // relies on the table being either empty or full size.
    m_fastchilds.resize(AnimationEventNode::kMaxEvents);
    child->m_parent = this;
    m_fastchilds[id] = std::move(child);
}

AnimationEventLeaf* AnimationEventLeaf::Child(int32_t eventId) const {
    return AnimationEventNode::IsEventId(eventId) && !m_fastchilds.empty() ? m_fastchilds[eventId].get() : nullptr;
}

const AnimationEventNode* AnimationEventLeaf::Node() const {
    return AnimationEventNode::Find(m_nNodeID);
}

int32_t AnimationEventLeaf::GetConcomitantID() const {
    const AnimationEventNode* node = Node();
    return node != nullptr ? node->m_uConcomitantID : 0;
}

std::span<const int32_t> AnimationEventLeaf::GetAnim() const {
    const AnimationEventNode* node = Node();
    return m_reflectionClipID.empty() && node != nullptr ? node->m_uAnimationID : m_reflectionClipID;
}

bool AnimationEventLeaf::IsProtected(double fTime, float fCurAnimLife) const {
    const AnimationEventNode* node = Node();
    // With a fraction of 0.5 and a life of 2, the event is protected before 1.0 and can be
    // interrupted from then on.
    return node != nullptr && fTime < node->m_fProtectedTime * fCurAnimLife;
}

AnimationEventLeaf* AnimationEventLeaf::GetCurRootNode(const AnimationEventTree& roots, int32_t uIndex) {
    AnimationEventLeaf* root = roots.StateRoot(uIndex);
    if (root == nullptr) {
        LDebug::Error(roots.m_strName + "没有对应的动画状态" + std::to_string(uIndex) + "请检查！");
    }
    return root;
}

AnimationEventLeaf* AnimationEventLeaf::GetAnimation(const AnimationEventTree& roots, int32_t uState, double fTime,
                                                     float fLastAnimLife, int32_t uNewEvent) {
    const AnimationEventNode* newNode = AnimationEventNode::Find(uNewEvent);
    if (newNode == nullptr) {
        LDebug::Error("无效的动画事件" + std::to_string(uNewEvent));
        return nullptr;
    }
    const bool skill = AEvent::IsReleasetionEvent(m_nNodeID, uNewEvent);
    // A looping animation has a huge nominal life: half of 1000000 would protect it for 500000
    // seconds. Its protection is therefore ignored when `skill` is set.
    const bool isProtected = !(skill && fLastAnimLife > kLoopingLife) && IsProtected(fTime, fLastAnimLife);
    m_replay = false;

    if (uNewEvent == m_nNodeID) {
        if (newNode->m_sameBreak == AnimationEventNode::kReplay) {
            m_replay = true;
            return this;
        }
        if (newNode->m_sameBreak == AnimationEventNode::kContinue) {
            return skill && isProtected ? nullptr : this;
        }
    }
    if (skill) {
        if (isProtected) {
            return nullptr;
        }
        // Siblings come before the break levels, so this step works whatever the priority of the
        // new event.
        if (AnimationEventLeaf* sibling = m_parent != nullptr ? m_parent->Child(uNewEvent) : nullptr) {
            return sibling;
        }
    }

    const int32_t newLevel = newNode->m_uBreakLevel;
    const int32_t currentLevel = Node() != nullptr ? Node()->m_uBreakLevel : 0;
    // With a current level of 2, a new level of 2 or 3 starts again from the state's root, even
    // during protection if `skill` is false. If that root has no child for the event, the event is
    // refused.
    if (newLevel != 0 && newLevel >= currentLevel) {
        if (const AnimationEventLeaf* root = GetCurRootNode(roots, uState)) {
            return root->Child(uNewEvent);
        }
    }
    if (isProtected || newLevel < currentLevel) {
        return nullptr;
    }
    AnimationEventLeaf* child = Child(uNewEvent);
    // Without a matching child the event is not refused: the parent answers it, or this leaf
    // itself if it is a root node.
    return child != nullptr ? child : GetParentNode();
}

AnimationEventLeaf* AnimationEventLeaf::GetEndReturnNode(const AnimationEventTree& roots, int32_t uLastEvent,
                                                         int32_t ustate) {
    const AnimationEventNode* node = AnimationEventNode::Find(uLastEvent);
    // An event without a node counts as returning to the root, so the state machine does not get
    // stuck on it.
    m_bIsRoot = node == nullptr || node->m_endReturn == AnimationEventNode::kReturnToRoot;
    if (m_bIsRoot) {
        return GetCurRootNode(roots, ustate);
    }
    return node->m_endReturn == AnimationEventNode::kReturnToParent ? GetParentNode() : nullptr;
}

}  // namespace LightQz
