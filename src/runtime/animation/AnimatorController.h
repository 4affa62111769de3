#pragma once

#include <string>
#include <vector>

#include "runtime/animation/AnimationClip.h"

namespace runtime {

class Animator;

/// Attached to a state of an AnimatorController. It is notified when an animator enters or leaves that state.
class StateBehaviour : public Object {
public:
    virtual void OnEnter(Animator& /*animator*/) {}
    virtual void OnExit(Animator& /*animator*/) {}

    static void Describe(TypeInfo<StateBehaviour>& type);
};

/// The state machine that an Animator plays: layers of named states, each with a clip and transitions. Many animators
/// may share one controller. It must be complete before it is assigned to the first of them.
class AnimatorController : public Object {
public:
    /// Taken when the parameter equals `value` and, if `atEnd` is set, the state has played to its end.
    struct Transition {
        int32_t to = 0;          // a state of the same layer
        int32_t parameter = -1;  // -1: no parameter is tested
        int32_t value = 0;
        bool atEnd = false;
    };
    struct State {
        std::string name;
        Ref<AnimationClip> clip;
        float speed = 1;
        std::vector<Transition> transitions;  // the first one whose condition holds is taken
        std::vector<Ref<StateBehaviour>> behaviours;

        /// The length in seconds. A state without a clip, or with an empty one, lasts one second.
        float Length() const { return clip && clip->Length() > 0 ? clip->Length() : 1; }
        bool Loops() const {
            return clip && (clip->wrapMode == WrapMode::Loop || clip->wrapMode == WrapMode::PingPong);
        }
    };
    struct Layer {
        std::vector<State> states;  // the layer starts in the first state
        float weight = 1;           // how strongly it overrides the layers before it
    };
    struct Parameter {
        std::string name;
        int32_t value = 0;
    };

    std::vector<Layer> layers;
    std::vector<Parameter> parameters;

    /// The length of the longest clip.
    float Length() const;
    /// Throws IndexError if a transition refers to a state or parameter that does not exist.
    void Check() const;

    static void Describe(TypeInfo<AnimatorController>& type);
};

/// A copy of another controller in which individual clips can be replaced.
class AnimatorOverrideController final : public AnimatorController {
public:
    AnimatorOverrideController() = default;
    explicit AnimatorOverrideController(const AnimatorController& base) { SetBase(base); }

    void SetBase(const AnimatorController& base);
    /// Replaces the base controller's clip named `baseClip`. Passing null restores the original clip.
    void SetClip(std::string_view baseClip, AnimationClip* clip);

    static void Describe(TypeInfo<AnimatorOverrideController>& type);

private:
    std::vector<Layer> base_;
};

}  // namespace runtime
