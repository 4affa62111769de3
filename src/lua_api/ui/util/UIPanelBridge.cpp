#include "lua_api/ui/WidgetBridge.h"
#include "ui/core/panel/UIPanel.h"

namespace luaBridge {

namespace {

using LightQz::UIPanel;
using Array2 = const std::array<float, 2>&;
using Array3 = const std::array<float, 3>&;

bool IsQuadVisible(UIPanel& panel, Array3 a, Array3 b, Array3 c, Array3 d) {
    const auto corner = [](Array3 p) { return runtime::Vec3{p[0], p[1], p[2]}; };
    return panel.IsVisible({corner(a), corner(b), corner(c), corner(d)});
}

runtime::Vec3 CalculateConstrainOffset(UIPanel& panel, Array2 min, Array2 max) {
    return panel.CalculateConstrainOffset({min[0], min[1]}, {max[0], max[1]});
}

/// Gives scripts the order, alpha and clipping of a panel.
const auto kUIPanelBridge = WidgetBridge<UIPanel>("UIPanelBridge")
                                .Property("showInPanelTool", &UIPanel::showInPanelTool)
                                .Property("generateNormals", &UIPanel::generateNormals)
                                .Property("generateUV2", &UIPanel::generateUV2)
                                .Property("widgetsAreStatic", &UIPanel::widgetsAreStatic)
                                .Property("cullWhileDragging", &UIPanel::cullWhileDragging)
                                .Property("alwaysOnScreen", &UIPanel::alwaysOnScreen)
                                .Property("anchorOffset", &UIPanel::anchorOffset)
                                .Property("softBorderPadding", &UIPanel::softBorderPadding)
                                .Property("startingRenderQueue", &UIPanel::startingRenderQueue)
                                .Property("drawCallClipRange", &UIPanel::drawCallClipRange)
                                .Property("depth", &UIPanel::depth, &UIPanel::Setdepth)
                                .Property("sortingOrder", &UIPanel::sortingOrder, &UIPanel::SetsortingOrder)
                                .GetSet("Alpha", &UIPanel::GetAlpha, &UIPanel::SetAlpha)
                                .Property("clipOffset", &UIPanel::clipOffset, &UIPanel::SetclipOffset, Checked::Fully)
                                .Property("baseClipRegion", &UIPanel::baseClipRegion, &UIPanel::SetbaseClipRegion)
                                .Property("clipSoftness", &UIPanel::clipSoftness, &UIPanel::SetclipSoftness)
                                .Function("width", &UIPanel::width)
                                .Function("height", &UIPanel::height)
                                .Function("GetViewSize", &UIPanel::GetViewSize)
                                .Function("finalClipRegion", &UIPanel::finalClipRegion)
                                .Function("halfPixelOffset", &UIPanel::halfPixelOffset)
                                .Function("usedForUI", &UIPanel::usedForUI)
                                .Function("clipCount", &UIPanel::clipCount)
                                .Function("hasClipping", &UIPanel::hasClipping)
                                .Function("hasCumulativeClipping", &UIPanel::hasCumulativeClipping)
                                .Function("GetCanBeAnchored", &UIPanel::GetCanBeAnchored)
                                .Function("GetLocalCorners", &UIPanel::GetLocalCorners)
                                .Function("GetWorldCorners", &UIPanel::GetWorldCorners)
                                .Function("CalculateFinalAlpha", &UIPanel::CalculateFinalAlpha)
                                .Function("Invalidate", &UIPanel::Invalidate)
                                .Function("SetRect", &UIPanel::SetRect)
                                .Function("IsVisible", &IsQuadVisible)
                                .Function("IsVisibleWorldPos", &UIPanel::IsVisibleWorldPos)
                                .Function("RebuildAllDrawCalls", &UIPanel::RebuildAllDrawCalls)
                                .Function("SetDirty", &UIPanel::SetDirty)
                                .Function("ParentHasChanged", &UIPanel::ParentHasChanged)
                                .Function("SortWidgets", &UIPanel::SortWidgets)
                                .Function("Refresh", &UIPanel::Refresh)
                                .Function("CalculateConstrainOffset", &CalculateConstrainOffset)
                                .Static("nextUnusedDepth", &UIPanel::nextUnusedDepth);

}  // namespace

}  // namespace luaBridge
