#pragma once

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// Base of what a world-space panel shows. Every frame the panel gives it the screen point of its target and updates
/// it. The element is drawn at that point plus its local position, in pixels with y up.
class Image3DElement : public LeakTracker {
public:
    void SetScreenPosition(float x, float y) { mScreenPosition = {x, y}; }
    void SetLocalPosition(float x, float y) { mLocalPosition = {x, y}; }
    /// `dTime` is the frame step in seconds.
    virtual void Update(float dTime) = 0;

protected:
    runtime::Vec2 Anchor() const { return mScreenPosition + mLocalPosition; }

private:
    runtime::Vec2 mScreenPosition;
    runtime::Vec2 mLocalPosition;
};

}  // namespace LightQz
