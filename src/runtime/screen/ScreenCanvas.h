#pragma once

#include <vector>

#include "runtime/screen/ScreenPart.h"

namespace runtime {

class ScreenImage;

/// Shows the images, texts and buttons below its node on the screen, over what the cameras drew. They are for
/// loading screens and dialogs during the start-up: they need no camera, no service of the engine and no Lua.
///
/// The canvas's own node is the middle of the screen, wherever it stands. The canvas that was enabled last lies on top;
/// canvases do not nest.
class ScreenCanvas final : public Switchable {
public:
    /// So many units are visible on every screen. One of another shape shows more to the sides, or above and below.
    Vec2 size{960, 720};

    /// The image that a touch there meets, or null. In pixels from the bottom left.
    static ScreenImage* ImageAt(Vec2 pixel);
    /// Step 11 of the frame, after the cameras.
    static void DrawAll();

    static void Describe(TypeInfo<ScreenCanvas>& type);

private:
    using Placement = ScreenPart::Placement;

    static std::vector<ScreenCanvas*>& AllEnabled();
    void OnEnable() override;
    void OnDisable() override;

    /// Calls `visit` for each visible part, from the lowest up.
    template <class Visit>
    void Walk(const Visit& visit) const;
    template <class Visit>
    static void Walk(const Node& node, const Placement& parent, const Visit& visit);
    static Placement PlacementOf(const Node& node, const ScreenPart* part, const Placement& parent);
    static void Draw(ScreenPart& part, const Placement& placement);
};

}  // namespace runtime
