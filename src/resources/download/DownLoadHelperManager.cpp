#include "resources/download/DownLoadHelperManager.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/SingletonDeclare.h"
#include "resources/core/Resource.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/DiskChecker.h"
#include "resources/download/DownLoadHelper.h"
#include "resources/download/HttpDownLoadHelper.h"
#include "resources/download/PackageManager.h"
#include "resources/download/SaveFileTask.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

constexpr std::size_t kExtraHelpers = 2, kUnpackHelpers = 2, kMiniClientHelpers = 3;
constexpr int32_t kMaxWaitingWithoutExtraHelpers = 6;

/// Runs load callbacks, which may do anything, so it holds its own reference. One that throws must neither keep its
/// slot taken nor hold up the other helpers.
void ReportDownloadEnd(std::shared_ptr<Resource> res) {
    try {
        if (!res->IsDestroyed()) {
            ResourceSingleton::Inst->OnDownLoadend(res);
        }
    } catch (...) {
        runtime::Log::Caught("end of a download");
    }
}

}  // namespace

void DownLoadHelperManager::Group::Add(std::unique_ptr<DownLoadHelper> helper) {
    slots.push_back({std::move(helper), nullptr});
    active = slots.size();
}

bool DownLoadHelperManager::Group::Load(const std::shared_ptr<Resource>& res) {
    for (Slot& slot : std::span(slots).first(active)) {
        if (slot.res == nullptr) {
            slot.res = res;
            slot.helper->InitNewDownLoad(res);
            return true;
        }
    }
    return false;
}

void DownLoadHelperManager::Group::Update() {
    // By index, because a load callback may add helpers or shut the service down.
    for (std::size_t i = 0; i < active; ++i) {
        slots[i].helper->UpdateDownLoad();
        if (slots[i].res != nullptr && !slots[i].helper->IsStart()) {
            ReportDownloadEnd(slots[i].res);
            if (i < active) {
                slots[i].res.reset();
            }
        }
    }
}

void DownLoadHelperManager::Group::Clear() {
    for (Slot& slot : slots) {
        slot.helper->Clear();
    }
    slots.clear();
    active = 0;
}

DownLoadHelperManager::DownLoadHelperManager()
    : Singleton(true, eSingletonInitDeclare::eDownloadSingleton, eSingletonDeclare::eDownloadSingleton) {}

DownLoadHelperManager::~DownLoadHelperManager() = default;

void DownLoadHelperManager::InitSingleton() {
    m_SaveFileTaskManager = std::make_unique<SaveFileTaskManager>();
    m_uInitWWWNums = GlobalConfig::GetDeviceLevel() < 1 ? 3 : 4;
    while (m_dh.active < m_uInitWWWNums) {
        m_dh.Add(std::make_unique<DownLoadHelper>());
    }
    if (!GlobalConfig::s_PlatformFlash) {
        m_httpdh = std::make_unique<HttpDownLoadHelper>();
    }
    if (GlobalConfig::s_IsMiniClient) {
        while (m_minidh.active < kMiniClientHelpers) {
            m_minidh.Add(std::make_unique<MiniClientDownLoadHelper>(*m_SaveFileTaskManager));
        }
        m_DiskChecker = std::make_unique<DiskChecker>();
    }
}

void DownLoadHelperManager::UnInitSingleton() {
    m_dh.Clear();
    m_unpackdh.Clear();
    m_minidh.Clear();
    m_httpdh.reset();
    m_httpRes.reset();
    if (m_DiskChecker != nullptr) {
        m_DiskChecker->Dispose();
        m_DiskChecker.reset();
    }
    if (m_SaveFileTaskManager != nullptr) {
        m_SaveFileTaskManager->Dispose();
        m_SaveFileTaskManager.reset();
    }
    URLLoaderBase::ClearStreams();
}

bool DownLoadHelperManager::HelpMe(const std::shared_ptr<Resource>& res) {
    if (res->IsDestroyed()) {
        return true;  // nothing is left to fetch
    }
    if (res->UseHttp()) {
        if (m_httpdh == nullptr || m_httpRes != nullptr) {
            return false;
        }
        m_httpdh->InitNewDownLoad(res);
        m_httpRes = res;
        return true;
    }
    ResInfo& row = *res->GetResInfo();
    if (m_DiskChecker != nullptr) {
        m_DiskChecker->Check(row);
        if (!GlobalConfig::s_UseCache || !IsFileExist(row.GetWritablePath())) {
            return m_minidh.Load(res);
        }
    }
    if (m_unpackdh.active > 0) {
        if (res->IsDynamicRes()) {
            return m_unpackdh.Load(res);
        }
        if (PackageManager::Inst->CheckAndTryUnpack(row, nullptr)) {
            return false;
        }
    }
    return m_dh.Load(res);
}

void DownLoadHelperManager::AdjustDownloadHelper(int32_t nWaitNums) {
    if (m_dh.slots.empty()) {
        return;
    }
    if (nWaitNums > kMaxWaitingWithoutExtraHelpers) {
        while (m_dh.slots.size() < m_uInitWWWNums + kExtraHelpers) {
            m_dh.Add(std::make_unique<DownLoadHelper>());
        }
        m_dh.active = m_dh.slots.size();
    } else if (nWaitNums <= 0 && std::ranges::all_of(std::span(m_dh.slots).subspan(m_uInitWWWNums),
                                                     [](const Slot& slot) { return slot.res == nullptr; })) {
        m_dh.active = m_uInitWWWNums;
    }
}

void DownLoadHelperManager::OpenUnpackDownloadHelper() {
    while (m_unpackdh.active < kUnpackHelpers) {
        m_unpackdh.Add(std::make_unique<DownLoadHelper>());
    }
}

void DownLoadHelperManager::UpdateForDestroy(double /*fTime*/, float /*fDTime*/) {
    m_dh.Update();
    UpdateHttp();
    m_unpackdh.Update();
    m_minidh.Update();
    if (m_DiskChecker != nullptr) {
        m_DiskChecker->OnUpdate();
    }
}

void DownLoadHelperManager::UpdateHttp() {
    if (m_httpRes != nullptr && m_httpdh->UpdateDownLoad()) {
        ReportDownloadEnd(m_httpRes);
        m_httpRes.reset();
    }
}

bool DownLoadHelperManager::IsFileExist(std::string_view path) {
    return runtime::Files::Exists(path);
}

}  // namespace LightQz
