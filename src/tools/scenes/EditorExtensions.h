#pragma once

#include <string>

#include "runtime/scene/Component.h"

namespace LightQz {

/// Base of the behaviours that only authoring scenes carry.
class EditorBehaviour : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<EditorBehaviour>& type);
};

/// Restarts the animator of its node each time it is enabled.
class AnimatorRestart final : public EditorBehaviour {
public:
    /// Plays the current state of every layer from its start. Null is ignored.
    void ResetAnimator(runtime::Node* node);

    static void Describe(runtime::TypeInfo<AnimatorRestart>& type);

    /// Whether the animators of all descendants are restarted too.
    bool resetChild = true;

private:
    void OnEnable() override { ResetAnimator(&GetNode()); }
};

struct EditorUtils {
    /// Replaces the engine's animation-event trees with those of an uncompressed file, if it exists.
    static void LoadAnimationBytes(const std::string& path);
};

}  // namespace LightQz
