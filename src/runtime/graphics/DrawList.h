#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "runtime/graphics/DrawBatcher.h"

namespace runtime {

/// The items that one camera draws, and their order. A camera refills a list for each render and reuses its memory.
class DrawList {
public:
    struct Item {
        Renderer* renderer = nullptr;  // Null for `DrawMesh`.
        Mesh* mesh = nullptr;
        Material* material = nullptr;
        const PropertyBlock* overrides = nullptr;
        std::span<const Mat4> bones;
        Mat4 world;
        Color color = kWhite;
        Vec3 center;
        int32_t layer = 0;
        SortingGroup* group = nullptr;

        // The sort keys, most significant first. In a sorting group the first two are the group's and the last two the
        // item's own. Outside a group the last two are 0.
        uint64_t orderKey = 0;
        uint64_t depthKey = 0;
        uint64_t orderKeyInGroup = 0;
        uint64_t depthKeyInGroup = 0;
    };
    std::vector<Item> items;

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

    static uint64_t OrderKey(int32_t sortingLayer, int32_t sortingOrder, int32_t queue);
    /// Queues below 3000 sort from near to far, the others from far to near. The id breaks ties.
    static uint64_t DepthKey(float distance, int32_t queue, uint32_t id);
    /// Fills `order` with the items that have a mesh.
    void Sort();

    class Lease;

private:
    void RadixSort(uint64_t Entry::*key);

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
