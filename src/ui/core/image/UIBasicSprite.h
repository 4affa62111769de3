#pragma once

#include "ui/core/UIWidget.h"

namespace LightQz {

class ImageLocalizationEx;

/// Base of the image widgets. It turns the drawing rectangle and the texture coordinates that a subclass's OnFill
/// passes to FillRange into quads: simple, nine-sliced, tiled, partly filled, sliced with tiled parts, or mirrored.
class UIBasicSprite : public UIWidget {
public:
    /// Draw calls pass it to the material beside the panel's alpha. The shaders draw in grey from this v upwards.
    static constexpr int UIPanelCheckAddUVVal = 10;
    /// A grey widget adds it to every v coordinate, by which the shader recognises it.
    static constexpr int GrayAddUVVal = 20;

    UIEnum::eUISpriteType SpriteType() const { return mType; }
    void SetSpriteType(UIEnum::eUISpriteType value) { Change(mType, value); }
    UIEnum::eUISpriteFlip flip() const { return mFlip; }
    void Setflip(UIEnum::eUISpriteFlip value) { Change(mFlip, value); }

    // The filled type.
    UIEnum::eUISpriteFillDirection fillDirection() const { return mFillDirection; }
    void SetfillDirection(UIEnum::eUISpriteFillDirection value);
    float fillAmount() const { return mFillAmount; }
    /// Clamps the value to 0..1.
    void SetfillAmount(float value);
    bool invert() const { return mInvert; }
    void Setinvert(bool value);

    bool hasBorder() { return GetBorder() != runtime::Vec4{}; }
    /// Returns left, bottom, right and top of the last fill's texture coordinates, after flipping.
    runtime::Vec4 drawingUVs() const { return FlippedUVs(mOuterUV); }
    runtime::Color drawingColor();
    virtual bool GetPremultipliedAlpha() { return false; }
    /// The scale from texture pixels to widget units.
    virtual float GetPixelSize() { return 1; }
    int GetMinWidth() override;
    int GetMinHeight() override;
    /// Has the node's `ImageLocalizationEx` show the translated words of the current image, if a language is set.
    void UpdateLocationImg();

    static void Describe(runtime::TypeInfo<UIBasicSprite>& type);

    // How the advanced type draws its centre and its edges. The sliced type only asks whether the centre is invisible.
    UIEnum::eAdvancedType centerType = UIEnum::eAdvancedType::eAT_Sliced;
    UIEnum::eAdvancedType leftType = UIEnum::eAdvancedType::eAT_Sliced;
    UIEnum::eAdvancedType rightType = UIEnum::eAdvancedType::eAT_Sliced;
    UIEnum::eAdvancedType bottomType = UIEnum::eAdvancedType::eAT_Sliced;
    UIEnum::eAdvancedType topType = UIEnum::eAdvancedType::eAT_Sliced;

protected:
    void OnEnable() override;
    void OnDisable() override;
    bool FadeGeometry() override;
    void _OnDepthChanged() override;

    /// Stores a value that differs and marks the widget as changed. Returns whether it differed.
    template <class T>
    bool Change(T& field, const T& value) {
        if (field == value) {
            return false;
        }
        field = value;
        MarkAsChanged();
        return true;
    }

    /// Appends the quads of the current type and calls the post-fill callback. `outer` holds the texture coordinates of
    /// the whole image, and `inner` those of the part inside its border.
    void FillRange(VertexList& verts, UvList& uvs, ColorList& cols, runtime::Rect outer, runtime::Rect inner);
    /// Calls FillRange for a rectangle in texture pixels from the bottom left, with the widget's border.
    void FillPixels(VertexList& verts, UvList& uvs, ColorList& cols, const runtime::Texture& texture,
                    runtime::Rect pixels);
    virtual void MirrowFill(VertexList& verts, UvList& uvs, ColorList& cols);

    // Parts of GetDrawingDimensions. Rectangles, paddings and borders are left, bottom, right and top.
    runtime::Vec4 ScaledBorder() { return GetBorder() * GetPixelSize(); }
    /// Returns the local rectangle without the padding of an image of `size` pixels, which includes that padding.
    runtime::Vec4 TrimmedRect(runtime::Vec2 size, runtime::Vec4 padding) const;
    /// Returns the part of the rectangle that the draw region selects. It is never smaller than the border.
    runtime::Vec4 ApplyDrawRegion(runtime::Vec4 rect, runtime::Vec4 border) const;

    /// Whether the type stretches the whole image, without regard to its border.
    bool IsStretched() const;
    bool IsNineSliced() const;
    /// Sets the widget's size to an image size, rounded up to even numbers, unless the image is tiled or has a border.
    void SnapToImage(runtime::Vec2 size);
    /// Sets the draw region so that an image of this size keeps its proportions, centred in the widget.
    void FitAspect(runtime::Vec2 size);
    /// Rounds to an integer and adds 1 if that is odd.
    static int RoundUpToEven(float value);
    static runtime::Vec2 SizeOf(const runtime::Texture& texture);

    UIEnum::eUISpriteType mType = UIEnum::eUISpriteType::eSimple;
    bool mApplyGradient = false;
    runtime::Color mGradientTop{1, 1, 1, 1};
    runtime::Color mGradientBottom{0.7f, 0.7f, 0.7f, 1};

private:
    class QuadWriter;
    struct SliceGrid;

    bool FlipsHorizontally() const;
    bool FlipsVertically() const;
    /// Swaps left with right and bottom with top, as far as the widget is flipped.
    runtime::Vec4 Flipped(runtime::Vec4 sides) const;
    runtime::Vec4 FlippedUVs(runtime::Rect uv) const { return Flipped({uv.x, uv.y, uv.Right(), uv.Top()}); }
    runtime::Vec2 TileSize(const runtime::Texture& texture);
    SliceGrid MakeSliceGrid(runtime::Vec4 border);

    void SimpleFill(QuadWriter& quads);
    void SlicedFill(QuadWriter& quads);
    void TiledFill(QuadWriter& quads);
    void FilledFill(QuadWriter& quads);
    void AdvancedFill(QuadWriter& quads);

    UIEnum::eUISpriteFillDirection mFillDirection = UIEnum::eUISpriteFillDirection::eRadial360;
    UIEnum::eUISpriteFlip mFlip = UIEnum::eUISpriteFlip::eNothing;
    runtime::Ref<ImageLocalizationEx> imgLocEx;
    float mFillAmount = 1;
    bool mInvert = false;
    runtime::Rect mInnerUV, mOuterUV;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIBasicSprite>();
