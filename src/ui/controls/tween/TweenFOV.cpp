#include "ui/controls/tween/TweenFOV.h"

#include "runtime/graphics/Camera.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenFOV>();

namespace LightQz {

static const runtime::Described<TweenFOV> describedTweenFOV;

void TweenFOV::Describe(runtime::TypeInfo<TweenFOV>& type) {
    DescribeEnds(type).Name("LightQz.CommonSystem.UICommon.Tweening.TweenFOV");
}

TweenFOV* TweenFOV::Begin(runtime::Node& node, float duration, float target) {
    return AimAt(UITweener::Begin<TweenFOV>(node, duration), target);
}

float TweenFOV::value() {
    const auto* camera = GetNode().Get<runtime::Camera>();
    return camera != nullptr ? camera->fieldOfView : 0;
}

void TweenFOV::Setvalue(float value) {
    if (auto* camera = GetNode().Get<runtime::Camera>()) {
        camera->fieldOfView = value;
    }
}

}  // namespace LightQz
