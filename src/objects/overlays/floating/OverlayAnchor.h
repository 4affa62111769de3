#pragma once

#include "objects/engine/BoneName.h"
#include "runtime/math/Shapes.h"
#include "runtime/scene/Node.h"

namespace LightQz {

class DisplayObjectQz;

/// The point of a display object over which a floating text or a panel appears.
struct OverlayAnchor {
    /// The bone, or the body if the slot is `eMax_Bone` or empty. Without a target or a body it is the origin.
    static OverlayAnchor Of(const DisplayObjectQz* target, eBoneName bone);

    runtime::Vec3 position;
    runtime::Node* node = nullptr;  // null while the body is loading
};

/// The projection of the true world's camera, computed once for all overlays of a frame.
class OverlayView {
public:
    static OverlayView Current();

    /// The position of a point on the screen, in pixels. A point behind the camera gives one far off the screen. It is
    /// zero while the world has no camera.
    runtime::Vec2 ScreenPoint(runtime::Vec3 point) const {
        constexpr float kOffScreen = -100;
        const runtime::Vec4 clip = m_viewProjection * runtime::Vec4{point.x, point.y, point.z, 1};
        const runtime::Vec2 part = clip.w > 0
                                       ? runtime::Vec2{clip.x, clip.y} * (0.5f / clip.w) + runtime::Vec2{0.5f, 0.5f}
                                       : runtime::Vec2{kOffScreen, kOffScreen};
        return {m_pixels.x + part.x * m_pixels.width, m_pixels.y + part.y * m_pixels.height};
    }
    runtime::Vec3 ShakeBias() const { return m_shakeBias; }

private:
    runtime::Mat4 m_viewProjection;
    runtime::Rect m_pixels;
    runtime::Vec3 m_shakeBias;
};

}  // namespace LightQz
