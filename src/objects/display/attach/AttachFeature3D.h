#pragma once

#include "objects/display/attach/AttachFeature.h"

namespace LightQz {

/// The attach feature of a 3D display. It forwards its hooks to the display.
class AttachFeature3D final : public AttachFeature {
public:
    using AttachFeature::AttachFeature;

protected:
    void OnObjectAttached(AttachInfo& info) override;
    void OnObjectDettached(AttachInfo& info) override;
    void OnDisplayAttached(DisplayObjectQz& child, DisplayObjectInfo& info) override;
    void OnDisplayDettached(DisplayObjectInfo& info) override;
};

}  // namespace LightQz
