/*
 * Stores and loads the lookup from grid cells to road points, in a 3D and a 2D form around the
 * same FragmentTree. The 3D body starts with a flag that says whether a tree follows, while the 2D
 * body is the tree alone. After loading, Initialization must prepare the tree with the grid's
 * width before lookups.
 */
#include "scene/path/PathPointMap.h"

#include "data/stream/RuvoStream.h"
#include "scene/path/PathBlockTypes.h"
#include "scene/path/TerrainBlockData.h"

namespace LightQz {

void PathPointMapBase::Initialization(const TerrainGrid& grid) {
    if (m_enable) {
        m_core.BuildFragmentTree(grid.m_nW);
    }
}

// The write version 2 has to agree with Save_2 below and with the reader registered as 2.
PathPointMap::PathPointMap() : PathPointMapBase(2, PathBlockTypes::For3D().pathPointMap) {}

void PathPointMap::BuildInternalData(std::span<const PathMapNode> runs) {
    m_core.BuildMapData(runs);
    m_enable = true;
}

void PathPointMap::_VersionInitialization() {
    _AssginReader(1, [this](RuvoStream& stream) { return Read(stream, &FragmentTree::Read); });
    _AssginReader(2, [this](RuvoStream& stream) { return Read(stream, &FragmentTree::Read_2); });
}

// A body without a tree is valid and leaves the block disabled; only a tree that fails to load is
// an error.
bool PathPointMap::Read(RuvoStream& stream, bool (FragmentTree::*readTree)(RuvoStream&)) {
    const bool hasTree = stream.ReadBool();
    m_enable = hasTree && (m_core.*readTree)(stream);
    return m_enable || !hasTree;
}

bool PathPointMap::WriteBlockData(RuvoStream& stream) {
    stream.WriteBool(m_enable);
    if (m_enable) {
        m_core.Save_2(stream);
    }
    return true;
}

PathPointMap2D::PathPointMap2D() : PathPointMapBase(1, PathBlockTypes::For2D().pathPointMap) {}

void PathPointMap2D::BuildInternalData(std::span<const PathMapNode2D> runs) {
    m_core.BuildMapData(std::vector<PathMapNode>(runs.begin(), runs.end()));
}

void PathPointMap2D::_VersionInitialization() {
    _AssginReader(1, runtime::Bind<&PathPointMap2D::_ReadVersion_1>(this));
}

bool PathPointMap2D::_ReadVersion_1(RuvoStream& stream) {
    m_enable = m_core.Read(stream);
    return m_enable;
}

bool PathPointMap2D::WriteBlockData(RuvoStream& stream) {
    return m_core.Save(stream);
}

}  // namespace LightQz
