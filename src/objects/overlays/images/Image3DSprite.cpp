/*
 * Adds an image to the container for each index set that the atlas knows, and moves all of them to
 * the panel's anchor in `Update`.
 */
#include "objects/overlays/images/Image3DSprite.h"

namespace LightQz {

void Image3DSprite::SetSpriteIndex(int32_t index) {
    mSpriteIndex = index;
    FreshStrSprite();
}

void Image3DSprite::FreshStrSprite() {
    if (const AtlasInfo* info = Atlas::GetInst().GetAtlasInfo(mSpriteIndex, mType)) {
        Image3D image;
        image.InitImage3D(mType);
        image.SetSprite(*info);
        image.Y = -0.5f * image.Height;
        mContainer.AddImage3D(image);
    }
}

void Image3DSprite::Update(float /*dTime*/) {
    // The container needs the anchor first, because its `Update` passes it to the images.
    mContainer.SetPosition(Anchor());
    mContainer.Update();
}

}  // namespace LightQz
