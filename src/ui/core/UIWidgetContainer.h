#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Base of the controls that are made of several widgets: buttons, grids, tables, bars, toggles and popup lists.
class UIWidgetContainer : public StreamDataBehaviour {
public:
    static void Describe(runtime::TypeInfo<UIWidgetContainer>& type);
};

}  // namespace LightQz
