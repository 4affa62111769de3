#pragma once

#include "runtime/math/Shapes.h"
#include "runtime/scene/Transform.h"

namespace LightQz {

/// Measures list items for the position tween of the grids.
class UIToolUtil {
public:
    /// Returns the box around the widgets at and below the node, each taken in its own space, so their positions do not
    /// count. Throws IndexError if there is no widget.
    static runtime::Bounds GetTransformBounds(const runtime::Transform& transform, bool containInactive);
};

}  // namespace LightQz
