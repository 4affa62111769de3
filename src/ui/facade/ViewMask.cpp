#include "ui/facade/ViewMask.h"

#include <algorithm>

#include "ui/core/panel/UIPanel.h"
#include "ui/facade/RootParts.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/UIToSceneComponent.h"

namespace luaBridge {

void ViewMask::Attach(const runtime::Node& node) {
    m_maskPanel = &RequireRootComponent<LightQz::UIPanel>(node);
    m_maskSpt = &RequireRootComponent<LightQz::UIWidget>(*node.ChildAt(0));
}

void ViewMask::OnShown(const View& view) {
    SetMasked(view, view->options.isShowMask);
}

void ViewMask::OnNoLongerShown(const View& view) {
    SetMasked(view, false);
}

void ViewMask::Forget(const View& view) {
    if (IsMasked(view)) {
        SetMasked(view, false);
    }
}

bool ViewMask::IsMasked(const View& view) const {
    return std::ranges::count(m_maskComp, view) != 0;
}

void ViewMask::SetMasked(const View& view, bool isMasked) {
    const bool wasMasked = std::erase(m_maskComp, view) != 0;
    if (isMasked) {
        m_maskComp.push_back(view);
    }
    if (wasMasked || view->options.isShowMask) {
        Switch();
    }
    FollowTopmost();
}

void ViewMask::Switch() {
    const bool isShown = !m_maskComp.empty();
    m_isChangeMaskState = std::exchange(m_curMaskState, isShown) != isShown;
    if (m_maskSpt) {
        m_maskSpt->GetNode().SetActive(isShown);
        UIShowFacade::inst()->SetLayerVisible(UIShowFacade::Head, !isShown, true, false);
    }
}

void ViewMask::FollowTopmost() {
    int32_t depth = 0;
    if (!m_maskComp.empty()) {
        const UIToSceneComponent& topmost =
            **std::ranges::max_element(m_maskComp, {}, [](const View& view) { return view->depth(); });
        const bool isBelowLayers = std::ranges::any_of(
            m_maskComp, [](const View& view) { return view->uId > 0 && view->options.noTweenDirIndex >= 0; });
        depth = isBelowLayers ? -1 : topmost.depth() - 1;
        if (m_maskSpt) {
            m_maskSpt->SetAlpha(topmost.options.maskAlpha);
        }
    }
    if (m_maskPanel) {
        m_maskPanel->Setdepth(depth);
    }
}

}  // namespace luaBridge
