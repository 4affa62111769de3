#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace LightQz {

class AnimationEventNode;
class AnimationEventTree;
class RuvoStream;

/// One position in an animation-event tree. It plays the node of one event, and its children are the events that may
/// follow. All state machines on a tree share its leaves.
class AnimationEventLeaf {
public:
    explicit AnimationEventLeaf(AnimationEventTree& tree) : m_root(&tree) {}

    /// Reads the leaf with its subtree. Throws OutOfRanceError for damaged data.
    void LoadLeaf(RuvoStream& lf);
    /// Copies the leaf and its subtree, without the replacement lists.
    std::unique_ptr<AnimationEventLeaf> Clone() const;
    /// Destroys the children.
    void Destroy() { m_fastchilds.clear(); }

    /// Replaces the child of the same event. A child whose id is outside the table of events is logged and dropped.
    void AddChild(std::unique_ptr<AnimationEventLeaf> child);
    /// Returns null if the leaf has no child for the event.
    AnimationEventLeaf* Child(int32_t eventId) const;

    /// Returns null if the leaf's event has no node.
    const AnimationEventNode* Node() const;
    int32_t GetConcomitantID() const;
    /// The replacement list if it has entries, otherwise the node's list.
    std::span<const int32_t> GetAnim() const;

    /// Chooses the leaf that answers a new event while this leaf is playing. Null refuses the event.
    AnimationEventLeaf* GetAnimation(const AnimationEventTree& roots, int32_t uState, double fTime, float fLastAnimLife,
                                     int32_t uNewEvent);
    /// Chooses the leaf that follows when this leaf's event is over. Null means that the state machine stays here.
    AnimationEventLeaf* GetEndReturnNode(const AnimationEventTree& roots, int32_t uLastEvent, int32_t ustate);
    /// Whether the last `GetEndReturnNode` went to the root of the state.
    bool IsEndReturnRoot() const { return m_bIsRoot; }
    bool IsProtected(double fTime, float fCurAnimLife) const;
    bool IsRootNode() const { return m_parent == nullptr || m_parent->m_nNodeID == 0; }
    /// The parent, or this leaf if it is a root node.
    AnimationEventLeaf* GetParentNode() { return IsRootNode() ? this : m_parent; }
    /// Logs an error and returns null if the tree does not have the state.
    static AnimationEventLeaf* GetCurRootNode(const AnimationEventTree& roots, int32_t uIndex);

    AnimationEventLeaf* m_parent = nullptr;
    int32_t m_nNodeID = 0;
    std::vector<int32_t> m_reflectionClipID;  // replaces the node's animations for this leaf
    bool m_replay = false;                    // set by `GetAnimation` when the same event is to start again
    AnimationEventTree* m_root;               // the owner

private:
    void LoadSubtree(RuvoStream& lf, int32_t depth);

    std::vector<std::unique_ptr<AnimationEventLeaf>> m_fastchilds;  // indexed by event id; empty without children
    bool m_bIsRoot = false;
};

}  // namespace LightQz
