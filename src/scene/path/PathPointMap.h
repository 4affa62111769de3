#pragma once

#include "scene/core/SceneCfgBase.h"
#include "scene/path/FragmentTree.h"

namespace LightQz {

class TerrainGrid;

/// Base of the blocks "PathPointMap", which name the road point that serves each cell of the grid.
class PathPointMapBase : public SceneDataBlock {
public:
    using SceneDataBlock::SceneDataBlock;

    /// Prepares `m_core` for lookups, if the block is enabled.
    void Initialization(const TerrainGrid& grid);

    bool m_enable = false;
    FragmentTree m_core;

private:
    void _DataInitialization() override {}
};

/// The block of a 3D map. Its body begins with `m_enable`.
class PathPointMap final : public PathPointMapBase {
public:
    PathPointMap();
    /// Also enables the block.
    void BuildInternalData(std::span<const PathMapNode> runs);
    bool WriteBlockData(RuvoStream& stream) override;

private:
    void _VersionInitialization() override;
    bool Read(RuvoStream& stream, bool (FragmentTree::*readTree)(RuvoStream&));
};

/// The block of a 2D map. Reading it enables it.
class PathPointMap2D final : public PathPointMapBase {
public:
    PathPointMap2D();
    void BuildInternalData(std::span<const PathMapNode2D> runs);
    /// Returns false if the tree does not fit the stored form.
    bool WriteBlockData(RuvoStream& stream) override;

private:
    void _VersionInitialization() override;
    bool _ReadBlockOldVersion(RuvoStream& stream) override { return _ReadVersion_1(stream); }
    bool _ReadVersion_1(RuvoStream& stream);
};

}  // namespace LightQz
