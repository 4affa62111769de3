#pragma once

#include <cstdint>
#include <vector>

#include "runtime/graphics/Graphics.h"

namespace runtime {

/// What one camera draws, and in which order. Cameras fill one anew each time; its memory is kept.
class DrawList {
public:
    struct Item {
        Renderer* renderer = nullptr;  // null for DrawMesh
        Mesh* mesh = nullptr;
        Material* material = nullptr;
        Mat4 world;
        Vec3 center;
        int32_t layer = 0;
        SortingGroup* group = nullptr;

        // Compared from top to bottom. Without a sorting group, the first two are the item's own and the others 0.
        uint64_t place = 0;  // layer, order, queue
        uint64_t depth = 0;  // distance, id
        uint64_t placeInGroup = 0;
        uint64_t depthInGroup = 0;
    };
    std::vector<Item> items;
    /// The items to draw, in order.
    struct Entry {
        uint64_t place, depth;  // beside each other, for sorting
        int32_t item;
    };
    std::vector<Entry> order;

    static uint64_t Place(int32_t layer, int32_t order, int32_t queue);
    /// Queues below 3000 come near first, the others far first.
    static uint64_t Depth(float distance, int32_t queue, uint32_t id);
    /// Puts the items that have a mesh into their order.
    void Sort();

    /// A list for this call: cameras may draw while others do.
    class Lent;
};

class DrawList::Lent {
public:
    Lent();
    ~Lent();
    Lent(const Lent&) = delete;
    Lent& operator=(const Lent&) = delete;
    DrawList& operator*() const { return list_; }

private:
    DrawList& list_;
};

}  // namespace runtime
