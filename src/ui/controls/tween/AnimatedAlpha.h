#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIPanel;
class UIWidget;

/// Copies an alpha that an animation clip drives into its node's widget and panel, once per frame.
class AnimatedAlpha : public StreamDataBehaviour {
public:
    void LateUpdate() override;
    static void Describe(runtime::TypeInfo<AnimatedAlpha>& type);

    float alpha = 1;

protected:
    void OnEnable() override;

private:
    runtime::Ref<UIWidget> mWidget;
    runtime::Ref<UIPanel> mPanel;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::AnimatedAlpha>();
