// The voice messages of the chat as Lua sees them. Lua passes a 64-bit id as its high and its low half.

#include "app/voice/VoiceManager.h"
#include "app/voice/VoiceSingleton.h"
#include "runtime/core/Required.h"
#include "runtime/lua/Module.h"

namespace luaBridge {
namespace {

ZUroz::VoiceManager& Voices() {
    return *ZUroz::VoiceSingleton::Inst()->manager;
}

/// Throws NullReferenceError if there is no recording.
const ZUroz::VoiceData& VoiceRecording() {
    return runtime::Required(Voices().SourceData());
}

LightQz::RuvoLong VoiceId(uint32_t high, uint32_t low) {
    return {low, high};
}

int32_t ReceiveVoice(uint32_t voiceIdHigh, uint32_t voiceIdLow, int32_t translateId, int32_t channelId,
                     int32_t recordTime, uint32_t partnerHigh, uint32_t partnerLow, uint32_t senderHigh,
                     uint32_t senderLow, const std::optional<std::string>& name, int32_t job, int32_t sex,
                     int32_t battleScore, int32_t level, int32_t transferLevel, int32_t vipLevel, int32_t titleId) {
    ZUroz::VoiceReceiveData data;
    data.voiceId = VoiceId(voiceIdHigh, voiceIdLow);
    data.translateId = translateId;
    data.channel = channelId;
    data.recordTime = recordTime;
    data.privateChatId = VoiceId(partnerHigh, partnerLow);
    data.sender = {VoiceId(senderHigh, senderLow),
                   name.value_or(""),
                   job,
                   sex,
                   battleScore,
                   level,
                   transferLevel,
                   vipLevel,
                   titleId};
    return Voices().ReceiveVoice(std::move(data));
}

void AddVoiceId(int32_t translateId, uint32_t voiceIdHigh, uint32_t voiceIdLow, int32_t channelId, uint32_t partnerHigh,
                uint32_t partnerLow) {
    Voices().AddVoiceId(translateId, VoiceId(voiceIdHigh, voiceIdLow), channelId, VoiceId(partnerHigh, partnerLow));
}

int32_t ReceiveTranslate(uint32_t voiceIdHigh, uint32_t voiceIdLow, const std::string& text) {
    return Voices().ReceiveTranslate(VoiceId(voiceIdHigh, voiceIdLow), text);
}

std::vector<int32_t> GetAllVoiceDataByPrivateChatTarget(uint32_t partnerHigh, uint32_t partnerLow) {
    return Voices().GetAllVoiceDataByPrivateChatTarget(VoiceId(partnerHigh, partnerLow));
}

/// Returns the two halves of the voice id and the channel, or an empty list.
std::vector<uint32_t> GetVoiceDataIdByMapId(int32_t voiceMapId) {
    const auto voice = Voices().GetVoiceDataIdByMapId(voiceMapId);
    if (voice == nullptr) {
        return {};
    }
    return {voice->voiceId.high(), voice->voiceId._low, static_cast<uint32_t>(voice->channel)};
}

bool HasTrueVoiceDataByMapId(int32_t voiceMapId) {
    const auto voice = Voices().GetVoiceDataIdByMapId(voiceMapId);
    return voice != nullptr && voice->data.has_value();
}

int32_t GetVoiceRecordTime(int32_t voiceMapId) {
    return Voices().GetVoiceDataRecordTimeById(voiceMapId);
}

const runtime::lua::Module kVoiceBridgeManagerModule =
    runtime::lua::Module("luaBridge.manager.VoiceBridgeManager")
        // Recording is not available, so there is nothing to stop and no callback to remove.
        .Function("StartRecord", [](int32_t, int32_t, int32_t, uint32_t, uint32_t) { return Voices().StartRecord(); })
        .Function("StopRecord", [](bool /*isSend*/) {})
        .Function("RemoveVoiceCallback", [] {})
        .Function("SendVoice", [] { Voices().SendVoice(); })
        .Function("GetVolume", [] { return Voices().GetVolume(); })
        .Function("GetVoiceDataRecordTime", [] { return VoiceRecording().recordTime; })
        .Function("GetVoiceDataRecordLength", [] { return VoiceRecording().recordLen; })
        .Function("GetVoiceDataPrivateChatIdHigh", [] { return VoiceRecording().privateChatId.high(); })
        .Function("GetVoiceDataPrivateChatIdLow", [] { return VoiceRecording().privateChatId._low; })
        // Received voices.
        // Stores a voice message that the game server has announced, and returns the number by which the functions
        // below address it.
        .Function("ReceiveVoice", &ReceiveVoice)
        .Function("RemoveVoice", [](int32_t id) { Voices().RemoveVoice(id); })
        .Function("ClearAllData", [] { Voices().ClearAllData(); })
        .Function("GetVoiceRecordTime", &GetVoiceRecordTime)
        .Function("GetVoiceDataRecordTimeById", &GetVoiceRecordTime)
        // Returns the numbers of the voice messages of a private chat.
        .Function("GetAllVoiceDataByPrivateChatTarget", &GetAllVoiceDataByPrivateChatTarget)
        .Function("GetVoiceDataIdByMapId", &GetVoiceDataIdByMapId)
        // Whether the sound itself has arrived.
        .Function("HasTrueVoiceDataByMapId", &HasTrueVoiceDataByMapId)
        // The oldest voice message that has not been played, or 0.
        .Function("GetOneNewVoice", [] { return Voices().GetOneNewVoice(); })
        .Function("GetLastVoice", [] { return Voices().GetLastVoice(); })
        // Playback.
        // Returns 0 if the voice message plays.
        .Function("PlayVoiceById", [](int32_t id) -> int32_t { return Voices().PlayVoiceById(id); })
        .Function("StopVoice", [] { Voices().StopVoice(); })
        .Function("IsVoicePlaying", [](int32_t voiceMapId) { return Voices().IsVoicePlaying(voiceMapId); })
        .Function("IsAnyVoicePlaying", [] { return Voices().IsAnyVoicePlaying(); })
        // Speech to text.
        .Function("AddVoiceId", &AddVoiceId)
        // Returns the number of the voice message that has received the text, or 0.
        .Function("ReceiveTranslate", &ReceiveTranslate)
        // The text, or nil.
        .Function("GetVoiceTranslate", [](int32_t voiceMapId) { return Voices().GetVoiceTranslate(voiceMapId); })
        // The callback receives each text with the ids of its voice message, its channel and its private chat.
        .Function("AddTranslateCallback", [](CallbackId callbackId) { Voices().AddTranslateCallback(callbackId); })
        .Function("RemoveTranslateCallback", [] { Voices().RemoveTranslateCallback(); });

}  // namespace
}  // namespace luaBridge
