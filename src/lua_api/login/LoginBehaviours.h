#pragma once

#include <vector>

#include "runtime/animation/AnimatorController.h"
#include "runtime/graphics/Renderer.h"

// The small behaviours that authors place in a login scene and on the states of its animator controllers.

namespace OriginLoad {

/// Marks the state in which the camera follows a role that steps forward.
class CameraAttackAct final : public runtime::StateBehaviour {
public:
    void OnEnter(runtime::Animator& animator) override;
    void OnExit(runtime::Animator& animator) override;

    static void Describe(runtime::TypeInfo<CameraAttackAct>& type);
};

/// Marks the state after which a role has stepped back, so that the next one may step forward.
class StandAct final : public runtime::StateBehaviour {
public:
    void OnExit(runtime::Animator& animator) override;

    static void Describe(runtime::TypeInfo<StandAct>& type);
};

/// Turns off the shadow pass in the shared materials of some renderers whenever it is enabled.
class LoginShadowCloser final : public runtime::Behaviour {
public:
    std::vector<runtime::Ref<runtime::Renderer>> _toCloseShadow;

    static void Describe(runtime::TypeInfo<LoginShadowCloser>& type);

protected:
    void OnEnable() override;
};

/// It has no effect. The type exists because stored scenes have it on their cameras.
class OriginCameraAdapt final : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<OriginCameraAdapt>& type);
};

}  // namespace OriginLoad
