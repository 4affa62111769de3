#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace LightQz {

class RuvoStream;

/// A run of cells, from `m_left` up to but not including `m_right`, and the road point that serves it.
struct PathMapNode {
    /// The id -1 is stored as `FragmentTree::s_max`.
    PathMapNode(int32_t id, int32_t left, int32_t right);

    uint16_t m_index;
    int32_t m_left, m_right;
};

/// The same for 2D maps, where -1 is stored as 65535.
struct PathMapNode2D : PathMapNode {
    PathMapNode2D(int32_t id, int32_t left, int32_t right);
};

/// Maps the cells of a 2D or 3D grid to road points, run-length encoded. `PathPointMap` owns it.
class FragmentTree {
public:
    static constexpr uint16_t s_max = 255;  // No road point.

    // Version 1 stores indexes as bytes, and version 2 as 16 bits. Reading returns false for damaged data, and `Save`
    // returns false, without writing, if an index does not fit.
    bool Read(RuvoStream& stream) { return ReadRuns(stream, true); }
    bool Read_2(RuvoStream& stream) { return ReadRuns(stream, false); }
    bool Save(RuvoStream& stream) const;
    void Save_2(RuvoStream& stream) const;

    /// The runs follow each other from cell 0, so only their lengths count. One of more than 65535 cells is split.
    void BuildMapData(std::span<const PathMapNode> runs);
    /// Expands the runs for `Find`.
    void BuildFragmentTree(int32_t gridWidth);
    /// A cell before the first run or after the last gets that run's road point. Without expanded runs the result is
    /// `s_max`.
    int32_t Find(int32_t x, int32_t y) const;

private:
    /// A run as it is stored.
    struct Run {
        uint16_t m_index = 0;     // The road point.
        uint16_t m_keyIndex = 0;  // The index of its length in `m_key`.
    };
    /// An expanded run.
    struct FragmentNode {
        int64_t m_left = 0;
        uint16_t m_index = 0, m_length = 0;
    };

    bool ReadRuns(RuvoStream& stream, bool packed);
    void SaveCountsAndKeys(RuvoStream& stream) const;

    std::vector<uint16_t> m_key;  // The distinct run lengths.
    std::vector<Run> m_runs;
    int32_t m_nBlockWidth = 0;
    std::vector<FragmentNode> m_nodes;
};

}  // namespace LightQz
