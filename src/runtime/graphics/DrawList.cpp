#include "runtime/graphics/DrawList.h"

#include <algorithm>
#include <array>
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

/// The part of the depth key that breaks ties.
uint32_t IdOf(const DrawList::Entry& entry) {
    return static_cast<uint32_t>(entry.depthKey);
}

}  // namespace

void DrawList::RadixSort(uint64_t Entry::*key, uint64_t varying) {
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

void DrawList::Sort(bool grouped) {
    order.resize(items.size());
    // The bits in which the keys differ, which are few.
    uint64_t varyingDepth = 0, varyingOrder = 0;
    bool byId = true;
    for (std::size_t i = 0; i < items.size(); ++i) {
        order[i] = {items[i].orderKey, items[i].depthKey, static_cast<int32_t>(i)};
        varyingDepth |= order[i].depthKey ^ order[0].depthKey;
        varyingOrder |= order[i].orderKey ^ order[0].orderKey;
        byId = byId && (i == 0 || IdOf(order[i - 1]) <= IdOf(order[i]));
    }
    // Renderers that were created in turn are already in the order of their ids, so only the distances have to be
    // sorted.
    constexpr uint64_t kIdBits = 0xFFFFFFFF;
    RadixSort(&Entry::depthKey, byId ? varyingDepth & ~kIdBits : varyingDepth);
    RadixSort(&Entry::orderKey, varyingOrder);
    if (!grouped) {
        return;
    }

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
    list_.renderers.clear();
    list_.items.clear();
    list_.afterOpaque.clear();
}

DrawList::Lease::~Lease() {
    --Lists::Get().inUse;
}

}  // namespace runtime
