/*
 * Runs one overlay frame: everything is updated first, then the sprites are collected into two
 * collections, one for each atlas type, and handed to the matching batches.
 */
#include "objects/overlays/floating/Image3DManager.h"

#include "kernel/core/LDebug.h"

namespace LightQz {

void Image3DManager::Update(double time, float dTime) {
    mImage3DUIManager.Update(dTime);
    mFloatStringManager.Update(time);
    mImage3DTextManager.Update();

    // The collections persist between frames, so they are cleared before panels and floating texts
    // write their sprites again.
    mSpriteTransCollection.ClearAllBuffer();
    mSpriteUnTransCollection.ClearAllBuffer();
    mImage3DUIManager.CollectAllData(mSpriteTransCollection, mSpriteUnTransCollection);
    mFloatStringManager.CollectAllData(mSpriteTransCollection, mSpriteUnTransCollection);
    mSpriteTransCollection.ClearBackBuffer();
    mSpriteUnTransCollection.ClearBackBuffer();
    mSpriteTransList.Update(mSpriteTransCollection);
    mSpriteUnTransList.Update(mSpriteUnTransCollection);
}

void Image3DManager::SetUIAtlas(std::span<const AtlasInfo> infos, runtime::Material* material, eCombineType type) {
    // The atlas rejects other types itself, so nothing is registered when the last branch logs its
    // error.
    Atlas::GetInst().SetAtlas(infos, type);
    if (type == eCombineType::eCT_ImageTrans) {
        mSpriteTransList.SetMaterial(material);
    } else if (type == eCombineType::eCT_ImageUnTrans) {
        mSpriteUnTransList.SetMaterial(material);
    } else {
        LDebug::Error("暂时没得支持");
    }
}

}  // namespace LightQz
