// The animation-event file. Every root of what was read is then asked for every event.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "objects/animevent/AnimationEventGroup.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/animevent/AnimationEventResouce.h"
#include "objects/animevent/AnimationEventTree.h"

using namespace LightQz;

namespace {

// Loads trees from the input, walks them and then clears static state. The walk starts at each
// root and tries the events in rising order. When an event leads to another leaf, its fade time
// and end node are queried and the walk goes on from that leaf; otherwise it stays where it is.
void WalkEventTree(const AnimationEventTree& tree) {
    for (const auto& root : tree.m_allStateRoot) {
        AnimationEventLeaf* leaf = root.get();
        for (int32_t event = 0; event < AnimationEventNode::kMaxEvents; ++event) {
            const AnimationEventNode* node = AnimationEventNode::Find(event);
            if (AnimationEventLeaf* next = node != nullptr ? leaf->GetAnimation(tree, 0, 1, 1, event) : nullptr) {
                AnimationEventGroup::GetFadeTime(node->m_nGroup, node->m_nGroup, 1);
                next->GetEndReturnNode(tree, event, 0);
                leaf = next;
            }
        }
    }
}

void ForgetAnimEventFile() {
    AnimationEventResouce::Clear();
    AnimationEventResouce::s_mapState().clear();
    AnimationEventGroup::Reset();
}

void ReadAnimEventFile(std::span<const uint8_t> bytes) {
    RuvoStream stream(MemoryBuffer({bytes.begin(), bytes.end()}), true);
    // A runtime::Error does not end the run: trees stored before it are still walked.
    try {
        AnimationEventResouce::LoadFromStream(stream);
    } catch (const runtime::Error&) {
    }
    for (const auto& tree : AnimationEventTree::s_AllAnimationEventTree) {
        if (tree != nullptr) {
            WalkEventTree(*tree);
        }
    }
    // The trees are static data, so the clearing has to wait until the walk is over.
    ForgetAnimEventFile();
}

const FuzzTarget kAnimEventFile("AnimEventFile", ReadAnimEventFile);

}  // namespace
