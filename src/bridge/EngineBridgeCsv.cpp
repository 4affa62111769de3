#include <utility>

#include "bridge/EngineBridge.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {

void EngineBridge::LazyLoadCsv(OnLazyCsvLoaded callback) {
    if (GlobalConfig::s_CsvDataLoadAndInit) {
        if (callback) {
            callback(false);
        }
        return;
    }
    if (GlobalConfig::s_UseLuaScript) {
        return;
    }
    m_LazyCsvLoaded = std::move(callback);
    m_InitLoadProcess->LazyLoadCsv(runtime::Bind<&EngineBridge::OnCsvLoaded>(this));

    // The resource service does not call back for a resource that is loaded already.
    if (const auto pack = ResourceSingleton::Inst->GetResource(DataConfig::s_CsvDataID)) {
        ResourceSingleton::Inst->UnLoadResource(pack);
        if (pack->IsLoaded() && m_LazyCsvLoaded) {
            OnCsvLoaded(*pack);
        }
    }
}

void EngineBridge::OnCsvLoaded(Resource& /*csvPack*/) {
    if (const auto loaded = std::exchange(m_LazyCsvLoaded, nullptr)) {
        loaded(true);
    }
    LDebug::Log("begin OnCsvLoaded time", static_cast<float>(GF::RealTimer()), {}, 1);
}

void EngineBridge::LazyInitCsv() {
    LoadCsvByNames(std::nullopt);
}

bool EngineBridge::LoadCsvByNames(const std::optional<std::vector<std::string>>& names) {
    return CsvWrapperManager::Inst->LoadCsvByNames(names);
}

}  // namespace LightQz
