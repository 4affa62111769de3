#pragma once

#include <memory>
#include <vector>

#include "objects/overlays/floating/Image3DPanel.h"
#include "objects/overlays/images/Image3D9GridSprite.h"

namespace LightQz {

/// The registry of the world-space panels, which it updates and collects in the order of their creation.
class Image3DUIManager {
public:
    std::shared_ptr<Image3DPanel> CreatePanel();
    /// Unregisters the panel and destroys its elements.
    void DestoryPanel(std::shared_ptr<Image3DPanel> panel);

    // An element is shown once the caller has added it to a panel.
    static std::shared_ptr<Image3DSprite> CreateImage3DSprite(eCombineType type = eCombineType::eCT_ImageTrans);
    static std::shared_ptr<Image3D9GridSprite> CreateImage3D9GridsSprite(eCombineType type);
    static std::shared_ptr<Image3DProgress> CreateImage3DProgress(eCombineType type);
    static std::shared_ptr<Image3DFrameEffect> CreateImage3DFrameEffect(
        eCombineType type = eCombineType::eCT_ImageTrans);
    static void DestoryImage3DFrameEffect(Image3DFrameEffect& effect) { effect.Destroy(); }

    void Update(float dTime);
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const;
    /// Destroys all panels.
    void Destroy();

private:
    std::vector<std::shared_ptr<Image3DPanel>> mListPanel;
};

using Image3DPanelManager = Image3DUIManager;

}  // namespace LightQz
