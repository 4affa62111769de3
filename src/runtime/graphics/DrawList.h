#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <utility>
#include <vector>

#include "runtime/graphics/Camera.h"
#include "runtime/graphics/DrawBatcher.h"
#include "runtime/graphics/DrawItem.h"

namespace runtime {

/// The items that one camera draws, and their order. The camera refills its list for each render and reuses the memory.
class DrawList {
public:
    /// The enabled renderers on the camera's layers, if any renderer must be notified.
    std::vector<Renderer*> renderers;
    std::vector<DrawItem> items;

    /// An item's index with its sort keys, the more significant one first.
    struct Entry {
        uint64_t orderKey, depthKey;
        int32_t item;
    };
    /// The items to draw. `Sort` brings them into drawing order.
    std::vector<Entry> order;

    /// The sorting group of an item, or null, and the keys by which the group sorts it. Its entry then has the keys of
    /// the group.
    struct InGroup {
        SortingGroup* group = nullptr;
        uint64_t orderKey = 0, depthKey = 0;
    };
    /// For each item, unless there are no sorting groups.
    std::vector<InGroup> inGroups;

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
    void Sort();
    /// Moves solid items up to nearer ones with the same sorting layer, order and queue that one draw call can draw
    /// with them. The depth buffer gives the same image in any order, except where two surfaces have the same depth.
    /// Items at the same distance keep their order, so that one of two meshes at the same place still covers the other.
    void GroupSolids();

    class Lease;

private:
    /// Items that one draw call can draw.
    struct Group {
        const DrawItem* first;
        int32_t previous;  // The group before this one whose items have the same hash, or -1.
        uint32_t next;     // The position of its next item in the new order.
    };
    static constexpr uint32_t kHashes = 256;

    /// A stable sort of `order` by the bits of the key that are set in `varying`.
    void RadixSort(uint64_t Entry::*key, uint64_t varying);

    /// Groups the items of `order` from `first` up to `end`, which are all solid.
    void GroupRun(std::size_t first, std::size_t end);

    Ref<Camera> camera_;
    bool inUse_ = false;
    std::vector<Entry> scratch_;
    std::vector<Group> groups_;
    std::vector<int32_t> groupOf_;                // The group of each item in the run.
    std::array<int32_t, kHashes> newestGroup_{};  // By hash of the mesh, or -1.
};

/// Borrows the camera's list for one render and empties it. A new camera takes over the list of a destroyed one.
class DrawList::Lease {
public:
    explicit Lease(Camera& camera);
    ~Lease() { list_.inUse_ = false; }
    Lease(const Lease&) = delete;
    Lease& operator=(const Lease&) = delete;
    DrawList& operator*() const { return list_; }

private:
    static DrawList& Find(const Camera& camera);

    DrawList& list_;
};

}  // namespace runtime
