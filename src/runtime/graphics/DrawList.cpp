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

}  // namespace

/// A stable sort of `order` by one key. It skips the bytes in which all keys are equal, which is most of them, and the
/// low half if the entries are already in its order, as those of renderers that were created in turn are.
void DrawList::RadixSort(uint64_t Entry::*key) {
    uint64_t varying = 0;
    bool lowInOrder = true;
    uint32_t previous = 0;
    for (const Entry& entry : order) {
        varying |= entry.*key ^ order.front().*key;
        const auto low = static_cast<uint32_t>(entry.*key);
        lowInOrder = lowInOrder && previous <= low;
        previous = low;
    }
    scratch_.resize(order.size());
    for (int shift = lowInOrder ? 32 : 0; shift < 64; shift += 8) {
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
    for (std::size_t i = 0; i < items.size(); ++i) {
        order[i] = {items[i].orderKey, items[i].depthKey, static_cast<int32_t>(i)};
    }
    RadixSort(&Entry::depthKey);
    RadixSort(&Entry::orderKey);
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
