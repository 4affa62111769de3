#pragma once

#include "runtime/math/Shapes.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

/// Measures the content of a list more cheaply than `WgtMath`, by looking at fewer widgets. `MyUIScrollView` calls it.
/// The results are in the space of `relativeTo`. A clipping panel counts with its own corners instead of its content,
/// and a null transform gives the zero box.
class MyWgtMath {
public:
    /// Counts only the widgets on grid items, on tree items and on the two content markers of a reusable grid.
    static runtime::Bounds CalculateRelativeWidgetBounds(runtime::Transform* relativeTo, runtime::Transform* content,
                                                         bool considerInactive);
    /// Counts the widgets down to `times` levels below `content`.
    static runtime::Bounds CalculateRelativeWidgetBoundsWithTimes(runtime::Transform* relativeTo,
                                                                  runtime::Transform* content, bool considerInactive,
                                                                  int times);
};

}  // namespace LightQz
