#pragma once

#include "objects/overlays/images/Image3DContainer.h"
#include "objects/overlays/images/Image3DElement.h"

namespace LightQz {

/// An atlas sprite on a panel. Its anchor is the middle of its left edge.
class Image3DSprite : public Image3DElement {
public:
    /// The atlas and batch of the sprites that are set from now on.
    eCombineType CombineType() const { return mType; }
    void SetCombineType(eCombineType type) { mType = type; }
    int32_t SpriteIndex() const { return mSpriteIndex; }
    /// Sprites that were set before stay below the new one. An index that the atlas lacks adds nothing.
    void SetSpriteIndex(int32_t index);

    virtual void FreshStrSprite();
    void Update(float dTime) override;
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const {
        mContainer.CollectAllData(trans, unTrans);
    }

protected:
    int32_t mSpriteIndex = 0;
    Image3DContainer mContainer;
    eCombineType mType = eCombineType::eCT_ImageTrans;
};

}  // namespace LightQz
