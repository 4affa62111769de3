/*
 * Turns a label's text and settings into wrapped text and a widget size. ProcessText is the core:
 * it picks the raster font size, loads the static WgtText engine through UpdateWgtText, has
 * WrapAndShrink wrap the text, measures the result and lets ResizeToText adapt the widget. The
 * accessors process pending changes first, so mProcessedText and mCalculatedSize are brought up to
 * date on demand. The engine's fields are shared by all labels, so settings must be loaded again
 * before each use, and its fonts are released afterwards.
 */
#include <algorithm>
#include <cmath>

#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/text/Font.h"
#include "ui/core/WgtTools.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/text/UITextWidget.h"
#include "ui/text/WgtText.h"
#include "ui/text/font/UIFont.h"

namespace LightQz {
namespace {

/// The size that a widget takes while its unwrapped text is measured.
constexpr int kMeasuringSize = 100000;

/// An even size keeps a centred widget on whole pixels.
int RaiseToEven(int size) {
    // An odd size grows by one, so 7 becomes 8 and 8 stays. The sum is formed as a double because
    // the largest int plus one would overflow.
    return runtime::ToInt(static_cast<double>(size) + (size & 1));
}

/// Returns the widget size at which a draw region of that fraction holds the text.
int SizeForText(float textSize, int minSize, float fraction = 1) {
    // The minimum applies to the draw region and not to the whole widget, because it is taken
    // before the division. A text 10 wide with a minimum of 20 and a fraction of 0.5 gives 20 /
    // 0.5 = 40.
    const int size = std::max(minSize, runtime::RoundToInt(textSize));
    return RaiseToEven(fraction != 1 ? runtime::RoundToInt(static_cast<float>(size) / fraction) : size);
}

int RegionSize(int rectSize, float fraction) {
    return fraction != 1 ? runtime::RoundToInt(static_cast<float>(rectSize) * fraction) : rectSize;
}

}  // namespace

// Processing.

void UITextWidget::ProcessIfMarkedOrResized() {
    // mLastWidth and mLastHeight hold the size that the text was last processed for, so a size
    // written directly to the widget is noticed here without a mark.
    if (mShouldBeProcessed || mLastWidth != mWidth || mLastHeight != mHeight) {
        ProcessText();
    }
}

// Leaves the engine loaded for the caller, who has to release its fonts. The view refers to
// mProcessedText and is only good until the text is processed again. It is taken last because
// UpdateWgtText may itself process the text when the density has changed.
std::u16string_view UITextWidget::LoadProcessedText() {
    ProcessIfMarkedOrResized();
    UpdateWgtText();
    return mProcessedText;
}

std::string UITextWidget::processedText() {
    ProcessIfMarkedOrResized();
    return runtime::text::ToUtf8(mProcessedText);
}

runtime::Vec2 UITextWidget::printedSize() {
    ProcessIfMarked();
    return mCalculatedSize;
}

float UITextWidget::PixelDensity() {
    const UIRoot* uiRoot = keepCrisp() ? root() : nullptr;
    return uiRoot != nullptr ? uiRoot->pixelSizeAdjustment() : 1;
}

int UITextWidget::GlyphReduction(float density) {
    constexpr float kSmallScreen = 1.5f;  // In UI units per screen pixel. Below this, strokes are thick enough.
    // Smooth sampling meets every stroke if the screen's pixels are not much further apart than those of the image.
    constexpr float kImagePixels = 1.5f;
    constexpr int kLargest = 8;
    const UIRoot* uiRoot = root();
    const float unitsPerPixel = uiRoot != nullptr ? uiRoot->pixelSizeAdjustment() : 1;
    if (unitsPerPixel < kSmallScreen) [[likely]] {
        return 1;
    }
    return std::clamp(runtime::RoundToInt(RasterScale() * unitsPerPixel / density / kImagePixels), 1, kLargest);
}

float UITextWidget::GlyphScale() const {
    if (trueTypeFont() != nullptr || !mFont) {
        return mScale;
    }
    // Glyphs of a bitmap font exist in one size only, so the requested size becomes a scale: size
    // 30 with a default size of 20 gives 1.5 times mScale.
    return mScale * static_cast<float>(mFontSize) / static_cast<float>(mFont->defaultSize());
}

// The rectangle is the full size and the region the part inside mDrawRegion, whose x to z and y to
// w are fractions. A width of 200 with x = 0.25 and z = 0.75 gives a region width of 100.
void UITextWidget::LoadRegion(int rectWidth, int rectHeight) const {
    WgtText::rectWidth = rectWidth;
    WgtText::rectHeight = rectHeight;
    WgtText::regionWidth = RegionSize(rectWidth, mDrawRegion.z - mDrawRegion.x);
    WgtText::regionHeight = RegionSize(rectHeight, mDrawRegion.w - mDrawRegion.y);
}

void UITextWidget::UpdateWgtText() {
    using enum UIEnum::eAlignment;
    const float density = PixelDensity();
    // A new density changes the glyph widths, so the text is wrapped again. This must come before
    // the settings below, because ProcessText changes engine fields and may release the fonts.
    if (density != mDensity) {
        ProcessText();
    }
    LoadRegion(mWidth, mHeight);
    WgtText::pixelDensity = density;
    WgtText::fontSize = mFinalFontSize;
    WgtText::fontStyle = RasterStyle();
    WgtText::glyphReduction = GlyphReduction(density);
    WgtText::fontScale = GlyphScale();
    WgtText::defalutfontScale = mHDDefaultFontScale;
    WgtText::encoding = mEncoding;
    WgtText::premultiply = mPremultiply;
    WgtText::symbolStyle = mSymbols;
    WgtText::maxLines = mMaxLineCount;
    WgtText::spacingX = effectiveSpacingX();
    WgtText::spacingY = effectiveSpacingY();

    // A dynamic font behind mFont wins over mTrueTypeFont. The bitmap font must be null whenever a
    // dynamic one is used, because the engine looks at the bitmap font first.
    UIFont* last = mFont ? &mFont->Effective() : nullptr;
    WgtText::dynamicFont = last != nullptr ? last->dynamicFont() : mTrueTypeFont.Get();
    WgtText::bitmapFont = WgtText::dynamicFont ? nullptr : last;

    WgtText::alignment = mAlignment;
    // Automatic alignment follows the pivot: 0 is left, exactly 1 is right, and anything else,
    // such as 0.5, is centred.
    if (mAlignment == eA_Automatic) {
        const float pivotX = pivotOffset().x;
        WgtText::alignment = pivotX == 0 ? eA_Left : pivotX == 1 ? eA_Right : eA_Center;
    }
    WgtText::Update(true);
}

// With `full` the engine is loaded and its fonts are released here; otherwise the caller must have
// loaded it. In legacy mode the font size comes from the local scale, which is reset to 1 at the
// end, once the printed size has become the widget size.
void UITextWidget::ProcessText(bool legacyMode, bool full) {
    if (!isValid()) {
        return;
    }
    mChanged = true;
    // The mark and the last size are updated before any work, so that a nested
    // ProcessIfMarkedOrResized does not start over.
    mShouldBeProcessed = false;
    mLastWidth = mWidth;
    mLastHeight = mHeight;
    // A custom modifier runs here, before the engine is loaded.
    runtime::text::ToUtf16(printedText(), mPrintedUnits);

    const auto legacyLimit = [](int limit) { return limit != 0 ? limit : WgtText::kUnlimited; };
    LoadRegion(legacyMode ? legacyLimit(mMaxLineWidth) : mWidth, legacyMode ? legacyLimit(mMaxLineHeight) : mHeight);
    const int size = legacyMode ? runtime::RoundToInt(Transform().LocalScale().x) : defaultFontSize();
    const auto drawnSize = std::abs(static_cast<float>(size));
    const float rasterScale = RasterScale();
    mFinalFontSize = runtime::ToInt(drawnSize * rasterScale);
    // mScale undoes the raster scale. Size 20 at a raster scale of 1.5 is rasterised at 30 and
    // drawn at 20 / 30 = 0.67. A final size of 0 must not be divided by; it is handled further
    // down by clearing the text.
    mScale = mFinalFontSize > 0 ? drawnSize / static_cast<float>(mFinalFontSize) : 1;
    if (rasterScale != 1) {
        mHDDefaultFontScale = 1;
    }
    if (WgtText::regionWidth < 1 || WgtText::regionHeight < 0) {
        mProcessedText.clear();
        return;
    }

    // Must be stored before UpdateWgtText, which calls ProcessText when the densities differ and
    // would otherwise recurse without end.
    mDensity = PixelDensity();
    if (full) {
        UpdateWgtText();
    }
    bool measured = false;
    if (mFinalFontSize < 1) {
        Transform().SetLocalScale({1, 1, 1});
        mProcessedText.clear();
    } else if (WrapAndShrink()) {
        mCalculatedSize = WgtText::CalculatePrintedSize(mProcessedText);
        measured = true;
    }
    if (full) {
        WgtText::ClearFonts();
    }

    // The handler may use the engine, so it runs last.
    if (measured && ResizeToText()) {
        OnResizedToText();
    }
    if (measured && legacyMode) {
        Setwidth(runtime::RoundToInt(mCalculatedSize.x));
        Setheight(runtime::RoundToInt(mCalculatedSize.y));
        Transform().SetLocalScale({1, 1, 1});
    }
}

// Wraps at the full size, and in shrink mode retries with sizes two smaller, such as 21, 19 and so
// on to 1, until the text fits. Other modes accept the first pass even if text is left over. False
// means that no size fitted; mProcessedText then holds the last attempt.
bool UITextWidget::WrapAndShrink() {
    using enum UIEnum::eOverflow;
    if (mOverflow == eResizeFreely) {
        // A freely growing label wraps only at mOverflowWidth, if that is positive. ResizeToText
        // later takes the draw region into account, so the limits here are not scaled by it.
        WgtText::rectWidth = mOverflowWidth > 0 ? std::min(mOverflowWidth, WgtText::kUnlimited) : WgtText::kUnlimited;
        WgtText::regionWidth = WgtText::rectWidth;
    }
    if (mOverflow == eResizeFreely || mOverflow == eResizeHeight) {
        WgtText::rectHeight = WgtText::regionHeight = WgtText::kUnlimited;
    }
    const bool crisp = keepCrisp(), useEllipsis = mOverflowEllipsis && mOverflow == eClampContent;
    const float fullScale = mScale;
    for (int size = mFinalFontSize; size > 0; size -= 2) {
        if (crisp) {
            WgtText::fontSize = mFinalFontSize = size;
        } else {
            // Text that is not crisp keeps its raster size and is only drawn smaller. Going from
            // 30 to 24 gives a shrink of 0.8, applied to fullScale because mScale itself is
            // overwritten in each round.
            const float shrink = static_cast<float>(size) / static_cast<float>(mFinalFontSize);
            mScale = shrink * fullScale;
            WgtText::fontScale = GlyphScale();
            // The spacings are in drawn pixels, so the raster scale does not apply to them.
            WgtText::defalutfontScale = mHDDefaultFontScale = fullScale != 1 ? shrink : WgtText::fontScale;
        }
        // The final size, spacing and line height depend on the values just set. The baseline does
        // not matter for wrapping, so it is not requested.
        WgtText::Update(false);
        const bool fits = WgtText::WrapTextEllipsis(mPrintedUnits, mKeepCharCount, false, useEllipsis);
        mProcessedText = WgtText::outString;
        if (fits || mOverflow != eShrinkContent) {
            return true;
        }
    }
    return false;
}

bool UITextWidget::Wrap(std::string_view text, std::string& wrapped, int height) {
    UpdateWgtText();
    // Replaces the label's own height for this call only; the next LoadRegion sets it again.
    WgtText::rectHeight = WgtText::regionHeight = height;
    const bool fits = WgtText::WrapText(runtime::text::ToUtf16(text));
    WgtText::ClearFonts();
    wrapped = runtime::text::ToUtf8(WgtText::outString);
    return fits;
}

// Moves vertices from `start` on from the engine's origin, the top left corner of the text, to the
// pivot. The widget height cancels out: with a height of 100, a text height of 30 and a pivot of
// 0.5, y is 50 - 35 = 15. Rounding keeps the shift in whole units.
runtime::Vec2 UITextWidget::ApplyOffset(VertexList& verts, int start) const {
    const runtime::Vec2 pivotPosition = pivotOffset();
    const auto w = static_cast<float>(mWidth), h = static_cast<float>(mHeight);
    const float x = runtime::Lerp(0.0f, -w, pivotPosition.x);
    const float y =
        runtime::Lerp(h, 0.0f, pivotPosition.y) + runtime::Lerp(mCalculatedSize.y - h, 0.0f, pivotPosition.y);
    const runtime::Vec2 offset{static_cast<float>(runtime::RoundToInt(x)), static_cast<float>(runtime::RoundToInt(y))};
    for (auto vertex = verts.begin() + start; vertex != verts.end(); ++vertex) {
        vertex->x += offset.x;
        vertex->y += offset.y;
    }
    return offset;
}

// The size of the widget.

bool UITextWidget::ResizeToText() {
    using enum UIEnum::eOverflow;
    if (mOverflow == eResizeFreely) {
        mWidth = SizeForText(mCalculatedSize.x, GetMinWidth(), mDrawRegion.z - mDrawRegion.x);
    }
    if (mOverflow == eResizeFreely || mOverflow == eResizeHeight) {
        mHeight = SizeForText(mCalculatedSize.y, GetMinHeight(), mDrawRegion.w - mDrawRegion.y);
    }
    // The last size is the one that ProcessText started with. Storing the new one keeps the
    // label's own resizing from counting as a change from outside.
    const bool changed = mWidth != mLastWidth || mHeight != mLastHeight;
    mLastWidth = mWidth;
    mLastHeight = mHeight;
    return changed;
}

void UITextWidget::AssumeNaturalSize() {
    if (!isValid()) {
        return;
    }
    mWidth = mHeight = kMeasuringSize;
    ProcessText();
    mWidth = SizeForText(mCalculatedSize.x, 0);
    mHeight = SizeForText(mCalculatedSize.y, 0);
    MarkAsChanged();
}

void UITextWidget::MakePixelPerfect() {
    using enum UIEnum::eOverflow;
    if (!isValid()) {
        UIWidget::MakePixelPerfect();
        return;
    }
    const runtime::Vec3 position = Transform().LocalPosition();
    Transform().SetLocalPosition({std::nearbyint(position.x), std::nearbyint(position.y), std::nearbyint(position.z)});
    Transform().SetLocalScale({1, 1, 1});
    if (mOverflow == eResizeFreely) {
        AssumeNaturalSize();
        return;
    }
    // In eResizeHeight mode the width is kept, because it decides where lines break. The overflow
    // mode is switched for the measurement so that ResizeToText leaves the widget alone.
    const int oldWidth = std::exchange(mWidth, mOverflow != eResizeHeight ? kMeasuringSize : mWidth);
    const int oldHeight = std::exchange(mHeight, kMeasuringSize);
    const UIEnum::eOverflow overflow = std::exchange(mOverflow, eShrinkContent);
    ProcessText();
    mOverflow = overflow;
    // The widget only grows: an old width of 80 becomes 94 for a text 93.4 wide, but stays 80 for
    // one 60 wide.
    mWidth = std::max(oldWidth, SizeForText(mCalculatedSize.x, GetMinWidth()));
    mHeight = std::max(oldHeight, SizeForText(mCalculatedSize.y, GetMinHeight()));
    MarkAsChanged();
}

void UITextWidget::UpgradeFrom265() {
    using enum UIEnum::eOverflow;
    ProcessText(true, true);
    if (mShrinkToFit) {
        SetoverflowMethod(eShrinkContent);
        // Clearing the line count makes the test below choose eShrinkContent when there is a width
        // limit. Without a width limit, eResizeFreely replaces the mode just set.
        mMaxLineCount = 0;
    }
    if (mMaxLineWidth != 0) {
        Setwidth(mMaxLineWidth);
        SetoverflowMethod(mMaxLineCount > 0 ? eResizeHeight : eShrinkContent);
    } else {
        SetoverflowMethod(eResizeFreely);
    }
    if (mMaxLineHeight != 0) {
        Setheight(mMaxLineHeight);
    }
    if (mFont) {
        Setheight(std::max(mHeight, mFont->defaultSize()));
        SetfontSize(mFont->defaultSize());
    }
    mMaxLineWidth = mMaxLineHeight = 0;
    mShrinkToFit = false;
    WgtTools::UpdateWidgetColliderConsider(&GetNode(), true);
}

// A side that follows the text counts as anchored.

bool UITextWidget::GetIsAnchoredHorizontally() const {
    return UIWidget::GetIsAnchoredHorizontally() || mOverflow == UIEnum::eOverflow::eResizeFreely;
}

bool UITextWidget::GetIsAnchoredVertically() const {
    return UIWidget::GetIsAnchoredVertically() || mOverflow == UIEnum::eOverflow::eResizeFreely ||
           mOverflow == UIEnum::eOverflow::eResizeHeight;
}

void UITextWidget::OnAnchor() {
    using enum UIEnum::eOverflow;
    const bool fixedWidth = leftAnchor.target && rightAnchor.target;
    const bool fixedHeight = topAnchor.target && bottomAnchor.target;
    // Anchors on both top and bottom dictate the height, so it cannot follow the text as well. A
    // freely resizing label gives way only if its width is fixed too.
    if (fixedHeight && (mOverflow == eResizeHeight || (mOverflow == eResizeFreely && fixedWidth))) {
        SetoverflowMethod(eShrinkContent);
    }
    UIWidget::OnAnchor();
}

// In the resizing modes the text decides the widget's size, so this and the following getters
// process a marked text before the base class reads the size.
Quad UITextWidget::GetLocalCorners() {
    ProcessIfMarked();
    return UIWidget::GetLocalCorners();
}

Quad UITextWidget::GetWorldCorners() {
    ProcessIfMarked();
    return UIWidget::GetWorldCorners();
}

Quad UITextWidget::GetSides(runtime::Transform* relativeTo) {
    ProcessIfMarked();
    return UIWidget::GetSides(relativeTo);
}

runtime::Vec2 UITextWidget::GetLocalSize() {
    ProcessIfMarked();
    return UIWidget::GetLocalSize();
}

runtime::Vec4 UITextWidget::GetDrawingDimensions() {
    ProcessIfMarked();
    return UIWidget::GetDrawingDimensions();
}

}  // namespace LightQz
