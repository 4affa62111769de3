#pragma once

#include <optional>

#include "runtime/scene/Node.h"
#include "ui/core/UIEnum.h"
#include "ui/core/UIWidgetContainer.h"

namespace LightQz {

class UIWidget;

/// Tints a widget, a renderer or a light according to whether its own node is hovered, pressed or disabled. It is the
/// base of `UIButton`.
class UIButtonColor : public UIWidgetContainer {
public:
    /// The colour of the normal state. It is the target's colour as loaded until it is set.
    runtime::Color defaultColor();
    void SetdefaultColor(runtime::Color value);
    void ResetDefaultColor();
    /// Initialises the button unless that has been done.
    void CacheDefaultColor();
    bool normalGray() const { return mNormalGray; }
    void SetnormalGray(bool value);
    /// Keeps the grey state that a script has given to the target, until the button enters the disabled state. A
    /// disabled button keeps it only if it has a duration.
    void HoldGray(bool value);

    virtual bool GetIsEnabled() const { return Enabled(); }
    virtual void SetIsEnabled(bool value) { SetEnabled(value); }
    UIEnum::eState state() const { return mState; }
    /// With `immediate`, a colour tween jumps to its end.
    virtual void SetState(UIEnum::eState newState, bool immediate);
    /// Applies the colour of the current state.
    void UpdateColor(bool instant);

    // The messages of the event camera.
    virtual void OnHover(bool isOver);
    virtual void OnPress(bool isPressed);
    virtual void OnDragOver() { React(UIEnum::eState::ePressed); }
    virtual void OnDragOut() { React(UIEnum::eState::eNormal); }

    void Start() override;
    static void Describe(runtime::TypeInfo<UIButtonColor>& type);

    /// The node that is tinted. Without one, no colour changes. It must be set before the first use of the button.
    runtime::Ref<runtime::Node> tweenTarget;
    runtime::Color hover{225 / 255.0f, 200 / 255.0f, 150 / 255.0f, 1};
    runtime::Color pressed{183 / 255.0f, 163 / 255.0f, 123 / 255.0f, 1};
    runtime::Color disabledColor{0.5f, 0.5f, 0.5f, 1};
    /// The widget's grey state in each state. It applies only without a duration.
    bool hoverGray = false, pressGray = false, disabledGray = false;
    /// The length of the colour tween in seconds.
    float duration = 0;

protected:
    /// Finds the target and its normal look. It runs when the button is first used.
    virtual void OnInit();
    void OnEnable() override;
    void OnDisable() override;

    runtime::Color mStartingColor, mDefaultColor;
    runtime::Ref<UIWidget> mWidget;
    UIEnum::eState mState = UIEnum::eState::eNormal;
    bool mInitDone = false;
    bool mNormalGray = false;

private:
    struct Look {
        runtime::Color color;
        bool gray;
    };
    Look LookOfState() const;
    /// Enters the state if the button is enabled and has a target.
    void React(UIEnum::eState newState);

    std::optional<bool> mHeldGray;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIButtonColor>();
