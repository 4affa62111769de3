#pragma once

#include <string>
#include <vector>

#include "runtime/animation/AnimationClip.h"

namespace runtime {

class Animator;

/// Hears when an animator enters or leaves a state that carries it.
class StateBehaviour : public Object {
public:
    virtual void OnEnter(Animator& /*animator*/) {}
    virtual void OnExit(Animator& /*animator*/) {}
};

/// What animators play: layers of named states, each with a clip, and the ways from one state to the next. Many
/// animators may share one. It is complete before the first of them gets it.
class AnimatorController : public Object {
public:
    /// Taken when the parameter has the value and, if asked for, the state has played to its end.
    struct Way {
        int32_t to = 0;          // a state of the same layer
        int32_t parameter = -1;  // -1: none is asked
        int32_t value = 0;
        bool atEnd = false;
    };
    struct State {
        std::string name;
        Ref<AnimationClip> clip;
        float speed = 1;
        std::vector<Way> ways;  // the first one that is open is taken
        std::vector<Ref<StateBehaviour>> behaviours;

        /// Seconds; a state that shows nothing lasts one.
        float Length() const { return clip && clip->Length() > 0 ? clip->Length() : 1; }
        bool Loops() const {
            return clip && (clip->wrapMode == WrapMode::Loop || clip->wrapMode == WrapMode::PingPong);
        }
    };
    struct Layer {
        std::vector<State> states;  // it starts in the first one
        float weight = 1;           // what it takes from the layers before it
    };
    struct Parameter {
        std::string name;
        int32_t value = 0;
    };

    std::vector<Layer> layers;
    std::vector<Parameter> parameters;

    /// Of the longest clip.
    float Length() const;
    /// Throws IndexError when a way leads to a state or asks for a parameter that is not there.
    void Check() const;

    static void Describe(TypeInfo<AnimatorController>& type);
};

/// Another controller's states with clips of its own.
class AnimatorOverrideController final : public AnimatorController {
public:
    AnimatorOverrideController() = default;
    explicit AnimatorOverrideController(const AnimatorController& base) { SetBase(base); }

    void SetBase(const AnimatorController& base);
    /// Puts the clip in place of the one that the base plays under that clip name; null brings the base's back.
    void SetClip(std::string_view baseClip, AnimationClip* clip);

    static void Describe(TypeInfo<AnimatorOverrideController>& type);

private:
    std::vector<Layer> base_;
};

}  // namespace runtime
