#pragma once

#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Put on a list item, it centres the scroll view on that item when it is clicked.
class UICenterOnClick : public StreamDataBehaviour {
public:
    void OnClick();
    static void Describe(runtime::TypeInfo<UICenterOnClick>& type);
};

}  // namespace LightQz
