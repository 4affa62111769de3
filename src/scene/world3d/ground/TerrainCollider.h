#pragma once

#include <array>
#include <memory>

#include "runtime/math/Shapes.h"

namespace LightQz {

class SceneCfg3D;
struct MAPCSV_STRUCT;

/// A box of the tree over a map's height grid. A leaf is the column of one cell, from height 0 up to the ground.
struct TerrainColliderNode {
    /// The distance at which the ray enters the node's own box, or -1 if it does not within 1024 units.
    float RayCastBox(const runtime::Ray& ray) const;
    /// Descends into the nearest child that the ray hits, and returns the distance to a leaf or -1.
    float RayCast(const runtime::Ray& ray) const;

    runtime::Bounds m_data;
    bool m_min = true;  // A leaf.
    /// Top left, top right, bottom left and bottom right; the top is the smaller z. At the far edges of an odd grid,
    /// one node fills several of these.
    std::array<std::shared_ptr<TerrainColliderNode>, 4> m_children;
};

struct TerrainColliderBuilder {
    /// Returns null if the configuration has no heights.
    static std::shared_ptr<TerrainColliderNode> BuildColliderTree(const MAPCSV_STRUCT& row, const SceneCfg3D& config);
};

/// Turns screen points into points on uneven ground, with the tree of one map.
class TerrainColliderProxy {
public:
    static void Initialization(const MAPCSV_STRUCT& row, const SceneCfg3D& config);
    static void Destroy() { s_root = nullptr; }
    static const TerrainColliderNode* root() { return s_root.get(); }

    /// Casts the main camera's ray. Without a tree, or if the ray misses its root, the position is zero.
    static bool GetMatchedPosition(runtime::Vec2 screenPosition, runtime::Vec3& position);

private:
    static inline std::shared_ptr<TerrainColliderNode> s_root;
};

}  // namespace LightQz
