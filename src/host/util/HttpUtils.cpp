/*
 * Runs web requests through one component on the scene node "Game". The callback operations build
 * a WebRequest and hand it to Send, whose routine sends it, waits until it is done and then calls
 * back. PostWebRequest and GetFileContentLength use runtime::Fetch instead and return the result
 * directly, so their caller waits. Actions queued with CallLaterLock are run by Update, which is
 * also how PostWebRequestAsync reports an address it cannot use.
 */
#include "host/util/HttpUtils.h"

#include <algorithm>

#include "host/platform/PhoneInterface.h"
#include "host/util/FileUtils.h"
#include "host/util/Secrets.h"
#include "runtime/core/Encoding.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {

using runtime::WebRequest;

namespace {

const runtime::Described<HttpUtils> describedHttpUtils;

constexpr std::string_view kFormContentType = "application/x-www-form-urlencoded;charset=";

// Both parameters are taken by value because the routine outlives the call that starts it; its
// frame keeps the request and the callback alive across the wait. The callback also runs for a
// failed request and has to check for that itself.
runtime::Steps AwaitRequest(std::shared_ptr<WebRequest> request, HttpUtils::RequestCallback onDone) {
    request->Send();
    co_yield runtime::UntilDone(request);
    if (onDone) {
        onDone(*request);
    }
}

std::string FailureText(const runtime::HttpResponse& response) {
    // A status of 400 or more is an answer from the server, so 404 gives "The server answered
    // 404." Below that, the text comes from the transfer itself.
    return response.status < 400 ? response.error : "The server answered " + runtime::ToText(response.status) + ".";
}

// The body must already be encoded in the character set that `contentType` names. An address that
// is neither http nor https makes CreateHttp throw NotSupportedError.
runtime::HttpRequest MakePost(std::string_view url, std::string_view body, const std::string& contentType) {
    runtime::HttpRequest request = HttpUtils::CreateHttp(url);
    request.method = "POST";
    // CreateHttp switches this on, so it has to be cleared after that call.
    request.https10 = false;
    request.headers["Content-Type"] = contentType;
    request.body.assign(body.begin(), body.end());
    return request;
}

/// Throws ArgumentError for an unknown character set.
std::string DecodedBody(const WebRequest& request, const std::string& charset) {
    const std::string bytes(request.Bytes().begin(), request.Bytes().end());
    // The body of a failed request is not decoded, so an unknown character set goes unnoticed in
    // that case.
    return request.Failed() ? "" : runtime::text::Decode(bytes, charset);
}

/// Logs a failure and returns false, so that the request's callback is still called.
bool SaveBody(const WebRequest& request, const std::string& path) {
    try {
        // The whole path goes in as the first part, with an empty file name. CreateFile already
        // turns an IoError into false, so only the error for a path without "/" is left to catch.
        return FileUtils::CreateFile(path, "", request.Bytes());
    } catch (const runtime::ArgumentError& error) {
        runtime::Log::Error(error.what());
        return false;
    }
}

void LogShortPostData(const std::string& prefix, std::string_view paramData) {
    // Data with a length of 500 or more is left out of the log altogether, not shortened.
    if (runtime::text::Length(paramData) < 500) {
        runtime::Log::Information(prefix + HideSecrets(paramData));
    }
}

}  // namespace

void HttpUtils::Describe(runtime::TypeInfo<HttpUtils>& type) {
    type.Name("ZUroz.Util.HttpUtils").Base<runtime::Behaviour>();
}

// The component is looked up or added on the first call and then remembered. The node "Game" must
// exist by that time.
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

void HttpUtils::OnNodeDestroyed() {
    // Forgetting the instance keeps Inst from returning a destroyed component; the next call looks
    // for the node again. The comparison keeps another instance from clearing the pointer.
    if (_inst == this) {
        _inst = nullptr;
    }
}

// The request moves into the routine, so callers need not hold on to it.
void HttpUtils::Send(std::shared_ptr<WebRequest> request, RequestCallback onDone) {
    runtime::StartRoutine(this, AwaitRequest(std::move(request), std::move(onDone)));
}

void HttpUtils::Get(std::string_view url, GetCallback actionResult, runtime::Value parm) {
    Send(WebRequest::Get(url), [actionResult, parm](WebRequest& request) {
        if (actionResult) {
            actionResult(request, parm);
        }
        // The request is released right after the callback, so the callback must copy whatever it
        // wants to keep. `parm` is handed back unchanged, which lets the caller tell its requests
        // apart.
        request.Release();
    });
}

void HttpUtils::GetTexture(std::string_view url, runtime::Delegate<void(runtime::Texture2D*)> actionResult) {
    Send(WebRequest::GetImage(url), [actionResult](WebRequest& request) {
        if (actionResult) {
            actionResult(request.TakeTexture());
        }
    });
}

void HttpUtils::GetTextureStr(std::string_view url,
                              runtime::Delegate<void(const std::string&, runtime::Texture2D*)> actionResult) {
    Send(WebRequest::GetImage(url), [actionResult](WebRequest& request) {
        if (actionResult) {
            // The address goes along with the picture, so one callback can serve several
            // downloads.
            actionResult(request.Url(), request.TakeTexture());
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
        // The clip is only created when somebody wants it. Without a clip the callback is not
        // called at all, so a caller cannot wait for it as a sign that the request has ended.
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
    runtime::HttpRequest download;
    download.url = url;
    // This limits a standstill to 30 seconds. No limit for the whole transfer is set here, so a
    // large file may take longer as long as data keeps coming.
    download.stallMilliseconds = 30000;
    // The path is copied into the callback because the text behind `filePath` may be gone when the
    // download ends.
    Send(WebRequest::Create(std::move(download)), [path = std::string(filePath), actionResult, isShowErr,
                                                   isCreateFile](WebRequest& request) {
        if (request.Failed()) {
            if (isShowErr) {
                runtime::Log::Error("_DownloadFile：" + HideSecrets(request.Url()) + "  \n Error:" + request.Error());
            }
        } else if (isCreateFile && !SaveBody(request, path)) {
            // A failed write is stored as the request's error, so the callback finds it in the
            // same place as a failed transfer. `isShowErr` governs only the log entry for the
            // transfer.
            request.SetError("Cannot write " + path);
        }
        if (actionResult) {
            actionResult(request);
        }
    });
}

// Success and failure both end in `finish`, which logs the outcome and calls back with the
// response, the error text and `callParam`. An empty error text means success.
void HttpUtils::PostWebRequestAsync(std::string_view postUrl, std::string_view paramData,
                                    std::optional<std::string> contentType, std::optional<std::string> encoding,
                                    std::optional<std::string> responseEncoding, PostCallback actionResult,
                                    runtime::Value callParam) {
    const std::string charset = encoding.value_or("utf-8");
    const std::string body = runtime::text::Encode(paramData, charset);
    // Everything is captured by value, since `finish` runs after this method has returned.
    const auto finish = [actionResult, callParam, url = std::string(postUrl), data = std::string(paramData)](
                            const std::string& response, const std::string& failure) {
        if (!failure.empty()) {
            runtime::Log::Information("PostWebRequestAsync Error " + failure);
            LogShortPostData("PostWebRequestAsync Error data ", data);
        } else if (actionResult) {
            runtime::Log::Information("PostWebRequestAsync Data " + HideSecrets(response));
            LogShortPostData("PostWebRequestAsync Result ", data);
        }
        if (actionResult) {
            actionResult(response, failure.empty() ? "" : "url:" + url + " error:" + failure, callParam);
        }
    };
    const auto onDone = [finish, responseCharset = responseEncoding.value_or("utf-8")](WebRequest& request) {
        std::string response, failure = request.Error();
        try {
            response = DecodedBody(request, responseCharset);
        } catch (const runtime::ArgumentError& error) {
            // An unknown response character set counts as a failure even though the transfer
            // worked, and the response stays empty.
            failure = error.what();
        }
        finish(response, failure);
    };
    try {
        const std::string type = contentType.value_or(std::string(kFormContentType) + charset);
        Send(WebRequest::Create(MakePost(postUrl, body, type)), onDone);
    } catch (const runtime::NotSupportedError& error) {
        // The callback is put off until Update, so it does not run inside this call, where the
        // caller may not be ready for it.
        CallLaterLock([finish, text = std::string(error.what())] { finish("", text); });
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

// Waits for the answer, with one second set as the limit for the whole request. The result is 0
// for a failure as well as for a length that the server does not give, so 0 does not prove that
// the file is empty.
int64_t HttpUtils::GetFileContentLength(std::string_view url) {
    try {
        runtime::HttpRequest request = CreateHttp(url);
        request.keepHttps = true;
        request.totalMilliseconds = request.responseMilliseconds = 1000;
        request.stallMilliseconds = 500;
        std::optional<int64_t> length;
        request.onHead = [&length](const runtime::HttpResponse& head) {
            if (head.status < 400) {
                length = std::max<int64_t>(head.contentLength, 0);
            }
            return false;  // the body is not needed
        };
        const runtime::HttpResponse response = runtime::Fetch(request);
        // `length` decides about success and not `response`, because the transfer was stopped on
        // purpose after the head.
        if (length) {
            return *length;
        }
        runtime::Log::Error(HideSecrets(url) + ": " + FailureText(response));
    } catch (const runtime::NotSupportedError& error) {
        runtime::Log::Error(error.what());
    }
    return 0;
}

// Waits for the answer and throws IoError when it is not a success. The body comes back as raw
// bytes, without any conversion of its character set.
std::string HttpUtils::PostWebRequest(std::string_view postUrl, std::string_view paramData) {
    const runtime::HttpResponse response =
        runtime::Fetch(MakePost(postUrl, WithDeviceId(paramData), std::string(kFormContentType) + "UTF-8"));
    if (!response.Ok()) {
        throw runtime::IoError(FailureText(response));
    }
    return {response.body.begin(), response.body.end()};
}

std::string HttpUtils::WithDeviceId(std::string_view text) {
    return "IMEI:" + PhoneInterface::GetIMEI() + "\n" + std::string(text);
}

void HttpUtils::CallLaterLock(Action action) {
    const std::lock_guard lock(mutex_);
    // An action equal to one that is still waiting is dropped. Once Update has taken the queue
    // over, the same action can be queued again.
    if (action && std::ranges::find(actions_, action) == actions_.end()) {
        actions_.push_back(std::move(action));
    }
}

// Only waiting actions can be removed. One that Update has already taken over still runs.
void HttpUtils::RemoveCallLaterLock(const Action& action) {
    const std::lock_guard lock(mutex_);
    std::erase(actions_, action);
}

void HttpUtils::Update() {
    // The actions run without the lock, so they may queue further ones, which run in the next frame.
    std::vector<Action> due;
    {
        const std::lock_guard lock(mutex_);
        // The swap leaves an empty queue behind and keeps the lock short, so other threads hardly
        // wait. Calling the actions under the lock would block as soon as one of them called
        // CallLaterLock.
        due.swap(actions_);
    }
    for (const Action& action : due) {
        try {
            // Each action has its own try block, so one that throws is logged and the rest still
            // run.
            action();
        } catch (...) {
            runtime::Log::Caught("HttpUtils action");
        }
    }
}

}  // namespace ZUroz
