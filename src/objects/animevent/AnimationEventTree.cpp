/*
 * Keeps a process-wide table of animation-event trees, indexed directly by tree id, and fills it
 * from a stream. Both loaders read the id and the name, append one root leaf for each state and
 * register the tree through Add; they differ in where the state count comes from. Looking up a
 * tree or a state root checks the range first and gives null outside it.
 */
#include "objects/animevent/AnimationEventTree.h"

#include <algorithm>
#include <utility>

#include "data/stream/ReadCount.h"
#include "kernel/core/LDebug.h"
#include "objects/animevent/AnimationEventResouce.h"

namespace LightQz {

constinit std::vector<std::shared_ptr<AnimationEventTree>> AnimationEventTree::s_AllAnimationEventTree;

std::shared_ptr<AnimationEventTree> AnimationEventTree::Find(int32_t id) {
    return id >= 0 && std::cmp_less(id, s_AllAnimationEventTree.size()) ? s_AllAnimationEventTree[id] : nullptr;
}

void AnimationEventTree::Add(std::shared_ptr<AnimationEventTree> tree) {
    const int32_t id = tree->m_uID;
    if (id < 0 || id > kMaxTreeId) {
        LDebug::Error("The id of an animation-event tree is out of range: " + std::to_string(id));
        return;
    }
    // Ids are vector indices, so the table grows to id + 1 and the gap is filled with null: adding
    // id 7 to an empty table gives eight slots. A smaller id leaves the size as it is.
    s_AllAnimationEventTree.resize(std::max<std::size_t>(s_AllAnimationEventTree.size(), id + 1));
    s_AllAnimationEventTree[id] = std::move(tree);
}

std::shared_ptr<AnimationEventTree> AnimationEventTree::LoadIdAndName(RuvoStream& lf) {
    auto tree = std::make_shared<AnimationEventTree>();
    tree->m_uID = lf.ReadInt();
    tree->m_strName = lf.ReadString();
    return tree;
}

void AnimationEventTree::LoadStateRoot(RuvoStream& lf) {
    m_allStateRoot.emplace_back(std::make_unique<AnimationEventLeaf>(*this))->LoadLeaf(lf);
}

std::shared_ptr<AnimationEventTree> AnimationEventTree::LoadTree(RuvoStream& lf) {
    auto tree = LoadIdAndName(lf);
    // LoadTree reads no count of its own, so m_uNumsState must be set before the call. The product
    // is formed in 64 bits and cannot overflow.
    lf.CheckRest(int64_t{m_uNumsState} * AnimationEventResouce::kMinLeafSize);
    for (int32_t state = 0; state < m_uNumsState; ++state) {
        tree->LoadStateRoot(lf);
    }
    Add(tree);
    return tree;
}

std::shared_ptr<AnimationEventTree> AnimationEventTree::LoadTreeV2(RuvoStream& lf) {
    auto tree = LoadIdAndName(lf);
    // This overwrites the count that LoadTree uses.
    m_uNumsState = ReadCountOrZero(lf, AnimationEventResouce::kMinLeafSize);
    for (int32_t state = 0; state < m_uNumsState; ++state) {
        tree->AddStateName(lf.ReadString());
        tree->LoadStateRoot(lf);
    }
    Add(tree);
    return tree;
}

void AnimationEventTree::SaveTree(RuvoStream& lf) const {
    lf.WriteInt(m_uID);
    lf.WriteString(m_strName);
}

AnimationEventLeaf* AnimationEventTree::StateRoot(int32_t state) const {
    return state >= 0 && std::cmp_less(state, m_allStateRoot.size()) ? m_allStateRoot[state].get() : nullptr;
}

}  // namespace LightQz
