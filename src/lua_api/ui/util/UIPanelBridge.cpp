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
                                // A promise that no widget moves, which saves time.
                                .Property("widgetsAreStatic", &UIPanel::widgetsAreStatic)
                                .Property("cullWhileDragging", &UIPanel::cullWhileDragging)
                                // Whether widgets outside the visible region are drawn, too.
                                .Property("alwaysOnScreen", &UIPanel::alwaysOnScreen)
                                .Property("anchorOffset", &UIPanel::anchorOffset)
                                .Property("softBorderPadding", &UIPanel::softBorderPadding)
                                .Property("startingRenderQueue", &UIPanel::startingRenderQueue)
                                // The centre and half the size of the visible region.
                                .Property("drawCallClipRange", &UIPanel::drawCallClipRange)
                                .Property("depth", &UIPanel::depth, &UIPanel::Setdepth)
                                .Property("sortingOrder", &UIPanel::sortingOrder, &UIPanel::SetsortingOrder)
                                .GetSet("Alpha", &UIPanel::GetAlpha, &UIPanel::SetAlpha)
                                .Property("clipOffset", &UIPanel::clipOffset, &UIPanel::SetclipOffset, Checked::Fully)
                                // The centre, the width and the height of the visible region.
                                .Property("baseClipRegion", &UIPanel::baseClipRegion, &UIPanel::SetbaseClipRegion)
                                // The width of the faded border, in UI units.
                                .Property("clipSoftness", &UIPanel::clipSoftness, &UIPanel::SetclipSoftness)
                                .Function("width", &UIPanel::width)
                                .Function("height", &UIPanel::height)
                                .Function("GetViewSize", &UIPanel::GetViewSize)
                                .Function("finalClipRegion", &UIPanel::finalClipRegion)
                                .Function("halfPixelOffset", &UIPanel::halfPixelOffset)
                                .Function("usedForUI", &UIPanel::usedForUI)
                                // The number of panels that clip this one, including itself.
                                .Function("clipCount", &UIPanel::clipCount)
                                .Function("hasClipping", &UIPanel::hasClipping)
                                .Function("hasCumulativeClipping", &UIPanel::hasCumulativeClipping)
                                .Function("GetCanBeAnchored", &UIPanel::GetCanBeAnchored)
                                // These two return the corners, from the bottom left one clockwise.
                                .Function("GetLocalCorners", &UIPanel::GetLocalCorners)
                                .Function("GetWorldCorners", &UIPanel::GetWorldCorners)
                                // (frame)
                                .Function("CalculateFinalAlpha", &UIPanel::CalculateFinalAlpha)
                                // (includeChildren)
                                .Function("Invalidate", &UIPanel::Invalidate)
                                // (x, y, width, height): the centre and the size of the visible region.
                                .Function("SetRect", &UIPanel::SetRect)
                                // Takes four positions in the world, each as an array {x, y, z}, and returns whether
                                // the area between them is visible.
                                .Function("IsVisible", &IsQuadVisible)
                                // (x, y, z)
                                .Function("IsVisibleWorldPos", &UIPanel::IsVisibleWorldPos)
                                .Function("RebuildAllDrawCalls", &UIPanel::RebuildAllDrawCalls)
                                .Function("SetDirty", &UIPanel::SetDirty)
                                .Function("ParentHasChanged", &UIPanel::ParentHasChanged)
                                .Function("SortWidgets", &UIPanel::SortWidgets)
                                .Function("Refresh", &UIPanel::Refresh)
                                // Returns the offset that moves a rectangle into the visible region. `min` and `max`
                                // are arrays {x, y}.
                                .Function("CalculateConstrainOffset", &CalculateConstrainOffset)
                                .Static("nextUnusedDepth", &UIPanel::nextUnusedDepth);

}  // namespace

}  // namespace luaBridge
