#pragma once

#include "runtime/scene/Component.h"

namespace runtime {

/// Base of components that the frame loop animates in step 7, between Update and LateUpdate.
class Animated : public Switchable {
public:
    /// Steps every enabled component once, in the order of enabling. Called by the frame loop.
    static void StepAll();

    static void Describe(TypeInfo<Animated>& type);

protected:
    /// `seconds` is the scaled time since the last frame.
    virtual void Step(float seconds) = 0;

    // Overrides must call these base implementations.
    void OnEnable() override;
    void OnDisable() override;

private:
    int32_t index_ = -1;     // index in the list of enabled components
    int32_t lastRound_ = 0;  // the last `StepAll` pass that stepped it
};

}  // namespace runtime
