#pragma once

#include "runtime/scene/Transform.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Marks a drop target: a `UIDragDropItem` that is dropped on this node or below it moves to `reparentTarget`.
class UIDragDropContainer : public StreamDataBehaviour {
public:
    void Start() override;
    static void Describe(runtime::TypeInfo<UIDragDropContainer>& type);

    /// If it is null at the start, it becomes the container's own transform.
    runtime::Ref<runtime::Transform> reparentTarget;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDragDropContainer>();
