/*
 * Combines several resource loads and extra steps into one progress value and one done flag.
 * `Track` enters each requested resource in the map and the counters, `OnLoaded` counts those that
 * finish later, and `GetPercent` merges them with the steps. Callbacks are bound to the group's
 * address, so whatever takes an entry out of the map also removes its callback or passes it along
 * with the unload. The catalogue takes a longer way: it is requested only when the unpack callback
 * arrives.
 */
#include "resources/core/LoadProcess.h"

#include <algorithm>
#include <utility>

#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/PackageManager.h"
#include "resources/update/VersionManager.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

LoadProcess::~LoadProcess() {
    // Resources can outlive the group, and a callback left on one of them would call a destroyed
    // object.
    ForgetResources();
}

OnResourceLoaded LoadProcess::Callback() {
    return runtime::Bind<&LoadProcess::OnLoaded>(this);
}

void LoadProcess::AddNeedDownLoadResources(int32_t id, int32_t weight, bool lock, const runtime::Value& extra,
                                           std::string info) {
    if (!ResourceSingleton::Inst->HasResource(id)) {
        LDebug::Warning("预加载资源不存在,请检查该资源是否在A包中, resID=", id, {}, 2);
        return;
    }
    if (m_mapNeedDownLoadID.Contains(id)) {
        return;
    }
    // A null result is not tracked, so an id that cannot be loaded does not hold up the group.
    if (auto res = ResourceSingleton::Inst->LoadResourceByID(id, Callback(), weight, 0, extra, lock)) {
        Track(id, std::move(info), std::move(res));
    } else {
        LDebug::Error("Error Resource ID---", std::to_string(id));
    }
}

void LoadProcess::Track(int32_t id, std::string info, std::shared_ptr<Resource> res) {
    ++m_TotleDownLoadResNumber;
    if (res->IsLoaded()) {  // The service does not call back in this case.
        ++m_DownLoadedResNumber;
    }
    // Zero makes the next `GetPercent` sum the sizes again, now with the new resource.
    m_TotalDownLoadSize = 0;
    m_mapNeedDownLoadID.Set(id, {id, std::move(info), std::move(res)});
}

void LoadProcess::OnLoaded(Resource& res) {
    const NeedLoadResource* entry = m_mapNeedDownLoadID.Find(res.ResID());
    // The id alone is not enough: another resource object with the same id, or one that has left
    // the group, must not raise the counter.
    if (entry != nullptr && entry->res.get() == &res) {
        ++m_DownLoadedResNumber;
    }
}

void LoadProcess::AddSubProcess(std::shared_ptr<LoadProcessSub> sub) {
    // The step is in the list before it starts, and `sub` keeps it alive even if `Start` leads to
    // a `Clear`.
    m_lstSubProcess.push_back(sub);
    sub->Start();
}

void LoadProcess::LazyLoadCsv(ResourceUse::OnEnded callback) {
    m_csvPack.Request(DataConfig::s_CsvDataID, std::move(callback), 1);
}

void LoadProcess::QuestResFileDown(std::string info) {
    if (GlobalConfig::UseDevelop()) {
        m_bDone = true;
        m_Percent = 1;
        return;
    }
    m_unpackRequest = std::make_shared<std::string>(std::move(info));
    // The lambda holds only a weak reference, so `m_unpackRequest` remains the single owner and
    // resetting it is enough to cancel the callback.
    PackageManager::Inst->StartUnpack([this, request = std::weak_ptr(m_unpackRequest)] {
        if (!request.expired()) {
            OnUnpackCallback();
        }
    });
}

void LoadProcess::OnUnpackCallback() {
    LDebug::Log(" OnUnpackCallback ");
    // Taking the request out also lifts the block on completion in `GetPercent`. The pointer is
    // not null, because the lambda has just checked that the request is alive.
    const std::shared_ptr<std::string> info = std::exchange(m_unpackRequest, nullptr);
    try {
        RealQuestResFileDown(*info);
    } catch (const runtime::IoError& failure) {  // Unreadable versions are not the same as none.
        m_error = failure.what();
    }
}

void LoadProcess::RealQuestResFileDown(std::string info) {
    LDebug::Log("RealQuestResFileDown ");
    const int32_t version = VersionManager::Inst->LoadVersion();
    PackageManager::Inst->CheckParsePackDescConfig(ResInfo::s_writablePath + "/pack_desc_v" + std::to_string(version) +
                                                   ".Qz");
    // The row is built from constants because the catalogue that would normally supply it is the
    // very file being requested.
    const auto row =
        std::make_shared<ResInfo>(std::string(GlobalConfig::s_ResInfoName), std::string(GlobalConfig::s_ResInfoPath),
                                  version, eResType::eResInfo, 0, DataConfig::s_Resinfo);
    if (auto res = ResourceSingleton::Inst->LoadResource(row, Callback())) {
        Track(DataConfig::s_Resinfo, std::move(info), std::move(res));
    } else {
        LDebug::Warning("Error Resource ID---", DataConfig::s_Resinfo, {}, 2);
    }
}

float LoadProcess::GetPercent() {
    // Leaving here also protects the division below from a zero count.
    if (m_bDone || m_TotleDownLoadResNumber == 0) {
        return 1;
    }
    if (m_TotalDownLoadSize == 0) {
        for (const auto& [id, entry] : m_mapNeedDownLoadID) {
            m_TotalDownLoadSize += ResourceSingleton::Inst->GetResourceSize(id);
        }
    }

    double percent = 0;  // A float sum stays below 1 for some counts, and the group would never complete.
    for (const auto& [id, entry] : m_mapNeedDownLoadID) {
        percent += entry.res->GetDownLoadProcess();
    }
    percent /= m_TotleDownLoadResNumber;
    // Decided before the steps rescale `percent`, which then no longer measures the resources
    // alone. The loaded counter must match too, so full download progress does not suffice by
    // itself.
    bool complete = percent >= 1 && m_TotleDownLoadResNumber == m_DownLoadedResNumber;

    if (!m_lstSubProcess.empty()) {
        constexpr double kStepShare = 0.01;  // Of the whole progress bar.
        // With two steps the resources fill 0.98 of the bar. If they are at 0.5, one step is
        // finished and the other is at 0, the result is 0.49 + 0.00001 + 0.01 = 0.50001.
        percent = percent * (1 - kStepShare * static_cast<double>(m_lstSubProcess.size())) + 0.00001;
        for (const auto& sub : m_lstSubProcess) {
            complete = complete && sub->IsDone();
            percent += kStepShare * sub->GetPercent();
        }
    }

    constexpr float kSimulatedSeconds = 30;
    m_SimulatePercent += GlobalConfig::DTime() / kSimulatedSeconds;
    m_Percent = std::clamp(std::max(m_SimulatePercent, static_cast<float>(percent)), 0.0f, 1.0f);
    // Derived from the displayed progress, simulated part included, so it is not a count of bytes
    // received: 0.5 of 2000 bytes gives 1000.
    m_CurDownLoadSize = runtime::ToInt64(m_Percent * static_cast<double>(m_TotalDownLoadSize));
    // During the unpack the catalogue is not in the map yet, so resources that are already loaded
    // must not end the group.
    if (complete && m_unpackRequest == nullptr) {
        m_bDone = true;
        LDebug::Log("依赖资源下载完成");
    }
    return m_Percent;
}

const NeedLoadResource* LoadProcess::FindFailed() const {
    for (const auto& [id, entry] : m_mapNeedDownLoadID) {
        if (entry.res->HasFailed()) {
            return &entry;
        }
    }
    return nullptr;
}

bool LoadProcess::HasEnded() const {
    const auto ended = [](const auto& entry) { return entry.second.res->IsLoaded() || entry.second.res->HasFailed(); };
    const auto done = [](const auto& sub) { return sub->IsDone(); };
    // Without a failure only `m_bDone` counts, and outside development mode `GetPercent` is what
    // sets it, so the owner has to keep calling that.
    return m_bDone ||
           (FindFailed() != nullptr && std::all_of(m_mapNeedDownLoadID.begin(), m_mapNeedDownLoadID.end(), ended) &&
            std::all_of(m_lstSubProcess.begin(), m_lstSubProcess.end(), done));
}

bool LoadProcess::UnLockResource(int32_t id) {
    const NeedLoadResource* entry = m_mapNeedDownLoadID.Find(id);
    if (entry == nullptr) {
        return false;
    }
    // The entry is read before `Remove`, which invalidates the pointer. With 5 resources of which
    // 3 are loaded, taking out a loaded one leaves 4 and 2.
    --m_TotleDownLoadResNumber;
    m_DownLoadedResNumber -= entry->res->IsLoaded() ? 1 : 0;
    m_TotalDownLoadSize = 0;
    entry->res->RemoveEvent(Callback());
    m_mapNeedDownLoadID.Remove(id);
    ResourceSingleton::Inst->UnLockResource(id);
    return true;
}

void LoadProcess::UnLoadResource() {
    // The map is emptied before the loop, so a callback during an unload finds no entries and
    // cannot disturb the iteration.
    for (const auto& [id, entry] : std::exchange(m_mapNeedDownLoadID, {})) {
        ResourceSingleton::Inst->UnLoadResource(entry.res, Callback());
    }
}

void LoadProcess::ForgetResources() {
    for (const auto& [id, entry] : std::exchange(m_mapNeedDownLoadID, {})) {
        entry.res->RemoveEvent(Callback());
    }
}

void LoadProcess::Clear() {
    ForgetResources();
    m_lstSubProcess.clear();
    m_unpackRequest = nullptr;
    m_error.clear();
    m_TotleDownLoadResNumber = m_DownLoadedResNumber = 0;
    m_TotalDownLoadSize = m_CurDownLoadSize = 0;
    m_Percent = m_SimulatePercent = 0;
    m_bDone = false;
}

void LoadProcess::ResetLoadProcess() {
    // This must come first: `Clear` forgets the entries, and their references could then no longer
    // be released.
    UnLoadResource();
    Clear();
}

}  // namespace LightQz
