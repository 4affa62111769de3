#include "ui/controls/scroll/UICenterOnClick.h"

#include "ui/controls/scroll/UICenterOnChild.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIPanel.h"

namespace LightQz {

using namespace runtime;

static const Described<UICenterOnClick> describedUICenterOnClick;

void UICenterOnClick::Describe(TypeInfo<UICenterOnClick>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UICenterOnClick")
        .Base<StreamDataBehaviour>()
        .Message("OnClick", &UICenterOnClick::OnClick);
}

void UICenterOnClick::OnClick() {
    if (auto* centering = GetNode().GetAbove<UICenterOnChild>(true)) {
        if (centering->Enabled()) {
            centering->CenterOnTranform(&Transform());
        }
        return;
    }
    const auto* panel = GetNode().GetAbove<UIPanel>(true);
    if (panel == nullptr || panel->clipping() == UIEnum::eClipping::eNone) {
        return;
    }
    if (auto* view = panel->GetNode().Get<UIScrollView>()) {
        const Vec3 current = panel->Transform().LocalPosition();
        Vec3 target = -UISpace::Convert(Vec3{}, &Transform(), &panel->Transform());
        target.x = view->canMoveHorizontally() ? target.x : current.x;
        target.y = view->canMoveVertically() ? target.y : current.y;
        // The first and the last items are centred as far as the content allows.
        SpringPanel::Begin(panel->GetNode(), view->RestrictedPosition(target), 6);
    }
}

}  // namespace LightQz
