/*
 * Animates the orthographic size of the camera on the tween's node. Begin hands the tween and its
 * target to AimAt, while value and Setvalue look the camera up again on every call.
 */
#include "ui/controls/tween/TweenOrthoSize.h"

#include "runtime/graphics/Camera.h"

template const runtime::Type& runtime::TypeOf<LightQz::TweenOrthoSize>();

namespace LightQz {

static const runtime::Described<TweenOrthoSize> describedTweenOrthoSize;

void TweenOrthoSize::Describe(runtime::TypeInfo<TweenOrthoSize>& type) {
    DescribeEnds(type).Name("LightQz.CommonSystem.UICommon.Tweening.TweenOrthoSize");
}

TweenOrthoSize* TweenOrthoSize::Begin(runtime::Node& node, float duration, float target) {
    return AimAt(UITweener::Begin<TweenOrthoSize>(node, duration), target);
}

float TweenOrthoSize::value() {
    const auto* camera = GetNode().Get<runtime::Camera>();
    // Without a camera the size reads as 0, and Setvalue does nothing.
    return camera != nullptr ? camera->orthographicSize : 0;
}

void TweenOrthoSize::Setvalue(float value) {
    if (auto* camera = GetNode().Get<runtime::Camera>()) {
        camera->orthographicSize = value;
    }
}

}  // namespace LightQz
