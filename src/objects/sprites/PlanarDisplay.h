#pragma once

#include "objects/display/DisplayObjectQz.h"

namespace LightQz {

/// What the displays of the 2D game and of the ball game have in common: they move in the x/y plane, and the bodies
/// that are attached to them follow their own.
class PlanarDisplay : public DisplayObjectQz {
public:
    using DisplayObjectQz::DisplayObjectQz;

    void SetPos(float x, float y) override;
    void MoveTo(runtime::Vec3 position, float speed) override;
    /// Outlines the body.
    void SetCastOutline(bool outline, runtime::Color color1, runtime::Color color2, float size) override;
    /// Leaves the present parent and leader, whatever the handle. Always returns true.
    bool DetachFrom(uint32_t parentHandle) override;

protected:
    void _InitFeatures() override;
};

}  // namespace LightQz
