#pragma once

#include <vector>

#include "runtime/screen/ScreenPart.h"

namespace runtime {

class ScreenImage;

/// Draws the images, texts and buttons below its node on top of the cameras' output. Loading screens and dialogs use it
/// during start-up, because it needs no camera, no engine service and no Lua.
///
/// The canvas's node is always at the centre of the screen, regardless of its transform. The canvas that was enabled
/// last is drawn on top. Canvases cannot be nested.
class ScreenCanvas final : public Switchable {
public:
    /// The area, in canvas units, that is always visible. A screen with another aspect ratio shows more on one axis.
    Vec2 size{960, 720};

    /// The topmost image at this position, in pixels from the bottom left, or null.
    static ScreenImage* ImageAt(Vec2 pixel);
    static bool AnyEnabled() { return !AllEnabled().empty(); }
    /// Draws all enabled canvases. The frame loop calls it after the cameras.
    static void DrawAll();

    static void Describe(TypeInfo<ScreenCanvas>& type);

private:
    using Placement = ScreenPart::Placement;

    static std::vector<ScreenCanvas*>& AllEnabled();
    void OnEnable() override;
    void OnDisable() override;

    /// Calls `visit` for each visible part, in drawing order.
    template <class Visit>
    void Walk(const Visit& visit) const;
    template <class Visit>
    static void Walk(const Node& node, const Placement& parent, const Visit& visit);
    static Placement PlacementOf(const Node& node, const ScreenPart* part, const Placement& parent);
};

}  // namespace runtime
