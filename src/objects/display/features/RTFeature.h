#pragma once

#include "objects/display/features/Feature.h"

namespace LightQz {

/// Asks a body that is still loading to use its render-target shaders once it is ready.
class RTFeature final : public Feature {
public:
    using Feature::Feature;

    void OnDisplayBaseInited() override;
    /// Has no effect on a body that is ready.
    void ChangeToRTShader() { bNeedChange = bNeedChange || !IsInited(); }

private:
    bool bNeedChange = false;
};

}  // namespace LightQz
