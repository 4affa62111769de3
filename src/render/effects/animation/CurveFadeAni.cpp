/*
 * Registers a component type that describes nothing beyond its base class, through one static
 * object.
 */
#include "render/effects/animation/CurveFadeAni.h"

#include "render/effects/animation/DescribedAnimation.h"

namespace LightQz {

static const DescribedAnimation<CurveFadeAni> describedCurveFadeAni("CurveFadeAni");

void CurveFadeAni::Describe(runtime::TypeInfo<CurveFadeAni>& type) {
    type.Name("Talo.EffectMake.CurveFadeAni").Base<Behaviour>();
}

}  // namespace LightQz
