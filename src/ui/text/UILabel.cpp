/*
 * Draws a text with gradient, shadow or outline, and finds and highlights the links in it.
 * OnFill() is the drawing path: BeginFill() prepares the text and the tint, WgtText::Print()
 * appends the vertices, and EndFill() moves them and adds the effect copies. These steps share the
 * static state of WgtText, so they must run in this order without another label in between.
 * Hovering swaps the text itself for a form with a coloured link and later puts the saved text
 * back.
 */
#include "ui/text/UILabel.h"

#include <cmath>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/text/Font.h"
#include "ui/core/panel/UICacheGeometries.h"
#include "ui/input/UICamera.h"
#include "ui/text/WgtText.h"
#include "ui/text/font/UIFont.h"

template const runtime::Type& runtime::TypeOf<LightQz::UILabel>();

namespace LightQz {
namespace {

/// The parts of a text in which a link was found.
struct LinkParts {
    /// Everything up to the end of the link's start tag.
    std::u16string_view head;
    std::u16string_view url, caption;
    /// Everything from the link's end tag on.
    std::u16string_view tail;
};

// In "[url=a]bc[/url]" index 7 finds the start tag at 0, its ']' at 6 and the end tag at 9. The
// url is "a", the caption "bc", and the head ends behind the ']'.
std::optional<LinkParts> FindLinkAround(std::u16string_view text, int index) {
    constexpr std::u16string_view kStartTag = u"[url=", kEndTag = u"[/url]";
    // The negative index is ruled out first, because the sum is unsigned. The index must also
    // leave room for an end tag behind it.
    if (index < 0 || index + kEndTag.size() >= text.size()) {
        return std::nullopt;
    }
    // A search from npos finds nothing, so a missing part makes `end` npos.
    const std::size_t start = text.rfind(kStartTag, index);
    const std::size_t close = text.find(']', start);
    const std::size_t end = text.find(kEndTag, close);
    // A link that ends before the index does not contain it.
    if (end == text.npos || end < static_cast<std::size_t>(index)) {
        return std::nullopt;
    }
    const std::size_t urlStart = start + kStartTag.size();
    return LinkParts{text.substr(0, close + 1), text.substr(urlStart, close - urlStart),
                     text.substr(close + 1, end - close - 1), text.substr(end)};
}

/// Removes all "[-]" and the first tag that is as long as a colour tag.
std::string WithoutOwnColor(std::u16string_view caption) {
    // The length of a tag with six digits, such as [FF0000]. Just the two brackets are compared,
    // so other text of this shape is removed as well. Left in the caption, such a tag would
    // override the hover colour.
    constexpr std::size_t kColorTagLength = 8;
    std::u16string rest = runtime::text::ToUtf16(runtime::text::Replace(runtime::text::ToUtf8(caption), "[-]", ""));
    for (std::size_t i = 0; i + kColorTagLength <= rest.size(); ++i) {
        if (rest[i] == '[' && rest[i + kColorTagLength - 1] == ']') {
            rest.erase(i, kColorTagLength);
            break;
        }
    }
    return runtime::text::ToUtf8(rest);
}

}  // namespace

static const runtime::Described<UILabel> describedUILabel;

void UILabel::Describe(runtime::TypeInfo<UILabel>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UILabel")
        .Base<UITextWidget>()
        .Field("m_nFontId", &UILabel::m_nFontId)
        .Field("mEffectStyle", &UILabel::mEffectStyle)
        .Field("mEffectColor", &UILabel::mEffectColor)
        .Field("mEffectDistance", &UILabel::mEffectDistance)
        .Field("mApplyGradient", &UILabel::mApplyGradient)
        .Field("mGradientTop", &UILabel::mGradientTop)
        .Field("mGradientBottom", &UILabel::mGradientBottom)
        .Field("mModifier", &UILabel::mModifier)
        .Field("mOverLinkEnable", &UILabel::mOverLinkEnable)
        .Field("mOverLinkColor", &UILabel::mOverLinkColor)
        .Field("mMultiplyColor", &UILabel::mMultiplyColor)
        .Message("OnHover", &UILabel::OnHover)
        .Computed("text", &UILabel::text, &UILabel::Settext)
        .Computed("fontSize", &UILabel::fontSize, &UILabel::SetfontSize);
}

// Settings.

void UILabel::Settext(std::string_view value) {
    // A new text replaces the one that was saved for the end of the hover.
    mIsOveredLink = mIsOveredLink && value == mText;
    UITextWidget::Settext(value);
}

// The result refers to mText or to mModifiedText, which a later call can overwrite, so copy it if
// it must last. An empty text does not reach customModifier, and eCustom without a function leaves
// the text as it is.
const std::string& UILabel::printedText() {
    using enum UIEnum::eLabelModifier;
    if (mText.empty()) {
        return mText;
    }
    if (mModifier == eToUppercase) {
        return mModifiedText = runtime::text::ToUpper(mText);
    }
    if (mModifier == eToLowercase) {
        return mModifiedText = runtime::text::ToLower(mText);
    }
    if (mModifier == eCustom && customModifier) {
        return mModifiedText = customModifier(mText);
    }
    return mText;
}

// The new colour is stored even while the gradient is off; a redraw is requested just when it
// would show.
void UILabel::SetGradientColor(runtime::Color& field, runtime::Color value) {
    if (std::exchange(field, value) != value && mApplyGradient) {
        MarkAsChanged();
    }
}

void UILabel::SeteffectColor(runtime::Color value) {
    if (std::exchange(mEffectColor, value) != value && mEffectStyle != UIEnum::eEffect::eNone) {
        SetshouldBeProcessed(true);
    }
}

int UILabel::quadsPerCharacter() const {
    using enum UIEnum::eEffect;
    // The text itself plus the copies from AddEffect(): 1 + 1, 1 + 4 or 1 + 8.
    return mEffectStyle == eShadow ? 2 : mEffectStyle == eOutline ? 5 : mEffectStyle == eOutline8 ? 9 : 1;
}

void UILabel::SetGray(bool isGray) {
    // Without this exit a second SetGray(true) would save the grey as mOldColor, and the real
    // colour would be lost.
    if (std::exchange(mIsGray, isGray) == isGray) {
        return;
    }
    if (isGray) {
        mOldColor = mColor;
    }
    Setcolor(isGray ? runtime::Color{0.5f, 0.5f, 0.5f, 1} : mOldColor);
}

void UILabel::OnResizedToText() {
    if (onChange) {
        onChange();
    }
}

float UILabel::RasterScale() const {
    return GlobalConfig::s_bHDUILable && trueTypeFont() != nullptr ? s_HDLabelScaleSize : 1;
}

// With the flag set the font is asked for its normal style, and BeginFill() makes text bold with a
// [b] tag instead.
runtime::FontStyle UILabel::RasterStyle() const {
    return GlobalConfig::s_bUILabelBoldNotUseSystem ? runtime::FontStyle::Normal : mFontStyle;
}

runtime::Texture* UILabel::GetMainTexture() {
    if (mFont) {
        return mFont->texture();
    }
    const runtime::Material* material = mTrueTypeFont ? mTrueTypeFont->Material() : nullptr;
    runtime::Texture* texture = material != nullptr ? material->MainTexture() : nullptr;
    if (texture != nullptr) {
        texture->SetSmooth(GlobalConfig::s_bHDUILable);
    }
    return texture;
}

void UILabel::UpdateWgtText() {
    UITextWidget::UpdateWgtText();
    // The vertex colours of a packed font select channels, so a gradient would spoil them.
    WgtText::gradient = mApplyGradient && !HasPackedFont();
    WgtText::gradientTop = mGradientTop;
    WgtText::gradientBottom = mGradientBottom;
}

// Geometry.

void UILabel::OnFill(VertexList& verts, UvList& uvs, ColorList& cols) {
    if (!isValid()) {
        return;
    }
    const std::u16string_view printed = BeginFill(mIsGray ? 1 : finalAlpha);
    // A size hint for the buffers: 10 characters with an eOutline effect give 10 * 4 * 5 = 200
    // vertices.
    const int expected = runtime::ToInt(static_cast<double>(printed.size()) * 4 * quadsPerCharacter());
    if (&verts == &geometry.verts && verts.empty() && verts.capacity() < static_cast<std::size_t>(expected)) {
        UICacheGeometries::PullFromCacheGeometries(expected, geometry);
    }
    // The list may already hold vertices of others, so EndFill() works from this offset on.
    const int offset = static_cast<int>(verts.size());
    WgtText::Print(printed, verts, &uvs, &cols, mMultiplyColor);
    EndFill(offset, verts, uvs, cols);
}

std::u16string_view UILabel::BeginFill(float alpha) {
    const std::u16string_view processed = LoadProcessedText();
    WgtText::tint = ForShader({mColor.r, mColor.g, mColor.b, alpha});
    if (mFontStyle != runtime::FontStyle::Bold || !GlobalConfig::s_bUILabelBoldNotUseSystem) {
        return processed;
    }
    // The tag has to be parsed even if the label's own markup is off. It needs no end tag, because
    // each new printer resets the style. The returned view points into mBoldText and holds until
    // the next call.
    WgtText::encoding = true;
    return mBoldText.assign(u"[b]").append(processed);
}

void UILabel::EndFill(int offset, VertexList& verts, UvList& uvs, ColorList& cols) {
    WgtText::ClearFonts();
    // The flag is static and reset by the next printer, so it is saved here for OnHover().
    mhasLinkText = WgtText::pHasUrlLabel;
    // This precedes the effects, so that the copies start from the final position of the text.
    ApplyOffset(verts, offset);
    if (HasPackedFont()) {
        return;  // The vertex colours select the channels, so they must stay as they are.
    }
    AddEffect(offset, verts, uvs, cols);
    CallOnPostFill(this, offset, verts, uvs, cols);
}

void UILabel::AddEffect(int offset, VertexList& verts, UvList& uvs, ColorList& cols) const {
    using enum UIEnum::eEffect;
    // Each copy takes the place of the text and appends the text again, so the text is drawn last.
    const auto addCopies = [&](std::initializer_list<runtime::Vec2> shifts, float alphaFactor = 1) {
        for (const runtime::Vec2 shift : shifts) {
            const int end = static_cast<int>(verts.size());
            // With 40 vertices from offset 0, the first copy takes 0 to 39 and the text moves to
            // 40 to 79, where the next round starts. After four shifts the text is at 160 to 199.
            ApplyShadow(verts, uvs, cols, std::exchange(offset, end), end, shift.x, shift.y, alphaFactor);
        }
    };
    const float dx = mEffectDistance.x, dy = mEffectDistance.y;
    if (mEffectStyle == eShadow) {
        addCopies({{dx, -dy}});
    } else if (mEffectStyle == eOutline || mEffectStyle == eOutline8) {
        addCopies({{dx, -dy}, {-dx, dy}, {dx, dy}, {-dx, -dy}});
        if (mEffectStyle == eOutline8) {
            addCopies({{-dx, 0}, {dx, 0}, {0, dy}, {0, -dy}});
        }
    } else if (mEffectStyle == eOutlight) {
        for (int ring = 1; ring <= s_LableLightSteps; ++ring) {
            for (const runtime::Vec2 shift : GlowRing(dx, ring, s_LableLightSteps)) {
                // For this effect dy is not a distance but the alpha factor of the glow.
                addCopies({shift}, dy);
            }
        }
    }
}

void UILabel::ApplyShadow(VertexList& verts, UvList& uvs, ColorList& cols, int start, int end, float x, float y,
                          float alphaFactor) const {
    DuplicateAndMove(verts, uvs, cols, start, end, {x, y});
    const runtime::Color c = ForShader({mEffectColor.r, mEffectColor.g, mEffectColor.b, mEffectColor.a * finalAlpha});
    for (int i = start; i < end; ++i) {
        // The effect replaces the colours of tags but keeps their fading: an effect alpha of 0.5
        // on a vertex alpha of 0.5 gives 0.25 with a factor of 1.
        cols[i] = {c.r, c.g, c.b, c.a * cols[i].a * alphaFactor};
    }
}

// Links.

std::optional<std::string> UILabel::GetUrlAtPositionVec3(runtime::Vec3 worldPos) {
    return GetUrlAtCharacterIndex(GetCharacterIndexAtPositionVec3(worldPos, true));
}

std::optional<std::string> UILabel::GetUrlAtPositionVec2(runtime::Vec2 localPos) {
    return GetUrlAtCharacterIndex(GetCharacterIndexAtPositionVec2(localPos, true));
}

std::optional<std::string> UILabel::GetUrlAtCharacterIndex(int characterIndex) {
    // The parts of the link are views into this string, so it must outlive them.
    const std::u16string units = runtime::text::ToUtf16(printedText());
    const std::optional<LinkParts> link = isValid() ? FindLinkAround(units, characterIndex) : std::nullopt;
    return link ? std::optional(runtime::text::ToUtf8(link->url)) : std::nullopt;
}

std::optional<std::string> UILabel::GetOverUrlAtCharacterIndex(int characterIndex) {
    const std::u16string units = runtime::text::ToUtf16(printedText());
    const std::optional<LinkParts> link = isValid() ? FindLinkAround(units, characterIndex) : std::nullopt;
    if (!link) {
        return std::nullopt;
    }
    // With FF0000 as the hover colour, "[url=a]bc[/url]" becomes "[url=a][FF0000]bc[-][/url]".
    return runtime::text::ToUtf8(link->head) + "[" + WgtText::EncodeColor24(mOverLinkColor) + "]" +
           WithoutOwnColor(link->caption) + "[-]" + runtime::text::ToUtf8(link->tail);
}

void UILabel::OnUpdate() {
    UITextWidget::OnUpdate();
    if (mIsOveredLable) {
        // The pointer can move on or off a link without leaving the label, so the test is repeated
        // on each update.
        OnHover(true);
    }
}

void UILabel::OnHover(bool isOver) {
    if (!mhasLinkText || !mOverLinkEnable) {
        return;
    }
    mIsOveredLable = isOver;
    const std::optional<std::string> hoverForm =
        isOver ? GetOverUrlAtCharacterIndex(GetCharacterIndexAtPositionVec3(UICamera::lastWorldPosition, true))
               : std::nullopt;
    // The text is saved just on the change to the hover form; saving it again would store the
    // coloured form as the original.
    if (hoverForm && !mIsOveredLink) {
        mOveredLogDefString = mText;
        Settext(*hoverForm);
        // Set after Settext(), which clears the flag when the text differs from the current one.
        mIsOveredLink = true;
    } else if (!hoverForm && std::exchange(mIsOveredLink, false)) {
        Settext(mOveredLogDefString);
    }
}

// Measuring other texts.

int UILabel::CalculateOffsetToFit(std::string_view text) {
    UpdateWgtText();
    // Without markup the two forms are the same.
    const int offset = WgtText::CalculateOffsetToFitUrl(runtime::text::ToUtf16(text));
    WgtText::ClearFonts();
    return offset;
}

std::string UILabel::SubstringCalculateOffset(std::string_view text, int startIndex, int length) {
    if (!mEncoding) {
        return runtime::text::Cut(text, startIndex, length);
    }
    WgtText::ClearFonts();  // Without a font, symbols count as their characters.
    return runtime::text::ToUtf8(
        WgtText::SubstringLinkCalculateOffset(runtime::text::ToUtf16(text), startIndex, length));
}

bool UILabel::PreGetCharInfo(std::string_view text) {
    if (trueTypeFont() == nullptr || shrinkToFit()) {
        // The message says that character sizes are not available for a label without a TrueType
        // font or with a font size that adapts to the box.
        LDebug::Error("非ttf文本Or动态适应文本框大小字号，无法获取字体宽高信息！");
        return false;
    }
    if (text.empty()) {
        return false;
    }
    const auto size = static_cast<float>(defaultFontSize());
    // The font is rasterised larger and scaled back: a size of 20 with a raster scale of 2 gives a
    // fontSize of 40 and a fontScale of 0.5.
    WgtText::fontSize = runtime::ToInt(size * RasterScale());
    const auto rasterSize = static_cast<float>(WgtText::fontSize);
    WgtText::fontScale = rasterSize > 0 ? size / rasterSize : 1;
    WgtText::pixelDensity = PixelDensity();
    WgtText::finalSize = runtime::RoundToInt(rasterSize / WgtText::pixelDensity);
    WgtText::fontStyle = mFontStyle;
    WgtText::bitmapFont = nullptr;
    WgtText::dynamicFont = trueTypeFont();
    WgtText::Prepare(runtime::text::ToUtf16(text));
    // The font and the settings stay in WgtText, ready for the caller's glyph queries.
    return true;
}

}  // namespace LightQz
