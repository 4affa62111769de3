#pragma once

namespace runtime {
class Node;
}

/// Moves the views of the tutorial, the guides, above what they point at. The scripts call it through `UIUtilBridge`.
namespace luaBridge::GuidePanels {

/// Puts the guide at the target, as a child of the target or, with `useTargetPanel`, of the target's panel. The guide's
/// panels are stacked above that panel. Logs and does nothing if the target has no panel.
void SetGuidePanelParent(runtime::Node& guide, runtime::Node& target, bool useTargetPanel);
/// Moves the guide into the layer `PhotoHide`, with its panels just below those of the layer `Effect`. Throws
/// NullReferenceError while there is no UI root.
void SetFunctionGuidePanelParent(runtime::Node& guide, bool resetPos);

}  // namespace luaBridge::GuidePanels
