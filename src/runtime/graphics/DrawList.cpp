#include "runtime/graphics/DrawList.h"

#include <algorithm>
#include <bit>
#include <deque>

namespace runtime {
namespace {

constexpr int32_t kTransparentQueue = 3000;

struct Lists {
    std::deque<DrawList> lists;
    std::size_t inUse = 0;

    static Lists& Get() {
        static Lists& lists = *new Lists;
        return lists;
    }
    DrawList& Acquire() {
        if (inUse == lists.size()) {
            lists.emplace_back();
        }
        return lists[inUse++];
    }
};

}  // namespace

uint64_t DrawList::OrderKey(int32_t layer, int32_t order, int32_t queue) {
    const auto layerBits = static_cast<uint64_t>(std::clamp(layer, 0, 0xFFFF));
    const uint64_t orderBits = static_cast<uint32_t>(order) ^ 0x80000000U;  // Negative orders sort first.
    const auto queueBits = static_cast<uint64_t>(std::clamp(queue, 0, 0xFFFF));
    return layerBits << 48 | orderBits << 16 | queueBits;
}

uint64_t DrawList::DepthKey(float distance, int32_t queue, uint32_t id) {
    // The bits are flipped so that floats sort correctly as unsigned integers.
    uint32_t bits = std::bit_cast<uint32_t>(distance);
    bits = (bits & 0x80000000U) != 0 ? ~bits : bits | 0x80000000U;
    return static_cast<uint64_t>(queue < kTransparentQueue ? bits : ~bits) << 32 | id;
}

void DrawList::Sort() {
    order.clear();
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (items[i].mesh != nullptr) {
            order.push_back({items[i].orderKey, items[i].depthKey, static_cast<int32_t>(i)});
        }
    }
    std::ranges::sort(order, [this](const Entry& left, const Entry& right) {
        if (left.orderKey != right.orderKey) {
            return left.orderKey < right.orderKey;
        }
        if (left.depthKey != right.depthKey) {
            return left.depthKey < right.depthKey;
        }
        const Item& a = items[left.item];  // Only items of one sorting group have equal keys.
        const Item& b = items[right.item];
        return a.orderKeyInGroup != b.orderKeyInGroup ? a.orderKeyInGroup < b.orderKeyInGroup
                                                      : a.depthKeyInGroup < b.depthKeyInGroup;
    });
}

DrawList::Lease::Lease() : list_(Lists::Get().Acquire()) {
    list_.items.clear();
}

DrawList::Lease::~Lease() {
    --Lists::Get().inUse;
}

}  // namespace runtime
