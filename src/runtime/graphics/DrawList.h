#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <utility>
#include <vector>

#include "runtime/graphics/DrawBatcher.h"
#include "runtime/graphics/DrawItem.h"

namespace runtime {

/// The items that one camera draws, and their order. A camera refills a list for each render and reuses its memory.
class DrawList {
public:
    /// The enabled renderers on the camera's layers.
    std::vector<Renderer*> renderers;
    std::vector<DrawItem> items;

    /// An item's index with a copy of its first two keys, so that sorting touches little memory.
    struct Entry {
        uint64_t orderKey, depthKey;
        int32_t item;
    };
    /// The items to draw, in drawing order.
    std::vector<Entry> order;

    /// The passes that wait until the opaque items have been drawn, each with the index of its item.
    std::vector<std::pair<int32_t, const ShaderPass*>> afterOpaque;

    DrawBatcher batcher;

    /// The first render queue that is not opaque.
    static constexpr int32_t kTransparentQueue = 3000;

    static uint64_t OrderKey(int32_t sortingLayer, int32_t sortingOrder, int32_t queue) {
        const auto layerBits = static_cast<uint64_t>(std::clamp(sortingLayer, 0, 0xFFFF));
        const uint64_t orderBits = static_cast<uint32_t>(sortingOrder) ^ 0x80000000U;  // Negative orders sort first.
        const auto queueBits = static_cast<uint64_t>(std::clamp(queue, 0, 0xFFFF));
        return layerBits << 48 | orderBits << 16 | queueBits;
    }
    /// Queues below 3000 sort from near to far, the others from far to near. The id breaks ties.
    static uint64_t DepthKey(float distance, int32_t queue, uint32_t id) {
        // The bits are flipped so that floats sort correctly as unsigned integers.
        uint32_t bits = std::bit_cast<uint32_t>(distance);
        bits = (bits & 0x80000000U) != 0 ? ~bits : bits | 0x80000000U;
        return static_cast<uint64_t>(queue < kTransparentQueue ? bits : ~bits) << 32 | id;
    }
    /// Fills `order`. `grouped` tells whether any item is in a sorting group.
    void Sort(bool grouped);

    class Lease;

private:
    /// A stable sort of `order` by the bytes of the key that have a bit in `varying`.
    void RadixSort(uint64_t Entry::*key, uint64_t varying);

    std::vector<Entry> scratch_;
};

/// Borrows an empty list for one render. There are several lists because a camera may render inside another's callback.
class DrawList::Lease {
public:
    Lease();
    ~Lease();
    Lease(const Lease&) = delete;
    Lease& operator=(const Lease&) = delete;
    DrawList& operator*() const { return list_; }

private:
    DrawList& list_;
};

}  // namespace runtime
