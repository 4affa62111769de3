#include "resources/update/UpdateChannel.h"

#include <utility>

#include "kernel/config/DataConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/RandomAccessFile.h"

namespace LightQz {

using runtime::Files;
using runtime::ToText;

/// Unpacks one part. `installed` has the files of the parts before it.
struct UpdateChannel::UnpackJob : Job {
    UnpackJob(std::string part, std::string folder, std::vector<PacketEntry> entries, bool last)
        : partPath(std::move(part)), saveDir(std::move(folder)), installed(std::move(entries)), isLast(last) {}

    void Run() override {
        try {
            if (!Files::Exists(partPath)) {
                error = "Failure to update, failure to download file. Please verify whether the settings are correct." +
                        partPath;
            } else if (runtime::RandomAccessFile file(partPath, runtime::RandomAccessFile::Access::Read);
                       !ChannelHelper::UnZipFromFile(file, saveDir, installed)) {
                error = "Failure to update extracted file. Please verify whether the settings are correct." + saveDir;
            } else if (isLast) {
                ChannelHelper::FindOlderFiles(installed);
            }
        } catch (const std::exception& failure) {
            error = "Failure to update extracted file:" + saveDir + ":" + failure.what();
        }
        if (!error.empty()) {
            LDebug::Error(error);
        }
    }

    const std::string partPath, saveDir;
    std::vector<PacketEntry> installed;
    const bool isLast;
};

UpdateChannel::UpdateChannel(std::string writablePath, eUpdateType updateType, const std::string& branchTag)
    : m_writablePath(std::move(writablePath)) {
    switch (updateType) {
        case eUpdateType::eUpdateA: m_family = "_a"; break;
        case eUpdateType::eUpdateB: m_family = "_b"; break;
        case eUpdateType::eBranch: m_family = "_" + branchTag; break;
        case eUpdateType::eAll:
        case eUpdateType::eMultiLanguage: break;
    }
}

void UpdateChannel::SetMultiLanguageConfig(const std::string& multiLanguage) {
    if (!multiLanguage.empty()) {
        m_family = "_" + multiLanguage;
    }
}

// The check.

void UpdateChannel::DownloadVersionList(int32_t curResVersion, OnVersionLoaded onVersionLoaded, int32_t cdnTopVersion,
                                        std::shared_ptr<AllResinfo_Csv> resCsv) {
    Reset();
    m_curResVersion = m_nDestVersion = curResVersion;
    m_onVersionLoaded = std::move(onVersionLoaded);
    m_resCsv = std::move(resCsv);

    const std::string listName = "version_list" + m_family;
    m_versionListCachePath = m_writablePath + "/" + listName + ".txt";
    std::vector<std::string> urls =
        OriginFetch::Urls(listName + (cdnTopVersion != 0 ? "_" + ToText(cdnTopVersion) : "") + ".txt");
    for (const std::string& url : urls) {
        LDebug::Warning("DownHttpDyResource: ", url);
    }
    DataConfig::s_nCurUseHttpUrl = 0;
    m_listFetch.Start(m_versionListCachePath, std::move(urls), OriginFetch::Existing::Discard);
}

void UpdateChannel::CheckDownloadVersionList() {
    std::optional<std::string> digest;
    try {
        digest = m_listFetch.Poll();
    } catch (const runtime::IoError& failure) {
        m_listStorageError = failure.what();
        digest = "";
    }
    if (digest) {
        OnVersionListDownLoaded(!digest->empty());
    }
}

void UpdateChannel::OnVersionListDownLoaded(bool complete) {
    m_bListFailed = !complete;
    LDebug::Log("cur_res_version is OnVersionListDownLoaded: ", m_bListFailed);
    try {
        if (complete) {
            m_destVersionItem = VersionList::ChooseDiff(Files::ReadText(m_versionListCachePath), m_curResVersion);
            if (!m_destVersionItem && m_listFetch.FetchNextCopy()) {
                return;  // It has no well-formed line.
            }
        }
    } catch (const runtime::IoError& failure) {
        LDebug::Error(failure.what());
        m_bListFailed = true;
    }
    m_bNeedUpdate = PartCount() > 0 && m_destVersionItem->dest_v > m_curResVersion;
    if (m_bNeedUpdate) {
        m_nDestVersion = m_destVersionItem->dest_v;
    }
    if (const OnVersionLoaded answer = std::exchange(m_onVersionLoaded, nullptr)) {
        answer(m_bListFailed ? 1 : 0);
    } else {
        LDebug::Log("检测热更传入的回调函数为Null");
    }
}

int64_t UpdateChannel::GetCacheFileSizeKb() const {
    int64_t size = 0;
    for (int32_t i = 0; i < PartCount(); ++i) {
        size += SizeOnDiskKb(PartPath(i));
    }
    return size;
}

// The run.

void UpdateChannel::StartUpdate(bool bRestart) {
    if (m_bListFailed) {
        Fail(m_listStorageError.empty() ? "Failure to download version_list" + m_family + ". Check cdn settings."
                                        : m_listStorageError);
        return;
    }
    if (!bRestart) {
        m_installed.clear();
        m_vUnusedResPath.clear();
    }
    DownloadChannel::StartUpdate(bRestart);
}

int32_t UpdateChannel::PartCount() const {
    return m_destVersionItem ? static_cast<int32_t>(m_destVersionItem->parts.size()) : 0;
}

std::string UpdateChannel::PartName(int32_t index) const {
    return "diff" + m_family + "_" + ToText(m_destVersionItem->src_v) + "to" + ToText(m_destVersionItem->dest_v) + "_" +
           ToText(index) + ".zip";
}

void UpdateChannel::FetchPart() {
    const int32_t size = m_destVersionItem->parts[static_cast<std::size_t>(cur_packet_i)].size_kb;
    if (!Fetch(PartPath(cur_packet_i), OriginFetch::Urls(PartName(cur_packet_i)), OriginFetch::Existing::Resume,
               size)) {
        LDebug::Log("当前动态资源通道忙碌, 稍后再尝试下载更新");
    }
}

void UpdateChannel::OnPartFetched(const std::string& digest) {
    const std::string path = PartPath(cur_packet_i);
    runtime::Log::Information("文件下载结束：  " + path + " " + ToText(static_cast<float>(GF::RealTimer())));
    if (m_destVersionItem->CheckMD5(cur_packet_i, digest)) {
        AcceptPart();
        Queue(std::make_shared<UnpackJob>(path, m_writablePath, std::exchange(m_installed, {}),
                                          cur_packet_i == PartCount()));
        return;
    }
    if (!digest.empty() && FetchNextCopy()) {
        return;
    }
    Fail(PartName(cur_packet_i) +
         "Download was unsuccessful. MD5 has not passed through authentication. Please try again after the internet "
         "connection has been stabilized.");
    LDebug::Error(GetError() + " , 所下载文件" + path + "的MD5为", digest);
    // A partial file stays, so that the next run resumes it.
    if (!digest.empty() && Files::Delete(path)) {
        LDebug::Error("文件MD5检验失败 ", path);
    }
}

void UpdateChannel::OnJobDone(Job& job) {
    auto& unpacked = static_cast<UnpackJob&>(job);
    if (!unpacked.isLast) {
        m_installed = std::move(unpacked.installed);
    } else if (m_resCsv != nullptr) {
        ChannelHelper::CollectUnusedRes(unpacked.installed, *m_resCsv, m_vUnusedResPath);
    }
}

void UpdateChannel::CollectObsoleteFiles(std::vector<std::string>& paths) const {
    if (!IsDone()) {
        return;
    }
    paths.insert(paths.end(), m_vUnusedResPath.begin(), m_vUnusedResPath.end());
    const std::string prefix = "diff" + m_family + "_";
    for (std::string& path : Files::List(m_writablePath)) {
        const std::string_view name = std::string_view(path).substr(path.rfind('/') + 1);
        // Only "1to2_0" and the like may follow, because "diff_" also starts the names of the other families.
        if (name.starts_with(prefix) && name.ends_with(".zip") &&
            name.find_first_not_of("0123456789to_", prefix.size()) == name.rfind('.')) {
            paths.push_back(std::move(path));
        }
    }
}

void UpdateChannel::Clear() {
    DownloadChannel::Clear();
    m_bNeedUpdate = m_bListFailed = false;
    m_listStorageError.clear();
    m_vUnusedResPath.clear();
}

void UpdateChannel::Reset() {
    Clear();
    m_listFetch.Reset();
    m_onVersionLoaded = nullptr;
    m_destVersionItem.reset();
    m_curResVersion = m_nDestVersion = 0;
    m_resCsv = nullptr;
}

}  // namespace LightQz
