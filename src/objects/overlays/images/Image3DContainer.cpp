/*
 * Passes one anchor, scale and colour on to a list of images: scale and colour at once, the
 * position only in `Update`, which also shifts a grouped row for its alignment.
 */
#include "objects/overlays/images/Image3DContainer.h"

namespace LightQz {

void Image3DContainer::AddImage3D(Image3D image) {
    // Widths of 10 and 20 give X 0 and 10 and a row width of 30, all before scaling.
    if (mIsGroup) {
        image.X = mRowWidth;
        image.Y = -0.5f * image.Height;
        mRowWidth += image.Width;
    }
    mChildren.push_back(image);
}

void Image3DContainer::SetScale(runtime::Vec2 scale) {
    mScale = scale;
    for (Image3D& child : mChildren) {
        child.SetScaleXY(scale.x, scale.y);
    }
}

void Image3DContainer::SetColor(runtime::Color color) {
    for (Image3D& child : mChildren) {
        child.SetColor(color);
    }
}

void Image3DContainer::Update() {
    float x = mPosition.x;
    if (mIsGroup && mAlign != eImage3DAlign::eAlign_Left) {
        // The row width is unscaled: 30 at scale 2, centred, moves the row left by 30.
        x -= (mAlign == eImage3DAlign::eAlign_Center ? 0.5f : 1.0f) * mRowWidth * mScale.x;
    }
    for (Image3D& child : mChildren) {
        child.SetGlobalXY(x, mPosition.y);
    }
}

void Image3DContainer::CollectAllData(UICombineSpriteDataCollection& trans,
                                      UICombineSpriteDataCollection& unTrans) const {
    for (const Image3D& child : mChildren) {
        child.CollectAllData(trans, unTrans);
    }
}

void Image3DContainer::Destroy() {
    mChildren.clear();
    mPosition = {};
    // Otherwise the next row would start where the old one ended.
    mRowWidth = 0;
    mScale = {1, 1};
}

}  // namespace LightQz
