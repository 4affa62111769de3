#pragma once

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {
class UILabel;
class UIPanel;
}  // namespace LightQz

namespace ZUroz {

/// A progress bar that reveals the content of its node's clipping panel from the left, by moving the clip region.
class MyProgressBar : public LightQz::StreamDataBehaviour {
public:
    /// Throws NullReferenceError if the node has no panel.
    void F_Set(float curVal, float maxVal);
    static void Describe(runtime::TypeInfo<MyProgressBar>& type);

    runtime::Ref<LightQz::UILabel> m_lblText;

protected:
    void Wake() override { FindPanel(); }

private:
    void FindPanel();

    runtime::Ref<LightQz::UIPanel> m_panel;
    /// The panel's base clip region and its clip offset.
    runtime::Vec4 size;
    runtime::Vec2 offset;
};

}  // namespace ZUroz
