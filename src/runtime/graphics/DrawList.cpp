#include "runtime/graphics/DrawList.h"

#include <algorithm>
#include <array>
#include <bit>
#include <deque>
#include <utility>

namespace runtime {
namespace {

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

/// A stable sort of `order` by one key. It skips the bytes in which all keys are equal, which is most of them.
void DrawList::RadixSort(uint64_t Entry::*key) {
    uint64_t varying = 0;
    for (const Entry& entry : order) {
        varying |= entry.*key ^ order.front().*key;
    }
    scratch_.resize(order.size());
    for (int shift = 0; shift < 64; shift += 8) {
        if ((varying >> shift & 0xFF) == 0) {
            continue;
        }
        std::array<uint32_t, 256> next{};
        for (const Entry& entry : order) {
            ++next[entry.*key >> shift & 0xFF];
        }
        uint32_t start = 0;
        for (uint32_t& count : next) {
            start += std::exchange(count, start);
        }
        for (const Entry& entry : order) {
            scratch_[next[entry.*key >> shift & 0xFF]++] = entry;
        }
        order.swap(scratch_);
    }
}

void DrawList::Sort() {
    order.clear();
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (items[i].mesh != nullptr) {
            order.push_back({items[i].orderKey, items[i].depthKey, static_cast<int32_t>(i)});
        }
    }
    RadixSort(&Entry::depthKey);
    RadixSort(&Entry::orderKey);

    // Only the items of one sorting group have equal keys.
    const auto keysInGroup = [this](const Entry& entry) {
        return std::pair(items[entry.item].orderKeyInGroup, items[entry.item].depthKeyInGroup);
    };
    for (auto first = order.begin(); first != order.end();) {
        const auto end = std::find_if(first + 1, order.end(), [first](const Entry& entry) {
            return entry.orderKey != first->orderKey || entry.depthKey != first->depthKey;
        });
        if (end - first > 1) {
            std::ranges::sort(first, end, {}, keysInGroup);
        }
        first = end;
    }
}

DrawList::Lease::Lease() : list_(Lists::Get().Acquire()) {
    list_.items.clear();
    list_.afterOpaque.clear();
}

DrawList::Lease::~Lease() {
    --Lists::Get().inUse;
}

}  // namespace runtime
