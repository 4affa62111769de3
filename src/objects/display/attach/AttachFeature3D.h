#pragma once

#include "objects/display/attach/AttachFeature.h"

namespace LightQz {

/// The attach feature of a 3D display. It forwards its hooks to the display.
class AttachFeature3D final : public AttachFeature {
public:
    using AttachFeature::AttachFeature;

    /// Destroys the default attachments of the old row and takes the rest off the old body.
    bool ResetFeatureBegin(int32_t nNewDisplayID) override;
    void ResetFeatureEnd(DynamicObject* body, std::shared_ptr<DISPLAYCONFIG> row) override;

protected:
    void OnObjectAttached(AttachInfo& info) override;
    void OnObjectDettached(AttachInfo& info) override;
    void OnDisplayAttached(DisplayObjectQz& child, DisplayObjectInfo& info) override;
    void OnDisplayDettached(DisplayObjectInfo& info) override;
};

}  // namespace LightQz
