#pragma once

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Activates or deactivates another node when its own node is clicked.
class UIButtonActivate : public StreamDataBehaviour {
public:
    void OnClick();
    static void Describe(runtime::TypeInfo<UIButtonActivate>& type);

    runtime::Ref<runtime::Node> target;
    bool state = true;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIButtonActivate>();
