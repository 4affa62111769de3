#pragma once

#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"

namespace LightQz {

/// The sound trigger of UI data. It keeps its settings and follows the pointer, but is silent: the scripts play the
/// sounds of the UI.
class UIPlaySound : public StreamDataBehaviour {
public:
    /// Whether it is enabled, and so is the node's button if there is one.
    bool canPlay() const;
    void Play() {}

    // The messages of the event camera.
    void OnHover(bool isOver);
    void OnPress(bool isPressed);
    void OnSelect(bool isSelected);
    void OnClick() {}

    static void Describe(runtime::TypeInfo<UIPlaySound>& type);

    runtime::Ref<runtime::Object> audioClip;
    UIEnum::eUIPlaySoundTrigger trigger = UIEnum::eUIPlaySoundTrigger::eOnClick;
    float volume = 1, pitch = 1;
    /// Whether the node is hovered or pressed, depending on the trigger.
    bool mIsOver = false;
};

/// Marks a volume slider in UI data. It listens to the slider, but the scripts set the volume.
class UISoundVolume : public StreamDataBehaviour {
public:
    void OnChange(int32_t /*useID*/) {}
    static void Describe(runtime::TypeInfo<UISoundVolume>& type);

protected:
    void Wake() override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIPlaySound>();
