#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace LightQz {

/// The open nodes of `GridSearch`, as a binary min-heap. `std::priority_queue` cannot replace it, because the way it
/// orders equal keys decides which path is found.
class ASHeap {
public:
    struct Entry {
        float m_f = 0;
        int32_t node = 0;
    };

    /// Up to this many entries are then stored without allocating.
    void Reserve(std::size_t capacity) { m_data.reserve(capacity); }
    bool Empty() const { return m_data.empty(); }

    /// Replaces the contents by one entry.
    void Start(Entry entry) { m_data.assign(1, entry); }

    /// The entry stays below a parent with an equal key.
    void Push(Entry entry) {
        std::size_t slot = m_data.size();
        m_data.emplace_back();
        while (slot > 0 && entry.m_f < m_data[(slot - 1) / 2].m_f) {
            m_data[slot] = m_data[(slot - 1) / 2];
            slot = (slot - 1) / 2;
        }
        m_data[slot] = entry;
    }

    /// The last entry replaces the root and sinks, also past equal keys. Of two equal children it takes the left one.
    Entry Pop() {
        const Entry root = m_data.front(), last = m_data.back();
        const std::size_t count = m_data.size() - 1;
        std::size_t slot = 0;
        for (std::size_t child = 1; child < count; child = 2 * slot + 1) {
            child += child + 1 < count && m_data[child + 1].m_f < m_data[child].m_f;
            if (last.m_f < m_data[child].m_f) {
                break;
            }
            m_data[slot] = m_data[child];
            slot = child;
        }
        m_data[slot] = last;
        m_data.pop_back();
        return root;
    }

private:
    std::vector<Entry> m_data;
};

}  // namespace LightQz
