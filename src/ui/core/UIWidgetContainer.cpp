/*
 * Describes UIWidgetContainer to the runtime's type information, with its full name and
 * StreamDataBehaviour as its base.
 */
#include "ui/core/UIWidgetContainer.h"

namespace LightQz {

static const runtime::Described<UIWidgetContainer> describedUIWidgetContainer;

void UIWidgetContainer::Describe(runtime::TypeInfo<UIWidgetContainer>& type) {
    type.Name("LightQz.CommonSystem.UICommon.Interaction.UIWidgetContainer").Base<StreamDataBehaviour>();
}

}  // namespace LightQz
