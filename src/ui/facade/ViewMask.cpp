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
        if (view->options.noTweenDirIndex >= 0) {
            m_maskBottomUId = view->uId;
        }
        ++m_maskUseCount;
        ++view->maskUses;
        std::erase(m_maskComp, view);
        m_maskComp.push_back(view);
        Refresh(view->options.maskAlpha);
    }
    UpdateDepth();
}

void ViewMask::OnNoLongerShown(const View& view) {
    if (view->options.isShowMask) {
        // A view that is hidden or closed already has no use left, and must not take another view's.
        Release(view, std::min(view->maskUses, 1));
    }
    UpdateDepth();
}

void ViewMask::Forget(const View& view) {
    if (view->maskUses > 0) {
        Release(view, view->maskUses);
        UpdateDepth();
    }
}

void ViewMask::Release(const View& view, int32_t uses) {
    view->maskUses -= uses;
    m_maskUseCount -= uses;
    std::erase(m_maskComp, view);
    if (view->options.noTweenDirIndex >= 0) {
        m_maskBottomUId = 0;
    }
    Refresh(view->options.maskAlpha);
}

void ViewMask::Refresh(float alpha) {
    const bool isShown = m_maskUseCount > 0;
    m_isChangeMaskState = std::exchange(m_curMaskState, isShown) != isShown;
    if (!m_maskSpt) {
        return;
    }
    if (isShown) {
        m_maskSpt->SetAlpha(alpha);
    }
    m_maskSpt->GetNode().SetActive(isShown);
    UIShowFacade::inst()->SetLayerVisible(UIShowFacade::Head, !isShown, true, false);
}

void ViewMask::UpdateDepth() {
    int32_t topmost = 0;
    for (const View& view : m_maskComp) {
        topmost = std::max(topmost, view->depth());
    }
    if (m_maskPanel) {
        m_maskPanel->Setdepth(m_maskBottomUId > 0 ? -1 : m_maskUseCount > 0 ? topmost - 1 : 0);
    }
}

}  // namespace luaBridge
