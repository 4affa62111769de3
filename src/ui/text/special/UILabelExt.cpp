/*
 * Prints a label's text and builds its shadow, outline and light from shifted copies of the text's
 * vertices, and finds the word or link at a position. UpdateWgtText and OnFill put the label's
 * settings into WgtText's static state, which the print calls then read. OnFill prints and
 * positions the text once, after which AddEffects multiplies it inside the same vertex lists. The
 * lookups work on the raw mText, markup included, by UTF-16 index.
 */
#include "ui/text/special/UILabelExt.h"

#include <algorithm>

#include "runtime/core/Text.h"
#include "runtime/graphics/Material.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Transform.h"
#include "ui/language/style/UILabelMark.h"
#include "ui/language/style/UILabelStyleManager.h"
#include "ui/text/WgtText.h"

template const runtime::Type& runtime::TypeOf<LightQz::UILabelExt>();

namespace LightQz {
namespace {

// A density of 8 gives 9 offsets per axis, so one grid can add up to 81 copies of the text.
constexpr int kMaxEffectDensity = 8;

/// The offsets of an effect's copies along one axis, evenly spread around 0.
struct CopyOffsets {
    /// Without `isSpread` there is one copy, at 0.
    CopyOffsets(float size, int density, bool isSpread)
        : count(isSpread ? density + 1 : 1),
          first(isSpread ? -size / 2 : 0),
          step(size / static_cast<float>(density)) {}

    // Size 4 with density 2 starts at -2 with step 2 and gives -2, 0 and 2. The step divides by
    // the density, which AddEffects clamps to at least 1.
    float operator[](int index) const { return first + step * static_cast<float>(index); }

    int count;
    float first, step;
};

}  // namespace

static const runtime::Described<UILabelExt> describedUILabelExt;

void UILabelExt::Describe(runtime::TypeInfo<UILabelExt>& type) {
    type.Name("LightQz.CommonSystem.UICommon.UI.UILabelExt")
        .Base<UITextWidget>()
        .Field("template_root", &UILabelExt::template_root)
        .Field("mMaterial", &UILabelExt::mMat)
        .Field("mKeepCharCount", &UILabelExt::mKeepCharCount)
        .Field("mEffectShadow", &UILabelExt::mEffectShadow)
        .Field("mEffectShadowColor", &UILabelExt::mEffectShadowColor)
        .Field("mEffectShadowDistance", &UILabelExt::mEffectShadowDistance)
        .Field("mEffectShadowSize", &UILabelExt::mEffectShadowSize)
        .Field("mEffectShadowDensityX", &UILabelExt::mEffectShadowDensityX)
        .Field("mEffectShadowDensityY", &UILabelExt::mEffectShadowDensityY)
        .Field("mEffectOutline", &UILabelExt::mEffectOutline)
        .Field("mEffectOutlineColor", &UILabelExt::mEffectOutlineColor)
        .Field("mEffectOutlineSize", &UILabelExt::mEffectOutlineSize)
        .Field("mEffectOutlineDensityX", &UILabelExt::mEffectOutlineDensityX)
        .Field("mEffectOutlineDensityY", &UILabelExt::mEffectOutlineDensityY)
        .Field("mEffectOutlight", &UILabelExt::mEffectOutlight)
        .Field("mEffectOutlightColor", &UILabelExt::mEffectOutlightColor)
        .Field("mEffectOutlightStrength", &UILabelExt::mEffectOutlightStrength)
        .Field("mEffectGradient", &UILabelExt::mEffectGradient)
        .Field("mEffectGradientColorUp", &UILabelExt::mEffectGradientColorUp)
        .Field("mEffectGradientColorDown", &UILabelExt::mEffectGradientColorDown)
        .Field("mEffectCenter", &UILabelExt::mEffectCenter)
        .Field("mEffectGradientColorCenter", &UILabelExt::mEffectGradientColorCenter)
        .Field("mEffectCenterPos", &UILabelExt::mEffectCenterPos)
        .Field("mEffectOuterglow", &UILabelExt::mEffectOuterglow)
        .Field("mEffectOuterglowColor", &UILabelExt::mEffectOuterglowColor)
        .Field("mEffectOuterglowSize", &UILabelExt::mEffectOuterglowSize)
        .Field("mEffectOuterglowBlurry", &UILabelExt::mEffectOuterglowBlurry)
        .Field("mBold", &UILabelExt::mBold)
        .Field("mItalic", &UILabelExt::mItalic)
        .Field("mReverseItalic", &UILabelExt::mReverseItalic);
}

void UILabelExt::Wake() {
    UITextWidget::Wake();
    // A label that already has a mark keeps its hash.
    if (GetNode().Get<UILabelMark>() == nullptr) {
        const runtime::Node* templateRoot = template_root ? &template_root->GetNode() : nullptr;
        auto* mark = GetNode().Add<UILabelMark>();
        mark->m_hashID = UILabelStyleManager::GetNewLabelHashCode(*this, templateRoot);
    }
}

void UILabelExt::Settext(std::string_view value) {
    // Once set, the flag stays set here. The lock only prevents new marking; the text itself is
    // still replaced.
    mTextChange = mTextChange || !mLockTextChange;
    UITextWidget::Settext(value);
}

void UILabelExt::SetEffectShaodwColor(runtime::Color value) {
    // The colour is stored in any case, but the geometry is rebuilt only if it differs and the
    // shadow is showing.
    if (std::exchange(mEffectShadowColor, value) != value && mEffectShadow) {
        SetshouldBeProcessed(true);
    }
}

// Geometry.

void UILabelExt::UpdateWgtText() {
    UITextWidget::UpdateWgtText();
    // A packed font gets no gradient, just as OnFill gives it no effect copies.
    WgtText::gradient = mEffectGradient && !HasPackedFont();
    WgtText::gradientTop = mEffectGradientColorUp;
    WgtText::gradientBottom = mEffectGradientColorDown;
}

void UILabelExt::OnFill(VertexList& verts, UvList& uvs, ColorList& cols) {
    if (!isValid()) {
        return;
    }
    const int offset = static_cast<int>(verts.size());
    const std::u16string_view processed = LoadProcessedText();
    const ForcedStyle forced{mBold, mItalic, mReverseItalic};
    WgtText::tint = ForShader({mColor.r, mColor.g, mColor.b, finalAlpha});
    if (mEffectGradient && mEffectCenter) {
        // Keeps the middle colour off both ends, so neither part of the gradient shrinks to
        // nothing. The clamped value is written back to the field.
        mEffectCenterPos = std::clamp(mEffectCenterPos, 0.01f, 0.99f);
        WgtText::PrintThreeExt(processed, verts, &uvs, &cols, mEffectGradientColorCenter, mEffectCenterPos, forced);
    } else {
        WgtText::PrintTwoExt(processed, verts, &uvs, &cols, forced);
    }
    WgtText::ClearFonts();
    // Must come before AddEffects, whose copies are made from the positioned vertices.
    ApplyOffset(verts, offset);
    if (!HasPackedFont()) {
        // AddEffects returns where the topmost text begins, so the callback gets that index and
        // not the start of the copies.
        CallOnPostFill(this, AddEffects(offset, verts, uvs, cols), verts, uvs, cols);
    }
}

int UILabelExt::AddEffects(int start, VertexList& verts, UvList& uvs, ColorList& cols) {
    // Each copy takes the place of the text and appends the text again, so the text is drawn last.
    const auto addCopy = [&](runtime::Vec2 shift, runtime::Color color) {
        // The end is taken before the lists grow. With text in vertices 0 to 3, the copy gets the
        // range 0 to 4 and `start` becomes 4, where the text is appended again.
        const int end = static_cast<int>(verts.size());
        ApplyShadow(verts, uvs, cols, std::exchange(start, end), end, shift.x, shift.y, color);
    };
    const auto addGrid = [&](runtime::Vec2 center, CopyOffsets columns, CopyOffsets rows, runtime::Color color) {
        for (int i = 0; i < columns.count; ++i) {
            for (int j = 0; j < rows.count; ++j) {
                addCopy(center + runtime::Vec2{columns[i], rows[j]}, color);
            }
        }
    };
    // The order of the effects is their stacking: the shadow lies lowest, then the outline, then
    // the light, with the text on top.
    if (mEffectShadow) {
        addCopy(mEffectShadowDistance, mEffectShadowColor);
        const int densityX = mEffectShadowDensityX = std::clamp(mEffectShadowDensityX, 1, kMaxEffectDensity);
        const int densityY = mEffectShadowDensityY = std::clamp(mEffectShadowDensityY, 1, kMaxEffectDensity);
        const auto [sizeX, sizeY] = mEffectShadowSize;
        // With density 1 on both axes, the single copy above is the whole shadow. Density 2 on
        // both, with positive sizes, adds a grid of 9.
        if (densityX > 1 || densityY > 1) {
            addGrid(mEffectShadowDistance, {sizeX, densityX, densityX > 1 && sizeX > 0},
                    {sizeY, densityY, densityY > 1 && sizeY > 0}, mEffectShadowColor);
        }
    }
    if (mEffectOutline) {
        // The minimum of 2 puts copies at both edges and the middle of an axis that has a size.
        const int densityX = mEffectOutlineDensityX = std::clamp(mEffectOutlineDensityX, 2, kMaxEffectDensity);
        const int densityY = mEffectOutlineDensityY = std::clamp(mEffectOutlineDensityY, 2, kMaxEffectDensity);
        const auto [sizeX, sizeY] = mEffectOutlineSize;
        if (sizeX > 0 || sizeY > 0) {
            // An axis of size 0 contributes one offset, so the outline then spreads along the
            // other axis only.
            addGrid({}, {sizeX, densityX, sizeX != 0}, {sizeY, densityY, sizeY != 0}, mEffectOutlineColor);
        }
    }
    for (int ring = 1; mEffectOutlight && ring <= s_LableLightSteps; ++ring) {
        for (const runtime::Vec2 shift : GlowRing(mEffectOutlightStrength, ring, s_LableLightSteps)) {
            addCopy(shift, mEffectOutlightColor);
        }
    }
    // Without effects this is still the index that was passed in.
    return start;
}

void UILabelExt::ApplyShadow(VertexList& verts, UvList& uvs, ColorList& cols, int start, int end, float x, float y,
                             runtime::Color color) const {
    DuplicateAndMove(verts, uvs, cols, start, end, {x, y});
    color.a *= finalAlpha;
    // Computed once, as it serves all fully opaque vertices. A shadow alpha of 0.5 at finalAlpha
    // 0.8 gives 0.4, and a vertex of alpha 0.5 then gets 0.2.
    const runtime::Color forOpaque = WgtText::Quantise(ForShader(color));
    for (int i = start; i < end; ++i) {
        cols[i] = cols[i].a == 1 ? forOpaque : ForShader({color.r, color.g, color.b, color.a * cols[i].a});
    }
}

// Words and links.

std::optional<std::string> UILabelExt::GetWordAtPosition(runtime::Vec3 worldPos) {
    return GetWordAtCharacterIndex(GetCharacterIndexAtPositionVec3(worldPos, true));
}

std::optional<std::string> UILabelExt::GetWordAtPosition(runtime::Vec2 localPos) {
    return GetWordAtCharacterIndex(GetCharacterIndexAtPositionVec2(localPos, true));
}

std::optional<std::string> UILabelExt::GetWordAtCharacterIndex(int characterIndex) const {
    const std::u16string units = runtime::text::ToUtf16(mText);
    if (!isValid() || characterIndex < 0 || characterIndex >= std::ssize(units)) {
        return std::nullopt;
    }
    // Without a separator before the index, npos wraps around to 0.
    const std::size_t start = units.find_last_of(u" \n", characterIndex) + 1;
    // A comma or full stop ends a word but does not start one. In "Hello, world", index 2 gives 0
    // to 5, "Hello". The minimum turns npos into the end of the text.
    const std::size_t end = std::min(units.find_first_of(u" \n,.", characterIndex), units.size());
    // Happens when the index is on a separator: the space at index 6 in "Hello, world" gives start
    // 7 and end 6.
    if (end <= start) {
        return std::nullopt;
    }
    return WgtText::StripSymbols(runtime::text::ToUtf8(units.substr(start, end - start)));
}

std::optional<std::string> UILabelExt::GetUrlAtPosition(runtime::Vec3 worldPos) {
    return GetUrlAtCharacterIndex(GetCharacterIndexAtPositionVec3(worldPos, true));
}

std::optional<std::string> UILabelExt::GetUrlAtPosition(runtime::Vec2 localPos) {
    return GetUrlAtCharacterIndex(GetCharacterIndexAtPositionVec2(localPos, true));
}

std::optional<std::string> UILabelExt::GetUrlAtCharacterIndex(int characterIndex) const {
    constexpr std::u16string_view kStartTag = u"[url=", kEndTag = u"[/url]";
    const std::u16string units = runtime::text::ToUtf16(mText);
    // A negative index becomes huge here, but the sign test below rejects it before it is used.
    const auto index = static_cast<std::size_t>(characterIndex);
    if (!isValid() || characterIndex < 0 || index + kEndTag.size() >= units.size()) {
        return std::nullopt;
    }
    const std::size_t start = units.rfind(kStartTag, index);
    // If there is no start tag, `start` is npos and this search fails too, so the check of `close`
    // covers both cases.
    const std::size_t close = units.find(']', start);
    // An end tag before the index means the link is already over. In "[url=a]Link[/url] x" the end
    // tag is at 11, so index 8 gives "a" and index 12 nothing. If the end tag is missing, npos
    // lets the link run on.
    if (close == units.npos || units.find(kEndTag, close) < index) {
        return std::nullopt;
    }
    const std::size_t urlStart = start + kStartTag.size();
    return runtime::text::ToUtf8(units.substr(urlStart, close - urlStart));
}

int UILabelExt::CalculateOffsetToFit(std::string_view text) {
    UpdateWgtText();
    // Must follow UpdateWgtText, which loads this label's settings. With both off, markup and
    // symbol sequences are measured as plain characters.
    WgtText::encoding = WgtText::useSymbols = false;
    const int offset = WgtText::CalculateOffsetToFit(runtime::text::ToUtf16(text));
    WgtText::ClearFonts();
    return offset;
}

}  // namespace LightQz
