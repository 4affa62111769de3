/*
 * Validates a layered state machine, measures its longest clip, and lets a copy of one swap its
 * clips. The override controller keeps the layers twice: `layers` takes the replacements, while
 * `base_` stays as copied so that clips can be found by their original names and restored. SetBase
 * has to run before SetClip has anything to match.
 */
#include "runtime/animation/AnimatorController.h"

#include <algorithm>

namespace runtime {

static const Described<AnimatorController> describedAnimatorController;
static const Described<AnimatorOverrideController> describedOverride;

void StateBehaviour::Describe(TypeInfo<StateBehaviour>& type) {
    type.Name("NativeEngine.StateBehaviour");
}

void AnimatorController::Describe(TypeInfo<AnimatorController>& type) {
    type.Name("NativeEngine.AnimatorController");
}

void AnimatorOverrideController::Describe(TypeInfo<AnimatorOverrideController>& type) {
    type.Name("NativeEngine.AnimatorOverrideController").Base<AnimatorController>();
}

float AnimatorController::Length() const {
    float length = 0;
    for (const Layer& layer : layers) {
        for (const State& state : layer.states) {
            length = std::max(length, state.clip ? state.clip->Length() : 0);
        }
    }
    return length;
}

void AnimatorController::Check() const {
    for (const Layer& layer : layers) {
        for (const State& state : layer.states) {
            for (const Transition& transition : state.transitions) {
                // `to` is checked against the states of its own layer. A negative `parameter`
                // passes, as none is tested then.
                if (transition.to < 0 || transition.to >= std::ssize(layer.states) ||
                    transition.parameter >= std::ssize(parameters)) {
                    throw IndexError("The state " + state.name + " leads nowhere");
                }
            }
        }
    }
}

void AnimatorOverrideController::SetBase(const AnimatorController& base) {
    // Overwriting both copies drops earlier replacements.
    layers = base_ = base.layers;
    parameters = base.parameters;
}

void AnimatorOverrideController::SetClip(std::string_view baseClip, AnimationClip* clip) {
    for (std::size_t i = 0; i < base_.size(); ++i) {
        for (std::size_t j = 0; j < base_[i].states.size(); ++j) {
            const Ref<AnimationClip>& original = base_[i].states[j].clip;
            // Compares with `base_`, so a clip that was already replaced is still found under its
            // original name.
            if (original && original->Name() == baseClip) {
                layers[i].states[j].clip = clip != nullptr ? Ref(clip) : original;
            }
        }
    }
}

}  // namespace runtime
