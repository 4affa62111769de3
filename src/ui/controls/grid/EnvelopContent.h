#pragma once

#include "runtime/scene/Transform.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Resizes the widget on its node to enclose the widgets below another node, when it starts and whenever it is enabled
/// again. UI data uses it for backgrounds.
class EnvelopContent : public StreamDataBehaviour {
public:
    /// Throws NullReferenceError if the node has no widget.
    void Execute();
    void Start() override;
    static void Describe(runtime::TypeInfo<EnvelopContent>& type);

    runtime::Ref<runtime::Transform> targetRoot;
    // Each is added to the coordinate of its edge, so a margin at the left or the bottom is negative.
    int32_t padLeft = 0, padRight = 0, padBottom = 0, padTop = 0;

protected:
    void OnEnable() override;

private:
    bool mStarted = false;
};

}  // namespace LightQz
