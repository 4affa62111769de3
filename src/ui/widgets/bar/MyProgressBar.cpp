/*
 * Shows a value by shifting the clip offset of the node's panel and writes both numbers to the
 * label as integers. Only the x offset changes; the clip size stays as it was when the panel was
 * found.
 */
#include "ui/widgets/bar/MyProgressBar.h"

#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/text/UILabel.h"

namespace ZUroz {

static const runtime::Described<MyProgressBar> describedMyProgressBar;

void MyProgressBar::Describe(runtime::TypeInfo<MyProgressBar>& type) {
    type.Name("WgtExtend.List.MyProgressBar")
        .Base<StreamDataBehaviour>()
        .Field("m_panel", &MyProgressBar::m_panel)
        .Field("m_lblText", &MyProgressBar::m_lblText)
        .Field("size", &MyProgressBar::size)
        .Field("offset", &MyProgressBar::offset);
}

void MyProgressBar::FindPanel() {
    m_panel = GetNode().Get<LightQz::UIPanel>();
    if (m_panel) {
        size = m_panel->baseClipRegion();
        offset = m_panel->clipOffset();
    }
}

void MyProgressBar::F_Set(float curVal, float maxVal) {
    // Covers a call before Wake has found the panel.
    if (!m_panel) {
        FindPanel();
    }
    if (m_lblText) {
        m_lblText->Settext(runtime::ToText(runtime::ToInt(curVal)) + "/" + runtime::ToText(runtime::ToInt(maxVal)));
    }
    const float width = size.z;
    // With width 200, a value of 50 out of 200 gives -150; a value above the maximum gives 0.
    offset.x = -LightQz::MathEx::Max(width - curVal / maxVal * width, 0);
    m_panel->SetclipOffset(offset);
}

}  // namespace ZUroz
