#pragma once

#include <memory>

#include "runtime/core/Types.h"
#include "runtime/sound/Sound.h"

namespace runtime {

/// The asset that an `AudioSource` plays.
class AudioClip final : public Object {
public:
    explicit AudioClip(std::shared_ptr<Sound> sound = nullptr) : sound_(std::move(sound)) {}
    /// Makes a clip of a WAV, Ogg or FLAC file and starts decoding it on a worker. Throws ParseError for other data.
    static AudioClip* FromFile(std::vector<uint8_t> file);

    /// Null for an empty clip.
    const std::shared_ptr<Sound>& GetSound() const { return sound_; }
    float Length() const { return sound_ != nullptr ? static_cast<float>(sound_->Length()) : 0; }
    /// Drops the decoded samples. They are decoded again when the clip is played.
    void UnloadAudioData();

    static void Describe(TypeInfo<AudioClip>& type);

private:
    void OnDestroyed() override { sound_ = nullptr; }

    std::shared_ptr<Sound> sound_;
};

extern template const Type& TypeOf<AudioClip>();

}  // namespace runtime
