/*
 * Registers the component and, when the current root is disabled, hands dragged items back to the
 * shared layer, unless another root has taken over since.
 */
#include "ui/controls/drag/UIDragDropRoot.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIDragDropRoot>();

namespace LightQz {

static const runtime::Described<UIDragDropRoot> describedUIDragDropRoot;

void UIDragDropRoot::Describe(runtime::TypeInfo<UIDragDropRoot>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIDragDropRoot").Base<StreamDataBehaviour>();
}

void UIDragDropRoot::OnDisable() {
    if (root == &Transform()) {
        root = layer;
    }
}

}  // namespace LightQz
