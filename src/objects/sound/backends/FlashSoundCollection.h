#pragma once

#include "objects/sound/backends/NativeSoundCollection.h"

namespace LightQz {

/// A clip of the older sound layer. Its resource does not preload the samples.
class FlashSoundData : public NativeSoundData {
protected:
    bool PreloadsSamples() const override { return false; }
};

class FlashEvent : public NativeSoundEvent {};

/// The back end of the older sound layer. It reads the same body as `NativeSoundCollection`, but has no voice messages.
/// No configuration selects it; a caller passes one to `SoundSingleton::SetSoundCollection`.
class FlashSoundCollection : public SoundCollection {
public:
    void Save(RuvoStream& /*stream*/) const override {}
    void Load(RuvoStream& stream) override { ReadLists<FlashSoundData, FlashEvent>(stream); }
    void Initialization(runtime::Node* goCam) override;
};

}  // namespace LightQz
