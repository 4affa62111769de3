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
    if (view->options.isShowMask) {
        ++m_maskUseCount;
        ++view->maskUses;
        std::erase(m_maskComp, view);
        m_maskComp.push_back(view);
        Switch();
    }
    FollowTopmost();
}

void ViewMask::OnNoLongerShown(const View& view) {
    if (view->options.isShowMask) {
        // A view that is hidden or closed already has no use left, and must not take another view's.
        Release(view, std::min(view->maskUses, 1));
    }
    FollowTopmost();
}

void ViewMask::Forget(const View& view) {
    if (view->maskUses > 0) {
        Release(view, view->maskUses);
        FollowTopmost();
    }
}

void ViewMask::Release(const View& view, int32_t uses) {
    view->maskUses -= uses;
    m_maskUseCount -= uses;
    std::erase(m_maskComp, view);
    Switch();
}

void ViewMask::Switch() {
    const bool isShown = m_maskUseCount > 0;
    m_isChangeMaskState = std::exchange(m_curMaskState, isShown) != isShown;
    if (m_maskSpt) {
        m_maskSpt->GetNode().SetActive(isShown);
        UIShowFacade::inst()->SetLayerVisible(UIShowFacade::Head, !isShown, true, false);
    }
}

void ViewMask::FollowTopmost() {
    int32_t depth = m_maskUseCount > 0 ? -1 : 0;
    if (!m_maskComp.empty()) {
        const UIToSceneComponent& topmost =
            **std::ranges::max_element(m_maskComp, {}, [](const View& view) { return view->depth(); });
        const bool isBelowLayers = std::ranges::any_of(
            m_maskComp, [](const View& view) { return view->uId > 0 && view->options.noTweenDirIndex >= 0; });
        if (!isBelowLayers) {
            depth = topmost.depth() - 1;
        }
        if (m_maskSpt) {
            m_maskSpt->SetAlpha(topmost.options.maskAlpha);
        }
    }
    if (m_maskPanel) {
        m_maskPanel->Setdepth(depth);
    }
}

}  // namespace luaBridge
