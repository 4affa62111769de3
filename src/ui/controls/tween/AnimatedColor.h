#pragma once

#include "runtime/math/Vectors.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIWidget;

/// Copies a colour that an animation clip drives into its node's widget, once per frame.
class AnimatedColor : public StreamDataBehaviour {
public:
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<AnimatedColor>& type);

    runtime::Color color = runtime::kWhite;

protected:
    void OnEnable() override;

private:
    runtime::Ref<UIWidget> mWidget;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::AnimatedColor>();
