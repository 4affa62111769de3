/*
 * Turns touches into clicks by remembering the finger that went down on the button. `Update`
 * follows that finger until it is lifted or canceled, and `IsAt` asks the canvases which image is
 * topmost, so an image in front that belongs to something else blocks the button.
 */
#include "runtime/screen/ScreenButton.h"

#include "runtime/input/Input.h"
#include "runtime/scene/Node.h"
#include "runtime/screen/ScreenCanvas.h"
#include "runtime/screen/ScreenImage.h"

namespace runtime {

static const Described<ScreenButton> describedScreenButton;

Color ScreenButton::Tint() const {
    return !Enabled() ? Color{1, 1, 1, 0.5f} : Pressed() ? Color{0.75f, 0.75f, 0.75f, 1} : kWhite;
}

bool ScreenButton::IsAt(Vec2 pixel) const {
    const ScreenImage* image = ScreenCanvas::ImageAt(pixel);
    return image != nullptr && image->GetNode().GetAbove<ScreenButton>() == this;
}

void ScreenButton::Update() {
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == TouchPhase::Began && !Pressed() && IsAt(touch.position)) {
            finger_ = touch.finger;
        } else if (touch.finger != finger_) {
            continue;
        } else if (touch.phase == TouchPhase::Canceled) {
            finger_ = -1;
        } else if (touch.phase == TouchPhase::Ended) {
            // The press is cleared before the click is raised, because the members may be gone
            // once a handler has run.
            finger_ = -1;
            if (IsAt(touch.position)) {
                onClick();
                return;  // A click handler may have destroyed the button.
            }
        }
    }
}

void ScreenButton::Describe(TypeInfo<ScreenButton>& type) {
    type.Name("NativeEngine.ScreenButton").Base<Behaviour>();
}

}  // namespace runtime
