/*
 * Cuts an atlas sprite into three columns and three rows, held as nine images in the container.
 * Setting an index runs `FreshStrSprite`, which stores the cuts, the texture windows and the least
 * size. `Update` lays the cells out again from the current size, so a new width or height shows at
 * the next update.
 */
#include "objects/overlays/images/Image3D9GridSprite.h"

#include <algorithm>

namespace LightQz {

void Image3D9GridSprite::FreshStrSprite() {
    const AtlasInfo* info = Atlas::GetInst().GetAtlasInfo(mSpriteIndex, mType);
    if (info == nullptr) {
        // The cells of the previous sprite stay in use.
        return;
    }
    const UISpriteData& sprite = info->GetUISpriteData();
    const runtime::Rect rect = sprite.PixelRect();
    const runtime::Vec4 border = sprite.Border();
    mOuter = {rect.x, rect.y, rect.width, rect.height};
    mInner = {rect.x + border.x, rect.y + border.w, rect.width - border.x - border.z,
              rect.height - border.y - border.w};
    mMinWidth = std::max(sprite.width, 0);
    mMinHeight = std::max(sprite.height, 0);
    // A size that was set earlier is only raised: with a minimum of 30, 50 stays 50 and 20 becomes
    // 30.
    mWidth = std::max(mWidth, mMinWidth);
    mHeight = std::max(mHeight, mMinHeight);
    mUVs = InitUVs(ConvertToTexCoords(mOuter, info->iTexW, info->iTexH),
                   ConvertToTexCoords(mInner, info->iTexW, info->iTexH));

    while (mContainer.Children().size() < 9) {
        Image3D cell;
        cell.InitImage3D(mType);
        mContainer.AddImage3D(cell);
    }
    AssignCells(FreshVerts(mOuter, mInner, 0, 0));
}

void Image3D9GridSprite::Update(float dTime) {
    // `AssignCells` indexes nine children, which exist only once a sprite was found.
    if (!mContainer.Children().empty()) {
        AssignCells(FreshVerts(mOuter, mInner, mWidth - mMinWidth, mHeight - mMinHeight));
        Image3DSprite::Update(dTime);
    }
}

runtime::Vec4 Image3D9GridSprite::ConvertToTexCoords(runtime::Vec4 rect, int32_t width, int32_t height) {
    if (width == 0 || height == 0) {
        return rect;
    }
    const auto w = static_cast<float>(width), h = static_cast<float>(height);
    return {rect.x / w, rect.y / h, rect.z / w, rect.w / h};
}

// Only the middle takes the added size. An outer {10, 20, 30, 30} and an inner {14, 27, 20, 18}
// with 10 added to the width give columns at 0, 4 and 34 that are 4, 30 and 6 wide.
Image3D9GridSprite::Slices Image3D9GridSprite::FreshVerts(runtime::Vec4 outer, runtime::Vec4 inner, int32_t addWidth,
                                                          int32_t addHeight) {
    const float left = inner.x - outer.x, top = inner.y - outer.y;
    const float width = inner.z + static_cast<float>(addWidth), height = inner.w + static_cast<float>(addHeight);
    return {{{0, 0, left, top},
             {left, top, width, height},
             {left + width, top + height, outer.z - left - inner.z, outer.w - top - inner.w}}};
}

// Each row window starts at its larger y and has a negative height: a first row from 20 to 27
// becomes y 27 and height -7.
Image3D9GridSprite::Slices Image3D9GridSprite::InitUVs(runtime::Vec4 outer, runtime::Vec4 inner) {
    const float innerRight = inner.x + inner.z, innerBottom = inner.y + inner.w;
    const float outerRight = outer.x + outer.z, outerBottom = outer.y + outer.w;
    return {{{outer.x, inner.y, inner.x - outer.x, -(inner.y - outer.y)},
             {inner.x, innerBottom, inner.z, -inner.w},
             {innerRight, outerBottom, outerRight - innerRight, -(outerBottom - innerBottom)}}};
}

// Cells are stored column by column, so column 1 and row 2 is child 5.
void Image3D9GridSprite::AssignCells(const Slices& verts) {
    for (std::size_t column = 0; column < 3; ++column) {
        for (std::size_t row = 0; row < 3; ++row) {
            Image3D& cell = mContainer.Children()[3 * column + row];
            cell.mUV = runtime::Vec4{mUVs[column].x, mUVs[row].y, mUVs[column].z, mUVs[row].w};
            cell.X = verts[column].x;
            cell.Width = verts[column].z;
            cell.Y = verts[row].y;
            cell.Height = verts[row].w;
        }
    }
}

}  // namespace LightQz
