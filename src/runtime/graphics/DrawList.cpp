#include "runtime/graphics/DrawList.h"

#include <algorithm>
#include <array>
#include <deque>
#include <functional>
#include <utility>

namespace runtime {
namespace {

/// The part of the depth key that breaks ties.
uint32_t IdOf(const DrawList::Entry& entry) {
    return static_cast<uint32_t>(entry.depthKey);
}

}  // namespace

void DrawList::RadixSort(uint64_t Entry::*key, uint64_t varying) {
    // Each pass sorts by as many bits as make its table of counters worth while.
    constexpr int kMostBits = 11;
    const int bits = order.size() > 500 ? kMostBits : 8;
    const uint64_t mask = (1U << bits) - 1;
    scratch_.resize(order.size());
    while (varying != 0) {
        const int shift = std::countr_zero(varying);
        varying &= ~(mask << shift);
        std::array<uint32_t, 1 << kMostBits> next;
        std::fill_n(next.begin(), mask + 1, 0);
        for (const Entry& entry : order) {
            ++next[entry.*key >> shift & mask];
        }
        uint32_t start = 0;
        for (uint64_t i = 0; i <= mask; ++i) {
            start += std::exchange(next[i], start);
        }
        for (const Entry& entry : order) {
            scratch_[next[entry.*key >> shift & mask]++] = entry;
        }
        order.swap(scratch_);
    }
}

void DrawList::Sort() {
    // The bits in which the keys differ, which are few.
    uint64_t varyingDepth = 0, varyingOrder = 0;
    bool byId = true;
    for (std::size_t i = 0; i < order.size(); ++i) {
        varyingDepth |= order[i].depthKey ^ order[0].depthKey;
        varyingOrder |= order[i].orderKey ^ order[0].orderKey;
        byId = byId && (i == 0 || IdOf(order[i - 1]) <= IdOf(order[i]));
    }
    // Renderers that were created in turn are already in the order of their ids, so only the distances have to be
    // sorted.
    constexpr uint64_t kIdBits = 0xFFFFFFFF;
    RadixSort(&Entry::depthKey, byId ? varyingDepth & ~kIdBits : varyingDepth);
    RadixSort(&Entry::orderKey, varyingOrder);
    if (inGroups.empty()) {
        return;
    }

    // Only the items of one sorting group have equal keys.
    const auto keysInGroup = [this](const Entry& entry) {
        return std::pair(inGroups[entry.item].orderKey, inGroups[entry.item].depthKey);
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

/// Whether a mesh with this shader is seen as if it was drawn alone, except where it has the same depth as another one.
/// Its shadow, which is drawn after the opaque queues, darkens each pixel only once.
static bool IsSolid(const Shader& shader) {
    return std::ranges::all_of(shader.Passes(), [](const ShaderPass& pass) {
        return pass.afterOpaque || (pass.blend == Blend::Off && pass.depthTest == DepthTest::Less && pass.depthWrite);
    });
}

void DrawList::GroupSolids() {
    const auto solid = [this](const Entry& entry) {
        constexpr uint64_t kQueueBits = 0xFFFF;
        if ((entry.orderKey & kQueueBits) >= kTransparentQueue) {
            return false;
        }
        const Shader* shader = items[entry.item].material->Shader();
        return (inGroups.empty() || inGroups[entry.item].group == nullptr) && shader != nullptr && IsSolid(*shader);
    };
    for (std::size_t first = 0; first < order.size();) {
        std::size_t end = first;
        while (end < order.size() && order[end].orderKey == order[first].orderKey && solid(order[end])) {
            ++end;
        }
        if (end - first > 2) {
            GroupRun(first, end);
        }
        first = std::max(end, first + 1);
    }
}

void DrawList::GroupRun(std::size_t first, std::size_t end) {
    groups_.clear();
    groupOf_.clear();
    newestGroup_.fill(-1);
    int32_t earliest = 0;  // The first group that keeps the order of items at the same distance.
    for (std::size_t i = first; i < end; ++i) {
        const DrawItem& item = items[order[i].item];
        const bool sameDistance = i > first && order[i].depthKey >> 32 == order[i - 1].depthKey >> 32;
        earliest = sameDistance ? std::max(earliest, groupOf_.back()) : 0;

        const auto newGroup = static_cast<int32_t>(groups_.size());
        int32_t& newest = newestGroup_[std::hash<const void*>()(item.mesh) / 64 % kHashes];
        int32_t group = newest;
        while (group >= earliest && !(DrawBatcher::ShareMesh(*groups_[group].first, item) &&
                                      DrawBatcher::LookAlike(*groups_[group].first, item))) {
            group = groups_[group].previous;
        }
        if (group < earliest) {
            group = newGroup;
            groups_.push_back({&item, std::exchange(newest, newGroup), 0});
        }
        groupOf_.push_back(group);
        ++groups_[group].next;
    }

    uint32_t start = 0;
    for (Group& group : groups_) {
        start += std::exchange(group.next, start);
    }
    scratch_.resize(std::max(scratch_.size(), end - first));
    for (std::size_t i = first; i < end; ++i) {
        scratch_[groups_[groupOf_[i - first]].next++] = order[i];
    }
    std::copy_n(scratch_.begin(), end - first, order.begin() + static_cast<std::ptrdiff_t>(first));
}

DrawList& DrawList::Lease::Find(const Camera& camera) {
    static std::deque<DrawList>& lists = *new std::deque<DrawList>;
    const auto ownedBy = [](const Camera* owner) {
        return std::ranges::find_if(
            lists, [owner](const DrawList& list) { return list.camera_.Get() == owner && !list.inUse_; });
    };
    auto found = ownedBy(&camera);
    found = found != lists.end() ? found : ownedBy(nullptr);
    return found != lists.end() ? *found : lists.emplace_back();
}

DrawList::Lease::Lease(Camera& camera) : list_(Find(camera)) {
    list_.camera_ = &camera;
    list_.inUse_ = true;
    list_.renderers.clear();
    list_.items.clear();
    list_.order.clear();
    list_.inGroups.clear();
    list_.afterOpaque.clear();
    list_.batcher.Begin();
}

}  // namespace runtime
