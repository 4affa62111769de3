#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "app/voice/SpeechToText.h"
#include "app/voice/VoiceData.h"
#include "kernel/core/RuvoBehaviour.h"
#include "runtime/core/OrderedMap.h"

namespace runtime {
class AudioSource;
}

namespace ZUroz {

class CSMessage;

/// The voice messages of the chat, a behaviour on the node "Game" that Lua reaches through `VoiceSingleton`. It stores
/// the voices that the server announces under map ids, which count up from 1, and plays each when its bytes arrive. It
/// raises the events "PlayVoiceSuccess" and "StopPlayVoice" with the map id. It sends a recording that it is given, but
/// does not record.
class VoiceManager : public LightQz::RuvoBehaviour {
public:
    using Id = LightQz::RuvoLong;
    using Voices = runtime::OrderedMap<int32_t, std::shared_ptr<VoiceReceiveData>>;
    enum PlayStatus : int32_t { kPlaying, kBusy, kNoAudioSource, kNothingDecoded, kUnknownVoice };
    enum SendStatus : int32_t { kSent, kNoRecording, kEmptyRecording, kRecordingTooLarge };

    static constexpr int32_t RECORD_TIME_MIN = 1, RECORD_TIME_MAX = 8, RECORD_TIME_LEN = 15, RATE = kVoiceSampleRate;
    static constexpr int32_t RecordLen() { return kMaxVoiceSamples; }

    /// Registers the server's message with the bytes of a voice.
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<VoiceManager>& type);

    // Received voices.
    /// Stores the voice and returns its map id. A voice id that is received again then refers to the new record.
    int32_t ReceiveVoice(VoiceReceiveData data);
    /// Stores the recognised text with the voice and returns its map id, or logs an error and returns 0.
    int32_t ReceiveTranslate(Id voiceId, std::string text);
    /// A voice that is playing continues.
    void RemoveVoice(int32_t dataId);
    /// Forgets all voices, the recording and the speech-to-text requests. The ids are not reused.
    void ClearAllData();
    const Voices& ReceiveVoiceData() const { return receiveVoiceData; }
    /// Null for an unknown map id.
    std::shared_ptr<VoiceReceiveData> GetVoiceDataIdByMapId(int32_t dataId) const;
    int32_t GetVoiceDataRecordTimeById(int32_t dataId) const;
    std::optional<std::string> GetVoiceTranslate(int32_t voiceMapId) const;
    bool CheckVoiceDataPrivateChatTarget(int32_t dataId, Id partner) const;
    std::vector<int32_t> GetAllVoiceDataByPrivateChatTarget(Id partner) const;
    /// The oldest voice that has not been played, or 0.
    int32_t GetOneNewVoice() const;
    int32_t GetLastVoice() const { return lastVoiceMapId; }

    // Playback. It starts in the next logic frame.
    /// Stops the voice that is playing. A listener of that event cannot start another voice.
    PlayStatus PlayVoiceById(int32_t dataId);
    void StopVoice();
    bool IsVoicePlaying(int32_t voiceMapId) const;
    bool IsAnyVoicePlaying() const { return playingData != nullptr && isPlayVoice; }
    const VoiceReceiveData* PlayingData() const { return playingData.get(); }
    runtime::AudioSource* RecordAudio() const;

    // Sending.
    /// Returns 1, which tells the scripts that recording is not available.
    int32_t StartRecord() const { return 1; }
    bool HasMicrophoneAuthorization() const { return false; }
    bool HasMicrophoneDevice() const { return true; }
    float GetVolume() const;
    /// The recording that `SendVoice` sends, or null.
    const VoiceData* SourceData() const { return sourceData ? &*sourceData : nullptr; }
    void SetSourceData(VoiceData recording) { sourceData = std::move(recording); }
    /// Sends the recording to the server and asks for its text.
    SendStatus SendVoice();

    // Speech to text.
    void ReqToken() { m_speech.ReqToken(); }
    int32_t GetTranslateId() { return m_speech.GetTranslateId(); }
    void TranslateVoice(int32_t translateId, const runtime::AudioClip& clip, int32_t curlen);
    /// Sets the samples to 0.
    void TranslateVoice(int32_t translateId, std::span<float> clip);
    void AddVoiceId(int32_t translateId, Id voiceId, int32_t channelId, Id privateChatId) {
        m_speech.AddVoiceId(translateId, voiceId, channelId, privateChatId);
    }
    void AddTranslateCallback(luaBridge::CallbackId callbackId) { m_speech.translateCallbackId = callbackId; }
    void RemoveTranslateCallback() { m_speech.translateCallbackId = {}; }
    void TestTranslate(std::shared_ptr<TranslateData> request) { m_speech.TestTranslate(std::move(request)); }

    float playVolum = 1;
    // `VoiceSingleton` sets these two when it starts a playback and when that ends.
    bool isPlayVoice = false;
    bool isEndPlay = false;

protected:
    void OnNodeDestroyed() override;

private:
    static void SM_ReceiveTrueVoice(CSMessage& message);
    std::shared_ptr<VoiceReceiveData> FindByVoiceId(Id voiceId) const;

    Voices receiveVoiceData;
    std::unordered_map<int64_t, int32_t> voiceIdMap;
    std::shared_ptr<VoiceReceiveData> playingData;
    bool m_replacing = false;  // `PlayVoiceById` is stopping the previous voice.
    int32_t voiceGuid = 0;  // The last map id that was given out.
    int32_t lastVoiceMapId = 0;
    std::optional<VoiceData> sourceData;
    SpeechToText m_speech;
};

}  // namespace ZUroz
