#pragma once

#include <string>
#include <vector>

#include "runtime/scene/Node.h"
#include "ui/core/UIWidgetContainer.h"
#include "ui/input/EventDelegate.h"

namespace runtime {
class ClipPlayer;
class Animator;
}  // namespace runtime

namespace LightQz {

class UITweener;
class UIWidget;

/// A check box, or a radio button if it has a group. A click flips it. It shows its state through the alpha of a
/// sprite and through an animation or a tween, and announces each change, including its initial state.
class UIToggle : public UIWidgetContainer {
public:
    using Validate = runtime::Delegate<bool(bool state)>;

    /// Until the toggle has started, its value is `startsActive`.
    bool value() const { return mStarted ? mIsActive : startsActive; }
    /// It does not switch a radio button off, unless `optionCanBeNone` is set.
    void Setvalue(bool state);
    bool isChecked() const { return value(); }
    void SetisChecked(bool state) { Setvalue(state); }
    /// Switching on first switches the rest of the group off. A change is not announced during another announcement.
    void Set(bool state, bool notify);
    bool isColliderEnabled() const;

    /// The enabled toggles, in the order of enabling.
    static const std::vector<UIToggle*>& list();
    /// Returns the group's first enabled toggle that is on or has not started, or null.
    static UIToggle* GetActiveToggle(int32_t group);

    void OnClick();
    void Start() override;
    static void Describe(runtime::TypeInfo<UIToggle>& type);

    /// The toggle whose change is being announced, or null.
    static inline UIToggle* current = nullptr;

    /// The radio group. It is shared by all views; 0 makes the toggle independent.
    int32_t group = 0;
    bool startsActive = false;
    bool optionCanBeNone = false;
    /// It refuses a change by returning false.
    Validate validator;
    EventDelegateList onChange;

    /// It is visible while the toggle is on, or while it is off if `invertSpriteState` is set.
    runtime::Ref<UIWidget> activeSprite;
    bool invertSpriteState = false;
    // The first of these that is set plays forward for on and in reverse for off.
    runtime::Ref<runtime::Animator> animator;
    runtime::Ref<runtime::ClipPlayer> activeAnimation;
    runtime::Ref<UITweener> tween;
    /// Show a new state without a transition.
    bool instantTween = false;

    // The fields of older UI data. The message is sent, with the state, only if `onChange` has no valid entry.
    bool startsChecked = false;
    runtime::Ref<runtime::Node> evenReceiver;
    std::string functionName = "OnActivate";
    // These are loaded but not used.
    runtime::Ref<UIWidget> checkSprite;
    runtime::Ref<runtime::ClipPlayer> checkAnimation;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    /// Stores the state in which the toggle will start.
    void ChooseStart(bool state);
    /// Whether another toggle of the group that is about to start was chosen after this one.
    bool IsOutranked() const;
    void SwitchOffOthers();
    void Announce();
    void FadeSprite(bool instant);
    void PlayTransition(bool instant);
    bool SkipsTransitions() const;

    /// The last fade of the active sprite.
    runtime::Ref<UITweener> mFade;
    /// Counts the toggles that were switched on before their start, so that the last one wins over the others of its
    /// group and over the one that is on in the template. 0 if this one was not.
    int32_t mChoice = 0;
    bool mIsActive = true;
    bool mStarted = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIToggle>();
