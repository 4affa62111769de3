/*
 * Moves a factor between 0 and 1 over time and passes the eased result to OnUpdate, where derived
 * tweens apply it. Update or FixedUpdate leads to DoUpdate, which waits for the delay, advances
 * the factor and leaves loops, turns and the end to HandleEndReached. The size of mAmountPerDelta
 * is the speed and its sign the direction. After BeginOfType, the ends must be set before
 * FinishIfInstant is called, since that may apply the end value at once.
 */
#include "ui/controls/tween/UITweener.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Scope.h"
#include "runtime/scene/LifeCycle.h"
#include "ui/core/WgtTools.h"

template const runtime::Type& runtime::TypeOf<LightQz::UITweener>();

namespace LightQz {

using UIEnum::eUITweenerMethod;
using UIEnum::eUITweenerStyle;

namespace {

const runtime::Described<UITweener> describedUITweener;

/// The speed that stands for a duration of 0.
constexpr float kInstantAmountPerDelta = 1000;

// An empty mCurve stands for this curve, which lets the running code skip the lookup.
const runtime::AnimationCurve& IdentityCurve() {
    static const runtime::AnimationCurve curve = runtime::AnimationCurve::Linear(0, 0, 1, 1);
    return curve;
}

float Squared(float value) {
    return value * value;
}

// Joins four parabolas that meet at about 1. At x = 0.727272 the third gives 7.5625 * 0.0909² +
// 0.9375 = 1. The dips between the joins reach 0.75, 0.9375 and 0.984375.
float Bounce(float x) {
    if (x < 0.363636f) {
        return 7.5685f * Squared(x);
    }
    if (x < 0.727272f) {
        return 7.5625f * Squared(x - 0.545454f) + 0.75f;
    }
    if (x < 0.90909f) {
        return 7.5625f * Squared(x - 0.818181f) + 0.9375f;
    }
    return 7.5625f * Squared(x - 0.9545454f) + 0.984375f;
}

float Ease(eUITweenerMethod method, bool steeper, float v) {
    using runtime::kPi;
    switch (method) {
        // At v = 0.5 this gives 0.293, or 0.086 when steeper. eEaseOut mirrors it with 0.707 and
        // 0.914.
        case eUITweenerMethod::eEaseIn: v = 1 - std::sin(kPi / 2 * (1 - v)); return steeper ? Squared(v) : v;
        case eUITweenerMethod::eEaseOut: v = std::sin(kPi / 2 * v); return steeper ? 1 - Squared(1 - v) : v;
        case eUITweenerMethod::eEaseInOut: {
            v -= std::sin(2 * kPi * v) / (2 * kPi);
            const float centered = 2 * v - 1;
            // Squares the distance to the nearer end, and copysign restores the half. An input of
            // 0.25 is 0.091 after the sine, centered is -0.818, and the steeper result is 0.017.
            return steeper ? std::copysign(1 - Squared(1 - std::abs(centered)), centered) * 0.5f + 0.5f : v;
        }
        case eUITweenerMethod::eBounceIn: return Bounce(v);
        case eUITweenerMethod::eBounceOut: return 1 - Bounce(1 - v);
        default: return v;
    }
}

/// The group of the tweens that `Begin` adds. No play trigger selects it.
constexpr int32_t kBegunGroup = std::numeric_limits<int32_t>::min();

}  // namespace

void UITweener::Describe(runtime::TypeInfo<UITweener>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Tweening.UITweener")
        .Base<StreamDataBehaviour>()
        .Field("method", &UITweener::method)
        .Field("style", &UITweener::style)
        .Property("animationCurve", &UITweener::animationCurve, &UITweener::SetanimationCurve)
        .Field("ignoreTimeScale", &UITweener::ignoreTimeScale)
        .Field("delay", &UITweener::delay)
        .Field("duration", &UITweener::duration)
        .Field("steeperCurves", &UITweener::steeperCurves)
        .Field("tweenGroup", &UITweener::tweenGroup)
        .Field("useFixedUpdate", &UITweener::useFixedUpdate)
        .Field("onFinished", &UITweener::onFinished)
        .Field("evtReceiver", &UITweener::evtReceiver)
        .Field("callWhenFinished", &UITweener::callWhenFinished)
        .Computed("tweenFactor", &UITweener::tweenFactor, &UITweener::SettweenFactor)
        .Message("PlayForward", &UITweener::PlayForward)
        .Message("PlayReverse", &UITweener::PlayReverse)
        .Message("Toggle", &UITweener::Toggle)
        .Message("ResetToBeginning", &UITweener::ResetToBeginning)
        .Message("Reset", &UITweener::Reset)
        .Message("SetStartToCurrentValue", &UITweener::SetStartToCurrentValue)
        .Message("SetEndToCurrentValue", &UITweener::SetEndToCurrentValue);
}

// Settings.

void UITweener::SettweenFactor(float value) {
    mFactor = std::clamp(value, 0.0f, 1.0f);
}

float UITweener::amountPerDelta() {
    // duration can be changed as a plain field, so the speed is brought up to date when it is
    // read. The sign is kept: in reverse, a duration of 2 gives -0.5.
    if (duration != mDuration) [[unlikely]] {
        mDuration = duration;
        mAmountPerDelta = std::copysign(duration != 0 ? 1 / duration : kInstantAmountPerDelta, mAmountPerDelta);
    }
    return mAmountPerDelta;
}

UIEnum::eDirection UITweener::direction() {
    return amountPerDelta() < 0 ? UIEnum::eDirection::eReverse : UIEnum::eDirection::eForward;
}

void UITweener::SetDirection(bool forward) {
    mAmountPerDelta = std::copysign(amountPerDelta(), forward ? 1.0f : -1.0f);
}

const runtime::AnimationCurve& UITweener::animationCurve() const {
    return mCurve.Keys().empty() ? IdentityCurve() : mCurve;
}

void UITweener::SetanimationCurve(const runtime::AnimationCurve& curve) {
    // A linear curve is stored as an empty one, so that DoUpdate can still take its short path.
    mCurve = curve.Keys() == IdentityCurve().Keys() ? runtime::AnimationCurve() : curve;
}

void UITweener::AddOnFinished(const EventCallback& callback, luaBridge::CallbackId userID) {
    EventDelegate::AddCallShot(onFinished, callback, userID, false);
}

// Starting.

void UITweener::Play(bool forward) {
    SetDirection(forward);
    if (!Enabled()) {
        SetEnabled(true);
        // Only a disabled tween waits for its delay again; a running one carries on. The factor is
        // kept in both cases.
        mStarted = false;
    }
    DoUpdate();
}

void UITweener::Toggle() {
    // At the start it goes forward, otherwise it turns round: a tween at 0.4 on its way forward
    // now runs back.
    SetDirection(mFactor <= 0 || amountPerDelta() < 0);
    SetEnabled(true);
}

void UITweener::ResetToBeginning() {
    mStarted = false;
    mFactor = amountPerDelta() < 0 ? 1 : 0;
    // Shows the starting state without enabling the tween or reporting a finish.
    Sample(mFactor, false);
}

void UITweener::Reset() {
    if (!mStarted) {
        SetStartToCurrentValue();
        SetEndToCurrentValue();
    }
}

UITweener* UITweener::BegunOfType(const runtime::Node& node, const runtime::Type& type) {
    for (runtime::Component* component : node.Components()) {
        // Matching the group keeps Begin from taking over tweens that were set up in other ways.
        // The type must derive from UITweener for the casts to hold.
        if (component != nullptr && !LifeOf(component).destroyPending && type.Matches(component) &&
            static_cast<UITweener*>(component)->tweenGroup == kBegunGroup) {
            return static_cast<UITweener*>(component);
        }
    }
    return nullptr;
}

UITweener* UITweener::BeginOfType(runtime::Node& node, const runtime::Type& type, float duration, float delay) {
    UITweener* tween = BegunOfType(node, type);
    if (tween == nullptr) {
        if (LifeOf(&node).destroying) {
            runtime::Log::Error("Unable to add  to " + WgtTools::GetHierarchy(&node) + " " + node.Name());
            // Derived Begin functions have to expect null here.
            return nullptr;
        }
        tween = static_cast<UITweener*>(node.Add(type));
        tween->tweenGroup = kBegunGroup;
    }
    tween->mStarted = false;
    tween->mFactor = 0;
    // Setting mDuration as well stops amountPerDelta from recalculating, so the speed chosen below
    // stays.
    tween->duration = tween->mDuration = duration;
    tween->delay = delay;
    tween->mAmountPerDelta = duration > 0 ? 1 / duration : kInstantAmountPerDelta;
    // A reused tween must not keep the style, curve or callbacks of its last run. Settings not
    // assigned here, such as method, do carry over.
    tween->style = eUITweenerStyle::eOnce;
    tween->mCurve = {};
    tween->evtReceiver = nullptr;
    tween->callWhenFinished.clear();
    tween->onFinished.clear();
    tween->SetEnabled(true);
    return tween;
}

void UITweener::FinishIfInstant() {
    if (duration <= 0) {
        // Applies the end value without executing onFinished.
        Sample(1, true);
        SetEnabled(false);
    }
}

// Running.

void UITweener::Update() {
    if (useFixedUpdate) [[unlikely]] {
        runtime::LifeCycle::SetFixedUpdates(*this, true);  // The flag may have been set while the tween was running.
    } else {
        DoUpdate();
    }
}

void UITweener::FixedUpdate() {
    if (useFixedUpdate) {
        DoUpdate();
    } else {
        runtime::LifeCycle::SetFixedUpdates(*this, false);
    }
}

void UITweener::DoUpdate() {
    const bool unscaled = ignoreTimeScale && !useFixedUpdate;
    float delta = unscaled ? runtime::Time::UnscaledDelta() : runtime::Time::Delta();
    if (!mStarted || mDelayed) [[unlikely]] {
        const double time = unscaled ? runtime::Time::UnscaledNow() : runtime::Time::Now();
        if (!std::exchange(mStarted, true)) {
            mStartTime = time + delay;
            // The first step only records the start time, so the frame time before it does not
            // count. With a delay of 0.5 and a first step at 10, movement begins once the time
            // reaches 10.5.
            delta = 0;
        }
        mDelayed = time < mStartTime;
        if (mDelayed) {
            return;
        }
    }
    // With a duration of 2, a delta of 0.1 adds 0.05. A duration of 0 adds a whole 1 instead.
    mFactor += duration == 0 ? 1 : amountPerDelta() * delta;
    // The factor has to pass an end. At exactly 1 the tween takes one more step before it
    // finishes.
    if (mFactor > 1 || mFactor < 0 || duration == 0) [[unlikely]] {
        HandleEndReached();
    } else if (method == eUITweenerMethod::eLinear && mCurve.Keys().empty()) {
        // The factor is within 0 to 1 here, so a linear tween needs neither easing nor clamping.
        OnUpdate(mFactor, false);
    } else {
        Sample(mFactor, false);
    }
}

void UITweener::HandleEndReached() {
    if (style == eUITweenerStyle::eOnce) {
        if (duration == 0 && amountPerDelta() < 0) {
            // The step above added 1 even in reverse, where the end is 0.
            mFactor = 0;
        }
        Finish();
        return;
    }
    if (style == eUITweenerStyle::eLoop) {
        // In reverse, a loop rests at its start. If the factor fell further, a later forward play would come late.
        mFactor = mFactor > 1 ? mFactor - std::floor(mFactor) : std::max(mFactor, 0.0f);
    } else if (style == eUITweenerStyle::ePingPong && (mFactor > 1 || mFactor < 0)) {
        const float overshoot = std::fmod(std::abs(mFactor), 1.0f);
        // Reflects the overshoot: 1.2 becomes 0.8 on the way back, and -0.2 becomes 0.2 on the way
        // forward.
        mFactor = mFactor > 1 ? 1 - overshoot : overshoot;
        mAmountPerDelta = -mAmountPerDelta;
    }
    Sample(mFactor, false);
}

void UITweener::Finish() {
    // An overshoot such as 1.05 becomes 1, so the last step lands on the end.
    SettweenFactor(mFactor);
    Sample(mFactor, true);
    // Disabled before the callbacks run, so that a callback can start the tween again and it stays
    // enabled.
    SetEnabled(false);
    // If a callback makes this tween finish again, the nested finish applies its value but is not
    // announced.
    if (current == this) {
        return;
    }
    const runtime::ScopedAssign announcing(current, this);
    EventDelegate::Execute(onFinished);
    if (evtReceiver && !callWhenFinished.empty()) {
        evtReceiver->Send(std::string(callWhenFinished), this);  // A receiver may clear the name by calling Begin.
    }
}

void UITweener::Sample(float factor, bool isFinished) {
    const float value = Ease(method, steeperCurves, std::clamp(factor, 0.0f, 1.0f));
    // Only the result without a curve is clamped, so a curve may send values outside 0 to 1 to
    // OnUpdate.
    OnUpdate(mCurve.Keys().empty() ? std::clamp(value, 0.0f, 1.0f) : mCurve.At(value), isFinished);
}

}  // namespace LightQz
