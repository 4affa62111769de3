#pragma once

#include <cstdint>
#include <vector>

#include "runtime/math/Vectors.h"
#include "scene/core/VersionedSceneBlock.h"

namespace LightQz {

/// A box of the tree over a map's near entities.
struct QuadTreeNode {
    static constexpr uint32_t kMinSize = 37;
    /// A deeper tree is refused as damaged, because reading it would exhaust the stack.
    static constexpr int32_t kMaxDepth = 64;
    /// Reads the node and everything below it.
    void Read(RuvoStream& stream, int32_t depth);

    runtime::Vec3 m_center, m_extends;
    int32_t m_level = 0;
    bool m_minNode = false;            // A leaf. Only the entities of leaves count.
    std::vector<uint16_t> m_indecies;  // They are not checked against the entity list.
    std::vector<QuadTreeNode> m_childs;
};

/// The block "Quaddtree", which `SceneQuadTreeCuller` walks. A version 1 body is read but leaves the tree empty.
class QuadTreeDataBlock final : public VersionedSceneBlock {
public:
    QuadTreeDataBlock();
    /// Logs an error for each entity index that the tree lists again.
    void _SelfTest() const;

    QuadTreeNode m_root;

private:
    void Read(RuvoStream& stream, int32_t version) override;
};

}  // namespace LightQz
