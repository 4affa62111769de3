#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "runtime/core/Delegate.h"
#include "runtime/scene/Routine.h"

namespace runtime {
class WebRequest;
struct HttpRequest;
}  // namespace runtime

namespace ZUroz {

/// Receives the last request of a download, whether it succeeded or not.
using OnFirstLoaderHandler = runtime::Delegate<void(runtime::WebRequest&)>;

/// What a version list says about a file. It is empty for a file that no list names.
struct ListedFile {
    /// Whether `digest` is the listed MD5. Without a list, no digest is.
    bool Matches(std::string_view digest) const;

    int64_t size = 0;  // in bytes
    std::string md5;
};

/// One download of the loading screen's loader. After each failure it tries the next resource server, unless the
/// player has already waited for a download that stalled. A file without its listed MD5 is a failure too, until each
/// server has been asked.
class NativeWebRequestDecorator : public std::enable_shared_from_this<NativeWebRequestDecorator> {
public:
    /// The download makes at most `tryNumMax` + 1 attempts. Each fails after `timeout` seconds without a byte, or after
    /// those of `UpdateDownload` if it is 0.
    static std::shared_ptr<NativeWebRequestDecorator> Get(std::string_view url, int32_t tryNumMax, int32_t timeout);

    /// Returns the routine that downloads; the caller starts it on a behaviour of its own. The routine keeps this
    /// object alive and calls the handler exactly once, unless `Dispose` comes first.
    runtime::Steps SendWebRequest(OnFirstLoaderHandler handler);

    /// True before the first attempt and whenever the current attempt has ended.
    bool IsDone() const;
    float downloadProgress() const;
    /// The MD5 of the file that the handler receives, if `listed` has one. Otherwise empty.
    const std::string& Digest() const { return _digest; }
    /// The request of the current attempt; null before the first one.
    runtime::WebRequest* request() const { return _webRequest.get(); }
    /// Ends the download. The handler may call it.
    void Dispose();

    int32_t TimeOutWait = 0;
    ListedFile listed;

private:
    NativeWebRequestDecorator() = default;
    runtime::HttpRequest NextRequest() const;
    static runtime::Steps Download(std::shared_ptr<NativeWebRequestDecorator> self, OnFirstLoaderHandler handler);

    std::string _url;
    std::shared_ptr<runtime::WebRequest> _webRequest;
    std::string _digest;
    int32_t _tryNum = 0;
    int32_t _tryNumMax = 6;
    std::size_t _damagedCopies = 0;
    bool _isDispose = false;
};

}  // namespace ZUroz
