#include "lua_api/engine/drag/DragRegistry.h"

#include "runtime/core/Numbers.h"
#include "runtime/input/Input.h"
#include "ui/input/UICamera.h"

namespace luaBridge {

PointerPixel PointerPixel::Current() {
    using LightQz::UICamera;
    runtime::Vec2 position = runtime::Input::MousePosition();
    if (!runtime::Input::Touches().empty()) {
        position = runtime::Input::Touches().front().position;
    } else if (UICamera::currentScheme() == LightQz::UIEnum::eControlScheme::eTouch) {
        // A drag outlasts its touch, and must not jump to the mouse when the finger is lifted.
        position = UICamera::lastEventPosition();
    }
    return {runtime::ToInt(position.x), runtime::ToInt(position.y)};
}

}  // namespace luaBridge
