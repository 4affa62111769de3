/*
 * Supplies the clips for native events and plays one voice message at a time. `SetupVoiceAS` has
 * to precede `PlayVoice`, which makes a clip from the samples and leaves it on the voice source.
 * `Update` notices when the message has ended and calls `StopPlayVoice`, which destroys the clip
 * and reports the end.
 */
#include "objects/sound/backends/NativeSoundCollection.h"

#include "data/stream/RuvoStream.h"
#include "runtime/scene/Node.h"
#include "runtime/sound/AudioSource.h"

namespace LightQz {

void NativeSoundData::TakeContent() {
    m_ac = m_resource.Content<runtime::AudioClip>();
}

void NativeSoundData::Release() {
    m_ac = nullptr;
    SoundData::Release();
}

void NativeSoundEvent::Save(RuvoStream& stream) const {
    stream.WriteString(name());
    stream.WriteInt(m_dataIndex);
}

void NativeSoundEvent::Load(RuvoStream& stream) {
    Setname(stream.ReadString());
    m_dataIndex = stream.ReadInt();
}

runtime::AudioClip* NativeSoundEvent::audioClip() const {
    // The cast also gives null if there is no sound data or if it is of another back end.
    const auto* data = dynamic_cast<const NativeSoundData*>(GetSoundData());
    return data != nullptr ? data->m_ac.Get() : nullptr;
}

void NativeSoundCollection::Initialization(runtime::Node* goCam) {
    if (goCam != nullptr) {
        SetupListener(*goCam);
    }
}

void NativeSoundCollection::Update() {
    // The clip test makes the end count once, as `StopPlayVoice` takes the clip away.
    if (_asVoice && _asVoice->Clip() != nullptr && !_asVoice->IsPlaying()) {
        StopPlayVoice();
    }
}

void NativeSoundCollection::Destroy() {
    SoundCollection::Destroy();
    // The clip is reached through the source, so it has to go first.
    DestroyVoiceClip();
    runtime::Destroy(_asVoice.Get());
}

void NativeSoundCollection::SetupVoiceAS(runtime::Node& node) {
    if (!_asVoice) {
        _asVoice = node.Add<runtime::AudioSource>();
    }
}

bool NativeSoundCollection::PlayVoice(std::span<const float> arrVoice, int32_t channel, int32_t frequency,
                                      float playVolume, LightQz::StopPlayVoice onStop) {
    // Replaces the callback of a message that is still playing. That message is cut off below
    // without a report.
    onStopPlayVoice = std::move(onStop);
    auto* clip = runtime::Make<runtime::AudioClip>(runtime::Sound::FromSamples(arrVoice, channel, frequency));
    clip->SetName("VoiceClip");
    DestroyVoiceClip();
    _asVoice->SetClip(clip);
    _asVoice->volume = playVolume;
    _asVoice->mute = false;
    _asVoice->loop = false;
    _asVoice->Play();
    return true;
}

void NativeSoundCollection::StopPlayVoice() {
    // The clip goes before the report, so a callback that starts the next message does not lose
    // the new clip.
    DestroyVoiceClip();
    NotifyVoiceStopped();
}

void NativeSoundCollection::DestroyVoiceClip() {
    if (runtime::AudioClip* clip = _asVoice ? _asVoice->Clip() : nullptr) {
        // Detached first, so that the source does not refer to a destroyed clip.
        _asVoice->SetClip(nullptr);
        runtime::Destroy(clip);
    }
}

}  // namespace LightQz
