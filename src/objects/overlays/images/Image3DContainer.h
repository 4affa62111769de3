#pragma once

#include <span>
#include <vector>

#include "objects/overlays/images/Image3D.h"

namespace LightQz {

enum class eImage3DAlign : int32_t { eAlign_Left, eAlign_Center, eAlign_Right };

/// Elements that share an anchor, a scale and a colour. A grouped container puts them side by side as they are added,
/// centred vertically, and aligns the row on the anchor.
class Image3DContainer {
public:
    eCombineType eType() const { return mType; }
    void SeteType(eCombineType type) { mType = type; }
    eImage3DAlign Align() const { return mAlign; }
    void SetAlign(eImage3DAlign align) { mAlign = align; }
    bool IsGloup() const { return mIsGroup; }
    void SetIsGloup(bool grouped) { mIsGroup = grouped; }

    void AddImage3D(Image3D image);
    std::span<Image3D> Children() { return mChildren; }

    /// The anchor reaches the elements at the next `Update`.
    void SetPosition(runtime::Vec2 position) { mPosition = position; }
    void SetPositionXY(float x, float y) { mPosition = {x, y}; }
    // These reach the elements that the container has now.
    void SetScale(runtime::Vec2 scale);
    void SetScaleXY(float x, float y) { SetScale({x, y}); }
    void SetColor(runtime::Color color);

    void Update();
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const;
    /// Removes the elements and keeps their storage, so that filling the container again does not allocate.
    void Destroy();

private:
    std::vector<Image3D> mChildren;
    eCombineType mType = eCombineType::eCT_ImageTrans;
    eImage3DAlign mAlign = eImage3DAlign::eAlign_Left;
    bool mIsGroup = false;
    runtime::Vec2 mPosition;
    float mRowWidth = 0;
    runtime::Vec2 mScale{1, 1};
};

}  // namespace LightQz
