#include "resources/update/repair/DeepCheckChannel.h"

#include <atomic>
#include <chrono>
#include <thread>
#include <utility>
#include <vector>

#include "host/config/BuildConfig.h"
#include "host/util/StartConfig.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/ResInfoResourceManager.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/PackageManager.h"
#include "resources/download/WorkerJob.h"
#include "resources/update/NewCatalogue.h"
#include "resources/update/VersionManager.h"
#include "resources/update/repair/RepairFiles.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {

using runtime::Bind;
using runtime::ToText;
using ZUroz::BuildConfig;
using ZUroz::StartConfig;

struct DeepCheckChannel::Deletion : WorkerJob {
    struct File {
        std::string name, path;
    };

    void Run() {
        try {
            DeleteWithRetries(writablePath + VersionManager::kVersionFile);
            for (std::size_t i = 0; i < files.size(); ++i) {
                if (IsInsideCache(writablePath, files[i].path, files[i].name)) {
                    DeleteWithRetries(files[i].path);
                }
                progress = static_cast<float>(i + 1) / static_cast<float>(files.size());
            }
        } catch (const std::exception& failure) {
            error = failure.what();
        }
    }

    /// A failed attempt is repeated 2 ms later. The IoError of the fiftieth one is thrown.
    static void DeleteWithRetries(const std::string& path) {
        constexpr int kMaxAttempts = 50;
        for (int attempt = 1;; ++attempt) {
            try {
                runtime::Files::Delete(path);
                return;
            } catch (const runtime::IoError& failure) {
                if (attempt == kMaxAttempts) {
                    throw;
                }
                runtime::Log::Error("DeepCheck 删除旧文件(" + path + ")失败，原因:" + failure.what() + ", 重试... ");
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    }

    std::string writablePath;
    std::vector<File> files;

    std::atomic<float> progress = 0;
    std::optional<std::string> error;
};

void DeepCheckChannel::StartDeepCheck(const AllResinfo_Csv& resInfo, OnResCheckSuccess onSuccess,
                                      OnResCheckProgress onProgress, OnResCheckError onError) {
    m_onSucess = std::move(onSuccess);
    m_onProgress = std::move(onProgress);
    m_onError = std::move(onError);

    MarkBaseDownloaded(false);  // It matters only after a kill.
    m_deletion = std::make_shared<Deletion>();
    m_deletion->writablePath = m_writablePath;
    auto& files = m_deletion->files;
    for (const auto& [id, row] : resInfo.m_mapResinfo) {
        files.push_back({row->m_OrgName, row->GetWritablePath()});
        // The file that a hotfix has replaced is used again once the hotfixes are forgotten.
        if (std::string replaced = row->GetWritablePathOfVersion(row->m_Version); replaced != files.back().path) {
            files.push_back({row->m_OrgName, std::move(replaced)});
        }
    }
    Enter(State::DELETE_OLD_FILE);
    WorkerJob::Queue(m_deletion, eWorkerThreadType::eWorkerIO);
}

void DeepCheckChannel::Update() {
    const State state = m_state;
    if (state == State::ERROR || state == State::DONE) {
        VersionManager::Inst->AbandonCheck();  // The last check may have failed or found nothing to update.
    }
    switch (state) {
        case State::NONE: return;
        case State::eWaitResinfo: FetchPackageCatalogue(); return;
        // The callbacks are copied, because they may start the next run.
        case State::ERROR:
            m_state = State::NONE;
            if (const OnResCheckError onError = m_onError) {
                onError(std::string(m_errorMsg));
            }
            return;
        case State::DONE:
            m_state = State::NONE;
            if (const OnResCheckSuccess onSuccess = m_onSucess) {
                onSuccess();
            }
            return;
        case State::DELETE_OLD_FILE: m_progress = m_deletion->progress; break;
        default: break;
    }
    if (m_onProgress) {
        m_onProgress(static_cast<int32_t>(state), m_progress, 0, 0);
    }
    if (state == State::DELETE_OLD_FILE && m_deletion->done) {
        OnFilesDeleted();
    } else if (state == State::eUpdateResinfo && m_packageCatalogue->done) {
        OnCatalogueRead(*std::exchange(m_packageCatalogue, nullptr));
    }
}

// Back to the package.

void DeepCheckChannel::OnFilesDeleted() {
    // This applies after a failure too: the old versions must not be stored again, since some of their files are gone.
    InstalledVersions{.base = 0, .extraPack = 0}.Use();
    PackageManager::Inst->ForgetUnpackedPacks();

    if (const std::optional<std::string> error = std::exchange(m_deletion, nullptr)->error) {
        LDebug::Error("DeepCheck ", *error);
        Fail(*error);
    } else {
        FetchPackageCatalogue();
    }
}

void DeepCheckChannel::FetchPackageCatalogue() {
    const auto catalogue = ResourceSingleton::Inst->GetResInfoManager()->GetBaseResource();
    m_packageCatalogue = NewCatalogue::Read(catalogue->GetResInfo()->GetFullPath());
    Enter(m_packageCatalogue != nullptr ? State::eUpdateResinfo : State::eWaitResinfo);
}

void DeepCheckChannel::OnCatalogueRead(NewCatalogue& packageCatalogue) {
    const std::shared_ptr<ResinfoResource> catalogue = ResourceSingleton::Inst->GetResInfoManager()->GetBaseResource();
    AllResinfo_Csv::Row shipped;
    try {
        packageCatalogue.Use();
        shipped = catalogue->GetCsv()->GetResInfo(DataConfig::s_Resinfo);
    } catch (const runtime::Error&) {
        runtime::Log::Caught("The catalogue of the package");
    }
    if (shipped == nullptr) {
        OnCheckError("The catalogue of the package cannot be read.");
        return;
    }
    catalogue->GetResInfo()->m_MD5 = shipped->m_MD5;
    catalogue->GetResInfo()->m_Version = GlobalConfig::s_nResVersion = shipped->m_Version;

    Enter(State::UPDATE_DIFFA);
    VersionManager::Inst->ResetDiffABChannel();
    VersionManager::Inst->CheckResUpdate(Bind<&DeepCheckChannel::OnCheckAUpdate>(this), {}, StartConfig::resVersion,
                                         BuildConfig::downLoadResA, Bind<&DeepCheckChannel::OnCheckError>(this));
}

// The first pack.

void DeepCheckChannel::OnCheckAUpdate(bool needed, int32_t resVersion, int32_t /*packetSize*/) {
    m_progress = 0;
    m_newVersion = resVersion;
    if (!needed) {
        OnAUpdated();  // The package has the newest version.
        return;
    }
    VersionManager::Inst->StartResUpdate(Bind<&DeepCheckChannel::OnAInstalled>(this),
                                         Bind<&DeepCheckChannel::OnAProgress>(this),
                                         Bind<&DeepCheckChannel::OnAError>(this));
}

void DeepCheckChannel::OnAProgress(int32_t /*type*/, float totalProgress, int32_t /*totalSize*/, float /*speed*/) {
    m_progress = totalProgress;
}

void DeepCheckChannel::OnAInstalled() {
    MarkBaseDownloaded(true);
    OnAUpdated();
}

void DeepCheckChannel::OnAUpdated() {
    if (BuildConfig::csv() < StartConfig::csvVersion) {
        BuildConfig::CacheNewCSVViersion(StartConfig::csvVersion);
    }
    BuildConfig::CacheNewResVersion(m_newVersion);
    LDebug::Log("DeepCheck ", "更新首包完成，开始检查是否需要下载或更新B包");
    if (!GlobalConfig::s_bHasExtraPack) {
        m_state = State::DONE;  // The check would wait for ever for a version list that the origin does not have.
        return;
    }
    Enter(State::DOWNLOAD_B);
    VersionManager::Inst->CheckExtraUpdate(StringProxy::String2Int(BuildConfig::oriResVersion),
                                           Bind<&DeepCheckChannel::OnCheckBUpdate>(this), StartConfig::resVersion);
}

// The extra pack.

void DeepCheckChannel::OnCheckBUpdate(bool needed, int32_t resVersion, int32_t packetSize, int32_t /*downloadedSize*/) {
    runtime::Log::Information("检测B包信息返回：" + ToText(needed) + " _ " + ToText(resVersion) + " _ " +
                              ToText(packetSize));
    if (!needed) {
        m_state = State::DONE;
        return;
    }
    VersionManager::Inst->StartExtraUpdate(Bind<&DeepCheckChannel::OnBUpdated>(this),
                                           Bind<&DeepCheckChannel::OnBProgress>(this),
                                           Bind<&DeepCheckChannel::OnBError>(this));
}

void DeepCheckChannel::OnBProgress(int32_t /*type*/, float totalProgress, int32_t /*totalSize*/, float /*speed*/) {
    if (GlobalConfig::s_bNeedDiffExtraPackDownloaded) {
        m_state = State::UPDATE_DIFFB;
    }
    m_progress = totalProgress;
}

void DeepCheckChannel::OnBUpdated() {
    m_progress = 1;
    m_state = State::DONE;
}

void DeepCheckChannel::Fail(std::string error) {
    m_errorMsg = std::move(error);
    m_state = State::ERROR;
}

void DeepCheckChannel::Enter(State state) {
    m_state = state;
    m_progress = 0;
}

}  // namespace LightQz
