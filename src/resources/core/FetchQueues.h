#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <memory>

#include "resources/core/ResInfo.h"

namespace LightQz {

class Resource;

/// The resources that wait for a free download helper, in one queue for each download weight. `ResourceSingleton`
/// owns it and updates it once a frame.
class FetchQueues {
public:
    /// Offers the resource to the helpers at once, and queues it if they refuse.
    void Request(const std::shared_ptr<Resource>& res);
    /// Queues the resource under the weight of its row.
    void Add(std::shared_ptr<Resource> res);
    /// Takes a resource with this id out of the queues and returns it, or null.
    std::shared_ptr<Resource> Remove(int32_t id);
    /// Offers waiting resources to the helpers, the most urgent first.
    void Update();
    void Clear();

private:
    using Queue = std::deque<std::shared_ptr<Resource>>;
    static constexpr int32_t kQueueCount = ResInfo::kLeastUrgentWeight + 1;

    static void Offer(Queue& queue, std::size_t index);
    void OfferInParallel();
    void OfferInSequence();

    std::array<Queue, kQueueCount> m_DelayQuestDownLoader;
};

}  // namespace LightQz
