/*
 * Prints label text with a third gradient colour, which UpdateWgtText passes to the printing code
 * through WgtText's static state.
 */
#include "ui/text/special/UIComplexLabel.h"

#include "ui/text/WgtText.h"

namespace LightQz {

static const runtime::Described<UIComplexLabel> describedUIComplexLabel;

void UIComplexLabel::Describe(runtime::TypeInfo<UIComplexLabel>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UIComplexLabel")
        .Base<UILabel>()
        .Field("mGradientMiddle", &UIComplexLabel::mGradientMiddle);
}

void UIComplexLabel::OnStart() {
    isRectRender = false;
    UILabel::OnStart();
}

void UIComplexLabel::SetapplyGradient(bool value) {
    isRectRender = false;
    UILabel::SetapplyGradient(value);
}

void UIComplexLabel::UpdateWgtText() {
    UILabel::UpdateWgtText();
    // The static value is shared by these labels, so each must set its own before printing.
    WgtText::gradientMiddle = mGradientMiddle;
}

void UIComplexLabel::OnFill(VertexList& verts, UvList& uvs, ColorList& cols) {
    if (!isValid()) {
        return;
    }
    // Taken before printing, so that EndFill can tell this label's vertices from those already in
    // the list.
    const int offset = static_cast<int>(verts.size());
    WgtText::PrintForGradient3(BeginFill(finalAlpha), verts, &uvs, &cols, mMultiplyColor);
    EndFill(offset, verts, uvs, cols);
}

}  // namespace LightQz
