/*
 * Downloads one file to disk in a blocking loop, which other threads can watch and stop through
 * atomics. `Run` repeats `DownLoadFile`, which compares the server's length with the file on disk
 * and lets an `Attempt` append what is missing. When that asks for another try,
 * `TryDownloadFileAgain` pauses and chooses the next URL. The bytes on disk outlive an attempt, so
 * a later one can resume from them. The digest is computed from the file once it is complete.
 */
#include "resources/download/HttpFileDownload.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "host/util/UpdateDownload.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceState.h"
#include "resources/download/DiskChecker.h"
#include "resources/download/DownLoadHelperManager.h"
#include "resources/download/DynamicResource.h"
#include "resources/download/MD5Checker.h"
#include "resources/download/URLLoaderBase.h"
#include "runtime/core/Numbers.h"
#include "runtime/net/HttpClient.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/RandomAccessFile.h"

namespace LightQz {
namespace {

void PauseDownload(int32_t milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

}  // namespace

/// One request, whose body goes to the end of the file.
class HttpFileDownload::Attempt {
public:
    // `localSize` is 0 also when `DownLoadFile` has rejected a longer local file, so the old bytes
    // must be cut off before the new body is written.
    Attempt(HttpFileDownload& download, int64_t localSize)
        : m_download(download), m_file(download.m_savePath, File::Access::ReadWrite), m_received(localSize) {
        if (localSize > 0) {
            m_file.Seek(localSize);
        } else {
            m_file.Truncate();
        }
    }

    /// Leaves the reason for a failure in the download's error. Throws IoError if the file cannot be written.
    eResHttpLoadStateType Run() {
        runtime::HttpRequest request = m_download.CreateHttp();
        if (m_received > 0) {
            // Not `rangeFrom`, which would hide that a server has ignored the range.
            request.headers["Range"] = "bytes=" + runtime::ToText(m_received) + "-";
        }
        request.onHead = [this](const runtime::HttpResponse& head) {
            OnHead(head);
            return true;
        };
        request.onBlock = [this](std::span<const uint8_t> block) { return OnBlock(block); };
        const runtime::HttpResponse response = runtime::Fetch(request);
        // The order of these checks matters, because a failed write, an overlong file and a stop
        // all break off the transfer in `OnBlock`. A write failure leaves as an exception, so that
        // `DownLoadFile` gives up instead of blaming the server.
        if (m_fileError) {
            throw runtime::IoError(*m_fileError);
        }
        if (IsTooLong()) {
            LDebug::Error("The download is longer than " + runtime::ToText(m_download.m_maxSize) + " bytes: ",
                          m_download.m_url);
            runtime::Files::Delete(m_download.m_savePath);
            return eResHttpLoadStateType::eHttpError;
        }
        if (m_stopped) {
            return eResHttpLoadStateType::eHttpStop;
        }
        // A short body is a failure even if the response reports none: 600 of 1000 bytes leads to
        // another try, and the 600 stay on disk for its range request.
        if (m_total >= 0 && m_received != m_total) {
            LDebug::Warning("下载提前终止, 稍后重试:", m_download.m_url,
                            " , size(" + runtime::ToText(m_received) + ") / totalSize(" + runtime::ToText(m_total), 2);
            m_download.m_error = "网络原因, 下载提前终止, 稍后自动重试: " + m_download.m_url;
        } else {
            // An abort that breaks off the request between blocks also arrives here as an ordinary
            // error. `TryDownloadFileAgain` then notices the stop.
            m_download.m_error = response.error;
        }
        return m_download.m_error.empty() ? eResHttpLoadStateType::eUncomplessing
                                          : eResHttpLoadStateType::eHttpTryAgain;
    }

private:
    using Clock = std::chrono::steady_clock;
    using File = runtime::RandomAccessFile;
    static constexpr std::size_t kShortBlock = 100;

    /// Notes a failure, because `Fetch` reports it like one of the network.
    template <class Change>
    void ChangeFile(const Change& change) {
        try {
            change();
        } catch (const runtime::IoError& failure) {
            m_fileError = failure.what();
            throw;
        }
    }

    void EmptyFile() {
        ChangeFile([this] { m_file.Truncate(); });
        // The count must follow the file's length, since the total and the size limit are worked
        // out from it.
        m_received = 0;
    }

    bool ContinuesFile(const runtime::HttpResponse& head) const {
        const auto range = head.headers.find("content-range");
        // With 500 bytes on disk the range must begin with "bytes 500-". The dash keeps "bytes
        // 5000-" from matching.
        return range != head.headers.end() && range->second.starts_with("bytes " + runtime::ToText(m_received) + "-");
    }

    /// Throws IoError unless the body belongs in the file.
    void OnHead(const runtime::HttpResponse& head) {
        m_download.m_status = head.status;
        const bool wrongRange = head.status == 416 || (head.status == 206 && !ContinuesFile(head));
        // Status 200 brings the whole file from its first byte, so the local part is dropped and
        // this same body is stored. After a wrong range the local part is dropped too, but the
        // body is refused and the next attempt starts from 0. Other failures, such as 503, leave
        // the partial file for a later resume.
        if (wrongRange || head.status == 200) {
            EmptyFile();
        }
        if (wrongRange || (head.status != 200 && head.status != 206)) {
            // `Fetch` turns this into an error of the response. As `m_fileError` stays unset, it
            // leads to another try and not to a storage error.
            throw runtime::IoError("The server answered with status " + runtime::ToText(head.status) + ".");
        }
        if (head.status == 206) {
            // A server may send less than the rest of the file. The length of the whole file follows the "/".
            const std::string& range = head.headers.at("content-range");
            // For "bytes 500-799/1000" the total is 1000, whereas the content length of 300 would
            // give only 800. A total that is not a number becomes -1 and falls back to that sum.
            m_total = runtime::ParseInt64(range.substr(range.rfind('/') + 1)).value_or(-1);
        }
        // The limit is tested by subtraction because the sum itself could overflow. If the total
        // stays -1, `Run` cannot detect a short body.
        if (m_total < 0 && head.contentLength >= 0 && head.contentLength <= INT64_MAX - m_received) {
            m_total = m_received + head.contentLength;
        }
        PublishProgress();
    }

    // Writes the block in pieces as large as the speed limit allows. A piece may be empty, and
    // then the loop just waits a millisecond and asks again. Received data resets `m_failures`, so
    // the pauses after later failures start short again. Returning false ends the transfer.
    bool OnBlock(std::span<const uint8_t> block) {
        while (!block.empty() && !m_stopped) {
            const std::size_t count = std::min(block.size(), Allowance());
            ChangeFile([&] { m_file.Write(block.first(count)); });
            block = block.subspan(count);
            m_received += static_cast<int64_t>(count);
            m_read += static_cast<int64_t>(count);
            m_download.m_failures = 0;
            PublishProgress();
            if (count < kShortBlock) {
                PauseDownload(1);
            }
            m_stopped = m_download.IsStopped();
        }
        return !m_stopped && !IsTooLong();
    }

    bool IsTooLong() const { return m_received > m_download.m_maxSize; }

    /// How many bytes the speed limit allows now. The first block is never limited and starts the clock.
    std::size_t Allowance() {
        if (m_read == 0) {
            m_firstRead = Clock::now();
            return SIZE_MAX;
        }
        // The limit is read anew for each piece, so a change takes effect during a download. At
        // 100000 bytes per second, half a second after the first block, 50000 bytes are due: with
        // 40000 read, 10000 more may follow, and with 60000 read the result is 0. Bytes from
        // earlier attempts do not count, as `m_read` starts at 0.
        const int32_t limit = GlobalConfig::s_nDownloadSpeed;
        if (limit < 1) {
            return SIZE_MAX;
        }
        const double seconds = std::chrono::duration<double>(Clock::now() - m_firstRead).count();
        return static_cast<std::size_t>(std::max<int64_t>(runtime::ToInt64(seconds * limit) - m_read, 0));
    }

    void PublishProgress() {
        // Callers take a progress of 1 for a finished download, which it is only once the digest is known.
        constexpr float kAlmostFinished = 0.999f;
        if (m_total > 0) {
            m_download.m_fProgress =
                std::min(static_cast<float>(m_received) / static_cast<float>(m_total), kAlmostFinished);
        }
    }

    HttpFileDownload& m_download;
    File m_file;
    std::optional<std::string> m_fileError;
    int64_t m_received;    // the length of the file
    int64_t m_total = -1;  // the length that it must reach, if known
    int64_t m_read = 0;    // of this response
    Clock::time_point m_firstRead;
    bool m_stopped = false;
};

HttpFileDownload::HttpFileDownload(std::string url, std::vector<std::string> mirrors, std::string savePath,
                                   int64_t listedSize)
    : m_url(std::move(url)),
      m_mirrors(std::move(mirrors)),
      m_savePath(std::move(savePath)),
      m_maxSize(ZUroz::UpdateDownload::MaxSize(listedSize)) {}

void HttpFileDownload::Run() {
    if (m_url.empty()) {
        m_fProgress = URLLoaderBase::kFinished;
        m_error = "http url is null";
        LDebug::Warning(m_error, {}, {}, 2);
        return;
    }
    try {
        eResHttpLoadStateType state;
        do {
            state = DownLoadFile();
            if (state == eResHttpLoadStateType::eHttpTryAgain) {
                state = TryDownloadFileAgain();
            }
        } while (state == eResHttpLoadStateType::eHttpTryAgain);
        // The general text replaces the reason of the last attempt. A storage failure keeps its
        // own in `m_storageError`.
        if (state != eResHttpLoadStateType::eUncomplessing) {
            m_error = state == eResHttpLoadStateType::eHttpStop ? "http stop" : "http error";
        }
    } catch (const std::exception& failure) {
        m_error = failure.what();
        LDebug::Warning("URLLoaderHttp ", m_error, " : ", 2);
    }
}

eResHttpLoadStateType HttpFileDownload::DownLoadFile() {
    if (m_savePath.empty()) {
        LDebug::Warning("DownLoadFile param url is null", {}, {}, 2);
        return eResHttpLoadStateType::eHttpError;
    }
    // Both belong to a single attempt. An old status would make an attempt that got no answer
    // count as a missing file.
    m_error.clear();
    m_status = 0;
    try {
        int64_t localSize = LocalSize();
        const std::optional<int64_t> length = GetFileContentLength();
        if (m_abort) {
            return eResHttpLoadStateType::eHttpStop;
        }
        if (!length && localSize > 0) {
            // Only the length can tell whether the local file is complete or worth resuming, so it is left alone.
            m_error = "The server has not given the length of the file.";
            return eResHttpLoadStateType::eHttpTryAgain;
        }
        const int64_t size = length.value_or(0);
        if (size > 0 && size == localSize) {
            Complete();
            LDebug::Log("资源本地已下载完成" + m_url + " ", Progress());
            return eResHttpLoadStateType::eUncomplessing;
        }
        // An unknown length of -1 is below any local size, so a partial file is then started over.
        // With a length of 1000, 300 local bytes are resumed and 1200 are discarded.
        if (localSize > 0 && size < localSize) {
            LDebug::Warning("服务器拿到的文件大小" + runtime::ToText(size) + " 比本地缓存的大小", localSize,
                            "要小，本地缓存不能断点续传，需要重新下载", 2);
            localSize = 0;
        }
        const eResHttpLoadStateType state = Attempt(*this, localSize).Run();
        if (state == eResHttpLoadStateType::eUncomplessing) {
            Complete();
        }
        return state;
    } catch (const runtime::IoError& failure) {
        // Problems with the local file end the download, since another server would not cure them.
        m_storageError = failure.what();
        LDebug::Error("The download cannot be stored. ", m_storageError);
        return eResHttpLoadStateType::eHttpError;
    }
}

int64_t HttpFileDownload::LocalSize() const {
    if (!runtime::Files::Exists(m_savePath)) {
        DiskChecker::CheckCreateDir(m_savePath);
        return 0;
    }
    const int64_t size = runtime::Files::Size(m_savePath);
    if (size > 0) {
        LDebug::Warning("file exists:" + m_savePath + ", 当前文件大小为", size, "字节", 2);
    }
    return size;
}

void HttpFileDownload::Complete() {
    // Hashes the whole file, including bytes from earlier attempts. The progress is stored last,
    // so a thread that reads the finished value can rely on the digest being written.
    m_digest = MD5Checker::CountMD5ByFile(m_savePath);
    m_fProgress = URLLoaderBase::kFinished;
}

eResHttpLoadStateType HttpFileDownload::TryDownloadFileAgain() {
    // With three mirrors the third 404 or 410 in a row gives up, while a timeout in between sets
    // the count back to 0. The test for more than 0 matters when there are no mirrors, as
    // otherwise every failure would end the download.
    m_missingInRow = m_status == 404 || m_status == 410 ? m_missingInRow + 1 : 0;
    if (m_missingInRow > 0 && m_missingInRow >= m_mirrors.size()) {
        LDebug::Error("No server has the file ", m_url);
        return eResHttpLoadStateType::eHttpError;
    }
    ++m_mapTryNums[m_url];
    constexpr int32_t kDoublings = 12, kShortPause = 10;  // up to 4 s, in steps after which a stop takes effect
    // The first failure pauses 1 ms, the fifth 16 ms in steps of 10 and 6, and from the thirteenth
    // on it is 4096 ms. The cap also keeps the shift within range.
    for (int32_t left = 1 << std::min(m_failures++, kDoublings); left > 0 && !IsStopped(); left -= kShortPause) {
        PauseDownload(std::min(left, kShortPause));
    }
    if (IsStopped()) {
        LDebug::Warning("暂停下载 ", m_url, {}, 2);
        return eResHttpLoadStateType::eHttpStop;
    }
    LDebug::Warning("下载失败" + m_url + " ,error:", m_error, ", 切换CDN重试", 2);
    DataConfig::SwitchDynamicResDownLoadUrl(m_mirrors.size());
    m_url = DynamicResource::CurrentUrl(m_mirrors);
    if (m_url.empty()) {
        LDebug::Warning("下载失败, fullUrl is null ", {}, {}, 2);
        return eResHttpLoadStateType::eHttpError;
    }
    return eResHttpLoadStateType::eHttpTryAgain;
}

std::optional<int64_t> HttpFileDownload::GetFileContentLength() {
    // The first nonzero answer, even -1, is kept for all later attempts and servers. A length of 0
    // is asked for again.
    if (m_nTotalSize != 0) {
        return m_nTotalSize.load();
    }
    runtime::HttpRequest request = CreateHttp();
    // Refusing the response at its head avoids transferring the body, so success is judged by the
    // status and not by the error.
    request.onHead = [](const runtime::HttpResponse&) { return false; };
    const runtime::HttpResponse response = runtime::Fetch(request);
    m_status = response.status;
    if (response.status != 200) {
        const std::string reason = response.status == 0 ? response.error : "HTTP " + runtime::ToText(response.status);
        LDebug::Warning(reason, "---", m_url, 2);
        return std::nullopt;
    }
    return m_nTotalSize = response.contentLength;
}

int32_t HttpFileDownload::GetTimeout() const {
    const auto failures = m_mapTryNums.find(m_url);
    // The count grows after a failure, so the sixth try of a URL gets the long limit, for its
    // length request as well as its body, and the seventh returns to the short one.
    if (failures == m_mapTryNums.end() || failures->second % 10 != 5) {
        return s_timeout;
    }
    LDebug::Warning("第" + runtime::ToText(failures->second) + "次尝试, 设置超时为", s_longTimeout, "秒", 2);
    return s_longTimeout;
}

runtime::HttpRequest HttpFileDownload::CreateHttp() const {
    runtime::HttpRequest request;
    request.url = m_url;
    request.https10 = true;
    request.keepHttps = true;
    request.useProxy = false;
    request.stallMilliseconds = GetTimeout();
    // The request points into this object, which must therefore outlive the `Fetch` call.
    request.abort = &m_abort;
    return request;
}

bool HttpFileDownload::IsStopped() const {
    // The shared stop switch counts only while `DataConfig` permits it. Unlike `m_abort` it is not
    // passed to the request, so it takes effect at the next written piece or pause.
    return m_abort || (DataConfig::s_vDynamicResCanStopDownLoad && DownLoadHelperManager::s_bStopHttps);
}

}  // namespace LightQz
