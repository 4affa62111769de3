#pragma once

#include <memory>

#include "runtime/input/Input.h"
#include "ui/core/UIEnum.h"
#include "ui/core/panel/RealTime.h"

namespace runtime {
class Camera;
}

namespace LightQz {

/// The state of one pointer: a finger, a mouse button or the controller. `UICamera` updates it, and controls read it
/// through `UICamera::currentTouch` while they handle an event. Positions are pixels from the bottom left.
struct UICameraMouseOrTouch {
    /// Seconds since the press.
    float deltaTime() const { return static_cast<float>(RealTime::time() - pressTime); }
    bool isOverUI() const { return static_cast<bool>(current); }

    /// It is 0 for a mouse button that has been pressed, and -1 for the controller.
    int32_t fingerID = -1;
    int32_t key = 0;
    runtime::Vec2 pos, lastPos;
    /// The movement since the previous frame and since the press.
    runtime::Vec2 delta, totalDelta;
    runtime::Ref<runtime::Camera> pressedCam;
    /// The results of the previous and of the latest hit test.
    runtime::Ref<runtime::Node> last, current;
    runtime::Ref<runtime::Node> pressed, dragged;
    double pressTime = 0;
    double clickTime = 0;
    UIEnum::eClickNotification clickNotification = UIEnum::eClickNotification::eAlways;
    /// The record is new, so its first frame counts as a press.
    bool touchBegan = true;
    bool pressStarted = false;
    bool dragStarted = false;
    /// The number of coming frames in which the mouse counts as not moving.
    int32_t ignoreDelta = 0;
};

/// Records are shared, because a dragged item keeps its finger's record and a handler may remove the touch.
using PointerRecord = std::shared_ptr<UICameraMouseOrTouch>;

/// A touch as the `UICamera::GetInputTouch` hook reports it.
struct UICameraTouch {
    int32_t fingerId = 0;
    runtime::TouchPhase phase = runtime::TouchPhase::Began;
    runtime::Vec2 position;
    int32_t tapCount = 0;
};

}  // namespace LightQz
