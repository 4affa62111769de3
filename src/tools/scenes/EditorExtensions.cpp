/*
 * Supports authoring scenes in two ways: it restarts the animators of a node tree, and it loads
 * animation events from a file into the engine's static containers. The restart runs through the
 * tree by recursion, and a load that fails puts the former events back.
 */
#include "tools/scenes/EditorExtensions.h"

#include <utility>
#include <vector>

#include "data/stream/RuvoStream.h"
#include "objects/animevent/AnimationEventNode.h"
#include "objects/animevent/AnimationEventResouce.h"
#include "objects/animevent/AnimationEventTree.h"
#include "runtime/animation/Animator.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<EditorBehaviour> describedEditorBehaviour;
static const runtime::Described<AnimatorRestart> describedAnimatorRestart;

void EditorBehaviour::Describe(runtime::TypeInfo<EditorBehaviour>& type) {
    type.Name("EditorExt.EditorBehaviour").Base<Behaviour>();
}

void AnimatorRestart::Describe(runtime::TypeInfo<AnimatorRestart>& type) {
    type.Name("EditorExt.AnimatorRestart").Base<EditorBehaviour>().Field("resetChild", &AnimatorRestart::resetChild);
}

void AnimatorRestart::ResetAnimator(runtime::Node* node) {
    if (node == nullptr) {
        return;
    }
    if (auto* animator = node->Get<runtime::Animator>()) {
        animator->Step(0);
        for (int32_t layer = 0; layer < animator->LayerCount(); ++layer) {
            // A layer without a current state has nothing to restart and is skipped.
            if (const runtime::Animator::State* state = animator->Current(layer)) {
                animator->Play(state->name, layer, 0.0f);
            }
        }
    }
    // Reached also by nodes without an animator, so animators further down are still found. If
    // resetChild is false, the loop ends before the first child.
    for (int32_t i = 0; resetChild && i < node->ChildCount(); ++i) {
        ResetAnimator(node->ChildAt(i));
    }
}

void EditorUtils::LoadAnimationBytes(const std::string& path) {
    if (!runtime::Files::Exists(path)) {
        return;
    }
    RuvoStream stream(runtime::Files::Read(path), true);
    // Copies, taken before the load because it changes the static containers themselves.
    auto trees = AnimationEventTree::s_AllAnimationEventTree;
    auto nodes = AnimationEventNode::s_AllAnimationNodes;
    try {
        AnimationEventResouce::LoadFromStream(stream);
    } catch (...) {  // The running game goes on with the earlier events.
        AnimationEventTree::s_AllAnimationEventTree = std::move(trees);
        AnimationEventNode::s_AllAnimationNodes = std::move(nodes);
        // The caller still learns of the failure after the events are restored.
        throw;
    }
}

}  // namespace LightQz
