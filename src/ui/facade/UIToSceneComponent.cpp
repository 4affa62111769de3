#include "ui/facade/UIToSceneComponent.h"

#include <algorithm>
#include <cmath>

#include "kernel/app/IntervalTimer.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Node.h"
#include "ui/controls/popup/UIPopupList.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/facade/layout/AutoFullScreen.h"

namespace luaBridge {

using LightQz::UIPanel;

namespace {

constexpr runtime::Vec3 HidePos{10000, 10000, 0};
constexpr int32_t kFakeCloseMilliseconds = 180000;
/// The depths that are kept free for a tutorial guide.
constexpr int32_t kGuideDepths = 50;

/// Returns the panels in the tree, without that of an open popup list. It stays above all views, and the next view must
/// not be stacked above it.
std::vector<UIPanel*> StackedPanels(const runtime::Node& tree) {
    std::vector<UIPanel*> panels = tree.GetAllBelow<UIPanel>(true);
    std::erase_if(panels, [](const UIPanel* panel) { return panel->depth() == LightQz::UIPopupList::kPanelDepth; });
    return panels;
}

/// Adds `offset` to the depth of every panel in the tree. Returns the highest result, or `atLeast` if that is higher.
int32_t RaisePanels(const runtime::Node& tree, int64_t offset, int32_t atLeast) {
    const std::vector<UIPanel*> panels = StackedPanels(tree);
    for (UIPanel* panel : panels) {
        panel->SetDepth(static_cast<int32_t>(panel->depth() + offset), panel == panels.back());
        atLeast = std::max(atLeast, panel->depth());
    }
    return atLeast;
}

}  // namespace

UIToSceneComponent::UIToSceneComponent(int32_t findId, int32_t uId, ViewOptions options)
    : findId(findId), uId(uId), options(std::move(options)) {}

UIToSceneComponent::~UIToSceneComponent() {
    EndFakeClose();
}

void UIToSceneComponent::Attach(runtime::Node& node, runtime::Node& layer, runtime::Node& parent, int32_t baseDepth) {
    obj = &node;
    parentTran = &parent;
    UIPanel* rootPanel = node.Get<UIPanel>();
    if (rootPanel != nullptr) {
        m_initDepth = rootPanel->depth();
    }
    RaisePanels(node, baseDepth, baseDepth);
    m_minDepth = m_maxDepth = baseDepth;
    if (const std::vector<UIPanel*> panels = StackedPanels(node); !panels.empty()) {
        const auto [lowest, highest] = std::ranges::minmax(panels, {}, &UIPanel::depth);
        m_minDepth = lowest->depth();
        m_maxDepth = highest->depth();
    }

    UIUtilsFacade::SetSceneNodeParent(node, layer, true);
    layoutPos = UIUtilsFacade::UIPanelLayout(node.Transform(), options.positionType, options.posX, options.posY,
                                             options.isLocalPos, false);
    MoveToLayoutPosition();
    if (rootPanel != nullptr) {
        m_initAlpah = rootPanel->GetAlpha();
        rootPanel->SetAlpha(0);
    }
    node.SetActive(true);
}

void UIToSceneComponent::Detach() {
    // A node that stays can be opened again, and would then take over the alpha of a view that is not shown. It is
    // inactive until then, or what is anchored to the screen would appear.
    if (UIPanel* panel = obj ? obj->Get<UIPanel>() : nullptr; panel != nullptr && panel->GetAlpha() == 0) {
        panel->SetAlpha(m_initAlpah);
        obj->SetActive(false);
    }
    obj = nullptr;
    parentTran = nullptr;
    IsHideView = false;
    delayedShow.Stop();
    EndFakeClose();
}

// Each change of a node's parent or active state runs hooks that may destroy the view, so `obj` is tested again.

void UIToSceneComponent::Place() {
    if (obj && parentTran) {
        UIUtilsFacade::SetSceneNodeParent(*obj, *parentTran, true);
    }
    MoveToLayoutPosition();
    EndFakeClose();
}

void UIToSceneComponent::MoveToLayoutPosition() {
    if (!obj) {
        return;
    }
    runtime::Transform& transform = obj->Transform();
    if (options.isLocalPos) {
        transform.SetLocalPosition(layoutPos);
        return;
    }
    LightQz::UISpace::MoveTo(transform, layoutPos);
    const runtime::Vec3 local = transform.LocalPosition();
    transform.SetLocalPosition({std::trunc(local.x), std::trunc(local.y), std::trunc(local.z)});
}

void UIToSceneComponent::Show() {
    if (UIPanel* panel = obj ? obj->Get<UIPanel>() : nullptr) {
        panel->SetAlpha(m_initAlpah);
    }
    if (obj && HasDirection()) {
        obj->SetActive(false);  // Its widgets look for their panel again when they are enabled.
    }
    if (obj) {
        obj->SetActive(options.isInitActive);
    }
    if (obj) {
        for (AutoFullScreen* part : obj->GetAllBelow<AutoFullScreen>(true)) {
            part->FollowOpening();
        }
    }
}

void UIToSceneComponent::Close() {
    delayedShow.Stop();
    if (!obj) {
        return;
    }
    if (options.isSetActiveClose) {
        obj->SetActive(false);
        return;
    }
    EndFakeClose();
    obj->Transform().SetLocalPosition(HidePos);
    if (UIPanel* panel = obj->Get<UIPanel>()) {
        panel->SetAlpha(0);  // What is anchored to the screen stays there.
    }
    isFakeClosed = true;
    m_fakeInterval = ZUroz::IntervalTimer::Inst()->SetInterval(
        runtime::Bind<&UIToSceneComponent::OnFakeCloseExpired>(this), kFakeCloseMilliseconds, 1);
}

void UIToSceneComponent::EndFakeClose() {
    isFakeClosed = false;
    ZUroz::IntervalTimer::Inst()->ClearInterval(std::exchange(m_fakeInterval, -1));
}

void UIToSceneComponent::OnFakeCloseExpired() {
    m_fakeInterval = -1;
    if (obj) {
        obj->SetActive(false);
    }
}

void UIToSceneComponent::Rebase(int32_t base) {
    if (!obj) {
        return;
    }
    const int32_t start = AddDepths(base, isExistGuide ? kGuideDepths + 1 : 1);
    m_maxDepth = RaisePanels(*obj, int64_t{start} - m_minDepth, start);
    m_minDepth = start;
}

void UIToSceneComponent::StackAbove(const runtime::Node& tree) {
    m_maxDepth = RaisePanels(tree, int64_t{m_maxDepth} - m_initDepth + 1, m_maxDepth);
}

void UIToSceneComponent::ShiftPanels(const runtime::Node& tree, int32_t value) {
    for (UIPanel* panel : StackedPanels(tree)) {
        const std::string& name = panel->GetNode().Name();
        const bool isGuide = name.find("guide") != std::string::npos || name.find("Guide") != std::string::npos;
        panel->Setdepth(AddDepths(panel->depth(), isGuide ? AddDepths(value, kGuideDepths) : value));
        if (!isGuide) {
            m_maxDepth = std::max(m_maxDepth, panel->depth());
        }
    }
}

const runtime::Type& UIToSceneComponent::ExactType() const {
    return runtime::TypeOf<UIToSceneComponent>();
}

}  // namespace luaBridge
