#include "render/camera/RenderSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"
#include "ui/facade/drag/Joystick.h"

namespace luaBridge {
namespace {

using LightQz::Joystick;

/// Returns the joystick's direction in the world, as the main camera sees it.
runtime::Vec3 GetMoveDir() {
    const runtime::Vec2 direction = Joystick::GetDirXY();
    const runtime::Mat4 cameraToWorld = runtime::Required(LightQz::RenderSingleton::Inst)
                                            ._GetCameraWorldMatByWorldType(LightQz::eWorldType::eTrueWorld);
    return runtime::Normalize(cameraToWorld.Direction({direction.x, direction.y, 0}));
}

const auto kJoystickBridge = runtime::lua::Module("luaBridge.joystick.JoystickBridge")
                                 .Function("ClickBegin", &Joystick::ClickBegin)
                                 .Function("TouchDragProcess", &Joystick::TouchDragProcess)
                                 .Function("SetPos", &Joystick::SetPos)
                                 .Function("ResetIfRelease", &Joystick::ResetIfRelease)
                                 .Function("IsDraging", &Joystick::IsDragging)
                                 .Function("GetMoveDir", &GetMoveDir)
                                 .Function("GetDirXY", &Joystick::GetDirXY)
                                 .Function("GetThumbX", &Joystick::GetThumbX)
                                 .Function("GetThumbY", &Joystick::GetThumbY)
                                 .Function("GetMoveRate", &Joystick::GetMoveRate);

}  // namespace
}  // namespace luaBridge
