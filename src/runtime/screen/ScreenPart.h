#pragma once

#include "runtime/graphics/Material.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/scene/Component.h"
#include "runtime/screen/ScreenPass.h"

namespace runtime {

/// Base of the images and texts that a `ScreenCanvas` draws. The node's transform positions, rotates and scales its
/// rectangle, in canvas units with y up. Children are drawn over their parent, and later siblings over earlier ones. A
/// node has at most one part; a node without one has the size of its parent.
class ScreenPart : public Switchable {
public:
    Vec2 size{100, 100};
    // These three are fractions of a width and height, where {0, 0} is the lower left corner.
    Vec2 stretch;             // This fraction of the parent's size, or of the screen's, is added to `size`.
    Vec2 anchor{0.5f, 0.5f};  // The point of the parent's rectangle that the node's position is relative to.
    Vec2 pivot{0.5f, 0.5f};   // The point of this rectangle that lies at the node's position.
    Color color = kWhite;

    static void Describe(TypeInfo<ScreenPart>& type);

protected:
    friend class ScreenCanvas;

    /// The position and size that the canvas computed for a part.
    struct Placement {
        Mat4 world;           // From the node's local space to screen pixels.
        Rect area;            // In the node's local space.
        float scale = 1;      // Pixels per canvas unit.
        Color tint = kWhite;  // The combined tint of the buttons that contain the part.
    };
    using Drawable = ScreenPass::Drawable;
    virtual Drawable GetDrawable(const Placement& placement) = 0;
};

}  // namespace runtime
