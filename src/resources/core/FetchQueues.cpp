#include "resources/core/FetchQueues.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "resources/core/Resource.h"
#include "resources/download/DownLoadHelperManager.h"

namespace LightQz {

void FetchQueues::Request(const std::shared_ptr<Resource>& res) {
    if (!DownLoadHelperManager::Inst->HelpMe(res)) {
        Add(res);
    }
}

void FetchQueues::Add(std::shared_ptr<Resource> res) {
    const int32_t weight = std::clamp(res->GetDownLoadWeigth(), 0, kQueueCount - 1);
    m_DelayQuestDownLoader[weight].push_back(std::move(res));
}

std::shared_ptr<Resource> FetchQueues::Remove(int32_t id) {
    for (Queue& queue : m_DelayQuestDownLoader) {
        const auto found = std::find_if(queue.rbegin(), queue.rend(), [id](auto& res) { return res->ResID() == id; });
        if (found != queue.rend()) {
            std::shared_ptr<Resource> res = std::move(*found);
            queue.erase(std::prev(found.base()));
            return res;
        }
    }
    return nullptr;
}

void FetchQueues::Clear() {
    for (Queue& queue : m_DelayQuestDownLoader) {
        queue.clear();
    }
}

void FetchQueues::Update() {
    if (GlobalConfig::s_ResParallelDownLoad) {
        OfferInParallel();
    } else {
        OfferInSequence();
    }
}

/// Takes an index and not an iterator, because an offer can start the fetch of a pack, which is appended to a queue.
void FetchQueues::Offer(Queue& queue, std::size_t index) {
    const std::shared_ptr<Resource> res = queue[index];
    if (res->IsDestroyed() || DownLoadHelperManager::Inst->HelpMe(res)) {
        queue.erase(queue.begin() + static_cast<std::ptrdiff_t>(index));
    }
}

/// Offers all of the most urgent queue, newest first, and then the head of every queue in turn.
void FetchQueues::OfferInParallel() {
    int32_t budget = kQueueCount;
    Queue& urgent = m_DelayQuestDownLoader.front();
    for (std::size_t i = urgent.size(); i-- > 0; --budget) {
        Offer(urgent, i);
    }

    int32_t waiting = 0;
    bool more = false;
    do {
        waiting = 0;
        more = false;
        for (Queue& queue : m_DelayQuestDownLoader) {
            if (!queue.empty()) {
                Offer(queue, 0);
                --budget;
                waiting += static_cast<int32_t>(queue.size());
                more = more || queue.size() > 1;
            }
        }
    } while (budget > 1 && more);
    DownLoadHelperManager::Inst->AdjustDownloadHelper(waiting);
}

/// A queue is served only once all more urgent ones are empty.
void FetchQueues::OfferInSequence() {
    int32_t budget = kQueueCount;
    for (Queue& queue : m_DelayQuestDownLoader) {
        for (; budget > 0 && !queue.empty(); --budget) {
            Offer(queue, 0);
        }
    }
}

}  // namespace LightQz
