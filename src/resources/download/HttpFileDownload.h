#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace runtime {
struct HttpRequest;
}

namespace LightQz {

enum class eResHttpLoadStateType : int32_t;

/// The blocking part of `URLLoaderHttp`: downloads one file to disk, resumes a partial file with a range request, and
/// after every failure tries the next server, without limit and with growing pauses. It gives up if no server has the
/// file, or if it cannot be stored. It obeys the speed limit `GlobalConfig::s_nDownloadSpeed` and the stop switch
/// `DownLoadHelperManager::s_bStopHttps`. The caller compares the digest, since a file of the right length counts as
/// complete.
class HttpFileDownload {
public:
    /// Time limits in milliseconds for the response and for each read. The long one applies after the 5th, 15th, 25th
    /// and so on failure of a URL.
    static inline int32_t s_timeout = 3000, s_longTimeout = 10000;

    /// `mirrors` has the file's URL on each server, indexed by `DataConfig::s_nCurUseHttpUrl`. A file that grows far
    /// beyond `listedSize` bytes is deleted, and is not tried again.
    HttpFileDownload(std::string url, std::vector<std::string> mirrors, std::string savePath, int64_t listedSize = 0);

    /// Returns when the file is complete, or the download has given up, was stopped or has no URL or path.
    void Run();

    // Any thread, while it runs.
    void Abort() { m_abort = true; }
    float Progress() const { return m_fProgress; }
    int64_t TotalSize() const { return m_nTotalSize; }

    // After `Run`. Exactly one of them is empty.
    const std::string& Error() const { return m_error; }
    const std::string& Digest() const { return m_digest; }
    /// Why the file could not be stored, if that has ended the download.
    const std::string& StorageError() const { return m_storageError; }

private:
    class Attempt;

    eResHttpLoadStateType DownLoadFile();
    eResHttpLoadStateType TryDownloadFileAgain();
    int64_t LocalSize() const;
    void Complete();
    /// Nothing if the request fails, and -1 if the answer has no length.
    std::optional<int64_t> GetFileContentLength();
    int32_t GetTimeout() const;
    runtime::HttpRequest CreateHttp() const;
    bool IsStopped() const;

    std::string m_url;
    const std::vector<std::string> m_mirrors;
    const std::string m_savePath;
    const int64_t m_maxSize;
    std::map<std::string, int32_t> m_mapTryNums;  // failures by URL
    int32_t m_failures = 0;
    int32_t m_status = 0;            // of the latest answer in the current attempt
    std::size_t m_missingInRow = 0;  // the latest attempts whose server does not have the file
    std::string m_error;
    std::string m_digest;
    std::string m_storageError;
    std::atomic<int64_t> m_nTotalSize = 0;  // 0 until a server has answered, -1 when it gave no length
    std::atomic<float> m_fProgress = 0;
    std::atomic<bool> m_abort = false;
};

}  // namespace LightQz
