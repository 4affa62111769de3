#include "host/util/HttpUtils.h"

#include <algorithm>
#include <atomic>
#include <mutex>

#include "host/platform/PhoneInterface.h"
#include "host/util/FileUtils.h"
#include "host/util/Secrets.h"
#include "runtime/core/Encoding.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {

using runtime::WebRequest;

/// What the main thread and the pool threads both use.
struct HttpUtils::Shared {
    void Queue(Action action) {
        const std::lock_guard lock(mutex);
        if (action && std::ranges::find(actions, action) == actions.end()) {
            actions.push_back(std::move(action));
        }
    }

    std::mutex mutex;
    std::vector<Action> actions;
    /// Ends the posts in flight, so that a silent server cannot delay the end of the process.
    std::atomic<bool> abort = false;
};

namespace {

const runtime::Described<HttpUtils> describedHttpUtils;

constexpr std::string_view kFormContentType = "application/x-www-form-urlencoded;charset=";

runtime::Steps AwaitRequest(std::shared_ptr<WebRequest> request, HttpUtils::RequestCallback onDone) {
    request->Send();
    co_yield runtime::UntilDone(request);
    if (onDone) {
        onDone(*request);
    }
}

std::string FailureText(const runtime::HttpResponse& response) {
    return !response.error.empty() ? response.error : "The server answered " + runtime::ToText(response.status) + ".";
}

/// Blocks until the server has answered, and returns the body of the response.
std::string PostAndWait(std::string_view url, std::string_view body, const std::string& contentType,
                        const std::atomic<bool>* abort) {
    runtime::HttpRequest request = HttpUtils::CreateHttp(url);
    request.method = "POST";
    request.https10 = false;
    request.headers["Content-Type"] = contentType;
    request.body.assign(body.begin(), body.end());
    request.stallMilliseconds = 100000;
    request.abort = abort;
    const runtime::HttpResponse response = runtime::Fetch(request);
    if (!response.Ok()) {
        throw runtime::IoError(FailureText(response));
    }
    return {response.body.begin(), response.body.end()};
}

void LogShortPostData(const std::string& prefix, std::string_view paramData) {
    if (runtime::text::Length(paramData) < 500) {
        runtime::Log::Information(prefix + HideSecrets(paramData));
    }
}

}  // namespace

HttpUtils::HttpUtils() : shared_(std::make_shared<Shared>()) {}

void HttpUtils::Describe(runtime::TypeInfo<HttpUtils>& type) {
    type.Name("ZUroz.Util.HttpUtils").Base<runtime::Behaviour>();
}

HttpUtils& HttpUtils::Inst() {
    if (_inst == nullptr) {
        runtime::Node* game = runtime::Node::Find("Game");
        if (game == nullptr) {
            throw runtime::NullReferenceError("HttpUtils needs the scene node \"Game\".");
        }
        _inst = game->GetOrAdd<HttpUtils>();
    }
    return *_inst;
}

void HttpUtils::OnQuit() {
    shared_->abort = true;
}

void HttpUtils::OnNodeDestroyed() {
    if (_inst == this) {
        _inst = nullptr;
    }
    pendingPosts_.clear();
    shared_->abort = true;
    // The actions can hold references to runtime objects, which a pool thread must not be the last to release.
    std::vector<Action> dropped;
    const std::lock_guard lock(shared_->mutex);
    dropped.swap(shared_->actions);
}

void HttpUtils::Send(std::shared_ptr<WebRequest> request, RequestCallback onDone) {
    runtime::StartRoutine(this, AwaitRequest(std::move(request), std::move(onDone)));
}

void HttpUtils::Get(std::string_view url, GetCallback actionResult, runtime::Value parm) {
    Send(WebRequest::Get(url), [actionResult, parm](WebRequest& request) {
        if (actionResult) {
            actionResult(request, parm);
        }
        request.Release();
    });
}

void HttpUtils::GetTexture(std::string_view url, runtime::Delegate<void(runtime::Texture2D*)> actionResult) {
    Send(WebRequest::Get(url), [actionResult](WebRequest& request) {
        if (actionResult) {
            actionResult(request.AsTexture());
        }
    });
}

void HttpUtils::GetTextureStr(std::string_view url,
                              runtime::Delegate<void(const std::string&, runtime::Texture2D*)> actionResult) {
    Send(WebRequest::Get(url), [actionResult](WebRequest& request) {
        if (actionResult) {
            actionResult(request.Url(), request.AsTexture());
        }
    });
}

void HttpUtils::GetAssetBundle(std::string_view url, runtime::Delegate<void(runtime::Bundle*)> actionResult) {
    Send(WebRequest::Get(url), [actionResult](WebRequest& request) {
        if (actionResult) {
            actionResult(request.AsBundle());
        }
    });
}

void HttpUtils::GetAudioClip(std::string_view url, runtime::Delegate<void(runtime::AudioClip*)> actionResult) {
    Send(WebRequest::Get(url), [actionResult](WebRequest& request) {
        if (runtime::AudioClip* clip = actionResult ? request.AsAudioClip() : nullptr) {
            actionResult(clip);
        }
        request.Release();
    });
}

void HttpUtils::Post(std::string_view url, const std::vector<WebRequest::FormPart>& parts,
                     RequestCallback actionResult) {
    Send(WebRequest::PostForm(url, parts), std::move(actionResult));
}

void HttpUtils::Post(std::string_view url, const std::vector<WebRequest::FormField>& fields,
                     RequestCallback actionResult) {
    Send(WebRequest::PostFields(url, fields), std::move(actionResult));
}

void HttpUtils::Put(std::string_view url, std::vector<uint8_t> contentBytes, runtime::Delegate<void(bool)> actionResult,
                    std::string_view contentType) {
    Send(WebRequest::Put(url, std::move(contentBytes), contentType), [actionResult](WebRequest& request) {
        if (actionResult) {
            actionResult(!request.Failed());
        }
    });
}

void HttpUtils::DownloadFile(std::string_view url, std::string_view filePath, RequestCallback actionResult,
                             bool isShowErr, bool isCreateFile) {
    const std::shared_ptr<WebRequest> download = WebRequest::Get(url);
    download->SetTimeout(30);
    Send(download, [path = std::string(filePath), actionResult, isShowErr, isCreateFile](WebRequest& request) {
        if (request.Failed()) {
            if (isShowErr) {
                runtime::Log::Error("_DownloadFile：" + HideSecrets(request.Url()) + "  \n Error:" + request.Error());
            }
        } else if (isCreateFile && !FileUtils::CreateFile(path, "", request.Bytes())) {
            request.SetError("Cannot write " + path);
        }
        if (actionResult) {
            actionResult(request);
        }
    });
}

void HttpUtils::PostWebRequestAsync(std::string_view postUrl, std::string_view paramData,
                                    std::optional<std::string> contentType, std::optional<std::string> encoding,
                                    std::optional<std::string> responseEncoding, PostCallback actionResult,
                                    runtime::Value callParam) {
    const std::string charset = encoding.value_or("utf-8");
    std::string body = runtime::text::Encode(paramData, charset);
    const int64_t id = actionResult ? ++lastPostId_ : 0;
    if (id != 0) {
        pendingPosts_[id] = {std::move(actionResult), std::move(callParam)};
    }
    runtime::ThreadPool::Queue([this, id, shared = shared_, url = std::string(postUrl), data = std::string(paramData),
                                body = std::move(body),
                                type = contentType.value_or(std::string(kFormContentType) + charset),
                                responseCharset = responseEncoding.value_or("utf-8")] {
        std::string response, error;
        try {
            response = runtime::text::Decode(PostAndWait(url, body, type, &shared->abort), responseCharset);
            if (id != 0) {
                runtime::Log::Information("PostWebRequestAsync Data " + HideSecrets(response));
                LogShortPostData("PostWebRequestAsync Result ", data);
            }
        } catch (const std::exception& failure) {
            error = "url:" + url + " error:" + failure.what();
            runtime::Log::Information(std::string("PostWebRequestAsync Error ") + failure.what());
            LogShortPostData("PostWebRequestAsync Error data ", data);
        }
        if (id != 0) {
            // Only the update of this behaviour runs the action, so `this` is alive then.
            shared->Queue([this, id, response, error] { FinishPost(id, response, error); });
        }
    });
}

void HttpUtils::FinishPost(int64_t id, const std::string& response, const std::string& error) {
    if (const auto post = pendingPosts_.extract(id)) {
        post.mapped().actionResult(response, error, post.mapped().callParam);
    }
}

runtime::HttpRequest HttpUtils::CreateHttp(std::string_view url) {
    const std::string scheme = runtime::text::ToLower(url.substr(0, 8));
    if (!scheme.starts_with("http://") && scheme != "https://") {
        throw runtime::NotSupportedError("This is no http or https address: " + std::string(url));
    }
    runtime::HttpRequest request;
    request.url = url;
    request.https10 = true;
    return request;
}

int64_t HttpUtils::GetFileContentLength(std::string_view url) {
    try {
        runtime::HttpRequest request = CreateHttp(url);
        request.totalMilliseconds = 1000;
        request.onBlock = [](std::span<const uint8_t>) { return false; };
        runtime::HttpResponse response = runtime::Fetch(request);
        // The abort at the first block is reported as an error, so only the status tells whether the headers arrived.
        if (response.status / 100 != 2) {
            throw runtime::IoError(FailureText(response));
        }
        return runtime::ParseInt64(response.headers["content-length"]).value_or(0);
    } catch (const runtime::Error& error) {
        runtime::Log::Error(error.what());
        return 0;
    }
}

std::string HttpUtils::PostWebRequest(std::string_view postUrl, std::string_view paramData) {
    const std::string body = "IMEI:" + PhoneInterface::GetIMEI() + "\n" + std::string(paramData);
    return PostAndWait(postUrl, body, std::string(kFormContentType) + "UTF-8", nullptr);
}

void HttpUtils::CallLaterLock(Action action) {
    shared_->Queue(std::move(action));
}

void HttpUtils::RemoveCallLaterLock(const Action& action) {
    const std::lock_guard lock(shared_->mutex);
    std::erase(shared_->actions, action);
}

void HttpUtils::Update() {
    // The actions run without the lock, so they may queue further ones, which run in the next frame.
    std::vector<Action> due;
    {
        const std::lock_guard lock(shared_->mutex);
        due.swap(shared_->actions);
    }
    for (const Action& action : due) {
        try {
            action();
        } catch (...) {
            runtime::Log::Caught("HttpUtils action");
        }
    }
}

}  // namespace ZUroz
