#include "render/effects/billboard/IgnoreRotation.h"

#include "runtime/scene/Transform.h"

namespace LightQz {

static const runtime::Described<IgnoreRotation> describedIgnoreRotation;

void IgnoreRotation::Describe(runtime::TypeInfo<IgnoreRotation>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.IgnoreRotation").Base<RuvoBehaviour>();
}

void IgnoreRotation::LateUpdate() {
    Transform().SetRotation(runtime::kNoRotation);
}

}  // namespace LightQz
