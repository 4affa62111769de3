/*
 * Adds the panel's clip offset to the centre of its base clip region on each update, and writes
 * the sum as the node's local position when either part has changed.
 */
#include "ui/widgets/animation/AutoPanelCenterPosition.h"

#include "runtime/scene/Node.h"
#include "ui/core/panel/UIPanel.h"

namespace ZUroz {

static const runtime::Described<AutoPanelCenterPosition> describedAutoPanelCenterPosition;

void AutoPanelCenterPosition::Describe(runtime::TypeInfo<AutoPanelCenterPosition>& type) {
    type.Name("WgtExtend.util.AutoPanelCenterPosition")
        .Base<Behaviour>()
        .Field("muipanel", &AutoPanelCenterPosition::muipanel);
}

void AutoPanelCenterPosition::Wake() {
    // An assigned panel wins. Otherwise only the direct parent is asked, not nodes further up.
    if (const runtime::Node* parent = GetNode().Parent(); !muipanel && parent != nullptr) {
        muipanel = parent->Get<LightQz::UIPanel>();
    }
}

void AutoPanelCenterPosition::Update() {
    if (!muipanel) {
        return;
    }
    const runtime::Vec4 region = muipanel->baseClipRegion();
    const runtime::Vec2 center{region.x, region.y}, offset = muipanel->clipOffset();
    if (center != lastCenter || offset != lastOffset) {
        lastCenter = center;
        lastOffset = offset;
        // A centre of (100, 50) with an offset of (0, -30) gives (100, 20, 0).
        Transform().SetLocalPosition({center.x + offset.x, center.y + offset.y, 0});
    }
}

}  // namespace ZUroz
