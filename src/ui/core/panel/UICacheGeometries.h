#pragma once

#include "ui/core/UIGeometry.h"

namespace LightQz {

/// Keeps the vertex lists of destroyed widgets for reuse. A widget parks its lists when it is destroyed; sprites and
/// labels take lists before a fill that their own cannot hold.
class UICacheGeometries {
public:
    /// Takes the geometry's lists and leaves it without storage. Very large lists and surplus ones are freed.
    static void PushToCatchedGeometries(UIGeometry& geometry);
    /// Gives the geometry lists with room for at least this many vertices. The lists may be replaced by empty ones, so
    /// call it before writing; references to them stay valid.
    static void PullFromCacheGeometries(int vertexCount, UIGeometry& geometry);
    /// Frees all parked lists. For tests.
    static void Reset();
};

}  // namespace LightQz
