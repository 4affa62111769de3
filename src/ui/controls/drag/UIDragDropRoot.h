#pragma once

#include "runtime/scene/Transform.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Marks the node under which items are kept while they are dragged, so that they are drawn above the rest of the UI.
class UIDragDropRoot : public StreamDataBehaviour {
public:
    static void Describe(runtime::TypeInfo<UIDragDropRoot>& type);

    /// The root that was enabled last, as long as it is enabled, and otherwise the `layer`. It can be null.
    static inline runtime::Ref<runtime::Transform> root;
    /// The show facade's layer for dragged items.
    static inline runtime::Ref<runtime::Transform> layer;

protected:
    void OnEnable() override { root = &Transform(); }
    void OnDisable() override;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::UIDragDropRoot>();
