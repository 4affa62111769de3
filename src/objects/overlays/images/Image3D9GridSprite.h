#pragma once

#include <array>

#include "objects/overlays/images/Image3DSprite.h"

namespace LightQz {

/// A nine-slice sprite on a panel, whose borders keep their size while the middle stretches. Its anchor is its lower
/// left corner, where the top row of the atlas sprite is drawn. Setting an index replaces the sprite.
class Image3D9GridSprite final : public Image3DSprite {
public:
    // A size below that of the atlas sprite is ignored.
    int32_t Width() const { return mWidth; }
    void SetWidth(int32_t width) { mWidth = width >= mMinWidth ? width : mWidth; }
    int32_t Height() const { return mHeight; }
    void SetHeight(int32_t height) { mHeight = height >= mMinHeight ? height : mHeight; }

    void FreshStrSprite() override;
    void Update(float dTime) override;

    /// Divides a rectangle by the texture's size, unless a side of the texture is 0.
    static runtime::Vec4 ConvertToTexCoords(runtime::Vec4 rect, int32_t width, int32_t height);

private:
    /// Entry i holds offset and size of column i in x and z, and those of row i in y and w.
    using Slices = std::array<runtime::Vec4, 3>;

    static Slices FreshVerts(runtime::Vec4 outer, runtime::Vec4 inner, int32_t addWidth, int32_t addHeight);
    static Slices InitUVs(runtime::Vec4 outer, runtime::Vec4 inner);
    void AssignCells(const Slices& verts);

    int32_t mWidth = 0, mHeight = 0;
    int32_t mMinWidth = 0, mMinHeight = 0;
    runtime::Vec4 mOuter, mInner;  // the sprite with and without its borders: x, y, width and height in atlas pixels
    Slices mUVs;
};

}  // namespace LightQz
