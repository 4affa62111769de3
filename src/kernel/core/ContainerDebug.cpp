/*
 * Keeps two lists of weakly held containers, whose sizes are read through a type-erased function
 * when `RecordContainerInfo` runs.
 */
#include "kernel/core/ContainerDebug.h"

#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"

namespace LightQz {

ContainerDebug& ContainerDebug::Inst() {
    static ContainerDebug inst;
    return inst;
}

void ContainerDebug::Add(std::vector<Watched>& all, Watched watched) {
    if (watched.name.empty()) {
        throw runtime::ApplicationError("Debug info can not be null");
    }
    // A destroyed container's name stays taken until `RecordContainerInfo` drops its entry.
    for (const Watched& other : all) {
        if (other.name == watched.name) {
            runtime::Log::Error("Repeated keywords");
            return;
        }
    }
    all.push_back(std::move(watched));
}

void ContainerDebug::RecordContainerInfo() {
    for (std::vector<Watched>* all : {&m_listList, &m_listDic}) {
        // Expired entries must go first, because `lock` would give a null pointer for them and
        // `size` dereferences its argument.
        std::erase_if(*all, [](const Watched& watched) { return watched.container.expired(); });
        for (Watched& watched : *all) {
            watched.count = static_cast<int32_t>(watched.size(watched.container.lock().get()));
        }
    }
}

void ContainerDebug::Destroy() {
    m_listList.clear();
    m_listDic.clear();
}

}  // namespace LightQz
