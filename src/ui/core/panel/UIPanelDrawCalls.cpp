// The panel's widget list, and how it is cut into draw calls.

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/UIBlankWidget.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIMergerDrawCall.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"

namespace LightQz {

using namespace runtime;

/// The consecutive widgets that are being written into one draw call.
struct UIPanel::Run {
    void Add(UIWidget& widget) {
        ++widgetCount;
        widget.WatchRenders(*drawCall);
    }

    UIDrawCall* drawCall = nullptr;
    int widgetCount = 0;
};

namespace {

bool HasSomethingToDraw(const UIWidget& widget) {
    return widget.isVisible() && widget.hasVertices();
}

UISurface SurfaceOf(UIWidget& widget) {
    return {widget.GetMaterial(), widget.GetMainTexture(), widget.GetAlphaTexture(), widget.GetShader()};
}

void LeaveDrawCall(UIWidget& widget) {
    UIDrawCall& drawCall = *widget.drawCall;
    drawCall.RemoveWidget(&widget);
    widget.StopWatchingRenders(drawCall);
    widget.drawCall = nullptr;
}

/// Queues come from data and from Lua, so the sum may overflow.
int OffsetQueue(int queue, int offset) {
    return static_cast<int>(int64_t{queue} + offset);
}

}  // namespace

void UIPanel::AddWidget(UIWidget* widget) {
    if (widget->isBlankWidgeNode) {
        return;
    }
    mUpdateScroll = true;
    widget->panelIndex = static_cast<int>(widgets.size());
    widgets.emplace_back(widget);
    if (!mRebuild) {
        FindDrawCall(widget);
    }
}

void UIPanel::RemoveWidget(UIWidget* widget) {
    const auto index = static_cast<std::size_t>(widget->panelIndex);
    if (widget->isBlankWidgeNode || index >= widgets.size() || widgets[index] != widget) {
        return;
    }
    widgets[index] = nullptr;
    mHasGaps = true;
    if (UIDrawCall* drawCall = widget->drawCall.Get()) {
        mRebuild = mRebuild || widget->depth() == drawCall->depthStart || widget->depth() == drawCall->depthEnd;
        drawCall->isDirty = true;
        LeaveDrawCall(*widget);
    }
}

void UIPanel::SortWidgets() {
    mSortedCount = 0;
    ArrangeWidgets();
}

void UIPanel::ArrangeWidgets() {
    if (!mHasGaps && mSortedCount == widgets.size()) {
        return;
    }
    // Among widgets that compare equal, the one that was added last is drawn last. Its index is still the highest.
    const auto isDrawnBefore = [](const Ref<UIWidget>& a, const Ref<UIWidget>& b) {
        const int order = UIWidget::PanelCompareFunc(a.Get(), b.Get());
        return order != 0 ? order < 0 : a->panelIndex < b->panelIndex;
    };
    const auto firstAdded = widgets.begin() + static_cast<std::ptrdiff_t>(mSortedCount);
    std::size_t sorted = mSortedCount - static_cast<std::size_t>(std::count(widgets.begin(), firstAdded, nullptr));
    std::erase(widgets, nullptr);
    mAdded.assign(widgets.begin() + static_cast<std::ptrdiff_t>(sorted), widgets.end());
    std::sort(mAdded.begin(), mAdded.end(), isDrawnBefore);
    for (std::size_t end = widgets.size(); !mAdded.empty(); --end) {
        if (sorted > 0 && isDrawnBefore(mAdded.back(), widgets[sorted - 1])) {
            widgets[end - 1] = std::move(widgets[--sorted]);
        } else {
            widgets[end - 1] = std::move(mAdded.back());
            mAdded.pop_back();
        }
    }
    for (std::size_t i = 0; i < widgets.size(); ++i) {
        widgets[i]->panelIndex = static_cast<int>(i);
    }
    mSortedCount = widgets.size();
    mHasGaps = false;
}

UIDrawCall* UIPanel::FindDrawCall(UIWidget* widget) {
    // A depth in the gap between two draw calls belongs to the earlier one.
    const int widgetDepth = widget->depth();
    UIDrawCall* candidate = nullptr;
    for (std::size_t i = 0; i < drawCalls.size() && candidate == nullptr; ++i) {
        const UIDrawCall* previous = i > 0 ? drawCalls[i - 1].Get() : nullptr;
        const UIDrawCall* next = i + 1 < drawCalls.size() ? drawCalls[i + 1].Get() : nullptr;
        if ((previous == nullptr || widgetDepth > previous->depthEnd) &&
            (next == nullptr || widgetDepth < next->depthStart)) {
            candidate = drawCalls[i].Get();
        }
    }
    const UISurface surface = SurfaceOf(*widget);
    if (candidate == nullptr || candidate->baseMaterial() != surface.material ||
        candidate->mainTexture() != surface.texture || candidate->isRectRender != widget->isRectRender) {
        mRebuild = true;
        return nullptr;
    }
    if (!widget->isVisible()) {
        return nullptr;
    }
    if (!candidate->AddWidget(*widget, surface)) {
        mRebuild = true;
        return nullptr;
    }
    widget->drawCall = candidate;
    ++candidate->widgetCount;
    widget->drawnVertices = 0;
    candidate->isDirty = candidate->isDirty || widget->hasVertices();
    return candidate;
}

void UIPanel::ReleaseDrawCalls() {
    // The last one parked is the first one reused, so this order gives each run the draw call that it had before.
    while (!drawCalls.empty()) {
        UIDrawCall::Destroy(drawCalls.back().Get());
        drawCalls.pop_back();
    }
    for (const Ref<UIWidget>& widget : widgets) {
        if (widget) {
            widget->drawCall = nullptr;
        }
    }
    dcBias.clear();
    vEffectBias.clear();
    vEffect.clear();
    iCurBias = 0;
}

void UIPanel::MarkDrawCallsDirty() {
    for (const Ref<UIDrawCall>& drawCall : drawCalls) {
        if (drawCall) {
            drawCall->isDirty = true;
        }
    }
}

void UIPanel::FillAllDrawCalls() {
    ReleaseDrawCalls();
    Run run;
    for (std::size_t i = 0; i < widgets.size(); ++i) {
        UIWidget* widget = widgets[i].Get();
        if (auto* effectSlot = dynamic_cast<UIBlankWidget*>(widget)) {
            FinishRun(run);
            vEffect.emplace_back(effectSlot);
            vEffectBias.push_back(iCurBias++);
            continue;
        }
        if (widget == nullptr || (widget->isBlankWidgeNode && !GlobalConfig::s_bMergerUIDrawCall) ||
            !HasSomethingToDraw(*widget)) {
            continue;
        }
        UISurface surface = SurfaceOf(*widget);
        if (onCreateMaterial) {
            surface.material = onCreateMaterial(widget, surface.material);
        }
        if (!JoinRun(run, *widget, surface)) {
            FinishRun(run);
            if (!StartRun(run, *widget, surface)) {
                continue;
            }
        }
        run.Add(*widget);
        run.drawCall->depthStart = std::min(run.drawCall->depthStart, widget->depth());
        run.drawCall->depthEnd = std::max(run.drawCall->depthEnd, widget->depth());
        widget->drawCall = run.drawCall;
    }
    FinishRun(run);
}

bool UIPanel::JoinRun(Run& run, UIWidget& widget, const UISurface& surface) {
    UIDrawCall* drawCall = run.drawCall;
    // The draw call has no panel any more if a callback disabled the panel during the build.
    if (drawCall == nullptr || !drawCall->panel || drawCall->isRectRender != widget.isRectRender) {
        return false;
    }
    return drawCall->TryInsertToMerger(widget, surface);
}

bool UIPanel::StartRun(Run& run, UIWidget& widget, const UISurface& surface) {
    const bool isEmpty = surface.material == nullptr && surface.texture == nullptr && surface.shader == nullptr;
    if (isEmpty || !ActiveAndEnabled()) {  // A callback may have disabled the panel during this update.
        return false;
    }
    run.drawCall = GlobalConfig::s_bMergerUIDrawCall ? UIMergerDrawCall::Create(*this, widget, surface)
                                                     : UIDrawCall::Create(*this, widget, surface);
    if (run.drawCall == nullptr) {
        return false;
    }
    run.drawCall->isRectRender = widget.isRectRender;
    run.drawCall->onCreateDrawCall = onCreateDrawCall;
    if (s_bUseExSortingModel) {
        run.drawCall->AddSortingGroup();
    }
    drawCalls.emplace_back(run.drawCall);
    dcBias.push_back(iCurBias++);
    return true;
}

void UIPanel::FinishRun(Run& run) {
    if (run.drawCall != nullptr && run.drawCall->panel) {
        run.drawCall->UpdateGeometry(run.widgetCount);
    }
    run = {};
}

void UIPanel::RefillDirtyDrawCalls() {
    for (std::size_t i = 0; i < drawCalls.size();) {
        UIDrawCall* drawCall = drawCalls[i].Get();
        if (drawCall != nullptr && (!drawCall->isDirty || FillDrawCall(drawCall))) {
            ++i;
            continue;
        }
        mRebuild = mRebuild || drawCall == nullptr;  // Its node was destroyed from outside.
        UIDrawCall::Destroy(drawCall);
        drawCalls.erase(drawCalls.begin() + static_cast<std::ptrdiff_t>(i));
        dcBias.erase(dcBias.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

bool UIPanel::FillDrawCall(UIDrawCall* drawCall) {
    if (drawCall == nullptr || drawCall->panel != this) {
        return false;
    }
    ArrangeWidgets();
    Run run{drawCall};
    for (const Ref<UIWidget>& entry : widgets) {
        UIWidget* widget = entry.Get();
        if (widget == nullptr || widget->drawCall != drawCall) {
            continue;
        }
        const bool isDrawn = HasSomethingToDraw(*widget);
        if (isDrawn && widget->isRectRender == drawCall->isRectRender) {
            drawCall->UpdateBuffers(*widget);
            run.Add(*widget);
        } else {
            mRebuild = mRebuild || isDrawn;  // It has changed its kind of geometry and needs another draw call.
            LeaveDrawCall(*widget);
        }
    }
    // An empty draw call stays dirty, so that the next update removes it whoever called this.
    drawCall->isDirty = drawCall->verts.empty();
    if (drawCall->isDirty) {
        return false;
    }
    // The widgets may have grown beyond the limit. A rebuild divides them among several draw calls.
    if (run.widgetCount > 1 && drawCall->verts.size() >= UIDrawCall::s_MaxVertsNum) {
        mRebuild = true;
    } else {
        drawCall->UpdateGeometry(run.widgetCount);
    }
    return true;
}

void UIPanel::UpdateDrawCalls(int sortOrder) {
    mDCSortOrder = sortOrder;
    const Vec4 region = UsesRegion() ? finalClipRegion() : Vec4{};
    const Vec2 screen = WgtTools::GetScreenSize();
    drawCallClipRange = {region.x, region.y, (region.z != 0 ? region.z : screen.x) * 0.5f,
                         (region.w != 0 ? region.w : screen.y) * 0.5f};

    for (std::size_t i = 0; i < vEffect.size(); ++i) {
        if (vEffect[i]) {
            vEffect[i]->SetOrigSortingOrder(OffsetQueue(startingRenderQueue, vEffectBias[i]));
        }
    }

    const Vec3 position = DrawCallPosition();
    const Quat rotation = updateDCTransform ? Transform().Rotation() : Transform().LocalRotation();
    const Vec3 scale = updateDCTransform ? Transform().Scale() : Transform().LocalScale();
    for (std::size_t i = 0; i < drawCalls.size(); ++i) {
        UIDrawCall* drawCall = drawCalls[i].Get();
        if (drawCall == nullptr) {
            continue;
        }
        // A draw call's node is a root. It is written only on a change, since any write makes all transforms check
        // their matrices again.
        runtime::Transform& target = drawCall->Transform();
        if (target.LocalPosition() != position || target.LocalRotation() != rotation || target.LocalScale() != scale) {
            target.SetLocalPosition(position);
            target.SetLocalRotation(rotation);
            target.SetLocalScale(scale);
        }
        const int slot = s_bUseExSortingModel ? dcBias[i] : static_cast<int>(i);
        const bool sharesOneQueue = renderQueue == UIEnum::eUIPanelRenderQueue::eExplicit;
        drawCall->SetrenderQueue(OffsetQueue(startingRenderQueue, sharesOneQueue ? 0 : slot));
        drawCall->alwaysOnScreen = alwaysOnScreen && !hasClipping();
        drawCall->SetsortingOrder(mSortingOrder != 0 ? mSortingOrder : sortOrder);
        drawCall->clipTexture = mClipTexture;
        drawCall->SetshadowMode(shadowMode);
    }
}

Vec3 UIPanel::DrawCallPosition() {
    Vec3 position = Transform().LocalPosition();
    if (!usedForUI()) {
        return updateDCTransform ? Transform().Position() : position;
    }
    if (UsesRegion()) {
        // Scrolled content stays on whole pixels, which keeps it sharp.
        position = {std::nearbyint(position.x), std::nearbyint(position.y), position.z};
    }
    if (const runtime::Transform* above = WgtTools::ParentOf(Transform()); above != nullptr && updateDCTransform) {
        position = above->ToWorld(position);
    }
    return position + GetDrawCallOffset();
}

Vec3 UIPanel::GetDrawCallOffset() {
    const UIRoot* uiRoot = root();
    const float adjustment = uiRoot != nullptr ? uiRoot->pixelSizeAdjustment() : 1;
    const Vec2 size = WgtTools::GetScreenSize() * adjustment;
    const float halfPixel = adjustment / size.y / anchorCamera()->orthographicSize;
    return {RoundToInt(size.x) % 2 != 0 ? -halfPixel : 0, RoundToInt(size.y) % 2 != 0 ? halfPixel : 0, 0};
}

}  // namespace LightQz
