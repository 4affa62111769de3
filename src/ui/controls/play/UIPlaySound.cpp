/*
 * Registers two UI data components with the type system and handles the few messages they react
 * to. The event messages arrive by name through the table in Describe. Hover and press share one
 * flag, and the trigger decides which of the two may write it, so the other leaves it alone. The
 * volume component only attaches itself to a slider on its node when it wakes.
 */
#include "ui/controls/play/UIPlaySound.h"

#include "ui/controls/bar/UISlider.h"
#include "ui/controls/button/UIButton.h"
#include "ui/input/UICamera.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIPlaySound>();

namespace LightQz {

static const runtime::Described<UIPlaySound> describedUIPlaySound;
static const runtime::Described<UISoundVolume> describedUISoundVolume;

void UIPlaySound::Describe(runtime::TypeInfo<UIPlaySound>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIPlaySound")
        .Base<StreamDataBehaviour>()
        .Field("audioClip", &UIPlaySound::audioClip)
        .Field("trigger", &UIPlaySound::trigger)
        .Field("volume", &UIPlaySound::volume)
        .Field("pitch", &UIPlaySound::pitch)
        .Message("OnHover", &UIPlaySound::OnHover)
        .Message("OnPress", &UIPlaySound::OnPress)
        .Message("OnSelect", &UIPlaySound::OnSelect)
        .Message("OnClick", &UIPlaySound::OnClick)
        .Message("Play", &UIPlaySound::Play);
}

bool UIPlaySound::canPlay() const {
    const auto* button = GetNode().Get<UIButton>();
    return Enabled() && (button == nullptr || button->GetIsEnabled());
}

void UIPlaySound::OnHover(bool isOver) {
    if (trigger == UIEnum::eUIPlaySoundTrigger::eOnMouseOver) {
        mIsOver = isOver;
    }
}

void UIPlaySound::OnPress(bool isPressed) {
    if (trigger == UIEnum::eUIPlaySoundTrigger::eOnPress) {
        mIsOver = isPressed;
    }
}

// A gain of selection counts as hovering only under the controller scheme, while a loss is passed
// on under every scheme. So with the mouse-over trigger, selecting by mouse leaves mIsOver as it
// was, but deselecting clears it.
void UIPlaySound::OnSelect(bool isSelected) {
    if (!isSelected || UICamera::currentScheme() == UIEnum::eControlScheme::eController) {
        OnHover(isSelected);
    }
}

void UISoundVolume::Describe(runtime::TypeInfo<UISoundVolume>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UISoundVolume").Base<StreamDataBehaviour>();
}

void UISoundVolume::Wake() {
    if (auto* slider = GetNode().Get<UISlider>()) {
        EventDelegate::AddCallShot(slider->onChange, runtime::Bind<&UISoundVolume::OnChange>(this),
                                   SelectCallbackId(s_DicSliderChange, &GetNode()), false);
    }
}

}  // namespace LightQz
