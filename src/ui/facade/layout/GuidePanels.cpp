/*
 * Moves a guide view to a new parent and restacks its panels from a reference depth. Both entry
 * points collect the guide's panels first, move the guide, give the panels consecutive depths and
 * tell `UIShowFacade` to keep those. Toggling the guide's active state follows when parent and
 * depths are settled.
 */
#include "ui/facade/layout/GuidePanels.h"

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/UIUtilsFacade.h"

namespace luaBridge::GuidePanels {

using LightQz::UIPanel;
using LightQz::UISpace;
using runtime::Node;

namespace {

// With depth 150 and three panels the calls get 150, 151 and 152, in the order of the vector. Just
// the last one passes true.
void StackPanels(const Node& guide, const std::vector<UIPanel*>& panels, double depth) {
    for (UIPanel* panel : panels) {
        panel->RaiseTo(runtime::ToInt(depth++), panel == panels.back());
    }
    UIShowFacade::inst()->KeepDepthsOf(guide);
}

/// Makes the widgets of the guide look for their panels again.
void Reactivate(Node& guide) {
    guide.SetActive(false);
    guide.SetActive(true);
}

}  // namespace

void SetGuidePanelParent(Node& guide, Node& target, bool useTargetPanel) {
    const UIPanel* targetPanel = target.GetAbove<UIPanel>(true);
    if (targetPanel == nullptr) {
        runtime::Log::Error("SetPanelDepthAboveParentPanel 目标scenenode的父节点中找不到UIPanel组件");
        return;
    }
    const std::vector<UIPanel*> panels = guide.GetAllBelow<UIPanel>(true);
    const Node* oldParent = guide.Parent();
    guide.SetParent(useTargetPanel ? &targetPanel->GetNode() : &target, runtime::Keep::World);
    UIUtilsFacade::ResetTransform(guide.Transform(), !useTargetPanel);
    // Below the panel the guide has no position relative to the target, so it is moved there
    // explicitly.
    if (useTargetPanel) {
        UISpace::MoveTo(guide.Transform(), UISpace::PositionOf(target.Transform()));
    }
    StackPanels(guide, panels, targetPanel->depth() + 50.0);
    // An unchanged parent skips the toggle, and with it the disabling and enabling of the guide's
    // components.
    if (guide.Parent() != oldParent) {
        Reactivate(guide);
    }
    UIUtilsFacade::SetChildLayerByParentLayer(guide, target);
}

void SetFunctionGuidePanelParent(Node& guide, bool resetPos) {
    // Layer and depth are both looked up before the guide is touched, so a throw here leaves it
    // where it was.
    Node* layer = UIShowFacade::inst()->GetLayer(UIShowFacade::PhotoHide);
    const auto effectDepth = UIShowFacade::LayerDepth().find(UIShowFacade::Effect);
    if (layer == nullptr || effectDepth == UIShowFacade::LayerDepth().end()) {
        throw runtime::NullReferenceError("There is no UI root.");
    }
    const std::vector<UIPanel*> panels = guide.GetAllBelow<UIPanel>(true);
    UIUtilsFacade::SetSceneNodeParent(guide, *layer, resetPos);
    // Leaves room for 100 panels: if the layer's depth is 1000, they get 900 and up, and the 101st
    // would reach 1000.
    StackPanels(guide, panels, effectDepth->second - 100.0);
    Reactivate(guide);
}

}  // namespace luaBridge::GuidePanels
