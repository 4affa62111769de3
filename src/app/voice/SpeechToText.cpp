/*
 * Recordings enter through `Queue`, are posted to the speech service by a worker thread, and reach
 * Lua through a timer. Nothing is posted until `ReqToken` has led to `CreateThread`, which starts
 * the timer and the first worker, and picks up what was queued earlier. The worker takes requests
 * from `cacheTranslateDatas` and passes them on in `finishTranslateDatas`, both under `m_lock`.
 * `totalTranslateDataList` is used without the lock and lets `AddVoiceId` find a request at either
 * stage. A text goes out once the worker and `AddVoiceId` have both filled in their parts.
 */
#include "app/voice/SpeechToText.h"

#include <openssl/evp.h>

#include <nlohmann/json.hpp>
#include <utility>

#include "host/config/BuildConfig.h"
#include "host/platform/PhoneInterface.h"
#include "kernel/app/IntervalTimer.h"
#include "kernel/math/MathEx.h"
#include "runtime/core/JsonReader.h"
#include "runtime/core/Numbers.h"
#include "runtime/net/HttpClient.h"
#include "runtime/net/WebRequest.h"
#include "script/callbacks/CallBackManager.h"
#include "script/debug/BridgeDebuger.h"

namespace ZUroz {
namespace {

// `TranslateData::waitingTime` counts these ticks, so a change here also alters how long a text
// waits for its voice id.
constexpr int32_t kDeliveryMilliseconds = 150;
/// A request is given up at this many error statuses or unreadable answers, so that it cannot block the queue.
constexpr int32_t kMaxBadAnswers = 3;
constexpr std::string_view kFullWidthComma = "，";

std::string ToBase64(std::span<const uint8_t> bytes) {
    // Four characters for every three bytes begun, plus the terminating zero that
    // `EVP_EncodeBlock` writes. For 4 bytes this reserves 9, and the resize to the returned length
    // leaves 8.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), bytes.data(), static_cast<int>(bytes.size())));
    return text;
}

// A string is returned without the quotes that `dump` would put around it.
std::string JsonAsText(const nlohmann::json& value) {
    return value.is_string() ? value.get<std::string>() : value.dump();
}

}  // namespace

std::optional<std::string> SpeechToText::ReadToken(std::string_view answer) {
    try {
        const nlohmann::json json = runtime::ParseJson(answer);
        if (const auto found = json.find("access_token"); found != json.end() && !found->is_null()) {
            return JsonAsText(*found);
        }
    } catch (const runtime::ParseError&) {
    }
    return std::nullopt;
}

std::optional<std::string> SpeechToText::ReadResult(std::string_view answer) {
    // This looks at the raw text before parsing, so an answer without the word ends the request
    // and is kept in its log. Once the word occurs, an answer of another shape throws and counts
    // as a bad answer.
    if (answer.find("result") == std::string_view::npos) {
        return std::nullopt;
    }
    const nlohmann::json json = runtime::ParseJson(answer);
    const auto found = json.find("result");
    if (found == json.end() || !found->is_array() || found->empty()) {
        throw runtime::ParseError("The answer of the speech service has no list of results.");
    }
    return JsonAsText(found->front());
}

void SpeechToText::ReqToken() {
    // `m_tokenRequest` is not reset after a failure, which is why a further call does nothing.
    if (hasGetToken || m_tokenRequest != nullptr) {
        return;
    }
    isEditor = PhoneInterface::isEditor();
    // The editor needs no token: the worker there only empties the queue, but the timer still
    // delivers what `TestTranslate` adds.
    if (isEditor) {
        CreateThread();
        return;
    }
    serverURL = BuildConfig::ServiceUrl(BuildConfig::speechHost, "/server_api");
    const std::string tokenUrl = BuildConfig::ServiceUrl(BuildConfig::speechTokenHost, "/oauth/2.0/token");
    if (serverURL.empty() || tokenUrl.empty()) {
        return;
    }
    deviceId = PhoneInterface::GetDeviceId();
    // The address holds the secret, so it must never be logged.
    m_tokenRequest = runtime::WebRequest::Get(
        tokenUrl + "?grant_type=client_credentials&client_id=" + runtime::UrlEncode(BuildConfig::speechApiKey) +
        "&client_secret=" + runtime::UrlEncode(BuildConfig::speechSecretKey));
    m_tokenRequest->Send(runtime::Bind<&SpeechToText::OnTokenAnswer>(this));
}

void SpeechToText::OnTokenAnswer(runtime::WebRequest& request) {
    if (std::optional<std::string> received = request.Failed() ? std::nullopt : ReadToken(request.Text())) {
        token = std::move(*received);
        CreateThread();
    }
}

void SpeechToText::CreateThread() {
    // This must be set before `ActiveThread` is called, which otherwise returns at once.
    hasGetToken = true;
    intervalId =
        IntervalTimer::Inst()->SetInterval(runtime::Bind<&SpeechToText::OnFrame>(this), kDeliveryMilliseconds, -1);
    ActiveThread();
}

// Starts a worker unless one is running or there is nothing to do. Only `CreateThread` and `Queue`
// call it, so a request that failed is tried again when the next one is queued.
void SpeechToText::ActiveThread() {
    {
        const std::lock_guard lock(m_lock);
        if (!hasGetToken || m_abort || m_workerRunning || cacheTranslateDatas.empty()) {
            return;
        }
        m_workerRunning = true;
    }
    // The previous worker has left its loop but still has to be joined, because assigning to a
    // joinable `std::thread` terminates the program.
    if (thread.joinable()) {
        thread.join();
    }
    thread = std::thread(&SpeechToText::OnTranslate, this);
}

void SpeechToText::Stop() {
    if (m_tokenRequest != nullptr) {
        m_tokenRequest->Release();
    }
    if (intervalId > 0) {
        IntervalTimer::Inst()->ClearLoop(std::exchange(intervalId, 0));
    }
    // The flag must be set before the join, since the worker's loop and its HTTP request both
    // watch it. It is not reset, so no later worker starts.
    m_abort = true;
    if (thread.joinable()) {
        thread.join();
    }
}

int32_t SpeechToText::GetTranslateId() {
    // 0 means that no start has been drawn yet. After that 41 is followed by 42, and 2147483646 by
    // 1.
    if (curTranslateId == 0) {
        curTranslateId = runtime::ToInt(LightQz::MathEx::RandomMinMax(0, 2147483648.0f));
    }
    return curTranslateId = NextVoiceCounter(curTranslateId);
}

void SpeechToText::Queue(int32_t translateId, std::vector<uint8_t> pcm) {
    const auto request = totalTranslateDataList.emplace_back(std::make_shared<TranslateData>());
    request->Id = translateId;
    request->data = std::move(pcm);
    {
        // The request is filled in before it becomes visible to the worker. The lock ends before
        // `ActiveThread`, which takes the same non-recursive mutex.
        const std::lock_guard lock(m_lock);
        cacheTranslateDatas.push_back(request);
    }
    ActiveThread();
}

void SpeechToText::AddVoiceId(int32_t translateId, LightQz::RuvoLong voiceId, int32_t channelId,
                              LightQz::RuvoLong privateChatId) {
    // A request stays in this list until it is delivered or dropped, so the voice id may arrive
    // before or after the text.
    for (const auto& request : totalTranslateDataList) {
        if (request->Id == translateId) {
            request->voiceID = voiceId;
            request->channelId = channelId;
            request->privateChatID = privateChatId;
        }
    }
}

// The request skips the worker and is not in `totalTranslateDataList`, so `AddVoiceId` cannot find
// it. It must already carry its voice id and text to be delivered.
void SpeechToText::TestTranslate(std::shared_ptr<TranslateData> request) {
    const std::lock_guard lock(m_lock);
    finishTranslateDatas.push_back(std::move(request));
}

void SpeechToText::Clear() {
    totalTranslateDataList.clear();
    const std::lock_guard lock(m_lock);
    cacheTranslateDatas.clear();
    finishTranslateDatas.clear();
}

/// The worker. It ends when the queue is empty or a request has failed, which then stays at the head for the next one.
void SpeechToText::OnTranslate() {
    std::unique_lock lock(m_lock);
    while (!m_abort && !cacheTranslateDatas.empty()) {
        const std::shared_ptr<TranslateData> request = cacheTranslateDatas.front();
        // The lock is released during the slow post, so that the main thread can go on queueing.
        // The shared pointer keeps the request alive if `Clear` runs meanwhile.
        lock.unlock();
        const bool finished = isEditor || Recognise(*request);
        lock.lock();
        if (cacheTranslateDatas.empty() || cacheTranslateDatas.front() != request) {
            continue;  // The queue was cleared meanwhile.
        }
        if (!finished) {
            break;
        }
        cacheTranslateDatas.pop_front();
        if (!isEditor) {
            finishTranslateDatas.push_back(request);
        }
    }
    // This happens under the lock that also covered the last look at the queue. A request added
    // after the queue was found empty therefore finds no worker running and starts one.
    m_workerRunning = false;
}

/// Returns whether the request is finished, with or without a text.
bool SpeechToText::Recognise(TranslateData& request) const {
    // `len` counts the raw PCM bytes, not the Base64 text. One second of voice is 16000 samples,
    // so `len` is 32000 and `speech` has 42668 characters.
    const nlohmann::ordered_json json = {{"format", "pcm"},
                                         {"rate", kVoiceSampleRate},
                                         {"channel", 1},
                                         {"token", token},
                                         {"cuid", deviceId},
                                         {"len", request.data.size()},
                                         {"speech", ToBase64(request.data)}};
    // With the default handler `dump` throws on invalid UTF-8, and an exception that leaves the
    // worker thread would end the program.
    const std::string body = json.dump(-1, ' ', false, nlohmann::json::error_handler_t::replace);
    runtime::HttpRequest post;
    post.method = "POST";
    post.url = serverURL;
    post.headers["Content-Type"] = "application/json ; charset=utf-8";
    post.body.assign(body.begin(), body.end());
    post.keepHttps = true;
    post.abort = &m_abort;
    const runtime::HttpResponse response = runtime::Fetch(post);
    // An error of this kind does not count as a bad answer, so the request keeps its place however
    // often it occurs.
    if (!response.error.empty()) {
        return false;
    }
    if (response.Ok()) {
        const std::string answer(response.body.begin(), response.body.end());
        try {
            const std::optional<std::string> text = ReadResult(answer);
            (text ? request.translateTxt : request.log) = text.value_or(answer);
            return true;
        } catch (const runtime::ParseError&) {
        }
    }
    // The first two bad answers leave the request queued. The third finishes it without a text,
    // and `Deliver` then logs and drops it.
    return ++request.badAnswers >= kMaxBadAnswers;
}

void SpeechToText::OnFrame() {
    std::unique_lock lock(m_lock);
    // Delivery works on a copy without the lock, because the Lua callback may call back into
    // `Queue` or `Clear`, which take it. What the worker adds meanwhile waits for the next tick.
    const std::vector<std::shared_ptr<TranslateData>> finished = finishTranslateDatas;
    lock.unlock();
    for (const auto& request : finished) {
        if (!request->hasSend) {
            Deliver(*request);
        }
    }
    const auto isDone = [](const auto& request) { return request->hasSend; };
    std::erase_if(totalTranslateDataList, isDone);
    lock.lock();
    std::erase_if(finishTranslateDatas, isDone);
}

void SpeechToText::Deliver(TranslateData& request) const {
    if (request.translateTxt.empty()) {
        luaBridge::BridgeDebuger::LogError("有一条翻译翻译失败了");
    } else if (request.voiceID.ToLong() <= 0) {
        // The count starts at 100, so 99 ticks pass and the next one drops the text, after about
        // 15 seconds at 150 ms each.
        if (--request.waitingTime > 0) {
            return;
        }
        luaBridge::BridgeDebuger::LogError("有一条翻译无法匹配到语音Id，已丢弃");
    } else if (translateCallbackId != 0) {
        std::string text = request.translateTxt;
        if (text.ends_with(kFullWidthComma)) {
            // The comma takes three bytes in UTF-8, so its whole size is cut off. Only one comma
            // is removed.
            text.resize(text.size() - kFullWidthComma.size());
        }
        luaBridge::CallBackManager::CallTranslateDelegate(
            translateCallbackId, {0, request.voiceID.high(), request.voiceID._low, request.channelId, std::move(text),
                                  request.privateChatID.high(), request.privateChatID._low});
    }
    // Every path except the wait for a voice id ends here, and `OnFrame` then removes the request
    // from both lists.
    request.hasSend = true;
}

}  // namespace ZUroz
