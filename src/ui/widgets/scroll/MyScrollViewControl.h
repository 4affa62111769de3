#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Scrolls the panel on its node by whole rows. UI data may name it; the engine itself does not call it.
class MyScrollViewControl : public runtime::Behaviour {
public:
    /// Scrolls a list of `maxRow` rows, of which `maxShow` fit the view, from its start to row `stopRow`. It does not
    /// scroll past the end, and not at all for a row of the first screen that could reach the top.
    void F_SetRowTop(int32_t maxRow, int32_t stopRow, float rowHeight, int32_t maxShow);
    static void Describe(runtime::TypeInfo<MyScrollViewControl>& type);
};

}  // namespace LightQz
