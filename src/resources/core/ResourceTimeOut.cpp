/*
 * Holds one resource at a time and parses it in slices: start, repeated intervals until the end is
 * reported, then pop.
 */
#include "resources/core/ResourceTimeOut.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "resources/core/Resource.h"
#include "runtime/core/Log.h"

namespace LightQz {

void ResourceTimeOut::StartResourceLoad(std::shared_ptr<Resource> res) {
    m_res = std::move(res);
    m_bEnd = false;
}

void ResourceTimeOut::OnInterval() {
    if (m_res == nullptr) {
        LDebug::Error("ResourceTimeOut OnInterval m_res is null");
        return;
    }
    // A tenth of a frame is about 3 ms, so level 2 gives about 6 ms.
    const float budget = s_TimeOut / 10 * GlobalConfig::s_TimeOutLevel;
    try {
        // A resource destroyed in the meantime counts as ended, so it cannot block the slot.
        m_bEnd = m_res->IsDestroyed() || m_res->LoadCustomByTimeOut(GF::Timer(), budget);
    } catch (...) {
        runtime::Log::Caught("Parsing " + m_res->name());
        m_res->SetFailed(true);
        m_bEnd = true;
    }
}

std::shared_ptr<Resource> ResourceTimeOut::PopRes() {
    // An early pop is only logged; the resource is still returned.
    if (IsBusy() && !m_bEnd) {
        LDebug::Warning("资源没有加载完就被弹出了", {}, {}, 2);
    }
    return std::exchange(m_res, nullptr);
}

}  // namespace LightQz
