/*
 * Maps grid cells to road points through runs, each of which names its length by an index into a
 * key table. The runs come from a stream or from a list of `PathMapNode`, and both ways replace
 * the whole object and leave it without expanded nodes. `BuildFragmentTree` must therefore follow
 * before `Find` can locate a cell by binary search.
 */
#include "scene/path/FragmentTree.h"

#include <algorithm>
#include <unordered_map>

#include "data/stream/RuvoStream.h"

namespace LightQz {

PathMapNode::PathMapNode(int32_t id, int32_t left, int32_t right)
    : m_index(id == -1 ? FragmentTree::s_max : static_cast<uint16_t>(id)), m_left(left), m_right(right) {}

PathMapNode2D::PathMapNode2D(int32_t id, int32_t left, int32_t right) : PathMapNode(id, left, right) {
    // The base constructor has turned -1 into 255, so the index is set again.
    m_index = static_cast<uint16_t>(id);
}

bool FragmentTree::ReadRuns(RuvoStream& stream, bool packed) {
    if (stream.GetRest() < 2 * RuvoStream::s_IntSize) {
        return false;
    }
    const int64_t keyCount = stream.ReadInt();
    const int64_t runCount = stream.ReadInt();
    // In 64 bits the sum cannot overflow, whatever the counts are. Testing it before the resizes
    // keeps a damaged count from causing a huge allocation.
    const int64_t size = (keyCount + runCount * (packed ? 1 : 2)) * RuvoStream::s_ShortSize;
    if (keyCount < 0 || runCount < 0 || size > stream.GetRest()) {
        return false;
    }
    // Filled aside, so that a failure leaves this object unchanged.
    FragmentTree tree;
    tree.m_key.resize(keyCount);
    for (uint16_t& length : tree.m_key) {
        length = stream.ReadUShort();
    }
    tree.m_runs.resize(runCount);
    for (Run& run : tree.m_runs) {
        const uint16_t word = stream.ReadUShort();
        // The packed word 0x0502 means road point 5 and length `m_key[2]`.
        run.m_index = packed ? word >> 8 : word;
        run.m_keyIndex = packed ? word & 0xFF : stream.ReadUShort();
        if (run.m_keyIndex >= keyCount) {
            return false;
        }
    }
    *this = std::move(tree);
    return true;
}

void FragmentTree::SaveCountsAndKeys(RuvoStream& stream) const {
    stream.WriteInt(static_cast<int32_t>(m_key.size()));
    stream.WriteInt(static_cast<int32_t>(m_runs.size()));
    for (const uint16_t length : m_key) {
        stream.WriteUShort(length);
    }
}

bool FragmentTree::Save(RuvoStream& stream) const {
    // The low byte of 65535, the 2D value for no road point, is `s_max`.
    const auto fits = [](Run run) {
        return (run.m_index <= UINT8_MAX || run.m_index == UINT16_MAX) && run.m_keyIndex <= UINT8_MAX;
    };
    if (!std::all_of(m_runs.begin(), m_runs.end(), fits)) {
        return false;
    }
    SaveCountsAndKeys(stream);
    for (const Run run : m_runs) {
        stream.WriteUShort(static_cast<uint16_t>(run.m_index << 8 | run.m_keyIndex));
    }
    return true;
}

void FragmentTree::Save_2(RuvoStream& stream) const {
    SaveCountsAndKeys(stream);
    for (const Run run : m_runs) {
        stream.WriteUShort(run.m_index);
        stream.WriteUShort(run.m_keyIndex);
    }
}

void FragmentTree::BuildMapData(std::span<const PathMapNode> runs) {
    *this = FragmentTree();
    std::unordered_map<uint16_t, uint16_t> keyIndexByLength;
    for (const PathMapNode& run : runs) {
        int64_t rest = std::max<int64_t>(int64_t{run.m_right} - run.m_left, 0);
        // An empty or reversed run is still stored once, with length 0. One of 70000 cells becomes
        // 65535 and 4465.
        do {
            const auto length = static_cast<uint16_t>(std::min<int64_t>(rest, UINT16_MAX));
            // There are at most 65536 different lengths, so the highest key index still fits 16
            // bits.
            const auto [key, isNew] = keyIndexByLength.try_emplace(length, static_cast<uint16_t>(m_key.size()));
            if (isNew) {
                m_key.push_back(length);
            }
            m_runs.push_back({run.m_index, key->second});
            rest -= length;
        } while (rest > 0);
    }
}

void FragmentTree::BuildFragmentTree(int32_t gridWidth) {
    m_nBlockWidth = gridWidth;
    m_nodes.clear();
    m_nodes.reserve(m_runs.size());
    int64_t left = 0;
    for (const Run run : m_runs) {
        m_nodes.push_back({left, run.m_index, m_key[run.m_keyIndex]});
        left += m_nodes.back().m_length;
    }
}

int32_t FragmentTree::Find(int32_t x, int32_t y) const {
    if (m_nodes.empty()) {
        return s_max;
    }
    const int64_t cell = int64_t{m_nBlockWidth} * y + x;
    // The last node is left out, so a cell beyond all runs ends there. With width 10, x 3 and y 2
    // give cell 23; runs of 20 and 5 cells end at 20 and 25, so the second is chosen.
    return std::partition_point(m_nodes.begin(), m_nodes.end() - 1,
                                [cell](const FragmentNode& node) { return node.m_left + node.m_length <= cell; })
        ->m_index;
}

}  // namespace LightQz
