#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "app/voice/VoiceData.h"
#include "script/callbacks/CallbackId.h"

namespace runtime {
class WebRequest;
}

namespace ZUroz {

/// Turns the voices that this client sends into text, through the web service that `BuildConfig` names. A worker thread
/// posts the requests, and a timer passes each text to Lua once the server's id of its voice is known. Without a
/// configured host nothing is sent. `VoiceManager` owns it and calls it on the main thread.
class SpeechToText {
public:
    SpeechToText() = default;
    ~SpeechToText() { Stop(); }
    SpeechToText(const SpeechToText&) = delete;
    SpeechToText& operator=(const SpeechToText&) = delete;

    /// Asks for the access token. There is no second attempt, and without a token requests stay queued.
    void ReqToken();
    /// The ids count up from a random start.
    int32_t GetTranslateId();
    void Queue(int32_t translateId, std::vector<uint8_t> pcm);
    /// Binds all pending requests with this translate id to the voice.
    void AddVoiceId(int32_t translateId, LightQz::RuvoLong voiceId, int32_t channelId, LightQz::RuvoLong privateChatId);
    /// Treats the request as processed.
    void TestTranslate(std::shared_ptr<TranslateData> request);
    /// Drops all requests.
    void Clear();
    /// Cancels the token request, the timer and the worker for good.
    void Stop();

    // The answers of the service. Both may be called from any thread.
    /// Returns nothing unless the answer is JSON with a token.
    static std::optional<std::string> ReadToken(std::string_view answer);
    /// Returns nothing if the answer mentions no result. Throws ParseError if its result cannot be read.
    static std::optional<std::string> ReadResult(std::string_view answer);

    /// The Lua callback that receives the texts. While there is none, they are dropped.
    luaBridge::CallbackId translateCallbackId;

private:
    void OnTokenAnswer(runtime::WebRequest& request);
    void CreateThread();
    void ActiveThread();
    void OnTranslate();
    bool Recognise(TranslateData& request) const;
    void OnFrame();
    void Deliver(TranslateData& request) const;

    // These are set before the worker first starts.
    std::string serverURL;
    std::string token;
    std::string deviceId;
    bool isEditor = false;
    bool hasGetToken = false;

    std::shared_ptr<runtime::WebRequest> m_tokenRequest;
    int32_t intervalId = 0;
    int32_t curTranslateId = 0;
    std::vector<std::shared_ptr<TranslateData>> totalTranslateDataList;  // All that are neither delivered nor dropped.

    std::mutex m_lock;  // It guards the next three.
    std::deque<std::shared_ptr<TranslateData>> cacheTranslateDatas;
    std::vector<std::shared_ptr<TranslateData>> finishTranslateDatas;
    bool m_workerRunning = false;
    std::atomic<bool> m_abort = false;
    std::thread thread;
};

}  // namespace ZUroz
