/*
 * Keeps the settings that the fills of an image widget read, and does the arithmetic for its size
 * and drawing rectangle. The setters here raise mChanged when a value differs and build no quads.
 * Rectangles, paddings and borders share the order left, bottom, right, top, so swapping opposite
 * members mirrors each of them. The enable, disable and depth hooks pass changes on to a
 * localization component, which is there only after UpdateLocationImg has found it.
 */
#include "ui/core/image/UIBasicSprite.h"

#include <algorithm>
#include <limits>

#include "kernel/math/MathEx.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Texture.h"
#include "runtime/scene/Node.h"
#include "ui/core/WgtTools.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/localize/ImageLocalization.h"

// The properties and the layout of the image widgets. Their fills are in UIBasicSpriteFill.cpp.

template const runtime::Type& runtime::TypeOf<LightQz::UIBasicSprite>();

namespace LightQz {

using runtime::Vec2;
using runtime::Vec4;
using UIEnum::eUISpriteFlip;
using UIEnum::eUISpriteType;

static const runtime::Described<UIBasicSprite> describedUIBasicSprite;

// Looks the component up until it is found and then keeps it. The enable, disable and depth hooks
// do no lookup themselves, so they skip it until this has succeeded once.
void UIBasicSprite::UpdateLocationImg() {
    if (!LanguageSingleton::s_RepleceUIAtlasEnable) {
        return;
    }
    if (!imgLocEx) {
        imgLocEx = GetNode().Get<ImageLocalizationEx>();
    }
    if (imgLocEx) {
        imgLocEx->UpdateImg(this);
    }
}

void UIBasicSprite::OnEnable() {
    UIWidget::OnEnable();
    if (imgLocEx) {
        imgLocEx->FollowImage();
    }
}

void UIBasicSprite::OnDisable() {
    UIWidget::OnDisable();
    if (imgLocEx) {
        imgLocEx->FollowImage();
    }
}

void UIBasicSprite::_OnDepthChanged() {
    if (imgLocEx) {
        imgLocEx->FollowImage();
    }
}

void UIBasicSprite::SetfillDirection(UIEnum::eUISpriteFillDirection value) {
    mChanged |= std::exchange(mFillDirection, value) != value;
}

void UIBasicSprite::SetfillAmount(float value) {
    // Clamping comes before the comparison, so setting 1.5 on a full image stores 1 again and
    // marks no change.
    value = MathEx::Clamp01(value);
    mChanged |= std::exchange(mFillAmount, value) != value;
}

void UIBasicSprite::Setinvert(bool value) {
    mChanged |= std::exchange(mInvert, value) != value;
}

// Recolours the existing vertices in place. That works only while they share one colour, so a
// gradient, or a callback that may have edited the lists, makes it return false.
bool UIBasicSprite::FadeGeometry() {
    if (mApplyGradient || onPostFill) {
        return false;
    }
    std::ranges::fill(geometry.cols, drawingColor());
    return true;
}

runtime::Color UIBasicSprite::drawingColor() {
    const runtime::Color color{mColor.r, mColor.g, mColor.b, finalAlpha};
    return GetPremultipliedAlpha() ? WgtTools::ApplyPMA(color) : color;
}

bool UIBasicSprite::IsStretched() const {
    return mType == eUISpriteType::eSimple || mType == eUISpriteType::eFilled;
}

// Tiled and mirrored images belong neither here nor to IsStretched: they get no minimum size from
// a border, and TrimmedRect counts their padding as one unit per pixel.
bool UIBasicSprite::IsNineSliced() const {
    return mType == eUISpriteType::eSliced || mType == eUISpriteType::eAdvanced;
}

bool UIBasicSprite::FlipsHorizontally() const {
    return mFlip == eUISpriteFlip::eHorizontally || mFlip == eUISpriteFlip::eBoth;
}

bool UIBasicSprite::FlipsVertically() const {
    return mFlip == eUISpriteFlip::eVertically || mFlip == eUISpriteFlip::eBoth;
}

Vec4 UIBasicSprite::Flipped(Vec4 sides) const {
    if (FlipsHorizontally()) {
        std::swap(sides.x, sides.z);
    }
    if (FlipsVertically()) {
        std::swap(sides.y, sides.w);
    }
    return sides;
}

// Layout.

int UIBasicSprite::RoundUpToEven(float value) {
    // The limit is even, so the step up to the next even number cannot overflow. 4.6 rounds to 5
    // and gives 6.
    const int rounded = std::min(runtime::RoundToInt(value), std::numeric_limits<int>::max() - 1);
    return rounded + (rounded & 1);
}

int UIBasicSprite::GetMinWidth() {
    const Vec4 border = IsNineSliced() ? ScaledBorder() : Vec4{};
    return std::max(RoundUpToEven(border.x + border.z), UIWidget::GetMinWidth());
}

int UIBasicSprite::GetMinHeight() {
    const Vec4 border = IsNineSliced() ? ScaledBorder() : Vec4{};
    return std::max(RoundUpToEven(border.y + border.w), UIWidget::GetMinHeight());
}

Vec2 UIBasicSprite::SizeOf(const runtime::Texture& texture) {
    return {float(texture.Width()), float(texture.Height())};
}

Vec4 UIBasicSprite::TrimmedRect(Vec2 size, Vec4 padding) const {
    Vec2 unitsPerPixel{1, 1};
    // Padding is in image pixels. An image 100 pixels wide in a widget of 200 units has 2 units
    // per pixel, so 10 pixels on the left move that edge by 20 units. Sizes below 1 skip the
    // division.
    if (size.x >= 1 && size.y >= 1 && IsStretched()) {
        // A pixel-perfect widget has even sides, so an odd side gets one more pixel of padding.
        padding.z += float(runtime::ToInt(size.x) & 1);
        padding.w += float(runtime::ToInt(size.y) & 1);
        unitsPerPixel = {1 / size.x * float(mWidth), 1 / size.y * float(mHeight)};
    }
    // Flipping follows the odd-side correction, so the extra pixel moves along with the image's
    // right or top side.
    padding = Flipped(padding);
    const Vec4 rect = LocalEdges();
    return {rect.x + padding.x * unitsPerPixel.x, rect.y + padding.y * unitsPerPixel.y,
            rect.z - padding.z * unitsPerPixel.x, rect.w - padding.w * unitsPerPixel.y};
}

Vec4 UIBasicSprite::ApplyDrawRegion(Vec4 rect, Vec4 border) const {
    const float borderWidth = border.x + border.z, borderHeight = border.y + border.w;
    // Each edge moves between limits that leave room for both borders. With a rectangle from 0 to
    // 100, borders of 10 and a region from 0.5 to 0.5, the edges are 40 and 60, just the 20 units
    // of the borders.
    return {MathEx::LerpNumber(rect.x, rect.z - borderWidth, mDrawRegion.x),
            MathEx::LerpNumber(rect.y, rect.w - borderHeight, mDrawRegion.y),
            MathEx::LerpNumber(rect.x + borderWidth, rect.z, mDrawRegion.z),
            MathEx::LerpNumber(rect.y + borderHeight, rect.w, mDrawRegion.w)};
}

void UIBasicSprite::SnapToImage(Vec2 size) {
    if (mType != eUISpriteType::eTiled && (IsStretched() || !hasBorder())) {
        Setwidth(RoundUpToEven(size.x));
        Setheight(RoundUpToEven(size.y));
    }
}

void UIBasicSprite::FitAspect(Vec2 size) {
    const auto widgetWidth = float(mWidth), widgetHeight = float(mHeight);
    const float aspect = size.x / size.y;
    // A square image in a 200 by 100 widget takes this branch: the margin is 0.25 and the region
    // 0.25 to 0.75, which is 100 units wide. The heights of image and widget must not be zero.
    if (aspect < widgetWidth / widgetHeight) {
        const float margin = (widgetWidth - widgetHeight * aspect) / widgetWidth * 0.5f;
        SetdrawRegion({margin, 0, 1 - margin, 1});
    } else {
        const float margin = (widgetHeight - widgetWidth / aspect) / widgetHeight * 0.5f;
        SetdrawRegion({0, margin, 1, 1 - margin});
    }
}

void UIBasicSprite::Describe(runtime::TypeInfo<UIBasicSprite>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Internal.UIBasicSprite")
        .Base<UIWidget>()
        .Field("mType", &UIBasicSprite::mType)
        .Field("mFillDirection", &UIBasicSprite::mFillDirection)
        .Field("mFillAmount", &UIBasicSprite::mFillAmount)
        .Field("mInvert", &UIBasicSprite::mInvert)
        .Field("mFlip", &UIBasicSprite::mFlip)
        .Field("mApplyGradient", &UIBasicSprite::mApplyGradient)
        .Field("mGradientTop", &UIBasicSprite::mGradientTop)
        .Field("mGradientBottom", &UIBasicSprite::mGradientBottom)
        .Field("centerType", &UIBasicSprite::centerType)
        .Field("leftType", &UIBasicSprite::leftType)
        .Field("rightType", &UIBasicSprite::rightType)
        .Field("bottomType", &UIBasicSprite::bottomType)
        .Field("topType", &UIBasicSprite::topType)
        .Computed("fillAmount", &UIBasicSprite::fillAmount, &UIBasicSprite::SetfillAmount)
        .Message("UpdateLocationImg", &UIBasicSprite::UpdateLocationImg);
}

}  // namespace LightQz
