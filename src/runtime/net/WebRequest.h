#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/net/HttpClient.h"

namespace runtime {

class AudioClip;
class Bundle;
class Texture2D;
struct Wait;

/// An asynchronous HTTP request that completes on the main thread, in step 3 of a frame. Once sent, it keeps itself
/// alive until it completes. The response stays readable for as long as the object exists.
class WebRequest : public std::enable_shared_from_this<WebRequest> {
public:
    /// For full control. The callbacks of the request run on a worker thread; its `abort` and `onProgress` are
    /// replaced.
    static std::shared_ptr<WebRequest> Create(HttpRequest request);
    static std::shared_ptr<WebRequest> Get(std::string_view url);
    /// For `TakeTexture`. The request fails if the body is no image, or one from the network with a side above this
    /// size: a few bytes from a stranger could otherwise take up a gigabyte.
    static constexpr int32_t kMaxWebImageSize = 4096;
    static std::shared_ptr<WebRequest> GetImage(std::string_view url);
    static std::shared_ptr<WebRequest> Head(std::string_view url);
    static std::shared_ptr<WebRequest> Post(std::string_view url, std::vector<uint8_t> body,
                                            std::string_view contentType);
    struct FormPart {
        std::string name;
        std::vector<uint8_t> bytes;
        std::string fileName;  // empty for a plain field
        std::string contentType;
    };
    static std::shared_ptr<WebRequest> PostForm(std::string_view url, const std::vector<FormPart>& parts);
    struct FormField {
        std::string name;
        std::string value;
    };
    /// Posts the fields as "application/x-www-form-urlencoded".
    static std::shared_ptr<WebRequest> PostFields(std::string_view url, const std::vector<FormField>& fields);
    static std::shared_ptr<WebRequest> Put(std::string_view url, std::vector<uint8_t> body,
                                           std::string_view contentType);
    ~WebRequest();

    void SetHeader(std::string_view name, std::string_view value);
    /// Sends the request, at most once. After `Release`, `onDone` is never called. `onDone` itself may call `Release`.
    void Send(Delegate<void(WebRequest&)> onDone = {});
    void Release();

    bool Done() const;       // completed or released
    float Progress() const;  // 0 to 1
    int32_t Status() const;
    bool IsHttpError() const;  // 400 and up
    bool IsNetworkError() const;
    bool TimedOut() const { return response_.timedOut; }
    bool Failed() const { return IsNetworkError() || IsHttpError(); }
    /// Turns a finished request into a failed one, for example because its body could not be stored.
    void SetError(std::string error) { response_.error = std::move(error); }
    std::string Error() const;
    const std::string& Url() const;
    const std::vector<uint8_t>& Bytes() const;
    /// The body in UTF-8, converted from the character set that the response declares.
    std::string Text() const;
    std::string Header(std::string_view name) const;
    /// The image of a `GetImage` as a new texture. Null if the request failed or the image has been taken.
    Texture2D* TakeTexture();
    /// The body as a new bundle, which the caller must unload. Null when the request failed or the body is no bundle.
    Bundle* AsBundle() const;
    /// The body as a new clip. Null if it is not a WAV, Ogg or FLAC file.
    AudioClip* AsAudioClip() const;

    /// Step 3 of the frame: calls the handlers of completed requests.
    static void Deliver();
    /// Aborts all pending requests without calling their handlers. Used by tests and at exit.
    static void Reset();

private:
    struct Shared;
    class Waiting;
    explicit WebRequest(HttpRequest request);

    std::shared_ptr<Shared> shared_;  // shared with the worker thread
    HttpResponse response_;
    Delegate<void(WebRequest&)> onDone_;
    bool sent_ = false;
    bool done_ = false;
    bool released_ = false;
};

/// For routines: `co_yield UntilDone(request);`. A released request counts as done.
Wait UntilDone(const std::shared_ptr<WebRequest>& request);

}  // namespace runtime
