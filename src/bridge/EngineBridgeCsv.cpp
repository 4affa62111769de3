/*
 * Starts the loading of the CSV data and the initialisation of its tables. Loading goes through
 * m_InitLoadProcess and reports back by callback, while initialisation goes straight to
 * CsvWrapperManager and returns its result.
 */
#include "bridge/EngineBridge.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "resources/core/LoadProcess.h"

namespace LightQz {

void EngineBridge::LazyLoadCsv(OnLazyCsvLoaded callback) {
    // Data that is already loaded and initialised is answered at once, inside this call, with
    // false.
    if (GlobalConfig::s_CsvDataLoadAndInit) {
        if (callback) {
            callback(false);
        }
        return;
    }
    // In Lua mode nothing is loaded here and the callback is not called.
    if (GlobalConfig::s_UseLuaScript) {
        return;
    }
    m_InitLoadProcess->LazyLoadCsv([callback = std::move(callback)](bool loaded) {
        if (callback) {
            callback(loaded);
        }
        LDebug::Log("begin OnCsvLoaded time", static_cast<float>(GF::RealTimer()), {}, 1);
    });
}

void EngineBridge::LazyInitCsv() {
    LoadCsvByNames(std::nullopt);
}

bool EngineBridge::LoadCsvByNames(const std::optional<std::vector<std::string>>& names) {
    return CsvWrapperManager::Inst->LoadCsvByNames(names);
}

}  // namespace LightQz
