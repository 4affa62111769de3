#pragma once

#include <vector>

#include "objects/display/attach/AttachFeature.h"

namespace LightQz {

class AnimationObject2D;

/// The attach feature of the displays of 2D games. It makes attached 2D objects follow the body, with the sorting
/// orders that the display's row has for their bone, and keeps them hidden until they play.
class AttachFeature2D final : public AttachFeature {
public:
    using AttachFeature::AttachFeature;

    void Update(double fTime, float fDTime) override;
    /// Makes a follower an object of its own again. Null is ignored.
    static void DettachSpriteObj(AnimationObject2D* object);

private:
    void OnObjectAttached(AttachInfo& info) override;
    void OnObjectDettached(AttachInfo& info) override;
    void OnDisplayAttached(DisplayObjectQz& child, DisplayObjectInfo& info) override;
    /// Hides the object and makes it follow the body. Returns false for null, and if the body is not a 2D object.
    bool Follow(AnimationObject2D* object, eBoneName bone);

    // The records and not their objects, which may have been parked and revived for another user.
    std::vector<runtime::Ref<AttachInfo>> m_vWaitShowObj;
};

}  // namespace LightQz
