/*
 * Computes where each part below a canvas lies on the screen, and uses the result both for drawing
 * and for finding the image under a touch. `Walk` goes through the nodes depth first and hands
 * each node's placement to its children, with `PlacementOf` doing the arithmetic. Since `DrawAll`
 * and `ImageAt` share this walk, what is drawn last is also what is hit first. Nothing is cached,
 * so changes to nodes and parts take effect at the next walk.
 */
#include "runtime/screen/ScreenCanvas.h"

#include <algorithm>

#include "runtime/graphics/Graphics.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/screen/ScreenButton.h"
#include "runtime/screen/ScreenImage.h"

namespace runtime {

static const Described<ScreenCanvas> describedScreenCanvas;

// Kept in the order of enabling, which is the drawing order. Removing a canvas leaves the order of
// the others as it was.
std::vector<ScreenCanvas*>& ScreenCanvas::AllEnabled() {
    static std::vector<ScreenCanvas*>& canvases = *new std::vector<ScreenCanvas*>;
    return canvases;
}

void ScreenCanvas::OnEnable() {
    AllEnabled().push_back(this);
}

void ScreenCanvas::OnDisable() {
    std::erase(AllEnabled(), this);
}

// Layout --------------------------------------------------------------------------------------------------------

template <class Visit>
void ScreenCanvas::Walk(const Visit& visit) const {
    const Vec2 pixels = GraphicsDevice::Current().ScreenSize();
    Placement screen;
    // The smaller ratio keeps the whole of `size` visible. For 960 x 720 on a screen of 1920 x
    // 1080 the ratios are 2 and 1.5, so the scale is 1.5 and the screen measures 1280 x 720 units.
    screen.scale = std::min(pixels.x / size.x, pixels.y / size.y);
    if (!(screen.scale > 0)) {
        return;  // The window has no area.
    }
    const Vec2 units = pixels / screen.scale;
    screen.area = {-units.x / 2, -units.y / 2, units.x, units.y};
    screen.world = Trs({pixels.x / 2, pixels.y / 2, 0}, kNoRotation, {screen.scale, screen.scale, 1});
    for (const Node* child : GetNode().Children()) {
        Walk(*child, screen, visit);
    }
}

template <class Visit>
void ScreenCanvas::Walk(const Node& node, const Placement& parent, const Visit& visit) {
    if (!node.Active()) {
        return;
    }
    auto* part = node.Get<ScreenPart>();
    const Placement placement = PlacementOf(node, part, parent);
    // A disabled part is left out, but its children are still visited and placed relative to its
    // rectangle. An inactive node, in contrast, hides everything below it.
    if (part != nullptr && part->ActiveAndEnabled()) {
        visit(*part, placement);
    }
    for (const Node* child : node.Children()) {
        Walk(*child, placement, visit);
    }
}

ScreenPart::Placement ScreenCanvas::PlacementOf(const Node& node, const ScreenPart* part, const Placement& parent) {
    const Vec2 outer{parent.area.width, parent.area.height};
    Vec2 size = outer, anchor{0.5f, 0.5f}, pivot = anchor;
    if (part != nullptr) {
        // With a parent 400 units wide, a stretch of 1 and a size of -20 give a width of 380,
        // which leaves a margin of 10 on both sides if the part is centred.
        size = part->size + Scale(part->stretch, outer);
        anchor = part->anchor;
        pivot = part->pivot;
    }
    const runtime::Transform& transform = node.Transform();
    Vec3 position = transform.LocalPosition();
    position.x += parent.area.x + anchor.x * outer.x;
    position.y += parent.area.y + anchor.y * outer.y;
    // The order of the walk decides what is on top. A depth from the node would only move the part
    // towards the limits of the projection, which spans -1 to 1.
    position.z = 0;

    Placement placement = parent;
    placement.world = parent.world * Trs(position, transform.LocalRotation(), transform.LocalScale());
    // The pivot lies at the local origin, so the node rotates and scales around it.
    placement.area = {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
    if (const auto* button = node.Get<ScreenButton>()) {
        placement.tint = placement.tint * button->Tint();
    }
    return placement;
}

ScreenImage* ScreenCanvas::ImageAt(Vec2 pixel) {
    ScreenImage* topmost = nullptr;
    for (const ScreenCanvas* canvas : AllEnabled()) {
        canvas->Walk([&](ScreenPart& part, const Placement& placement) {
            auto* image = dynamic_cast<ScreenImage*>(&part);
            Mat4 toNode;
            // The pixel is taken into the node's space, so rotated images are tested exactly. A
            // matrix without an inverse, as with a scale of 0, cannot be hit.
            if (image != nullptr && Invert(placement.world, toNode)) {
                const Vec3 point = toNode.AffinePoint({pixel.x, pixel.y, 0});
                // Later images are drawn over earlier ones, so the last match wins. Transparency
                // plays no part in the test.
                topmost = placement.area.Contains({point.x, point.y}) ? image : topmost;
            }
        });
    }
    return topmost;
}

// Drawing -------------------------------------------------------------------------------------------------------

void ScreenCanvas::DrawAll() {
    if (AllEnabled().empty()) {
        return;
    }
    // During start-up there is no camera that clears the previous frame.
    ScreenPass::Begin(!Camera::AnyDrawsToScreen());
    for (const ScreenCanvas* canvas : AllEnabled()) {
        canvas->Walk([](ScreenPart& part, const Placement& placement) {
            LifeCycle::Guard(part, [&] { ScreenPass::Draw(part.GetDrawable(placement)); });
        });
    }
}

void ScreenCanvas::Describe(TypeInfo<ScreenCanvas>& type) {
    type.Name("NativeEngine.ScreenCanvas").Base<Switchable>().Field("size", &ScreenCanvas::size);
}

}  // namespace runtime
