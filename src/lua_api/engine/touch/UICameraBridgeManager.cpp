// The Lua module that answers questions about the pointer, and converts between world and screen positions.

#include <optional>
#include <string>

#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"
#include "runtime/lua/Module.h"
#include "runtime/scene/Node.h"
#include "ui/input/UICamera.h"

namespace luaBridge {
namespace {

using LightQz::UICamera;

runtime::Vec3 LastEventPosition() {
    const runtime::Vec2 position = UICamera::lastEventPosition();
    return {position.x, position.y, 0};
}

std::optional<std::string> GetHoveredObjectName() {
    const runtime::Node* hovered = UICamera::hoveredObject();
    return hovered != nullptr ? std::optional(hovered->Name()) : std::nullopt;
}

template <runtime::Camera* (*FindCamera)()>
runtime::Vec3 WorldToScreenPoint(float x, float y, float z) {
    return runtime::Required(FindCamera()).WorldToScreen({x, y, z});
}

template <runtime::Camera* (*FindCamera)()>
runtime::Vec3 ScreenToWorldPoint(float x, float y, float z) {
    return runtime::Required(FindCamera()).ScreenToWorld({x, y, z});
}

const auto kUICameraBridgeManager = runtime::lua::Module("luaBridge.manager.UICameraBridgeManager")
                                        // Whether a pointer is on a widget.
                                        .Function("IsOverUI", &UICamera::isOverUI)
                                        // (fingerId)
                                        .Function("IsOverUIFinger", &UICamera::IsOverUIFinger)
                                        .Function("ExistCurrentTouch", [] { return UICamera::currentTouch != nullptr; })
                                        .Function("CurrentTouchID", [] { return UICamera::currentTouchID; })
                                        .Function("LastWorldPosition", [] { return UICamera::lastWorldPosition; })
                                        // The pointer's last position on the screen, with z = 0.
                                        .Function("LastEventPosition", &LastEventPosition)
                                        .Function("GetHoveredObjectName", &GetHoveredObjectName)
                                        // These two use the camera that draws the UI.
                                        .Function("WorldToScreenPoint", &WorldToScreenPoint<&UICamera::mainCamera>)
                                        .Function("ScreenToWorldPoint", &ScreenToWorldPoint<&UICamera::mainCamera>)
                                        // These two use the camera that draws the game's world. z is the distance from
                                        // the camera.
                                        .Function("WorldToScreenPoint2", &WorldToScreenPoint<&runtime::Camera::Main>)
                                        .Function("ScreenToWorldPoint2", &ScreenToWorldPoint<&runtime::Camera::Main>);

}  // namespace
}  // namespace luaBridge
