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
                                // A text with more than 16,000 characters is not drawn, and the log reports too many
                                // vertices. Spaces and markup do not count.
                                .Property("text", &UILabel::text, &SetLabelText, Checked::Fully)
                                // The font size after the text was shrunk to fit.
                                .Function("finalFontSize", &UILabel::finalFontSize)
                                .Function("defaultFontSize", &UILabel::defaultFontSize)
                                .Property("fontSize", &UILabel::fontSize, &UILabel::SetfontSize)
                                .Property("applyGradient", &UILabel::applyGradient, &UILabel::SetapplyGradient)
                                .Property("gradientTop", &UILabel::gradientTop, &UILabel::SetgradientTop)
                                .Property("gradientBottom", &UILabel::gradientBottom, &UILabel::SetgradientBottom)
                                // Pixels between characters and lines. With `useFloatSpacing`, those of the following
                                // two apply instead.
                                .Property("spacingX", &UILabel::spacingX, &UILabel::SetspacingX)
                                .Property("spacingY", &UILabel::spacingY, &UILabel::SetspacingY)
                                .Property("useFloatSpacing", &UILabel::useFloatSpacing, &UILabel::SetuseFloatSpacing)
                                .Property("floatSpacingX", &UILabel::floatSpacingX, &UILabel::SetfloatSpacingX)
                                .Property("floatSpacingY", &UILabel::floatSpacingY, &UILabel::SetfloatSpacingY)
                                .Function("effectiveSpacingX", &UILabel::effectiveSpacingX)
                                .Function("effectiveSpacingY", &UILabel::effectiveSpacingY)
                                .Property("overflowEllipsis", &UILabel::overflowEllipsis, &UILabel::SetoverflowEllipsis)
                                // The widest that a label becomes whose width follows its text. 0 means no limit.
                                .Property("overflowWidth", &UILabel::overflowWidth, &UILabel::SetoverflowWidth)
                                // Whether the text may have markup.
                                .Property("supportEncoding", &UILabel::supportEncoding, &UILabel::SetsupportEncoding)
                                .Property("multiLine", &UILabel::multiLine, &UILabel::SetmultiLine)
                                // 0 means no limit.
                                .Property("maxLineCount", &UILabel::maxLineCount, &UILabel::SetmaxLineCount)
                                .Property("effectColor", &UILabel::effectColor, &UILabel::SeteffectColor)
                                // The offset of the shadow or outline in pixels.
                                .Property("effectDistance", &UILabel::effectDistance, &UILabel::SeteffectDistance)
                                .Function("quadsPerCharacter", &UILabel::quadsPerCharacter)
                                // The text as it was wrapped, shrunk or cut to fit.
                                .Function("processedText", &UILabel::processedText)
                                .Function("printedSize", &UILabel::printedSize)
                                .Function("printedText", &UILabel::printedText)
                                // (alignment): an `eAlignment`.
                                .Function("SetAlignment", &UILabel::Setalignment)
                                .Function("GetIsAnchoredHorizontally", &UILabel::GetIsAnchoredHorizontally)
                                .Function("GetIsAnchoredVertically", &UILabel::GetIsAnchoredVertically)
                                .Function("GetLocalCorners", &UILabel::GetLocalCorners)
                                .Function("GetWorldCorners", &UILabel::GetWorldCorners)
                                .Function("GetDrawingDimensions", &UILabel::GetDrawingDimensions)
                                .Function("GetLocalSize", &UILabel::GetLocalSize)
                                .Function("MarkAsChanged", &UILabel::MarkAsChanged)
                                .Function("MakePixelPerfect", &UILabel::MakePixelPerfect)
                                // Resizes the widget to its unwrapped text.
                                .Function("AssumeNaturalSize", &UILabel::AssumeNaturalSize)
                                // (x, y, z, precise): the character at a position in the world, counted from 0. A
                                // precise query returns -1 if there is none, and any other the nearest position of a
                                // caret.
                                .Function("GetCharacterIndexAtPositionVec3", &UILabel::GetCharacterIndexAtPositionVec3)
                                // (x, y, precise): the same for a position relative to the label.
                                .Function("GetCharacterIndexAtPositionVec2", &UILabel::GetCharacterIndexAtPositionVec2)
                                .Function("OnHover", &UILabel::OnHover)
                                // These return the address of a link in the text, or nil.
                                .Function("GetUrlAtPositionVec3", &UILabel::GetUrlAtPositionVec3)
                                .Function("GetUrlAtPositionVec2", &UILabel::GetUrlAtPositionVec2)
                                .Function("GetUrlAtCharacterIndex", &UILabel::GetUrlAtCharacterIndex)
                                // (text): how many characters must be dropped at the start so that the rest fits on one
                                // line.
                                .Function("CalculateOffsetToFit", &UILabel::CalculateOffsetToFit)
                                // (text, startIndex, length): cuts out a range of the visible characters, and keeps all
                                // markup.
                                .Function("SubstringCalculateOffset", &UILabel::SubstringCalculateOffset)
                                // These three show the value of the progress bar or list whose change is being
                                // reported.
                                .Function("SetCurrentProgress", &UILabel::SetCurrentProgress)
                                .Function("SetCurrentPercent", &UILabel::SetCurrentPercent)
                                .Function("SetCurrentSelection", &UILabel::SetCurrentSelection)
                                // (text, unused, height): whether the text fits when it is wrapped at this height.
                                .Function("Wrap", &WrapWithLabel)
                                .Function("UpdateWgtText", &UILabel::UpdateWgtText)
                                // (isGray)
                                .Function("SetGray", &UILabel::SetGray);

}  // namespace
}  // namespace luaBridge
