#pragma once

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Shows a node, such as a hint about a button, only in certain control schemes of the event camera.
class UIShowControlScheme : public StreamDataBehaviour {
public:
    void OnScheme();
    static void Describe(runtime::TypeInfo<UIShowControlScheme>& type);

    runtime::Ref<runtime::Node> target;
    bool mouse = false, touch = false, controller = true;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace LightQz
