/*
 * Keeps a widget without geometry in the drawing order by forwarding its sorting order to the
 * node's sorting group.
 */
#include "ui/core/UIBlankWidget.h"

#include "runtime/graphics/Renderer.h"
#include "ui/core/WgtTools.h"

namespace LightQz {

static const runtime::Described<UIBlankWidget> describedUIBlankWidget;

void UIBlankWidget::Describe(runtime::TypeInfo<UIBlankWidget>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UIBlankWidget").Base<UIWidget>();
}

bool UIBlankWidget::isVisible() const {
    return WgtTools::GetActiveBehaviour(this);
}

void UIBlankWidget::SetOrigSortingOrder(int order) {
    // A found group is cached; while there is none, each call searches the node again.
    if (!m_sg) {
        m_sg = GetNode().Get<runtime::SortingGroup>();
    }
    if (m_sg) {
        m_sg->sortingOrder = order;
    }
}

void UIBlankWidget::OnInit() {
    UIWidget::OnInit();
    needCalculateBound = false;
}

}  // namespace LightQz
