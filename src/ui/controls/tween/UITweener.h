#pragma once

#include <string>

#include "runtime/animation/Curve.h"
#include "runtime/scene/Node.h"
#include "ui/core/UIEnum.h"
#include "ui/input/EventDelegate.h"

namespace LightQz {

/// Base of the tweens, which animate one property of their node. It owns the timing, the easing and the finish
/// notification; a subclass applies the resulting factor in OnUpdate. A tween runs while it is enabled. Buttons, play
/// triggers and Lua start tweens with `Play` or with the `Begin` of a subclass.
class UITweener : public StreamDataBehaviour {
public:
    /// Continues from the current factor in the given direction, and runs the first step at once.
    virtual void Play(bool forward);
    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    /// Reverses a tween that has left its start, and otherwise plays it forward.
    void Toggle();
    /// Jumps to the end from which the current direction starts.
    void ResetToBeginning();
    /// Takes both ends from the current value, unless the tween is running.
    void Reset();
    /// Applies the eased value of a factor from 0 to 1, without changing the tween's own factor.
    void Sample(float factor, bool isFinished);
    virtual void SetStartToCurrentValue() {}
    virtual void SetEndToCurrentValue() {}

    float tweenFactor() const { return mFactor; }
    void SettweenFactor(float value);
    /// The change of the factor per second. It is negative in reverse.
    float amountPerDelta();
    UIEnum::eDirection direction();
    /// Sets the direction without starting the tween.
    void SetDirection(bool forward);
    /// The curve that is applied after the easing. The default is the identity, which also replaces an empty curve.
    const runtime::AnimationCurve& animationCurve() const;
    void SetanimationCurve(const runtime::AnimationCurve& curve);

    void SetOnFinished(EventCallback callback) { EventDelegate::SetCallback(onFinished, std::move(callback)); }
    void SetOnFinishedClass(const EventDelegate& entry) { EventDelegate::SetEventDelegate(onFinished, entry); }
    void AddOnFinished(const EventCallback& callback, luaBridge::CallbackId userID);
    void AddOnFinishedClass(const EventDelegate& entry) { EventDelegate::AddEventDelegate(onFinished, entry); }
    void RemoveOnFinished(const EventDelegate& entry) { EventDelegate::RemoveDelegate(onFinished, entry); }

    /// Restarts the tween of this type that an earlier call added to the node, or adds one, to play once without finish
    /// callbacks. The node's other tweens belong to its view, whose scripts play them and wait for their end. Logs and
    /// returns null if the node is being destroyed.
    template <class T>
    static T* Begin(runtime::Node& node, float duration, float delay = 0) {
        return static_cast<T*>(BeginOfType(node, runtime::TypeOf<T>(), duration, delay));
    }
    /// Returns the tween that `Begin` added to the node, or null.
    template <class T>
    static T* Begun(const runtime::Node& node) {
        return static_cast<T*>(BegunOfType(node, runtime::TypeOf<T>()));
    }

    void Start() override { DoUpdate(); }
    void Update() override;
    void FixedUpdate() override;
    static void Describe(runtime::TypeInfo<UITweener>& type);

    /// The tween whose finish callbacks are running, or null.
    static inline UITweener* current = nullptr;

    UIEnum::eUITweenerMethod method = UIEnum::eUITweenerMethod::eLinear;
    UIEnum::eUITweenerStyle style = UIEnum::eUITweenerStyle::eOnce;
    // In seconds. The duration is that of one pass.
    float delay = 0, duration = 1;
    /// Play triggers select tweens by this number.
    int32_t tweenGroup = 0;
    bool ignoreTimeScale = true;
    bool steeperCurves = false;
    /// Advance in the fixed step, always with scaled time.
    bool useFixedUpdate = false;
    // When a tween of style eOnce ends, it executes the list and then sends the message with itself as the argument.
    EventDelegateList onFinished;
    runtime::Ref<runtime::Node> evtReceiver;
    std::string callWhenFinished;

protected:
    void OnDisable() override { mStarted = false; }
    /// The factor is eased, so it can lie outside 0 to 1.
    virtual void OnUpdate(float /*factor*/, bool /*isFinished*/) {}
    /// The last step of a subclass's Begin: a tween without a duration jumps to its end and stops, without notifying.
    void FinishIfInstant();

private:
    static UITweener* BegunOfType(const runtime::Node& node, const runtime::Type& type);
    static UITweener* BeginOfType(runtime::Node& node, const runtime::Type& type, float duration, float delay);
    void DoUpdate();
    void HandleEndReached();
    void Finish();

    /// It is empty for the identity, so that most tweens neither allocate nor evaluate a curve.
    runtime::AnimationCurve mCurve;
    double mStartTime = 0;
    /// The duration for which mAmountPerDelta was computed.
    float mDuration = 0;
    float mAmountPerDelta = 1000;
    float mFactor = 0;
    bool mStarted = false;
    /// The start time has not come yet.
    bool mDelayed = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UITweener>();
