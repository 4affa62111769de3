#pragma once

#include <vector>

#include "ui/controls/bar/UIProgressBar.h"

namespace LightQz {

class UIEventListener;

/// A progress bar that the user sets by pressing or dragging its background, or by dragging its thumb.
class UISlider : public UIProgressBar {
public:
    float sliderValue() const { return Value(); }
    void SetsliderValue(float value) { SetValue(value); }
    bool inverted() const { return isInverted(); }
    /// It has no effect: `SetfillDirection` sets the direction.
    void Setinverted(bool /*value*/) {}
    /// Reads the quick collider of the foreground, or else the 3D or 2D collider of the slider's own node.
    bool isColliderEnabled() const;

    /// It is ignored unless `isColliderEnabled`.
    void OnPan(runtime::Vec2 delta) override;
    static void Describe(runtime::TypeInfo<UISlider>& type);

protected:
    void Upgrade() override;
    void OnStart() override;
    void OnNodeDestroyed() override;
    /// Lets the user drag the value by this node, if it has a collider. Returns whether it has one.
    bool AddHandle(runtime::Node& node);

    /// Only older UI data sets it.
    bool mInverted = false;

private:
    void OnPressBackground(runtime::Node* node, bool isPressed, int32_t useID);
    void OnDragBackground(runtime::Node* node, runtime::Vec2 delta, int32_t useID);
    void OnPressForeground(runtime::Node* node, bool isPressed, int32_t useID);
    void OnDragForeground(runtime::Node* node, runtime::Vec2 delta, int32_t useID);
    float ValueAtPointer();

    runtime::Ref<UIEventListener> mListenersBG;
    /// The listeners of the thumb and of a scroll bar's foreground.
    std::vector<runtime::Ref<UIEventListener>> mHandleListeners;
    /// The value minus the value at the pointer, when a handle was pressed.
    float mOffset = 0;

    // The fields of older UI data. They count unless `direction` is eUpgraded.
    runtime::Ref<runtime::Transform> foreground;
    float rawValue = 1;
    UIEnum::eUISliderDirection direction = UIEnum::eUISliderDirection::eUpgraded;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UISlider>();
