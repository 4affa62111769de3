#pragma once

#include "runtime/scene/Transform.h"
#include "ui/core/StreamDataBehaviour.h"

namespace runtime {
class Camera;
}

namespace LightQz {

class UISprite;

/// The movement stick. It appears where a finger first touched, follows that finger within a radius, and gives a
/// direction and a strength. It reads no input itself: scripts pass the touches on through `JoystickBridge`.
class Joystick : public StreamDataBehaviour {
public:
    /// The joystick that started last, or null.
    static inline runtime::Ref<Joystick> inst;

    // These act on `inst`. Without one they do nothing, or return zero.
    static void ClickBegin(float x, float y, float z, int32_t fingerId);
    static void TouchDragProcess(float x, float y, float z, int32_t fingerId);
    static void SetPos();
    static void ResetIfRelease(int32_t fingerId);
    static bool IsDragging() { return inst && inst->pressed; }
    /// The direction of the thumb, as a unit vector or zero.
    static runtime::Vec2 GetDirXY() { return inst ? inst->dirValue : runtime::Vec2{}; }
    static float GetThumbX() { return inst ? inst->thumbXLoc : 0; }
    static float GetThumbY() { return inst ? inst->thumbYLoc : 0; }
    /// The thumb's distance from the centre, from 0 to 1. It keeps its value after the release.
    static double GetMoveRate() { return inst ? inst->moveRate : 0; }

    // Positions are screen points.
    /// Records the finger that controls the stick, and where it touched. Nothing is shown yet.
    void clickBegin(float x, float y, float z, int32_t fingerId);
    /// Steers with the recorded finger. Its first move within the safe area shows the stick.
    void touchDragProcess(float x, float y, float z, int32_t fingerId);
    /// Steers with any finger while the stick is held.
    void dragProcess(float x, float y, float z);
    /// Shows the stick at the recorded position and marks it as held.
    void setPos();
    void resetIfRelease(int32_t fingerId);

    void Start() override;
    static void Describe(runtime::TypeInfo<Joystick>& type);

    /// The space in which the joystick's node is placed.
    runtime::Ref<runtime::Transform> parentTrans;
    /// The ring, which is turned to point in the stick's direction.
    runtime::Ref<UISprite> texArea;
    /// The thumb.
    runtime::Ref<UISprite> texTouch;
    /// The range of the thumb in local units.
    float radiusPixel = 40;

private:
    /// The resting position, far outside the screen.
    static constexpr runtime::Vec3 farPos{0, 5000, 0};
    static constexpr int32_t kHideAfterMilliseconds = 180000;

    void OnDragProcess(runtime::Vec3 screenPoint);
    void reset();
    void Hide();

    runtime::Ref<runtime::Camera> uiCamera;
    runtime::Vec3 firstClickPos;
    runtime::Vec2 dirValue;
    float moveRate = 0;
    float thumbXLoc = 0, thumbYLoc = 0;
    int32_t m_fingerId = 0;
    /// The key of the timer that deactivates the node.
    int32_t intervalId = -1;
    bool pressed = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::Joystick>();
