#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "kernel/pool/PoolManager.h"
#include "runtime/math/Vectors.h"
#include "scene/core/VersionedSceneBlock.h"

namespace LightQz {

class ObjectBaseInfo;
struct MAPCSV_STRUCT;

/// A rectangle of the tree over a 2D map's entities. Each node lists all entities that touch it, so also those of its
/// children.
struct QuadTree2D {
    /// The level of the leaves. The root has the level 0.
    static constexpr int32_t s_runMaxLevel = 4;
    /// A deeper tree is refused as damaged, because reading it would exhaust the stack.
    static constexpr int32_t kMaxDepth = 64;

    // These handle the node and everything below it.
    void Load(RuvoStream& stream, int32_t depth = 0);
    void Save(RuvoStream& stream) const;
    /// Creates the children for the quarters that the visible bounds of the node's entities touch.
    void BuildChildren(std::span<const Pooled<ObjectBaseInfo>> records);

    int32_t m_level = 0;
    runtime::Vec2 m_loc, m_size;       // The corner with the smallest x and y, and the extent.
    std::vector<uint16_t> m_indecies;  // They are not checked against the entity list.
    /// The two quarters with the smaller y come first, and in each pair the one with the smaller x. Any may be null.
    std::array<std::unique_ptr<QuadTree2D>, 4> m_children;
};

/// The block "Quaddtree" of a 2D map, which `SceneCuller2D` walks.
class QuadTreeData2D final : public VersionedSceneBlock {
public:
    QuadTreeData2D();
    bool WriteBlockData(RuvoStream& stream) override;

    /// Builds the tree over the whole map, for tools. Throws OutOfRanceError for more than 65,536 records.
    void CreateQuadTree(std::span<const Pooled<ObjectBaseInfo>> records, const MAPCSV_STRUCT& row);

    QuadTree2D m_root;

private:
    void Read(RuvoStream& stream, int32_t /*version*/) override { m_root.Load(stream); }
};

}  // namespace LightQz
