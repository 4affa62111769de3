// The panel's life cycle, its order among the panels, its alpha and the update of all panels. Clipping is in
// UIPanelClipping.cpp; the widget list and the draw calls are in UIPanelDrawCalls.cpp.

#include "ui/core/panel/UIPanel.h"

#include <algorithm>

#include "runtime/core/Clock.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIDrawCall.h"
#include "ui/core/panel/UIDrawCallMaterialCache.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIPanel>();

namespace LightQz {

using namespace runtime;

static const Described<UIPanel> describedUIPanel;

std::vector<Ref<UIPanel>>& UIPanel::list() {
    static auto& panels = *new std::vector<Ref<UIPanel>>;
    return panels;
}

UIPanel* UIPanel::Find(runtime::Transform* transform, bool createIfMissing, int layer) {
    if (UIPanel* found = transform != nullptr ? transform->GetNode().GetAbove<UIPanel>(true) : nullptr) {
        return found;
    }
    if (!createIfMissing) {
        return nullptr;
    }
    return WgtTools::CreateUI(transform != nullptr ? &transform->GetNode().Root().Transform() : nullptr, false, layer);
}

int UIPanel::nextUnusedDepth() {
    int highest = list().empty() ? -1 : std::numeric_limits<int>::min();
    for (const Ref<UIPanel>& panel : list()) {
        highest = std::max(highest, panel->mDepth);
    }
    return highest < std::numeric_limits<int>::max() ? highest + 1 : highest;
}

int UIPanel::CompareFunc(const UIPanel* a, const UIPanel* b) {
    if (a == b || a == nullptr || b == nullptr) {
        return 0;
    }
    return std::pair(a->mDepth, a->Id()) < std::pair(b->mDepth, b->Id()) ? -1 : 1;
}

void UIPanel::SortPanels() {
    std::sort(list().begin(), list().end(),
              [](const Ref<UIPanel>& a, const Ref<UIPanel>& b) { return CompareFunc(a.Get(), b.Get()) < 0; });
}

void UIPanel::Setdepth(int value) {
    mRaisedBy = 0;
    SetDepth(value, true);
}

void UIPanel::SetDepth(int value, bool sort) {
    if (std::exchange(mDepth, value) != value && sort) {
        SortPanels();
    }
}

void UIPanel::RaiseTo(int value, bool sort) {
    mRaisedBy = static_cast<int>(int64_t{mRaisedBy} + value - mDepth);
    SetDepth(value, sort);
}

void UIPanel::SetsortingOrder(int value) {
    if (std::exchange(mSortingOrder, value) != value) {
        const auto found = std::find(list().begin(), list().end(), this);
        UpdateDrawCalls(found != list().end() ? static_cast<int>(found - list().begin()) : -1);
    }
}

void UIPanel::SetAlpha(float value) {
    value = std::clamp(value, 0.0f, 1.0f);
    if (mAlpha == value) {
        return;
    }
    const bool appears = mAlpha <= UIWidget::kMinVisibleAlpha && value > UIWidget::kMinVisibleAlpha;
    mAlpha = value;
    InvalidateClipping();
    MarkDrawCallsDirty();
    Invalidate(appears);
}

float UIPanel::CalculateFinalAlpha(int frame) {
    if (mAlphaFrameID != frame) {
        mAlphaFrameID = frame;
        UIRect* above = parent();
        finalAlpha = above != nullptr ? above->CalculateFinalAlpha(frame) * mAlpha : mAlpha;
    }
    return finalAlpha;
}

void UIPanel::Invalidate(bool includeChildren) {
    mAlphaFrameID = -1;
    UIRect::Invalidate(includeChildren);
}

void UIPanel::SetDirty() {
    MarkDrawCallsDirty();
    Invalidate(true);
}

UIPanel* UIPanel::parentPanel() const {
    return mParentPanel.Get();
}

void UIPanel::FindParent() {
    const Node* above = GetNode().Parent();
    mParentPanel = above != nullptr ? above->GetAbove<UIPanel>(true) : nullptr;
}

void UIPanel::ParentHasChanged() {
    UIRect::ParentHasChanged();
    FindParent();
}

void UIPanel::ForgetCachedFrames() {
    mMatrixFrame = -1;
    mAlphaFrameID = -1;
}

void UIPanel::OnEnable() {
    mRebuild = true;
    ForgetCachedFrames();
    OnStart();
    UIRect::OnEnable();
    mMatrixFrame = -1;
}

void UIPanel::OnStart() {
    mLayer = GetNode().Layer();
}

void UIPanel::OnInit() {
    if (std::find(list().begin(), list().end(), this) != list().end()) {
        return;
    }
    UIRect::OnInit();
    FindParent();
    mRebuild = true;
    ForgetCachedFrames();
    list().emplace_back(this);
    SortPanels();
}

void UIPanel::OnDisable() {
    ReleaseDrawCalls();
    std::erase(list(), this);
    ForgetCachedFrames();
    if (list().empty()) {
        UIDrawCall::ReleaseAll();
        UIDrawCallCache::ClearAll();
        UIDrawCallMaterialCache::ClearAll();
        mLateUpdateFrame = -1;
    }
    UIRect::OnDisable();
}

void UIPanel::OnNodeDestroyed() {
    std::erase(list(), this);  // Start may have been called by hand while the panel was disabled.
    UIRect::OnNodeDestroyed();
}

void UIPanel::Refresh() {
    mRebuild = true;
    if (!list().empty()) {
        UpdateAllPanels();
    }
}

void UIPanel::LateUpdate() {
    if (mLateUpdateFrame != Time::FrameNumber()) {
        UIScrollView::KeepChangedContentInView();
        UpdateAllPanels();
    }
}

void UIPanel::UpdateAllPanels() {
    mLateUpdateFrame = Time::FrameNumber();
    // Callbacks may enable and disable panels during this loop.
    const std::vector<Ref<UIPanel>>& panels = list();
    for (std::size_t i = 0; i < panels.size(); ++i) {
        panels[i]->UpdateSelf();
    }

    int64_t nextQueue = 3000;
    for (std::size_t i = 0; i < panels.size(); ++i) {
        UIPanel& panel = *panels[i];
        const int64_t slots = s_bUseExSortingModel ? panel.iCurBias : std::ssize(panel.drawCalls);
        if (panel.renderQueue == UIEnum::eUIPanelRenderQueue::eAutomatic) {
            panel.startingRenderQueue = static_cast<int>(nextQueue);
            nextQueue += slots;
        } else if (!panel.drawCalls.empty()) {
            const bool sharesOneQueue = panel.renderQueue == UIEnum::eUIPanelRenderQueue::eExplicit;
            nextQueue = std::max(nextQueue, panel.startingRenderQueue + (sharesOneQueue ? 1 : slots));
        }
        panel.UpdateDrawCalls(static_cast<int>(i));
    }
}

void UIPanel::UpdateSelf() {
    const bool hasMoved = Transform().Changed();
    if (hasMoved) {
        mMatrixFrame = -1;
        Transform().SetChanged(false);
    }
    UpdateTransformMatrix();
    UpdateLayers();
    UpdateWidgets(hasMoved);
    ArrangeWidgets();
    if (!mRebuild) {
        RefillDirtyDrawCalls();
    }
    if (std::exchange(mRebuild, false)) {
        FillAllDrawCalls();
    }
    if (auto* view = std::exchange(mUpdateScroll, false) ? GetNode().Get<UIScrollView>() : nullptr) {
        view->UpdateScrollbars(true);
    }
}

void UIPanel::UpdateLayers() {
    if (std::exchange(mLayer, GetNode().Layer()) == GetNode().Layer()) {
        return;
    }
    for (const Ref<UIWidget>& widget : widgets) {
        if (widget && widget->parent() == this) {
            widget->GetNode().SetLayer(mLayer);
        }
    }
    ResetAnchors();
    for (const Ref<UIDrawCall>& drawCall : drawCalls) {
        if (drawCall) {
            drawCall->GetNode().SetLayer(mLayer);
        }
    }
}

void UIPanel::UpdateWidgets(bool hasMoved) {
    const bool forced =
        !cullWhileDragging && std::ranges::any_of(UIScrollView::list(), [this](const UIScrollView* view) {
            return view->panel() == this && view->isDragging();
        });
    if (std::exchange(mForced, forced) != forced) {
        mResized = true;
    }
    const bool isClipped = hasCumulativeClipping();
    const bool testsAll = std::exchange(mResized, false) || (hasMoved && !alwaysOnScreen);
    const int frame = Time::FrameNumber();
    bool anyChanged = false;
    // The widgets' callbacks may add and remove widgets, their own included.
    for (std::size_t i = 0; i < widgets.size(); ++i) {
        UIWidget* widget = widgets[i].Get();
        if (widget == nullptr || widget->panel != this || !widget->Enabled()) {
            continue;
        }
        if (widget->UpdateTransform(frame) || testsAll) {
            if (widget->panel != this) {
                continue;
            }
            const bool mayBeCulled = !forced && !alwaysOnScreen && (isClipped || widget->hideIfOffScreen);
            widget->UpdateVisibility(forced || widget->CalculateCumulativeAlpha(frame) > UIWidget::kMinVisibleAlpha,
                                     !mayBeCulled || IsVisibleUIWidget(widget));
        }
        if (!widget->UpdateGeometry(frame)) {
            continue;
        }
        anyChanged = true;
        if (UIDrawCall* drawCall = widget->drawCall.Get()) {
            drawCall->isDirty = drawCall->isDirty || !drawCall->Rewrite(*widget);
        } else if (!mRebuild && widget->panel == this) {
            FindDrawCall(widget);
        }
    }
    if (anyChanged && onGeometryUpdated) {
        onGeometryUpdated();
    }
}

void UIPanel::Describe(TypeInfo<UIPanel>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIPanel")
        .Base<UIRect>()
        .Field("showInPanelTool", &UIPanel::showInPanelTool)
        .Field("generateNormals", &UIPanel::generateNormals)
        .Field("generateUV2", &UIPanel::generateUV2)
        .Field("shadowMode", &UIPanel::shadowMode)
        .Field("widgetsAreStatic", &UIPanel::widgetsAreStatic)
        .Field("cullWhileDragging", &UIPanel::cullWhileDragging)
        .Field("alwaysOnScreen", &UIPanel::alwaysOnScreen)
        .Field("anchorOffset", &UIPanel::anchorOffset)
        .Field("softBorderPadding", &UIPanel::softBorderPadding)
        .Field("updateDCTransform", &UIPanel::updateDCTransform)
        .Field("renderQueue", &UIPanel::renderQueue)
        .Field("startingRenderQueue", &UIPanel::startingRenderQueue)
        .Field("mClipTexture", &UIPanel::mClipTexture)
        .Field("mAlpha", &UIPanel::mAlpha)
        .Field("mClipping", &UIPanel::mClipping)
        .Field("mClipRange", &UIPanel::mClipRange)
        .Field("mClipSoftness", &UIPanel::mClipSoftness)
        .Field("mClipOffset", &UIPanel::mClipOffset)
        .Field("mDepth", &UIPanel::mDepth)
        .Field("mRaisedBy", &UIPanel::mRaisedBy)
        .Field("mSortingOrder", &UIPanel::mSortingOrder)
        .Computed("depth", &UIPanel::depth, &UIPanel::Setdepth)
        .Computed("sortingOrder", &UIPanel::sortingOrder, &UIPanel::SetsortingOrder)
        .Computed("clipOffset", &UIPanel::clipOffset, &UIPanel::SetclipOffset)
        .Computed("baseClipRegion", &UIPanel::baseClipRegion, &UIPanel::SetbaseClipRegion)
        .Computed("width", &UIPanel::width)
        .Computed("height", &UIPanel::height)
        .Message("InvalidateClipping", &UIPanel::InvalidateClipping)
        .Message("OnAnimated", &UIPanel::InvalidateClipping)
        .Message("SortWidgets", &UIPanel::SortWidgets)
        .Message("UpdateDrawCalls", &UIPanel::UpdateDrawCalls)
        .Message("RebuildAllDrawCalls", &UIPanel::RebuildAllDrawCalls)
        .Message("Refresh", &UIPanel::Refresh)
        .Message("SetDirty", &UIPanel::SetDirty);
}

}  // namespace LightQz
