#pragma once

#include "objects/display/features/Feature.h"

namespace LightQz {

/// Marks the body as grey, and takes the mark off before the body is reused.
class GrayFeature final : public Feature {
public:
    using Feature::Feature;

    void OnDisplayBaseInited() override { SetCastGray(m_bIsGray); }
    bool ResetFeatureBegin(int32_t nNewDisplayID) override;
    void Destroy() override;

    /// The state of the body, which is false until it is ready.
    bool CastGray() const;
    void SetCastGray(bool gray);

private:
    void ClearBody();

    bool m_bIsGray = false;
};

}  // namespace LightQz
