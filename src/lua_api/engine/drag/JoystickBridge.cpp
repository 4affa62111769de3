#include "runtime/lua/Module.h"
#include "ui/facade/drag/Joystick.h"

namespace luaBridge {
namespace {

using LightQz::Joystick;

const auto kJoystickBridge = runtime::lua::Module("luaBridge.joystick.JoystickBridge")
                                 .Function("ClickBegin", &Joystick::ClickBegin)
                                 .Function("TouchDragProcess", &Joystick::TouchDragProcess)
                                 .Function("SetPos", &Joystick::SetPos)
                                 .Function("ResetIfRelease", &Joystick::ResetIfRelease)
                                 .Function("IsDraging", &Joystick::IsDragging)
                                 .Function("GetDirXY", &Joystick::GetDirXY)
                                 .Function("GetThumbX", &Joystick::GetThumbX)
                                 .Function("GetThumbY", &Joystick::GetThumbY)
                                 .Function("GetMoveRate", &Joystick::GetMoveRate);

}  // namespace
}  // namespace luaBridge
