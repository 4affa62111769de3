#pragma once

#include <string_view>

#include "ui/controls/button/UIButton.h"

namespace LightQz {
class UILabel;
}

namespace ZUroz {

/// A button whose caption, background and extra sprite follow its state. All three parts are optional. UI data and Lua
/// set the look of each state; a change shows when the state is next set.
class MyUIButton : public LightQz::UIButton {
public:
    void SetState(LightQz::UIEnum::eState newState, bool immediate) override;
    void SetText(std::string_view value);
    /// Sets the caption's normal colour, and shows it if the button is in the normal state.
    void UpdateDefaultTextColor(runtime::Color color);

    static void Describe(runtime::TypeInfo<MyUIButton>& type);

    runtime::Ref<LightQz::UILabel> text;
    runtime::Ref<LightQz::UISprite> bgSprite;
    /// It is shown only in the disabled state.
    runtime::Ref<LightQz::UISprite> extraSprite;
    /// Show the background only in the pressed and the disabled state.
    bool isHideBg = false;

    // The caption. In a state whose flag is off, it has its normal look. Offsets are in pixels.
    bool hoverChange = false, pressChange = false, disabledChange = false;
    runtime::Color textHover{0, 0, 0, 1}, textPressed{0, 0, 0, 1}, textDisabled{0.5f, 0.5f, 0.5f, 1};
    runtime::Color textEffectColorHover{0, 0, 0, 1};
    runtime::Color textEffectColorPressed{0, 0, 0, 1};
    runtime::Color textEffectColorDisabled{0, 0, 0, 1};
    int32_t textHoverOffsetX = 0, textPressedOffsetX = 0, textDisabledOffsetX = 0;
    int32_t textHoverOffsetY = 0, textPressedOffsetY = 0, textDisabledOffsetY = 0;
    /// The normal colour. It is taken from the caption when the button is first used.
    runtime::Color defaultTextColor;
    // These are only stored for Lua.
    int32_t textEffectXHover = 0, textEffectXPressed = 0, textEffectXDisabled = 0;
    int32_t textEffectYHover = 0, textEffectYPressed = 0, textEffectYDisabled = 0;

    // The background. In a state whose flag is off, it has its normal position.
    bool hoverBgChange = false, pressBgChange = false, disabledBgChange = false;
    int32_t bgHoverOffsetX = 0, bgPressedOffsetX = 0, bgDisabledOffsetX = 0;
    int32_t bgHoverOffsetY = 0, bgPressedOffsetY = 0, bgDisabledOffsetY = 0;

protected:
    void OnInit() override;

private:
    void StyleText(LightQz::UIEnum::eState shown);
    void PlaceBackground(LightQz::UIEnum::eState shown);

    runtime::Vec3 defaultTextPos, defaultBgPos;
    runtime::Color defaultTextEffectColor;
    /// The first state leaves the visibility of the background as it is.
    bool m_isFirstInit = true;
};

}  // namespace ZUroz

extern template const runtime::Type& runtime::TypeOf<ZUroz::MyUIButton>();
