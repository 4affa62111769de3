/*
 * Downloads one file with retries, in a routine that yields while a request runs. Each round
 * builds a request for the current address, waits for it, and either hands it to the handler or
 * turns to the next server. The address, counters and current request live in the object, so
 * progress queries and disposal act on the attempt in progress.
 */
#include "host/util/NativeWebRequestDecorator.h"

#include "host/config/BuildConfig.h"
#include "host/util/Md5.h"
#include "host/util/UpdateDownload.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/net/WebRequest.h"

namespace ZUroz {

bool ListedFile::Matches(std::string_view digest) const {
    // Without the first test, an empty digest would equal an empty listed MD5.
    return !digest.empty() && runtime::text::EqualNoCase(digest, runtime::text::Trim(md5));
}

std::shared_ptr<NativeWebRequestDecorator> NativeWebRequestDecorator::Get(std::string_view url, int32_t tryNumMax,
                                                                          int32_t timeout) {
    const std::shared_ptr<NativeWebRequestDecorator> download(new NativeWebRequestDecorator);
    download->_url = url;
    download->_tryNumMax = tryNumMax;
    download->TimeOutWait = timeout;
    return download;
}

runtime::Steps NativeWebRequestDecorator::SendWebRequest(OnFirstLoaderHandler handler) {
    // The pointer is passed by value into the coroutine, which therefore owns a share of the
    // object until it ends.
    return Download(shared_from_this(), std::move(handler));
}

runtime::Steps NativeWebRequestDecorator::Download(std::shared_ptr<NativeWebRequestDecorator> self,
                                                   OnFirstLoaderHandler handler) {
    for (;;) {
        if (self->_tryNum > 0) {
            co_yield runtime::NextFrame();
            co_yield runtime::NextFrame();
        }
        if (self->_isDispose) {
            co_return;
        }
        const std::shared_ptr<runtime::WebRequest> request = runtime::WebRequest::Create(self->NextRequest());
        self->_webRequest = request;
        request->Send();
        co_yield runtime::UntilDone(request);
        // The object may have been disposed of during the wait, in which case the handler must not
        // run.
        if (self->_isDispose) {
            co_return;
        }
        if (request->Failed()) {
            runtime::Log::Error("download error," + request->Error() + " url = " + self->_url +
                                " tryNum = " + runtime::ToText(self->_tryNum));
            self->_url = BuildConfig::ReplaceNextResUrl(self->_url);
            const bool stalled = request->TimedOut() && self->TimeOutWait == 0;
            // With a maximum of 2, the counter may reach 1 and 2, which makes three attempts.
            if (++self->_tryNum <= self->_tryNumMax && !stalled) {
                continue;
            }
        } else if (!self->listed.md5.empty()) {
            self->_digest = Md5::OfBytes(request->Bytes());
            // With three servers, two damaged copies lead to another attempt and the third goes to
            // the handler despite its digest. `_tryNumMax` does not limit these attempts, but they
            // raise `_tryNum` and so leave fewer retries for failed requests.
            if (!self->listed.Matches(self->_digest) &&
                ++self->_damagedCopies < BuildConfig::GetCDNUrlByAreaType().size()) {
                runtime::Log::Error("The file is damaged, so the next server is asked: " + self->_url);
                self->_url = BuildConfig::ReplaceNextResUrl(self->_url);
                ++self->_tryNum;
                continue;
            }
        }
        if (handler) {
            handler(*request);
        }
        co_return;
    }
}

runtime::HttpRequest NativeWebRequestDecorator::NextRequest() const {
    runtime::HttpRequest request;
    request.url = _url;
    request.keepHttps = true;
    request.maxBytes = UpdateDownload::MaxSize(listed.size);
    request.stallMilliseconds = TimeOutWait > 0 ? TimeOutWait * 1000 : UpdateDownload::s_stallMilliseconds;
    return request;
}

bool NativeWebRequestDecorator::IsDone() const {
    return _webRequest == nullptr || _webRequest->Done();
}

float NativeWebRequestDecorator::downloadProgress() const {
    return _webRequest != nullptr ? _webRequest->Progress() : 0;
}

void NativeWebRequestDecorator::Dispose() {
    _isDispose = true;
    if (_webRequest != nullptr) {
        _webRequest->Release();
    }
}

}  // namespace ZUroz
