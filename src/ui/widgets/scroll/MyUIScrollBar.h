#pragma once

#include "ui/controls/bar/UIScrollBar.h"

namespace LightQz {

class UIButton;

/// A scroll bar whose thumb always covers a tenth of the track. While the content fits, it hides the thumb and disables
/// its step buttons. Lua handles the clicks of those buttons.
class MyUIScrollBar : public UIScrollBar {
public:
    void ForceUpdate() override;
    static void Describe(runtime::TypeInfo<MyUIScrollBar>& type);

    runtime::Ref<UIButton> minusBtn, addBtn;
    /// The amount by which Lua changes the value for one click of a step button.
    float btnStep = 0.1f;

protected:
    void OnStart() override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyUIScrollBar>();
