/*
 * Gives the caption and the background of a button their look in each state. OnInit records the
 * normal look from the parts themselves, and SetState applies the look of the new state once the
 * base class has done its work. Each look is computed from the recorded one and not from what is
 * on screen, so offsets do not add up over many changes. UpdateDefaultTextColor may run before
 * OnInit, and then records what it needs itself.
 */
#include "ui/widgets/button/MyUIButton.h"

#include <cmath>

#include "ui/core/image/UISprite.h"
#include "ui/text/UILabel.h"

template const runtime::Type& runtime::TypeOf<ZUroz::MyUIButton>();

namespace ZUroz {

static const runtime::Described<MyUIButton> describedMyUIButton;

using LightQz::UIEnum::eState;

namespace {

// Adds the offset to the normal position and cuts the result towards zero: 10.6 with an offset of
// -2 gives 8, and -3.7 with no offset gives -3. The z coordinate becomes 0 whatever it was.
void PlaceOnWholePixels(runtime::Component& part, runtime::Vec3 normal, int32_t offsetX, int32_t offsetY) {
    part.Transform().SetLocalPosition(
        {std::trunc(normal.x + static_cast<float>(offsetX)), std::trunc(normal.y + static_cast<float>(offsetY)), 0});
}

}  // namespace

void MyUIButton::Describe(runtime::TypeInfo<MyUIButton>& type) {
    type.Name("WgtExtend.List.MyUIButton")
        .Base<UIButton>()
        .Field("text", &MyUIButton::text)
        .Field("bgSprite", &MyUIButton::bgSprite)
        .Field("extraSprite", &MyUIButton::extraSprite)
        .Field("isHideBg", &MyUIButton::isHideBg)
        .Field("hoverChange", &MyUIButton::hoverChange)
        .Field("pressChange", &MyUIButton::pressChange)
        .Field("disabledChange", &MyUIButton::disabledChange)
        .Field("hoverBgChange", &MyUIButton::hoverBgChange)
        .Field("pressBgChange", &MyUIButton::pressBgChange)
        .Field("disabledBgChange", &MyUIButton::disabledBgChange)
        .Field("textHover", &MyUIButton::textHover)
        .Field("textPressed", &MyUIButton::textPressed)
        .Field("textDisabled", &MyUIButton::textDisabled)
        .Field("textHoverOffsetX", &MyUIButton::textHoverOffsetX)
        .Field("textPressedOffsetX", &MyUIButton::textPressedOffsetX)
        .Field("textDisabledOffsetX", &MyUIButton::textDisabledOffsetX)
        .Field("textHoverOffsetY", &MyUIButton::textHoverOffsetY)
        .Field("textPressedOffsetY", &MyUIButton::textPressedOffsetY)
        .Field("textDisabledOffsetY", &MyUIButton::textDisabledOffsetY)
        .Field("bgHoverOffsetX", &MyUIButton::bgHoverOffsetX)
        .Field("bgPressedOffsetX", &MyUIButton::bgPressedOffsetX)
        .Field("bgDisabledOffsetX", &MyUIButton::bgDisabledOffsetX)
        .Field("bgHoverOffsetY", &MyUIButton::bgHoverOffsetY)
        .Field("bgPressedOffsetY", &MyUIButton::bgPressedOffsetY)
        .Field("bgDisabledOffsetY", &MyUIButton::bgDisabledOffsetY)
        .Field("textEffectColorHover", &MyUIButton::textEffectColorHover)
        .Field("textEffectColorPressed", &MyUIButton::textEffectColorPressed)
        .Field("textEffectColorDisabled", &MyUIButton::textEffectColorDisabled)
        .Field("textEffectXHover", &MyUIButton::textEffectXHover)
        .Field("textEffectXPressed", &MyUIButton::textEffectXPressed)
        .Field("textEffectXDisabled", &MyUIButton::textEffectXDisabled)
        .Field("textEffectYHover", &MyUIButton::textEffectYHover)
        .Field("textEffectYPressed", &MyUIButton::textEffectYPressed)
        .Field("textEffectYDisabled", &MyUIButton::textEffectYDisabled);
}

void MyUIButton::OnInit() {
    UIButton::OnInit();
    // Whatever the parts show at this moment becomes the look to which the other states return.
    if (text) {
        defaultTextColor = text->color();
        defaultTextPos = text->Transform().LocalPosition();
        defaultTextEffectColor = text->effectColor();
    }
    if (bgSprite) {
        defaultBgPos = bgSprite->Transform().LocalPosition();
        bgSprite->GetNode().SetActive(!isHideBg);
    }
    if (extraSprite) {
        extraSprite->GetNode().SetActive(false);
    }
}

void MyUIButton::SetText(std::string_view value) {
    if (text) {
        text->Settext(value);
    }
}

void MyUIButton::UpdateDefaultTextColor(runtime::Color color) {
    if (!text) {
        return;
    }
    defaultTextColor = color;
    // A zero position is taken to mean that none has been recorded yet. Without this, StyleText
    // would move the caption to its parent's origin.
    if (defaultTextPos == runtime::Vec3{}) {
        defaultTextPos = text->Transform().LocalPosition();
    }
    // Until then the effect colour may not have been read either, and StyleText would replace the
    // caption's own with an unset one.
    if (!mInitDone) {
        defaultTextEffectColor = text->effectColor();
    }
    if (mState == eState::eNormal) {
        StyleText(mState);
    }
}

void MyUIButton::SetState(eState newState, bool immediate) {
    UIButton::SetState(newState, immediate);
    if (text) {
        StyleText(newState);
    }
    if (extraSprite) {
        extraSprite->GetNode().SetActive(newState == eState::eDisabled);
    }
    if (bgSprite) {
        PlaceBackground(newState);
        // The exchange clears the flag as it reads it, so just the first call with a background
        // skips this. After that, `isHideBg` hides the background again whenever the button
        // returns to normal or hover.
        if (!std::exchange(m_isFirstInit, false)) {
            bgSprite->GetNode().SetActive(!isHideBg || newState == eState::ePressed || newState == eState::eDisabled);
        }
    }
}

// Applies position, colour and effect colour together, so that nothing of the previous state
// remains. A state whose flag is off ends in the last branch, like the normal one. The caller must
// have checked that there is a caption.
void MyUIButton::StyleText(eState shown) {
    const auto style = [this](int32_t offsetX, int32_t offsetY, runtime::Color color, runtime::Color effectColor) {
        PlaceOnWholePixels(*text, defaultTextPos, offsetX, offsetY);
        text->Setcolor(color);
        text->SeteffectColor(effectColor);
    };
    if (shown == eState::eHover && hoverChange) {
        style(textHoverOffsetX, textHoverOffsetY, textHover, textEffectColorHover);
    } else if (shown == eState::ePressed && pressChange) {
        style(textPressedOffsetX, textPressedOffsetY, textPressed, textEffectColorPressed);
    } else if (shown == eState::eDisabled && disabledChange) {
        style(textDisabledOffsetX, textDisabledOffsetY, textDisabled, textEffectColorDisabled);
    } else {
        style(0, 0, defaultTextColor, defaultTextEffectColor);
    }
}

// Works as StyleText does, for the position alone. With a normal x of 12 and a pressed offset of
// 3, pressing puts the background at 15, and the normal state puts it back at 12.
void MyUIButton::PlaceBackground(eState shown) {
    if (shown == eState::eHover && hoverBgChange) {
        PlaceOnWholePixels(*bgSprite, defaultBgPos, bgHoverOffsetX, bgHoverOffsetY);
    } else if (shown == eState::ePressed && pressBgChange) {
        PlaceOnWholePixels(*bgSprite, defaultBgPos, bgPressedOffsetX, bgPressedOffsetY);
    } else if (shown == eState::eDisabled && disabledBgChange) {
        PlaceOnWholePixels(*bgSprite, defaultBgPos, bgDisabledOffsetX, bgDisabledOffsetY);
    } else {
        PlaceOnWholePixels(*bgSprite, defaultBgPos, 0, 0);
    }
}

}  // namespace ZUroz
