#pragma once

#include "runtime/scene/Component.h"

namespace runtime {

/// A component that moves by itself in step 7 of the frame, after the updates and before the late ones.
class Animated : public Switchable {
public:
    /// Steps every enabled one once, in the order of enabling. Called by the frame loop.
    static void StepAll();

    static void Describe(TypeInfo<Animated>& type);

protected:
    /// `seconds` are scaled ones since the last frame.
    virtual void Step(float seconds) = 0;

    // Whoever overrides these calls them, too.
    void OnEnable() override;
    void OnDisable() override;

private:
    int32_t place_ = -1;     // among the enabled ones
    int32_t lastRound_ = 0;  // of `StepAll` that stepped it
};

}  // namespace runtime
