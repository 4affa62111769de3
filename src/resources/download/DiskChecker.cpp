#include "resources/download/DiskChecker.h"

#include <chrono>
#include <mutex>
#include <thread>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResInfo.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/FileLruDataManager.h"
#include "resources/download/WorkerJob.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

constexpr int32_t kResourcesClearedPerFrame = 5;

}  // namespace

struct DiskChecker::Job : WorkerJob {
    struct Deletion {
        FileVersionData file;
        std::string path;
        bool evenIfUsed;
    };

    std::shared_ptr<FileLruDataManager> record;
    std::vector<Deletion> deletions;

    void Run() const {
        for (const auto& [file, path, evenIfUsed] : deletions) {
            try {
                if (evenIfUsed ? runtime::Files::Delete(path) : record->DeleteUnlessRecorded(file, path)) {
                    LDebug::Log("delete outdated file ok ", path);
                }
            } catch (const runtime::IoError&) {
                LDebug::Error("delete outdated file fail ", path);
            }
        }
    }
};

DiskChecker::DiskChecker() : m_MaxDiskSize(GlobalConfig::s_MiniMaxDiskSize) {}

void DiskChecker::Check(const ResInfo& resInfo) {
    if (m_LruDataMgr == nullptr) {
        m_LruDataMgr = std::make_shared<FileLruDataManager>();
        m_LruDataMgr->Load();
    }
    if (ResourceSingleton::Inst->GetResInfoManager() == nullptr || !m_LruDataMgr->IsLoadReady()) {
        return;
    }
    std::vector<FileVersionData> files = m_LruDataMgr->GetOldVersionFile(resInfo);
    if (const int64_t excess = m_LruDataMgr->GetTotalSize() - m_MaxDiskSize; excess > 0) {
        const std::vector<FileVersionData> more =
            m_LruDataMgr->GetUnusedFilesByUsedTime(excess, FileLruDataManager::RunStartSecond(), resInfo.m_ResID);
        files.insert(files.end(), more.begin(), more.end());
    }
    // Recorded before a job starts, so that the job skips this version if it was planned for deletion earlier.
    m_LruDataMgr->AddOrUpdate(resInfo);
    AddRemoveList(files, false);
}

void DiskChecker::OnUpdate() {
    if (m_LruDataMgr == nullptr) {
        return;
    }
    if (GlobalConfig::s_ClearMiniCache && m_LruDataMgr->AskForClearCache()) {
        GlobalConfig::s_ClearMiniCache = false;
    }
    const std::vector<FileVersionData> files = m_LruDataMgr->GetClearCacheList(kResourcesClearedPerFrame);
    if (!files.empty()) {
        LDebug::Log("delete cache file list ");
    }
    AddRemoveList(files, true);
}

void DiskChecker::AddRemoveList(const std::vector<FileVersionData>& removeList, bool evenIfUsed) {
    for (const FileVersionData& file : removeList) {
        const std::shared_ptr<ResInfo> row = ResourceSingleton::Inst->CheckResInfo(file.resid);
        if (row == nullptr) {
            continue;
        }
        if (m_planned == nullptr) {
            m_planned = std::make_shared<Job>();
            m_planned->record = m_LruDataMgr;
        }
        m_planned->deletions.push_back({file, row->GetWritablePathOfVersion(file.version), evenIfUsed});
    }
    if (m_planned != nullptr && (m_running == nullptr || m_running->done)) {
        m_running = std::exchange(m_planned, nullptr);
        WorkerJob::Queue(m_running, eWorkerThreadType::eWorkerIO);
    }
}

void DiskChecker::Dispose() {
    if (m_LruDataMgr != nullptr) {
        m_LruDataMgr->Dispose();
    }
    m_LruDataMgr.reset();
    m_planned.reset();
    m_running.reset();
}

void DiskChecker::CheckCreateDir(std::string_view filePath) {
    std::size_t end = filePath.rfind('/');
    if (end == std::string_view::npos) {
        end = filePath.rfind('\\');
    }
    if (end == std::string_view::npos || end == 0) {
        return;
    }
    const std::string folder(filePath.substr(0, end));
    const auto create = [&folder](const std::string& suffix) {
        try {
            runtime::Files::MakeFolder(folder);
        } catch (const runtime::IoError& failure) {
            LDebug::Error(std::string("time 0 create dir : ") + failure.what() + ",", suffix);
        }
    };
    try {
        if (runtime::Files::FolderExists(folder)) {
            return;
        }
        {
            static std::mutex s_lockCreateDir;
            const std::lock_guard lock(s_lockCreateDir);
            create({});
        }
        for (int32_t times = 3; times > 0 && !runtime::Files::FolderExists(folder); --times) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            LDebug::Error("dir create failed. try again" + folder, ", times=" + runtime::ToText(times));
            create(" " + runtime::ToText(times));
        }
    } catch (const runtime::IoError& failure) {
        LDebug::Log(failure.what());
    }
}

}  // namespace LightQz
