#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace runtime {
class Texture2D;
}

namespace LightQz {

/// The camera settings with which the authoring tool takes the thumbnail of a UI. Templates may still carry one. It
/// tags its node as editor-only.
class UISnapshotPoint : public StreamDataBehaviour {
public:
    void Start() override;
    static void Describe(runtime::TypeInfo<UISnapshotPoint>& type);

    bool isOrthographic = true;
    float nearClip = -100, farClip = 100;
    int32_t fieldOfView = 35;
    float orthoSize = 30;
    runtime::Ref<runtime::Texture2D> thumbnail;
};

}  // namespace LightQz
