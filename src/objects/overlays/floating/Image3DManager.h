/*
 * Joins floating texts, panels and world-space texts behind one object. Most calls are forwarded
 * to one of three managers, while Update drives them all and feeds the sprite batches. Floating
 * texts need InitManager and then ProLoadResLoaded before they can be shown. Elements from the
 * static creators belong to the caller until they are added to a panel.
 */
#pragma once

#include <memory>
#include <span>
#include <string>

#include "objects/overlays/floating/FloatStringManager.h"
#include "objects/overlays/floating/Image3DUIManager.h"
#include "objects/overlays/images/UICombineSprite.h"
#include "objects/overlays/text/Image3DTextManager.h"

namespace LightQz {

/// Floating texts, panels and world-space texts, with the batches that draw them. The engine's instance is the service
/// `FloatStringEffectManager`.
class Image3DManager {
public:
    void InitManager() { mFloatStringManager.InitManager(); }
    void ProLoadResLoaded() { mFloatStringManager.ProLoadResLoaded(); }
    // This covers only the floating texts; panels and world-space texts are left as they are.
    void UnInitManager() { mFloatStringManager.UnInitManager(); }
    /// Advances everything and passes it to the shaders. Floating texts are drawn over panels.
    void Update(double time, float dTime);

    /// Registers the sprites of `eCT_ImageTrans` or `eCT_ImageUnTrans`, and the material with their textures.
    void SetUIAtlas(std::span<const AtlasInfo> infos, runtime::Material* material, eCombineType type);

    /// See `FloatStringManager::SetFlowEffect`.
    void SetFlowEffect(std::span<const int32_t> flow, std::string_view effectName, const DisplayObjectQz* target,
                       eBoneName posName, runtime::Vec3 posOffset) {
        mFloatStringManager.SetFlowEffect(flow, effectName, target, posName, posOffset);
    }
    // Counts the texts in the live list, not those that are finished or wait in the pool.
    int32_t GetFloatStringCount() const { return mFloatStringManager.GetFloatStringCount(); }

    void SetFontName(const std::string& fontName) { mImage3DTextManager.SetFontName(fontName); }
    void SetFont(runtime::Font* font) { mImage3DTextManager.SetFont(font); }
    std::shared_ptr<Image3DText> CreateImage3DText() { return mImage3DTextManager.CreateImage3DText(); }
    Image3DTextManager& Texts() { return mImage3DTextManager; }

    // The panel manager keeps its own reference, so dropping the returned pointer does not remove
    // the panel. Pass it to DestoryPanel of Panels() for that.
    std::shared_ptr<Image3DPanel> CreateImage3DPanel() { return mImage3DUIManager.CreatePanel(); }
    Image3DUIManager& Panels() { return mImage3DUIManager; }
    static std::shared_ptr<Image3DSprite> CreateImage3DSprite(eCombineType type = eCombineType::eCT_ImageTrans) {
        return Image3DUIManager::CreateImage3DSprite(type);
    }
    static std::shared_ptr<Image3D9GridSprite> CreateImage3D9GridsSprite(eCombineType type) {
        return Image3DUIManager::CreateImage3D9GridsSprite(type);
    }
    static std::shared_ptr<Image3DProgress> CreateImage3DProgress(eCombineType type) {
        return Image3DUIManager::CreateImage3DProgress(type);
    }
    static std::shared_ptr<Image3DFrameEffect> CreateImage3DFrameEffect(eCombineType type) {
        return Image3DUIManager::CreateImage3DFrameEffect(type);
    }
    static std::shared_ptr<Image3DFrameEffect> CreateImage3DEffect() {
        // No type is passed, so the default of the panel manager applies, which is eCT_ImageTrans.
        return Image3DUIManager::CreateImage3DFrameEffect();
    }

private:
    FloatStringManager mFloatStringManager;
    Image3DTextManager mImage3DTextManager;
    Image3DUIManager mImage3DUIManager;
    // Each list draws from the collection of the same type, so a sprite's combine type decides its
    // material and batch.
    UICombineSpriteList mSpriteTransList{eCombineType::eCT_ImageTrans};
    UICombineSpriteDataCollection mSpriteTransCollection{eCombineType::eCT_ImageTrans};
    UICombineSpriteList mSpriteUnTransList{eCombineType::eCT_ImageUnTrans};
    UICombineSpriteDataCollection mSpriteUnTransCollection{eCombineType::eCT_ImageUnTrans};
};

}  // namespace LightQz
