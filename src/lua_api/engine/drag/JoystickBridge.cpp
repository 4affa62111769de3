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
                                 // (x, y, z, fingerId): records the finger that holds the stick, and the screen
                                 // position where it touched.
                                 .Function("ClickBegin", &Joystick::ClickBegin)
                                 // (x, y, z, fingerId): steers to the screen position, if this finger holds the stick.
                                 .Function("TouchDragProcess", &Joystick::TouchDragProcess)
                                 // Shows the stick at the recorded position.
                                 .Function("SetPos", &Joystick::SetPos)
                                 // (fingerId): releases the stick, if this finger holds it.
                                 .Function("ResetIfRelease", &Joystick::ResetIfRelease)
                                 .Function("IsDraging", &Joystick::IsDragging)
                                 .Function("GetMoveDir", &GetMoveDir)
                                 // The direction on the screen, as a unit vector or zero.
                                 .Function("GetDirXY", &Joystick::GetDirXY)
                                 // The position of the thumb, relative to the centre of the stick.
                                 .Function("GetThumbX", &Joystick::GetThumbX)
                                 .Function("GetThumbY", &Joystick::GetThumbY)
                                 // The distance of the thumb from the centre, from 0 to 1. The release does not
                                 // change it.
                                 .Function("GetMoveRate", &Joystick::GetMoveRate);

}  // namespace
}  // namespace luaBridge
