/*
 * Owns the registered panels and creates the elements that go into them. A panel is updated and
 * collected from CreatePanel until DestoryPanel or Destroy, while elements are not registered here
 * and appear only through a panel.
 */
#include "objects/overlays/floating/Image3DUIManager.h"

#include <utility>

#include "objects/overlays/floating/OverlayAnchor.h"
#include "runtime/core/Required.h"

namespace LightQz {
namespace {

template <class Element>
std::shared_ptr<Element> MakeElement(eCombineType type) {
    auto element = std::make_shared<Element>();
    element->SetCombineType(type);
    return element;
}

}  // namespace

std::shared_ptr<Image3DPanel> Image3DUIManager::CreatePanel() {
    return mListPanel.emplace_back(std::make_shared<Image3DPanel>());
}

// The parameter is a copy of the pointer, so the panel survives its removal from the list until
// its elements are destroyed. Null matches no entry, and Required then throws.
void Image3DUIManager::DestoryPanel(std::shared_ptr<Image3DPanel> panel) {
    std::erase(mListPanel, panel);
    runtime::Required(panel.get()).Destroy();
}

std::shared_ptr<Image3DSprite> Image3DUIManager::CreateImage3DSprite(eCombineType type) {
    return MakeElement<Image3DSprite>(type);
}

std::shared_ptr<Image3D9GridSprite> Image3DUIManager::CreateImage3D9GridsSprite(eCombineType type) {
    return MakeElement<Image3D9GridSprite>(type);
}

std::shared_ptr<Image3DProgress> Image3DUIManager::CreateImage3DProgress(eCombineType type) {
    return MakeElement<Image3DProgress>(type);
}

std::shared_ptr<Image3DFrameEffect> Image3DUIManager::CreateImage3DFrameEffect(eCombineType type) {
    return MakeElement<Image3DFrameEffect>(type);
}

void Image3DUIManager::Update(float dTime) {
    // One view serves all panels, so they share the same camera and shake within a frame.
    const OverlayView view = OverlayView::Current();
    for (const auto& panel : mListPanel) {
        panel->Update(dTime, view);
    }
}

void Image3DUIManager::CollectAllData(UICombineSpriteDataCollection& trans,
                                      UICombineSpriteDataCollection& unTrans) const {
    for (const auto& panel : mListPanel) {
        panel->CollectAllData(trans, unTrans);
    }
}

void Image3DUIManager::Destroy() {
    // The member is emptied before the first panel is destroyed, so the loop runs over a separate
    // list.
    for (const auto& panel : std::exchange(mListPanel, {})) {
        panel->Destroy();
    }
}

}  // namespace LightQz
