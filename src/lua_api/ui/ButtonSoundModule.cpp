#include "runtime/lua/Module.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/controls/button/UIButton.h"

namespace luaBridge {

namespace {

/// Adds the overload that takes a button, a class that the module's own folder does not know.
const auto kButtonSoundModule =
    runtime::lua::Module("ZUroz.CsCallLuaMgr").Function("OnButtonClickSound", [](LightQz::UIButton& button) {
        ZUroz::CsCallLuaMgr::OnButtonClickSound(button.normalSprite());
    });

}  // namespace

}  // namespace luaBridge
