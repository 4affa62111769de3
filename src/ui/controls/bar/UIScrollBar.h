#pragma once

#include "ui/controls/bar/UISlider.h"

namespace LightQz {

/// A slider whose foreground is a bar that moves along the track. A scroll view sets its value and its size, and
/// follows it when the user drags it.
class UIScrollBar : public UISlider {
public:
    float scrollValue() const { return Value(); }
    void SetscrollValue(float value) { SetValue(value); }
    /// The length of the bar as a part of the track, from 0 to 1.
    float barSize() const { return mSize; }
    /// A new size executes `onChange`, too.
    void SetbarSize(float value);

    void ForceUpdate() override;
    static void Describe(runtime::TypeInfo<UIScrollBar>& type);

protected:
    void Upgrade() override;
    void OnStart() override;
    float LocalToValue(runtime::Vec2 point) override;

    float mSize = 1;

private:
    float HalfSize() const;

    // The fields of older UI data. They count unless `mDir` is eUpgraded.
    float mScroll = 0;
    UIEnum::eUIScrollBarDirection mDir = UIEnum::eUIScrollBarDirection::eUpgraded;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIScrollBar>();
