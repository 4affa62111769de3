#include "lua_api/engine/drag/DragRegistry.h"

#include <algorithm>

#include "runtime/core/Numbers.h"

namespace luaBridge {

using LightQz::UICamera;
using runtime::Input;
using runtime::Touch;

LightQz::PointerRecord FindFingerOn(const runtime::Node& node) {
    const auto& fingers = UICamera::activeTouches();
    const auto found = std::ranges::find(fingers, &node, [](const auto& finger) { return finger->pressed.Get(); });
    return found != fingers.end() ? *found : nullptr;
}

PointerPixel PointerPixel::Of(const LightQz::PointerRecord& finger) {
    runtime::Vec2 position = Input::MousePosition();
    if (finger != nullptr) {
        position = finger->pos;
        // The event camera updates the record only later in the frame, and drops it when the finger is lifted.
        const UICamera* camera = UICamera::eventHandler();
        const auto touch = std::ranges::find(Input::Touches(), finger->fingerID, &Touch::finger);
        if (touch != Input::Touches().end() && camera != nullptr && camera->allowMultiTouch &&
            UICamera::GetTouch(finger->fingerID, false) == finger) {
            position = touch->position;
        }
    } else if (!Input::Touches().empty()) {
        position = Input::Touches().front().position;
    } else if (UICamera::currentScheme() == LightQz::UIEnum::eControlScheme::eTouch) {
        // A drag outlasts its touch, and must not jump to the mouse when the finger is lifted.
        position = UICamera::lastEventPosition();
    }
    return {runtime::ToInt(position.x), runtime::ToInt(position.y)};
}

}  // namespace luaBridge
