// The Lua module through which scripts fill labels and measure their text.

#include "kernel/app/GlobalData.h"
#include "lua_api/ui/WidgetBridge.h"
#include "runtime/core/Text.h"
#include "ui/text/UILabel.h"

namespace luaBridge {
namespace {

using LightQz::UILabel;

/// Texts from tables spell a line break as a backslash and an n, which counts as markup.
void SetLabelText(UILabel& label, std::string_view text) {
    constexpr std::string_view kEscapedBreak = ZUroz::GlobalData::s_NN_DOUBLECHAR;
    if (label.supportEncoding() && text.find(kEscapedBreak) != text.npos) {
        label.Settext(runtime::text::Replace(text, kEscapedBreak, "\n"));
    } else {
        label.Settext(text);
    }
}

/// A script cannot receive the wrapped text through its argument.
bool WrapWithLabel(UILabel& label, std::string_view text, std::string_view /*final*/, int height) {
    std::string wrapped;
    return label.Wrap(text, wrapped, height);
}

const auto kUILabelBridge = WidgetBridge<UILabel>("UILabelBridge")
                                .Property("text", &UILabel::text, &SetLabelText, Checked::Fully)
                                .Function("finalFontSize", &UILabel::finalFontSize)
                                .Function("defaultFontSize", &UILabel::defaultFontSize)
                                .Property("fontSize", &UILabel::fontSize, &UILabel::SetfontSize)
                                .Property("applyGradient", &UILabel::applyGradient, &UILabel::SetapplyGradient)
                                .Property("gradientTop", &UILabel::gradientTop, &UILabel::SetgradientTop)
                                .Property("gradientBottom", &UILabel::gradientBottom, &UILabel::SetgradientBottom)
                                .Property("spacingX", &UILabel::spacingX, &UILabel::SetspacingX)
                                .Property("spacingY", &UILabel::spacingY, &UILabel::SetspacingY)
                                .Property("useFloatSpacing", &UILabel::useFloatSpacing, &UILabel::SetuseFloatSpacing)
                                .Property("floatSpacingX", &UILabel::floatSpacingX, &UILabel::SetfloatSpacingX)
                                .Property("floatSpacingY", &UILabel::floatSpacingY, &UILabel::SetfloatSpacingY)
                                .Function("effectiveSpacingX", &UILabel::effectiveSpacingX)
                                .Function("effectiveSpacingY", &UILabel::effectiveSpacingY)
                                .Property("overflowEllipsis", &UILabel::overflowEllipsis, &UILabel::SetoverflowEllipsis)
                                .Property("overflowWidth", &UILabel::overflowWidth, &UILabel::SetoverflowWidth)
                                .Property("supportEncoding", &UILabel::supportEncoding, &UILabel::SetsupportEncoding)
                                .Property("multiLine", &UILabel::multiLine, &UILabel::SetmultiLine)
                                .Property("maxLineCount", &UILabel::maxLineCount, &UILabel::SetmaxLineCount)
                                .Property("effectColor", &UILabel::effectColor, &UILabel::SeteffectColor)
                                .Property("effectDistance", &UILabel::effectDistance, &UILabel::SeteffectDistance)
                                .Function("quadsPerCharacter", &UILabel::quadsPerCharacter)
                                .Function("processedText", &UILabel::processedText)
                                .Function("printedSize", &UILabel::printedSize)
                                .Function("printedText", &UILabel::printedText)
                                .Function("SetAlignment", &UILabel::Setalignment)
                                .Function("GetIsAnchoredHorizontally", &UILabel::GetIsAnchoredHorizontally)
                                .Function("GetIsAnchoredVertically", &UILabel::GetIsAnchoredVertically)
                                .Function("GetLocalCorners", &UILabel::GetLocalCorners)
                                .Function("GetWorldCorners", &UILabel::GetWorldCorners)
                                .Function("GetDrawingDimensions", &UILabel::GetDrawingDimensions)
                                .Function("GetLocalSize", &UILabel::GetLocalSize)
                                .Function("MarkAsChanged", &UILabel::MarkAsChanged)
                                .Function("MakePixelPerfect", &UILabel::MakePixelPerfect)
                                .Function("AssumeNaturalSize", &UILabel::AssumeNaturalSize)
                                .Function("GetCharacterIndexAtPositionVec3", &UILabel::GetCharacterIndexAtPositionVec3)
                                .Function("GetCharacterIndexAtPositionVec2", &UILabel::GetCharacterIndexAtPositionVec2)
                                .Function("OnHover", &UILabel::OnHover)
                                .Function("GetUrlAtPositionVec3", &UILabel::GetUrlAtPositionVec3)
                                .Function("GetUrlAtPositionVec2", &UILabel::GetUrlAtPositionVec2)
                                .Function("GetUrlAtCharacterIndex", &UILabel::GetUrlAtCharacterIndex)
                                .Function("CalculateOffsetToFit", &UILabel::CalculateOffsetToFit)
                                .Function("SubstringCalculateOffset", &UILabel::SubstringCalculateOffset)
                                .Function("SetCurrentProgress", &UILabel::SetCurrentProgress)
                                .Function("SetCurrentPercent", &UILabel::SetCurrentPercent)
                                .Function("SetCurrentSelection", &UILabel::SetCurrentSelection)
                                .Function("Wrap", &WrapWithLabel)
                                .Function("UpdateWgtText", &UILabel::UpdateWgtText)
                                .Function("SetGray", &UILabel::SetGray);

}  // namespace
}  // namespace luaBridge
