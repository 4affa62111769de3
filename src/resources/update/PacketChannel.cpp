/*
 * Downloads the numbered zip parts of a pack one by one, then checks and unpacks them all in one
 * job. FetchPart requests the part at cur_packet_i, and OnPartFetched accepts it, waits, asks
 * another server or fails. Once all parts are accepted, OnAllDownloaded queues an UnpackJob, and
 * OnJobDone marks the run as done. The part count, sizes and digests come from GlobalConfig, while
 * two global stop switches can interrupt the downloads.
 */
#include "resources/update/PacketChannel.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/download/DownLoadHelperManager.h"
#include "resources/download/MD5Checker.h"
#include "resources/update/ChannelHelper.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/RandomAccessFile.h"

namespace LightQz {
namespace {

using runtime::Files;
using runtime::ToText;

// PartName builds names with this prefix and CollectObsoleteFiles searches by it, so parts stored
// under another prefix would not be found for deletion.
constexpr std::string_view kExtraPartPrefix = "origin_b_v";

/// The entry of a part in a list of the pack description, which may be too short.
template <class T>
T OfExtraPart(const std::vector<T>& list, int32_t index) {
    // A missing size becomes 0, which the fetch takes as unlisted. A missing digest becomes empty,
    // which no part can match.
    return index < std::ssize(list) ? list[static_cast<std::size_t>(index)] : T();
}

bool IsExtraPartDigest(const std::string& digest, const std::string& expected) {
    return !digest.empty() && runtime::text::EqualNoCase(digest, expected);
}

}  // namespace

/// Checks and unpacks all parts. A damaged part does not keep the others from being checked.
struct PacketChannel::UnpackJob : Job {
    struct Part {
        std::string path, md5;
    };

    void Run() override {
        try {
            // Unpack notes its own failures in error and returns, so the loop goes on and the last
            // message remains. An exception ends the loop and leaves the later parts unchecked.
            for (const Part& part : parts) {
                Unpack(part);
            }
        } catch (const std::exception& failure) {
            error = std::string("扩展包解压文件失败,") + failure.what();
            LDebug::Error(error);
        }
    }

    void Unpack(const Part& part) {
        if (!Files::Exists(part.path)) {
            error = "The expansion pack file does not exist. Please check the resource download route. ";
            LDebug::Error(error, part.path);
            return;
        }
        // The digest is counted again from the disk, which catches a part that changed after
        // OnPartFetched accepted it.
        if (const std::string digest = MD5Checker::CountMD5ByFile(part.path); !IsExtraPartDigest(digest, part.md5)) {
            error = "Expansion pack download failed. MD5 file has not passed through authentication.";
            LDebug::Error(error, " ,文件路径:" + part.path + " 文件MD5: " + digest + ", 原始MD5" + part.md5);
            // FetchPart resumes whatever file it finds, so a damaged part has to go before the
            // next run.
            Files::Delete(part.path);
            return;
        }
        constexpr std::chrono::milliseconds kRest(50);  // Leaves processor time to the running game.
        std::this_thread::sleep_for(kRest);
        runtime::RandomAccessFile file(part.path, runtime::RandomAccessFile::Access::Read);
        // A part that matches its digest but cannot be unpacked stays on disk.
        if (!ChannelHelper::UnZipFromFileParallel(file, saveDir)) {
            error = "Failed to extract expansion pack";
            LDebug::Error(error, ", 请检查资源版本号是否正确," + part.path);
        }
        std::this_thread::sleep_for(kRest);
    }

    std::vector<Part> parts;
    std::string saveDir;
};

void PacketChannel::SetPacketInfo(int32_t nOriVersion, int32_t nPacketSize) {
    m_nOriVersion = nOriVersion;
    // A size of 0, as Reset passes it, becomes 1.
    m_nPacketSize = std::max(nPacketSize, 1);
}

int32_t PacketChannel::PartCount() const {
    // This is read afresh on each call and compared with cur_packet_i, so the pack description
    // must stay the same during a run.
    return GlobalConfig::s_nExtraZipCount;
}

std::string PacketChannel::PartName(int32_t index) const {
    // Version 7 and index 0 give origin_b_v7_0.zip. Indexes start at 0.
    return std::string(kExtraPartPrefix) + ToText(m_nOriVersion) + "_" + ToText(index) + ".zip";
}

int64_t PacketChannel::GetCacheFileSizeKb() {
    // The sum is kept as well as returned, because GetDownloaded uses it as its lower limit. Parts
    // without a positive size on disk add nothing.
    m_cacheFileSize = 0;
    for (int32_t i = 0; i < PartCount(); ++i) {
        if (const int64_t size = SizeOnDiskKb(PartPath(i)); size > 0) {
            m_cacheFileSize += size;
            runtime::Log::Information(ToText(i) + ":" + ToText(size) + " , " + ToText(m_cacheFileSize));
        }
    }
    return m_cacheFileSize;
}

void PacketChannel::StartUpdate(bool bRestart) {
    // A restart keeps the last progress, so the displayed value does not fall back; a fresh start
    // sets it to 0.
    if (!bRestart) {
        if (IsDownloading()) {
            LDebug::Warning("扩展包已经在下载中,flag=" + ToText(bRestart) + " : ", true, {}, 2);
        }
        m_lastDownloadedSize = 0;
        m_bStoppedFromOutside = false;
    }
    DownloadChannel::StartUpdate(bRestart);
}

bool PacketChannel::PauseUpdate() {
    // Every part has been accepted by now, so at most the unpacking remains, and that is not
    // paused.
    if (cur_packet_i >= PartCount()) {
        LDebug::Warning("以前下载完, 不能暂停下载了, ", false, {}, 2);
        return false;
    }
    LDebug::Warning("暂停下载b包zip文件 ", ToText(cur_packet_i) + " / " + ToText(PartCount()));
    return DownloadChannel::PauseUpdate();
}

float PacketChannel::GetDownloaded() {
    if (IsDone()) {
        return static_cast<float>(m_nPacketSize);
    }
    // The largest value wins: with 300 reported last, 500 found on disk and 450 from the base
    // class, the result is 500.
    m_lastDownloadedSize =
        std::max({m_lastDownloadedSize, static_cast<float>(m_cacheFileSize), DownloadChannel::GetDownloaded()});
    return m_lastDownloadedSize;
}

bool PacketChannel::MayFetch() const {
    // Fetching is held back only while both flags are set. The global switch alone does not block
    // a part that was not interrupted by a stop.
    return !m_bStoppedFromOutside || !DownLoadHelperManager::s_bStopHttps;
}

void PacketChannel::FetchPart() {
    // The new attempt starts without the mark; OnPartFetched sets it again if this one is stopped
    // too.
    m_bStoppedFromOutside = false;
    const std::string path = PartPath(cur_packet_i);
    LDebug::Log("start download packet ", path);
    Fetch(path, OriginFetch::Urls(PartName(cur_packet_i)), OriginFetch::Existing::Resume,
          OfExtraPart(GlobalConfig::s_vExtraZipSize, cur_packet_i));
}

void PacketChannel::OnPartFetched(const std::string& digest) {
    const std::string path = PartPath(cur_packet_i);
    // The order of the checks below matters. A matching digest is tested before the stop switches,
    // so a part that was completed during a stop request is still accepted. The switches are
    // tested before the failure branch, so a requested stop is not reported to the player as an
    // error.
    const std::string expected = OfExtraPart(GlobalConfig::s_vExtraZipMD5, cur_packet_i);
    const bool complete = !digest.empty();
    if (!Files::Exists(path)) {
        Fail("Failed to download expansion packs. Check your internet status and CDN settings!");
        LDebug::Warning(GetError(), " 扩展包文件不存在:", path, 2);
    } else if (IsExtraPartDigest(digest, expected)) {
        LDebug::Warning("OnDownLoaded  " + path + " ", ToText(cur_packet_i) + " / " + ToText(PartCount()));
        AcceptPart();
    } else if (DataConfig::s_vDynamicResCanStopDownLoad || DownLoadHelperManager::s_bStopHttps) {
        LDebug::Warning(complete ? "MD5验证失败，文件下载失败," : "下载尚未完成, MD5 is null,", path, {}, 2);
        LDebug::Warning("请求了暂停,主动中断下载连接", {}, {}, 2);
        // The part is neither accepted nor failed, so cur_packet_i stays on it and MayFetch
        // decides when it is requested again.
        m_bStoppedFromOutside = true;
    } else if (!complete || !FetchNextCopy()) {
        // An incomplete file fails at once, while a complete but damaged one gets here after
        // FetchNextCopy has run out of servers. If another copy was requested, nothing more
        // happens until that fetch ends.
        Fail(complete ? "Expansion pack MD5 has not passed through authentication. Please check the download address!"
                      : "Failed to download the expansion pack. Please try again after the internet connection has "
                        "been stabilized!");
        LDebug::Error(GetError(), " 文件MD5为" + digest + ",原始MD5为" + expected +
                                      " ,下载进度:" + (complete ? "1" : "0") + " ,path=" + path);
        // An incomplete file is kept, because the next attempt can resume it. A damaged one would
        // spoil that attempt.
        if (complete) {
            Files::Delete(path);
            LDebug::Error("文件已损坏 ： ", path);
        }
    }
}

void PacketChannel::OnAllDownloaded() {
    LDebug::Log("AB OnAllDownloaded : ", cur_packet_i, " / " + ToText(PartCount()));
    auto job = std::make_shared<UnpackJob>();
    job->saveDir = m_writablePath;
    // The paths and digests are copied into the job, so the worker needs neither this channel nor
    // GlobalConfig while it runs.
    for (int32_t i = 0; i < PartCount(); ++i) {
        job->parts.push_back({PartPath(i), OfExtraPart(GlobalConfig::s_vExtraZipMD5, i)});
    }
    Queue(std::move(job));
}

void PacketChannel::OnJobDone(Job& /*job*/) {
    // If either switch stayed on, OnPartFetched would treat a later failed part as a requested
    // stop.
    DataConfig::s_vDynamicResCanStopDownLoad = false;
    DownLoadHelperManager::s_bStopHttps = false;
    m_bDone = true;
}

void PacketChannel::CollectObsoleteFiles(std::vector<std::string>& paths) const {
    if (!IsDone()) {
        return;
    }
    for (std::string& path : Files::List(m_writablePath)) {
        // The view points into path, so path may be moved only after both tests. For a path
        // without a slash, rfind gives npos, and adding 1 wraps to 0, which selects the whole
        // text.
        const std::string_view name = std::string_view(path).substr(path.rfind('/') + 1);
        if (name.starts_with(kExtraPartPrefix) && name.ends_with(".zip")) {
            paths.push_back(std::move(path));
        }
    }
}

void PacketChannel::Reset() {
    Clear();
    // This leaves the packet size at 1. The stop mark is not touched here; a fresh StartUpdate
    // clears it.
    SetPacketInfo(0, 0);
    m_cacheFileSize = 0;
    m_lastDownloadedSize = 0;
}

}  // namespace LightQz
