#include "resources/core/CsvListResource.h"

#include <limits>

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Log.h"

namespace LightQz {

bool CsvListResource::IsSupportParallel() const {
    return !GlobalConfig::s_CsvDataLoadByMainThread;
}

void CsvListResource::LoadCustomByParallel(const runtime::Value& /*state*/) {
    try {
        LoadCustom();
    } catch (...) {
        LDebug::Error("加载策划表时出现错误" + runtime::Log::CaughtText(), "'\n");
    }
}

bool CsvListResource::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    // Without a forced reload the table service takes the bytes over, and reads the tables when they are asked for.
    if (CsvWrapperManager::Inst->LoadStream(*m_Streamdata, m_bForceReload)) {
        m_Streamdata->Close();
    } else if (m_bForceReload) {  // A table was damaged.
        return false;
    }
    if (!GlobalConfig::UseDevelop() && GlobalConfig::s_CsvDataLoadAndInit) {
        CsvWrapperManager::Inst->ClearUnUsedData(std::numeric_limits<int32_t>::max());
    }
    m_Loaded = true;
    return true;
}

}  // namespace LightQz
