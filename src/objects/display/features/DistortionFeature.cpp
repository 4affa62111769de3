/*
 * Remembers the distortion flag and passes it on at once if the body is an effect.
 */
#include "objects/display/features/DistortionFeature.h"

#include "objects/engine/EffectObject.h"

namespace LightQz {

void DistortionFeature::SetCastDistortion(bool distortion) {
    m_bIsDistortion = distortion;
    if (auto* effect = dynamic_cast<EffectObject*>(m_object.Get())) {
        effect->SetCastDistortion(distortion);
    }
}

}  // namespace LightQz
