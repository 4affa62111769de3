#include "runtime/graphics/DrawList.h"

#include <algorithm>
#include <bit>
#include <deque>

namespace runtime {
namespace {

constexpr int32_t kTransparentQueue = 3000;

struct Lists {
    std::deque<DrawList> lists;
    std::size_t lent = 0;

    static Lists& Get() {
        static Lists& lists = *new Lists;
        return lists;
    }
    DrawList& Lend() {
        if (lent == lists.size()) {
            lists.emplace_back();
        }
        return lists[lent++];
    }
};

}  // namespace

uint64_t DrawList::Place(int32_t layer, int32_t order, int32_t queue) {
    const auto layerBits = static_cast<uint64_t>(std::clamp(layer, 0, 0xFFFF));
    const uint64_t orderBits = static_cast<uint32_t>(order) ^ 0x80000000U;  // negative ones first
    const auto queueBits = static_cast<uint64_t>(std::clamp(queue, 0, 0xFFFF));
    return layerBits << 48 | orderBits << 16 | queueBits;
}

uint64_t DrawList::Depth(float distance, int32_t queue, uint32_t id) {
    // Flipped so that floats sort as integers.
    uint32_t bits = std::bit_cast<uint32_t>(distance);
    bits = (bits & 0x80000000U) != 0 ? ~bits : bits | 0x80000000U;
    return static_cast<uint64_t>(queue < kTransparentQueue ? bits : ~bits) << 32 | id;
}

void DrawList::Sort() {
    order.clear();
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (items[i].mesh != nullptr) {
            order.push_back({items[i].place, items[i].depth, static_cast<int32_t>(i)});
        }
    }
    std::ranges::sort(order, [this](const Entry& left, const Entry& right) {
        if (left.place != right.place) {
            return left.place < right.place;
        }
        if (left.depth != right.depth) {
            return left.depth < right.depth;
        }
        const Item& a = items[left.item];  // of one group
        const Item& b = items[right.item];
        return a.placeInGroup != b.placeInGroup ? a.placeInGroup < b.placeInGroup : a.depthInGroup < b.depthInGroup;
    });
}

DrawList::Lent::Lent() : list_(Lists::Get().Lend()) {
    list_.items.clear();
}

DrawList::Lent::~Lent() {
    --Lists::Get().lent;
}

}  // namespace runtime
