#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "objects/animevent/AnimationEventLeaf.h"

namespace LightQz {

/// The events that one kind of character answers: a root leaf for each game state. A display's row names its tree by
/// id. State machines share ownership, so a tree outlives a reload of the file while one of them plays it.
class AnimationEventTree : public std::enable_shared_from_this<AnimationEventTree> {
public:
    static constexpr int32_t kMaxTreeId = 999999;

    /// Returns null for an id without a tree.
    static std::shared_ptr<AnimationEventTree> Find(int32_t id);
    /// Replaces the tree of the same id. An id outside the range is logged and not stored.
    static void Add(std::shared_ptr<AnimationEventTree> tree);

    /// Reads a tree whose `m_uNumsState` states the file's header lists, and registers it.
    static std::shared_ptr<AnimationEventTree> LoadTree(RuvoStream& lf);
    /// Reads a tree that lists its own states, and registers it.
    static std::shared_ptr<AnimationEventTree> LoadTreeV2(RuvoStream& lf);
    /// Writes only the id and the name.
    void SaveTree(RuvoStream& lf) const;

    void AddStateName(std::string name) { m_vStateName.push_back(std::move(name)); }
    /// Returns null if the tree does not have the state.
    AnimationEventLeaf* StateRoot(int32_t state) const;

    int32_t m_uID = 0;
    std::string m_strName;
    std::vector<std::unique_ptr<AnimationEventLeaf>> m_allStateRoot;  // indexed by game state
    std::vector<std::string> m_vStateName;

    /// The number of states of the header or the tree that was read last.
    static inline int32_t m_uNumsState = 0;
    /// Indexed by tree id. Ids that the file skips hold null.
    static std::vector<std::shared_ptr<AnimationEventTree>> s_AllAnimationEventTree;

private:
    static std::shared_ptr<AnimationEventTree> LoadIdAndName(RuvoStream& lf);
    void LoadStateRoot(RuvoStream& lf);
};

}  // namespace LightQz
