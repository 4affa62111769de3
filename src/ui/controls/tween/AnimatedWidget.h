#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIWidget;

/// Copies a size that an animation clip drives into its node's widget, once per frame.
class AnimatedWidget : public StreamDataBehaviour {
public:
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<AnimatedWidget>& type);

    float width = 1, height = 1;

protected:
    void OnEnable() override;

private:
    runtime::Ref<UIWidget> mWidget;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::AnimatedWidget>();
