#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"
#include "runtime/net/WebRequest.h"
#include "runtime/scene/Component.h"

namespace ZUroz {

/// The client's general HTTP helper, a behaviour on the node "Game". The click stream, the build configuration, the
/// start-up steps and the Lua bridges send their requests through it. Every callback runs on the main thread and may be
/// empty. A callback that keeps its request takes `shared_from_this()` of it.
class HttpUtils : public runtime::Behaviour {
public:
    using RequestCallback = runtime::Delegate<void(runtime::WebRequest&)>;
    using GetCallback = runtime::Delegate<void(runtime::WebRequest&, const runtime::Value& parm)>;
    /// One of the two strings is empty.
    using PostCallback =
        runtime::Delegate<void(const std::string& response, const std::string& error, const runtime::Value& callParam)>;
    using Action = runtime::Delegate<void()>;

    /// Adds the behaviour to the node "Game" on first use. Throws NullReferenceError when there is no such node.
    static HttpUtils& Inst();

    // These requests return at once and call back after a failure too. Plain paths and "file://" addresses read files.
    void Get(std::string_view url, GetCallback actionResult, runtime::Value parm = {});
    /// The texture is null after a failure.
    void GetTexture(std::string_view url, runtime::Delegate<void(runtime::Texture2D*)> actionResult);
    void GetTextureStr(std::string_view url,
                       runtime::Delegate<void(const std::string& url, runtime::Texture2D*)> actionResult);
    /// The bundle is null after a failure. The callback must unload it.
    void GetAssetBundle(std::string_view url, runtime::Delegate<void(runtime::Bundle*)> actionResult);
    /// Calls back only on success. The format, WAV, Ogg or FLAC, is detected from the content.
    void GetAudioClip(std::string_view url, runtime::Delegate<void(runtime::AudioClip*)> actionResult);
    /// Posts the parts as "multipart/form-data".
    void Post(std::string_view url, const std::vector<runtime::WebRequest::FormPart>& parts,
              RequestCallback actionResult);
    /// Posts the fields as "application/x-www-form-urlencoded".
    void Post(std::string_view url, const std::vector<runtime::WebRequest::FormField>& fields,
              RequestCallback actionResult);
    void Put(std::string_view url, std::vector<uint8_t> contentBytes, runtime::Delegate<void(bool)> actionResult,
             std::string_view contentType);
    /// Gives up after 30 seconds without a byte. With `isCreateFile` the body is written to `filePath`; when that
    /// fails, the callback receives a failed request.
    void DownloadFile(std::string_view url, std::string_view filePath, RequestCallback actionResult, bool isShowErr,
                      bool isCreateFile);

    /// Posts the text. The content type defaults to form data, and both encodings to "utf-8".
    void PostWebRequestAsync(std::string_view postUrl, std::string_view paramData,
                             std::optional<std::string> contentType = {}, std::optional<std::string> encoding = {},
                             std::optional<std::string> responseEncoding = {}, PostCallback actionResult = {},
                             runtime::Value callParam = {});

    /// Returns a request for `runtime::Fetch`. Throws NotSupportedError unless the address is http or https.
    static runtime::HttpRequest CreateHttp(std::string_view url);
    /// Blocks for at most a second. Returns the length that the server announces, or logs the failure and returns 0.
    static int64_t GetFileContentLength(std::string_view url);
    /// Blocks until the server has answered. Posts a line with the device id followed by `paramData` and returns the
    /// response. Throws IoError after a failure.
    static std::string PostWebRequest(std::string_view postUrl, std::string_view paramData);
    /// Returns a line with the device id, followed by the text.
    static std::string WithDeviceId(std::string_view text);

    /// Queues the action for the next update, unless it is queued already. Any thread may queue an action that is not
    /// bound to a runtime object.
    void CallLaterLock(Action action);
    void RemoveCallLaterLock(const Action& action);

    void Update() override;

    static void Describe(runtime::TypeInfo<HttpUtils>& type);

private:
    void OnNodeDestroyed() override;
    void Send(std::shared_ptr<runtime::WebRequest> request, RequestCallback onDone);

    static inline HttpUtils* _inst = nullptr;

    std::mutex mutex_;
    std::vector<Action> actions_;  // guarded by the mutex
};

}  // namespace ZUroz
