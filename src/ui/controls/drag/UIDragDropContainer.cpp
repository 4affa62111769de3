#include "ui/controls/drag/UIDragDropContainer.h"

template const runtime::Type& runtime::TypeOf<LightQz::UIDragDropContainer>();

namespace LightQz {

static const runtime::Described<UIDragDropContainer> describedUIDragDropContainer;

void UIDragDropContainer::Describe(runtime::TypeInfo<UIDragDropContainer>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIDragDropContainer")
        .Base<StreamDataBehaviour>()
        .Field("reparentTarget", &UIDragDropContainer::reparentTarget);
}

void UIDragDropContainer::Start() {
    if (!reparentTarget) {
        reparentTarget = &Transform();
    }
}

}  // namespace LightQz
