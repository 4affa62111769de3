/*
 * Starts dynamic downloads and completes the preload begun by PreLoadResources. The frame update
 * polls _UpdateTryLoadResourcesState, which waits for the load process and then fires the stored
 * callback once.
 */
#include <utility>

#include "bridge/EngineBridge.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/DownLoadHelperManager.h"

namespace LightQz {

void EngineBridge::SetStopUseHttpDownLoad(bool stop) {
    DownLoadHelperManager::s_bStopHttps = stop;
}

bool EngineBridge::DownDynamicResource(const std::string& localPath, const std::vector<std::string>& urls, bool canStop,
                                       runtime::Delegate<void(std::shared_ptr<RuvoStream>)> onLoaded) {
    constexpr int32_t kWeight = 2;
    return ResourceSingleton::Inst->DownHttpDyResource(localPath, urls, canStop, std::move(onLoaded), kWeight, false);
}

void EngineBridge::_UpdateTryLoadResourcesState() {
    if (!m_PreLoadProcessLoading) {
        return;
    }
    m_tryPreLoadProcess->GetPercent();  // This call updates the done flag.
    // Keeps waiting only while something is queued and unfinished. A total of 0 counts as
    // finished, so a request whose resources were all skipped still gets its callback.
    if (!m_tryPreLoadProcess->HasEnded() && m_tryPreLoadProcess->m_TotleDownLoadResNumber > 0) {
        return;
    }
    // The state is cleared first, because the callback may start the next preload.
    m_PreLoadProcessLoading = false;
    const runtime::Value userData = std::exchange(m_preLoadUserData, {});
    // The exchange empties the member, so a callback runs once per preload.
    if (const auto loaded = std::exchange(m_PreLoadProcessDownLoad, nullptr)) {
        loaded(userData);
    }
}

}  // namespace LightQz
