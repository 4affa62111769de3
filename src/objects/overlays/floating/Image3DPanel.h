#pragma once

#include <memory>
#include <vector>

#include "objects/engine/BoneName.h"
#include "objects/overlays/images/Image3DFrameEffect.h"
#include "objects/overlays/images/Image3DProgress.h"
#include "objects/overlays/images/Image3DSprite.h"
#include "objects/overlays/text/Image3DText.h"
#include "objects/registry/DisplayRef.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

class OverlayView;

/// The sprites, texts, bars and frame effects that are shown over one point of the world, usually a character.
class Image3DPanel {
public:
    // These throw NullReferenceError for null.
    void AddSprite(std::shared_ptr<Image3DSprite> sprite);
    void AddText(std::shared_ptr<Image3DText> text);
    void AddProgress(std::shared_ptr<Image3DProgress> progress);
    void AddEffect(std::shared_ptr<Image3DFrameEffect> effect);

    /// Follows the bone, or the model if the slot is `eMax_Bone` or empty. `offset` is in world units. If the display
    /// or the node is deleted, the panel returns to where it was at this call.
    void SetTarget(DisplayObjectQz* target, eBoneName posName, runtime::Vec3 offset);

    /// Places and advances the elements.
    void Update(float dTime, const OverlayView& view);
    /// The texts are not collected here, but by their manager.
    void CollectAllData(UICombineSpriteDataCollection& trans, UICombineSpriteDataCollection& unTrans) const;
    /// Destroys the elements.
    void Destroy();

private:
    template <class Visit>
    void ForEachElement(Visit visit);

    std::vector<std::shared_ptr<Image3DText>> mlistText;
    std::vector<std::shared_ptr<Image3DSprite>> mlistSprite;
    std::vector<std::shared_ptr<Image3DProgress>> mlistProgress;
    std::vector<std::shared_ptr<Image3DFrameEffect>> mlistEffect;
    DisplayRef mTarget;
    runtime::Ref<runtime::Transform> mTargetTF;  // It may outlive the display, in a body that waits for another one.
    runtime::Vec3 mTargetPos;
    runtime::Vec3 m_vPosOffset;
};

}  // namespace LightQz
