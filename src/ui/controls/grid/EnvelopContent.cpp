/*
 * Fits the widget on this node around the widgets below targetRoot. Start and later enables both
 * lead to Execute, which first rejects a target that is this node or lies above it. It then
 * measures the target's content, moves the edges by the paddings, sets the widget's rectangle and
 * broadcasts UpdateAnchors, in that order, so that anchors are updated against the new size.
 */
#include "ui/controls/grid/EnvelopContent.h"

#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"
#include "ui/core/UIWidget.h"
#include "ui/core/WgtMath.h"
#include "ui/core/WgtTools.h"

namespace LightQz {

static const runtime::Described<EnvelopContent> describedEnvelopContent;

void EnvelopContent::Describe(runtime::TypeInfo<EnvelopContent>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.EnvelopContent")
        .Base<StreamDataBehaviour>()
        .Field("targetRoot", &EnvelopContent::targetRoot)
        .Field("padLeft", &EnvelopContent::padLeft)
        .Field("padRight", &EnvelopContent::padRight)
        .Field("padBottom", &EnvelopContent::padBottom)
        .Field("padTop", &EnvelopContent::padTop)
        .Message("Execute", &EnvelopContent::Execute);
}

void EnvelopContent::Start() {
    mStarted = true;
    Execute();
}

void EnvelopContent::OnEnable() {
    // An enable that comes before Start does nothing here, because Start does the first fit
    // itself.
    if (mStarted) {
        Execute();
    }
}

void EnvelopContent::Execute() {
    if (targetRoot.Get() == &Transform()) {
        runtime::Log::Error(
            "Target Root System.Object cannot be the same System.Object that has Envelop Content. Make it a sibling "
            "instead.");
        return;
    }
    // A target above this node would have this widget among its content, so the widget's own size
    // could feed back into the next measurement.
    if (WgtTools::IsChild(targetRoot.Get(), &Transform())) {
        runtime::Log::Error(
            "Target Root System.Object should not be a parent of Envelop Content. Make it a sibling instead.");
        return;
    }
    auto* widget = GetNode().Get<UIWidget>();
    if (widget == nullptr) {
        throw runtime::NullReferenceError("Envelop Content needs a widget on its node.");
    }
    const runtime::Node* parent = GetNode().Parent();
    const runtime::Bounds content = WgtMath::CalculateRelativeWidgetBounds(
        parent != nullptr ? &parent->Transform() : nullptr, targetRoot.Get(), false, true);
    // With content from x 10 to 110, padLeft -5 and padRight 5, the edges are 5 and 115 and the
    // width is 110.
    const float left = content.Min().x + padLeft, bottom = content.Min().y + padBottom;
    const float right = content.Max().x + padRight, top = content.Max().y + padTop;
    widget->SetRect(left, bottom, right - left, top - bottom);
    GetNode().Broadcast("UpdateAnchors");
}

}  // namespace LightQz
