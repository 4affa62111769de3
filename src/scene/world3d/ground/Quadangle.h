#pragma once

#include "data/stream/RecordArchive.h"

namespace LightQz {

/// A parallelogram on the ground, with its corners as (x, z), and its bounding rectangle.
class Quadangle {
public:
    /// Twice the area of the triangle.
    static float CrossAreaDouble(runtime::Vec2 p1, runtime::Vec2 p2, runtime::Vec2 p3);

    void LoadVertex(runtime::Vec2 ul, runtime::Vec2 ur, runtime::Vec2 bl, runtime::Vec2 br);
    /// Sets the bounding rectangle: left, right, top and bottom, where the top is the smaller z.
    void LoadCrashBuffer(runtime::Vec4 edges) { _edges = edges; }
    /// Whether the position lies inside or on an edge. Its height is ignored.
    bool Crashed(runtime::Vec3 position) const;

    void Fields(RecordArchive& field) { field(upperLeft, upperRight, bottomLeft, bottomRight, _area, _edges); }

    runtime::Vec2 upperLeft, upperRight, bottomLeft, bottomRight;

private:
    float _area = 0;  // Twice the area of each of the two triangles.
    runtime::Vec4 _edges;
};

}  // namespace LightQz
