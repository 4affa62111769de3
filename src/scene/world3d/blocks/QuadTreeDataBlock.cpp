/*
 * Reads the tree of boxes over a map's entities, node by node and depth first. Version 2 fills
 * `m_root`, while an older body is only stepped over after an error has been logged. Limits on
 * depth and on the remaining bytes stop damaged data from growing the tree without bound.
 */
#include "scene/world3d/blocks/QuadTreeDataBlock.h"

#include <unordered_set>

#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/SceneDBType3D.h"

namespace LightQz {

namespace {

void SkipOldQuadTree(RuvoStream& stream) {
    // Level and rectangle take 20 bytes and the index count 4, which leaves 4 of the 28 for the
    // two strings.
    constexpr int64_t kHeader = 12, kLevelAndRectangle = 20, kMinNodeSize = 28;
    stream.Skip(kHeader);
    for (int32_t left = ReadCountOrZero(stream, kMinNodeSize); left > 0; --left) {
        stream.ReadString();  // its name
        stream.ReadString();  // its parent's name
        stream.Skip(kLevelAndRectangle);
        stream.Skip(int64_t{ReadCountOrZero(stream, RuvoStream::s_IntSize)} * RuvoStream::s_IntSize);
    }
}

void ReportRepeatedEntities(const QuadTreeNode& node, std::unordered_set<int32_t>& seen) {
    for (const int32_t index : node.m_indecies) {
        // The set is shared by the whole walk, so repeats in different nodes are found too. An
        // index listed three times logs two errors.
        if (!seen.insert(index).second) {
            LDebug::Error(index, "已经存在");
        }
    }
    for (const QuadTreeNode& child : node.m_childs) {
        ReportRepeatedEntities(child, seen);
    }
}

}  // namespace

void QuadTreeNode::Read(RuvoStream& stream, int32_t depth) {
    // The root has depth 0, so depth 64 is still read and 65 throws.
    if (depth > kMaxDepth) {
        throw OutOfRanceError();
    }
    m_level = stream.ReadInt();
    m_minNode = stream.ReadBool();
    m_indecies.resize(ReadCountOrZero(stream, RuvoStream::s_ShortSize));
    for (uint16_t& index : m_indecies) {
        index = stream.ReadUShort();
    }
    m_center = stream.ReadVector3();
    // The file stores full sizes and the node keeps half of them: 10 becomes 5.
    m_extends = stream.ReadVector3() * 0.5f;
    // The children are added as they are read, since each level could otherwise claim all the remaining bytes.
    for (int32_t left = ReadCountOrZero(stream, kMinSize); left > 0; --left) {
        // The count was checked before the first child was read, and earlier children may have
        // used up the bytes since.
        stream.CheckRest(kMinSize);
        // The recursion grows the child's own list, not this one, so the new element stays in
        // place while it is read.
        m_childs.emplace_back().Read(stream, depth + 1);
    }
}

QuadTreeDataBlock::QuadTreeDataBlock()
    : VersionedSceneBlock(SceneDBType3D::Inst().s_QuadTree, {.written = 2, .fallback = 1}, "四叉树划分数据") {}

void QuadTreeDataBlock::Read(RuvoStream& stream, int32_t version) {
    if (version == 2) {
        m_root.Read(stream, 0);
        return;
    }
    LDebug::Error("读取了过旧版本的场景数据, 请重新导出当前地图");
    try {
        SkipOldQuadTree(stream);
    } catch (const OutOfRanceError&) {
        // The body may be of any unknown version. The file continues at the block's stored end.
    }
}

void QuadTreeDataBlock::_SelfTest() const {
    std::unordered_set<int32_t> seen;
    ReportRepeatedEntities(m_root, seen);
}

}  // namespace LightQz
