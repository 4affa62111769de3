#pragma once

#include "runtime/scene/Transform.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Marks the node under which items are kept while they are dragged, so that they are drawn above the rest of the UI.
class UIDragDropRoot : public StreamDataBehaviour {
public:
    static void Describe(runtime::TypeInfo<UIDragDropRoot>& type);

    /// The root that was enabled last, or null. The show facade sets it to its drag-and-drop layer.
    static inline runtime::Ref<runtime::Transform> root;

protected:
    void OnEnable() override { root = &Transform(); }
    void OnDisable() override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDragDropRoot>();
