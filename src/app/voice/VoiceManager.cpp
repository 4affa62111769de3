/*
 * Keeps the announced voices, plays them one at a time and sends the player's own recording. A
 * voice is stored by `ReceiveVoice`, gets its bytes in `SM_ReceiveTrueVoice` and is decoded by
 * `PlayVoiceById`, which leaves the samples in `VoiceSingleton::output`. The singleton hands them
 * to the engine and reports back through `isPlayVoice` and `isEndPlay`, and `Update` then ends the
 * playback. `voiceIdMap` leads from the server's id to the map id, and `receiveVoiceData` from
 * there to the record, so both have to change together.
 */
#include "app/voice/VoiceManager.h"

#include <utility>

#include "app/net/CSMessagePool.h"
#include "app/net/Messages.h"
#include "app/voice/VoiceSingleton.h"
#include "app/voice/VoiceUtil.h"
#include "bridge/EngineBridge.h"
#include "host/util/Global.h"
#include "kernel/app/EventMgr.h"
#include "runtime/core/Required.h"
#include "runtime/core/Scope.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/AudioSource.h"
#include "script/debug/BridgeDebuger.h"

namespace ZUroz {

using luaBridge::BridgeDebuger;
using runtime::Required;

static const runtime::Described<VoiceManager> describedVoiceManager;

void VoiceManager::Describe(runtime::TypeInfo<VoiceManager>& type) {
    type.Name("ZUroz.Voice.VoiceManager").Base<RuvoBehaviour>();
}

void VoiceManager::Start() {
    CSMessagePool::Inst().F_Register(SM_ChatVoicePlay::ID, CSMessagePool::ClassOf<SM_ChatVoicePlay>,
                                     &SM_ReceiveTrueVoice);
}

void VoiceManager::Update() {
    // The end of a playback is only flagged by the singleton and handled here. A playback that the
    // engine refused arrives with both flags set, so it too ends with "StopPlayVoice".
    if (isPlayVoice && isEndPlay) {
        StopVoice();
    }
}

void VoiceManager::OnNodeDestroyed() {
    sourceData.reset();
    // This joins the worker, so it can wait until a running HTTP request has returned.
    m_speech.Stop();
}

// Received voices.

int32_t VoiceManager::ReceiveVoice(VoiceReceiveData data) {
    // The map id is assigned here, whatever the caller put into `data`; the first voice gets 1.
    data.voiceMapId = lastVoiceMapId = voiceGuid = NextVoiceCounter(voiceGuid);
    // If the voice answers one of this client's own requests, its translate id matches and the
    // pending text learns the server's id. This reads `data`, so it comes before the move below.
    AddVoiceId(data.translateId, data.voiceId, data.channel, data.privateChatId);
    voiceIdMap[data.voiceId.ToLong()] = voiceGuid;
    receiveVoiceData.Set(voiceGuid, std::make_shared<VoiceReceiveData>(std::move(data)));
    return voiceGuid;
}

/// The registration outlives the manager, so the handler looks the current one up.
void VoiceManager::SM_ReceiveTrueVoice(CSMessage& message) {
    const auto& bytes = dynamic_cast<const SM_ChatVoicePlay&>(message);
    VoiceManager* manager = VoiceSingleton::Inst()->manager.Get();
    // Bytes for a voice that is unknown or has been removed are ignored.
    if (const auto voice = manager != nullptr ? manager->FindByVoiceId(bytes.voiceId) : nullptr) {
        // The bytes are stored before the attempt to play, so a voice refused with `kBusy` can
        // still be played later by its map id.
        voice->data = bytes.voiceMsg;
        manager->PlayVoiceById(voice->voiceMapId);
    }
}

int32_t VoiceManager::ReceiveTranslate(Id voiceId, std::string text) {
    const auto voice = FindByVoiceId(voiceId);
    if (voice == nullptr) {
        BridgeDebuger::LogError("收到一条语音翻译无法匹配到语音Id");
        // 0 can stand for failure because `NextVoiceCounter` does not produce it.
        return 0;
    }
    voice->text = std::move(text);
    return voice->voiceMapId;
}

void VoiceManager::RemoveVoice(int32_t dataId) {
    if (const auto voice = GetVoiceDataIdByMapId(dataId)) {
        // If voice id 7 came in as map id 1 and again as 2, the index points to 2. Removing 1 must
        // then leave that entry in place.
        if (FindByVoiceId(voice->voiceId) == voice) {  // otherwise the id has been received again
            voiceIdMap.erase(voice->voiceId.ToLong());
        }
        receiveVoiceData.Remove(dataId);
    }
}

void VoiceManager::ClearAllData() {
    sourceData.reset();
    // Stopping comes before the records are cleared, so a listener of "StopPlayVoice" can still
    // look the voice up.
    StopVoice();
    lastVoiceMapId = 0;
    receiveVoiceData.Clear();
    voiceIdMap.clear();
    m_speech.Clear();
}

std::shared_ptr<VoiceReceiveData> VoiceManager::GetVoiceDataIdByMapId(int32_t dataId) const {
    const auto* voice = receiveVoiceData.Find(dataId);
    return voice != nullptr ? *voice : nullptr;
}

std::shared_ptr<VoiceReceiveData> VoiceManager::FindByVoiceId(Id voiceId) const {
    const auto found = voiceIdMap.find(voiceId.ToLong());
    return found != voiceIdMap.end() ? GetVoiceDataIdByMapId(found->second) : nullptr;
}

int32_t VoiceManager::GetVoiceDataRecordTimeById(int32_t dataId) const {
    const auto voice = GetVoiceDataIdByMapId(dataId);
    return voice != nullptr ? voice->recordTime : 0;
}

std::optional<std::string> VoiceManager::GetVoiceTranslate(int32_t voiceMapId) const {
    const auto voice = GetVoiceDataIdByMapId(voiceMapId);
    return voice != nullptr ? voice->text : std::nullopt;
}

bool VoiceManager::CheckVoiceDataPrivateChatTarget(int32_t dataId, Id partner) const {
    const auto voice = GetVoiceDataIdByMapId(dataId);
    return voice != nullptr && voice->privateChatId == partner;
}

std::vector<int32_t> VoiceManager::GetAllVoiceDataByPrivateChatTarget(Id partner) const {
    std::vector<int32_t> mapIds;
    for (const auto& [mapId, voice] : receiveVoiceData) {
        // A partner of zero selects the channel messages, since their `privateChatId` is zero.
        if (voice->privateChatId == partner) {
            mapIds.push_back(mapId);
        }
    }
    return mapIds;
}

int32_t VoiceManager::GetOneNewVoice() const {
    for (const auto& [mapId, voice] : receiveVoiceData) {
        // A voice whose bytes have not arrived, or could not be decoded, also counts as not
        // played.
        if (!voice->hasPlay) {
            return mapId;
        }
    }
    return 0;
}

// Playback.

runtime::AudioSource* VoiceManager::RecordAudio() const {
    return GetNode().Get<runtime::AudioSource>();
}

// Looks up and decodes the voice before it touches the current playback, so a call that fails
// leaves the voice that is playing alone.
VoiceManager::PlayStatus VoiceManager::PlayVoiceById(int32_t dataId) {
    if (m_replacing) {  // The voice that replaces the previous one would also replace this one, unheard.
        return kBusy;
    }
    const auto voice = GetVoiceDataIdByMapId(dataId);
    if (voice == nullptr) {
        return kUnknownVoice;
    }
    if (RecordAudio() == nullptr) {
        BridgeDebuger::LogError("声音播放器为空,录音播放失败");
        return kNoAudioSource;
    }
    std::vector<float> samples;
    if (voice->data) {
        samples = VoiceUtil::SpeexDecompress(*voice->data, voice->recordLen);
    }
    // This also catches a voice whose bytes the server has not sent yet.
    if (samples.empty()) {
        BridgeDebuger::LogError("解压缩错误,录音播放失败");
        return kNothingDecoded;
    }
    {
        // The guard covers only the stop. It is lifted before "PlayVoiceSuccess" is raised, so a
        // listener of that event may start another voice.
        const runtime::ScopedAssign replacing(m_replacing, true);
        StopVoice();
    }
    // The samples and `playingData` must be set after `StopVoice`, which empties both.
    VoiceSingleton::Inst()->output = std::move(samples);
    voice->hasPlay = true;
    playingData = voice;
    // At this point the samples are only waiting; the engine receives them in
    // `VoiceSingleton::SingletonUpdate`.
    Required(EventMgr::Inst).RaiseEventInt("PlayVoiceSuccess", dataId);
    return kPlaying;
}

// Ends a voice that is playing or still waiting to start, and raises "StopPlayVoice" for either.
// With neither, it returns without an event.
void VoiceManager::StopVoice() {
    // The samples of a voice that has not started yet are dropped.
    const std::vector<float> waiting = std::exchange(VoiceSingleton::Inst()->output, {});
    if (isPlayVoice) {
        Required(Global::m_Engine).StopVoice();
        // `isEndPlay` can keep its value, because `Update` reads it only together with this flag
        // and the next start sets both.
        isPlayVoice = false;
    } else if (waiting.empty()) {
        return;
    }
    // It is cleared first, because a listener may start the next voice.
    if (const auto stopped = std::exchange(playingData, nullptr)) {
        Required(EventMgr::Inst).RaiseEventInt("StopPlayVoice", stopped->voiceMapId);
    }
}

bool VoiceManager::IsVoicePlaying(int32_t voiceMapId) const {
    // This is already true while the samples wait for the engine, whereas `IsAnyVoicePlaying` also
    // requires that playback has begun.
    return playingData != nullptr && playingData->voiceMapId == voiceMapId && playingData->hasPlay;
}

// Sending.

float VoiceManager::GetVolume() const {
    return Required(Global::m_Engine).GetVoiceVolume();
}

// Checks the recording, queues it for recognition and sends it under the same translate id, by
// which `ReceiveVoice` later matches the server's voice id to the text. The recording is kept, so
// a second call sends it again under a new id.
VoiceManager::SendStatus VoiceManager::SendVoice() {
    constexpr std::size_t kMaxVoiceBytes = 29999;
    if (!sourceData) {
        BridgeDebuger::LogError("未录音");
        return kNoRecording;
    }
    if (sourceData->compressData.empty()) {
        BridgeDebuger::LogError("录音数据为空,请获取权限");
        return kEmptyRecording;
    }
    // Exactly 29999 bytes still pass; 30000 are refused.
    if (sourceData->compressData.size() > kMaxVoiceBytes) {
        BridgeDebuger::LogError("录音数据太大，发送失败");
        return kRecordingTooLarge;
    }
    const int32_t translateId = GetTranslateId();
    TranslateVoice(translateId, *sourceData->clip, sourceData->recordLen);
    sourceData->translateId = translateId;

    CM_ChatVoice message;
    message.channelId = sourceData->channelId;
    message.recordTime = sourceData->recordTime;
    message.voiceMsg = sourceData->compressData;
    message.translateId = translateId;
    message.recevierId = sourceData->privateChatId;
    message.trumptNum = sourceData->trumptNum;
    message.F_SendMsg();
    return kSent;
}

void VoiceManager::TranslateVoice(int32_t translateId, const runtime::AudioClip& clip, int32_t curlen) {
    m_speech.Queue(translateId, VoiceUtil::EncodeToPCM(clip, curlen));
}

void VoiceManager::TranslateVoice(int32_t translateId, std::span<float> clip) {
    m_speech.Queue(translateId, VoiceUtil::EncodeToPCM(clip));
}

}  // namespace ZUroz
