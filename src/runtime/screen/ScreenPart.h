#pragma once

#include "runtime/graphics/Material.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/scene/Component.h"

namespace runtime {

/// A rectangle on a start-up screen, an image or a text. It stands where its node stands, in units of the canvas with
/// y up, and the node turns and scales it. Children lie over their parent, later ones over earlier ones. A node has one
/// part; one without is as large as what is above it.
class ScreenPart : public Switchable {
public:
    Vec2 size{100, 100};
    // Shares of width and height; {0, 0} is the lower left corner.
    Vec2 stretch;             // of the part above, or else the screen, added to the size: {1, 1} covers it
    Vec2 anchor{0.5f, 0.5f};  // the point of the part above from which the node's position counts
    Vec2 pivot{0.5f, 0.5f};   // the own point that lies there: a bar that the node's x scale fills has its pivot left
    Color color = kWhite;

    static void Describe(TypeInfo<ScreenPart>& type);

protected:
    friend class ScreenCanvas;

    /// Where it is, as the canvas finds it.
    struct Placement {
        Mat4 world;           // from the node's units to the pixels of the screen
        Rect area;            // in those units
        float scale = 1;      // pixels in a unit of the canvas
        Color tint = kWhite;  // from buttons
    };
    /// What the canvas draws there.
    struct Drawable {
        Mesh* mesh = nullptr;  // null draws nothing
        Material* material = nullptr;
        Texture* texture = nullptr;  // null is white
        Vec2 uvScale{1, 1}, uvOffset;
        Color color = kWhite;
        Mat4 world;
    };
    virtual Drawable GetDrawable(const Placement& placement) = 0;
};

}  // namespace runtime
