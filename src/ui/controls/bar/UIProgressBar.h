#pragma once

#include "ui/core/UIEnum.h"
#include "ui/core/UIWidgetContainer.h"
#include "ui/input/EventDelegate.h"
#include "ui/input/ListenerList.h"
#include "ui/input/UIDelegates.h"

namespace runtime {
class Camera;
}

namespace LightQz {

class UIWidget;

/// Shows a value from 0 to 1 by cutting or filling a foreground widget and by moving a thumb. Lua and scroll views set
/// the value. Until the bar has started, a new value is only stored.
class UIProgressBar : public UIWidgetContainer {
public:
    /// The stored value, rounded to the nearest step if the bar has steps.
    float Value() const;
    void SetValue(float value) { Set(value, true); }
    /// Clamps the value. The bar notifies and redraws only if `Value` changes.
    void Set(float value, bool notify);
    /// Stores the value without clamping it, and notifies and redraws even if it is unchanged.
    void SetValueForce(float value, bool notify);

    float alpha() const;
    /// Fades foreground, background and thumb. Their colliders are disabled while they are invisible.
    void Setalpha(float value);
    UIEnum::eFillDirection fillDirection() const { return mFill; }
    void SetfillDirection(UIEnum::eFillDirection value);
    bool isHorizontal() const;
    bool isInverted() const;
    UIWidget* foregroundWidget() const;
    void SetforegroundWidget(UIWidget* value);
    UIWidget* backgroundWidget() const;
    void SetbackgroundWidget(UIWidget* value);

    // The handlers that are called when the user releases a slider. Removing an empty handler removes all of them.
    void RegistonDragFinished(const OnDragNotification& handler) { m_onDragFinished.Regist(handler); }
    void RemoveonDragFinished(const OnDragNotification& handler) { m_onDragFinished.Remove(handler); }
    void CallonDragFinished();

    /// Shows the current value.
    virtual void ForceUpdate();
    /// The message of the event camera for the pan axes.
    virtual void OnPan(runtime::Vec2 delta);

    /// Only the first call has an effect. It announces the initial value.
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<UIProgressBar>& type);

    /// The bar whose `onChange` is being executed, or null.
    static inline UIProgressBar* current = nullptr;

    runtime::Ref<runtime::Transform> thumb;
    /// The number of evenly spaced values. Below 2, the value is continuous.
    int32_t numberOfSteps = 0;
    EventDelegateList onChange;

protected:
    /// Converts the fields of older UI data.
    virtual void Upgrade() {}
    virtual void OnStart() {}
    /// Returns the value at a point in the node's local space, without clamping it.
    virtual float LocalToValue(runtime::Vec2 point);
    /// Returns the current value if the point's ray misses the plane of the bar.
    float ScreenToValue(runtime::Vec2 screenPoint);
    /// Moves the thumb to a point of the track, or to the nearest whole pixel of its parent.
    void SetThumbPosition(const UIWidget& track, runtime::Vec3 point);
    /// Draws only the part of the foreground between two values.
    void SetForegroundRange(float low, float high);
    /// Executes `onChange`, unless a bar is already doing so.
    void NotifyUnlessNested();

    runtime::Ref<UIWidget> mBG, mFG;
    runtime::Ref<runtime::Camera> mCam;
    float mValue = 1;
    UIEnum::eFillDirection mFill = UIEnum::eFillDirection::eLeftToRight;
    bool mIsDirty = false;

private:
    void ApplyChange(bool notify);
    void ExecuteOnChange();
    void PlaceThumbOn(UIWidget& track);

    ListenerList<OnDragNotification> m_onDragFinished;
    bool mStarted = false;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIProgressBar>();
