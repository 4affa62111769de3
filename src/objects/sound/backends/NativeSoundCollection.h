#pragma once

#include "objects/sound/SoundCollection.h"

namespace runtime {
class AudioClip;
class AudioSource;
}  // namespace runtime

namespace LightQz {

/// One clip resource of the native back end.
class NativeSoundData : public SoundData {
public:
    void Release() override;

    /// Null unless the resource is loaded and is a clip.
    runtime::Ref<runtime::AudioClip> m_ac;

protected:
    void TakeContent() override;
};

/// An event of the native back end, which plays the clip of its sound data. Its name keeps its case.
class NativeSoundEvent : public SoundEvent {
public:
    void Save(RuvoStream& stream) const override;
    void Load(RuvoStream& stream) override;
    runtime::AudioClip* audioClip() const;
};

/// The back end that plays clips on the runtime's audio sources. It plays voice messages, but cannot record them.
///
/// Its body of the sound configuration, in the encoding of `RuvoStream`:
///
///     count, clips     name, resource name, resource id
///     count, events    name, index of the clip
class NativeSoundCollection : public SoundCollection {
public:
    void Save(RuvoStream& /*stream*/) const override {}
    void Load(RuvoStream& stream) override { ReadLists<NativeSoundData, NativeSoundEvent>(stream); }
    void Initialization(runtime::Node* goCam) override;
    void Update() override;
    void Destroy() override;

    void SetupVoiceAS(runtime::Node& node) override;
    bool HasMicrophoneDevice() const { return false; }
    bool PlayVoice(std::span<const float> arrVoice, int32_t channel, int32_t frequency, float playVolume,
                   LightQz::StopPlayVoice onStop) override;
    void StopPlayVoice() override;

private:
    void DestroyVoiceClip();

    runtime::Ref<runtime::AudioSource> _asVoice;
};

}  // namespace LightQz
