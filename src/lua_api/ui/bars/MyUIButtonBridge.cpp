/*
 * Gives Lua access to a button with a caption, a background and an extra sprite, whose looks can
 * differ by state. A single chain of registrations, run during static initialisation, ties each
 * Lua name to a method, a field or a small lambda. Scripts use the field entries to set the looks
 * for hover, press and disabled, and the method entries to change the text or the state.
 */
#include "lua_api/ui/WidgetBridge.h"
#include "ui/core/image/UISprite.h"
#include "ui/widgets/button/MyUIButton.h"

namespace luaBridge {

namespace {

using ZUroz::MyUIButton;

// The strings are what scripts look up, so they must stay the same even if a member is renamed;
// "TextPress", for instance, maps to `textPressed`. Entries with a field alone name no setter
// method, unlike `SetText` and `SetState`. `SetExtraSprite` needs a lambda because the name goes
// to another object, the sprite in `extraSprite`, which must be assigned before the call.
// `SetTextColor` has no matching getter.
const auto kMyUIButtonBridge =
    WidgetBridge<MyUIButton>("MyUIButtonBridge")
        .Function("SetText", &MyUIButton::SetText)
        // (state, immediate): an `eState`.
        .Function("SetState", &MyUIButton::SetState)
        .Function("SetExtraSprite",
                  [](MyUIButton& button, const std::string& name) { button.extraSprite->SetspriteName(name); })
        .Setter("SetTextColor", &MyUIButton::defaultTextColor)
        .Function("UpdateDefaultTextColor", &MyUIButton::UpdateDefaultTextColor)
        // Whether the caption and the background look different in each state. If not, they look normal.
        .GetSet("HoverChange", &MyUIButton::hoverChange)
        .GetSet("PressChange", &MyUIButton::pressChange)
        .GetSet("DisabledChange", &MyUIButton::disabledChange)
        .GetSet("HoverBgChange", &MyUIButton::hoverBgChange)
        .GetSet("PressBgChange", &MyUIButton::pressBgChange)
        .GetSet("DisabledBgChange", &MyUIButton::disabledBgChange)
        .GetSet("TextHover", &MyUIButton::textHover)
        .GetSet("TextPress", &MyUIButton::textPressed)
        .GetSet("TextDisabled", &MyUIButton::textDisabled)
        .GetSet("TextEffectColorHover", &MyUIButton::textEffectColorHover)
        .GetSet("TextEffectColorPress", &MyUIButton::textEffectColorPressed)
        .GetSet("TextEffectColorDisabled", &MyUIButton::textEffectColorDisabled)
        // The offsets of the caption in each state, in pixels.
        .GetSet("TextHoverOffsetX", &MyUIButton::textHoverOffsetX)
        .GetSet("TextPressOffsetX", &MyUIButton::textPressedOffsetX)
        .GetSet("TextDisabledOffsetX", &MyUIButton::textDisabledOffsetX)
        .GetSet("TextHoverOffsetY", &MyUIButton::textHoverOffsetY)
        .GetSet("TextPressOffsetY", &MyUIButton::textPressedOffsetY)
        .GetSet("TextDisabledOffsetY", &MyUIButton::textDisabledOffsetY)
        // These are only stored.
        .GetSet("TextEffectXHover", &MyUIButton::textEffectXHover)
        .GetSet("TextEffectXPress", &MyUIButton::textEffectXPressed)
        .GetSet("TextEffectXDisabled", &MyUIButton::textEffectXDisabled)
        .GetSet("TextEffectYHover", &MyUIButton::textEffectYHover)
        .GetSet("TextEffectYPress", &MyUIButton::textEffectYPressed)
        .GetSet("TextEffectYDisabled", &MyUIButton::textEffectYDisabled);

}  // namespace

}  // namespace luaBridge
