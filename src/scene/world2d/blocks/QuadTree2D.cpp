#include "scene/world2d/blocks/QuadTree2D.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "objects/registry/ObjectBaseInfo.h"
#include "scene/core/MapCsv.h"
#include "scene/world2d/blocks/SceneDBType2D.h"

namespace LightQz {

static bool TouchesNode(const ObjectBaseInfo& record, const QuadTree2D& node) {
    const runtime::Vec3 min = record.m_visibleBoundMin, max = record.m_visibleBoundMax;
    const runtime::Vec2 far = node.m_loc + node.m_size;
    return std::min(max.x, far.x) >= std::max(min.x, node.m_loc.x) &&
           std::min(max.y, far.y) >= std::max(min.y, node.m_loc.y);
}

void QuadTree2D::Load(RuvoStream& stream, int32_t depth) {
    if (depth > kMaxDepth) {
        throw OutOfRanceError();
    }
    m_level = stream.ReadInt();
    m_loc = stream.ReadVector2();
    m_size = stream.ReadVector2();
    m_indecies.resize(ReadCountOrZero(stream, RuvoStream::s_ShortSize));
    for (uint16_t& index : m_indecies) {
        index = stream.ReadUShort();
    }
    for (std::unique_ptr<QuadTree2D>& child : m_children) {
        child = stream.ReadBool() ? std::make_unique<QuadTree2D>() : nullptr;
        if (child != nullptr) {
            child->Load(stream, depth + 1);
        }
    }
}

void QuadTree2D::Save(RuvoStream& stream) const {
    stream.WriteInt(m_level);
    stream.WriteVector2(m_loc);
    stream.WriteVector2(m_size);
    stream.WriteInt(static_cast<int32_t>(m_indecies.size()));
    for (const uint16_t index : m_indecies) {
        stream.WriteUShort(index);
    }
    for (const std::unique_ptr<QuadTree2D>& child : m_children) {
        stream.WriteBool(child != nullptr);
        if (child != nullptr) {
            child->Save(stream);
        }
    }
}

void QuadTree2D::BuildChildren(std::span<const Pooled<ObjectBaseInfo>> records) {
    m_children = {};
    for (std::size_t quarter = 0; m_level < s_runMaxLevel && quarter < m_children.size(); ++quarter) {
        auto child = std::make_unique<QuadTree2D>();
        child->m_level = m_level + 1;
        child->m_size = m_size * 0.5f;
        child->m_loc = m_loc + runtime::Vec2{quarter % 2 == 0 ? 0 : child->m_size.x, quarter < 2 ? 0 : child->m_size.y};
        for (const uint16_t index : m_indecies) {
            if (TouchesNode(*records[index], *child)) {
                child->m_indecies.push_back(index);
            }
        }
        if (!child->m_indecies.empty()) {
            child->BuildChildren(records);
            m_children[quarter] = std::move(child);
        }
    }
}

QuadTreeData2D::QuadTreeData2D() : VersionedSceneBlock(SceneDBType2D::Inst().s_QuadTree, {}) {}

bool QuadTreeData2D::WriteBlockData(RuvoStream& stream) {
    m_root.Save(stream);
    return true;
}

void QuadTreeData2D::CreateQuadTree(std::span<const Pooled<ObjectBaseInfo>> records, const MAPCSV_STRUCT& row) {
    if (records.size() > std::size_t{UINT16_MAX} + 1) {
        throw OutOfRanceError();
    }
    m_root = {};
    m_root.m_size = {static_cast<float>(row.iSize_W), static_cast<float>(row.iSize_H)};
    m_root.m_indecies.resize(records.size());
    std::iota(m_root.m_indecies.begin(), m_root.m_indecies.end(), uint16_t{0});
    m_root.BuildChildren(records);
}

}  // namespace LightQz
