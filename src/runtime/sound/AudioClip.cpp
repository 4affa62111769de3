/*
 * Wraps a shared sound as an asset that begins decoding when made from a file and can drop its
 * samples later.
 */
#include "runtime/sound/AudioClip.h"

#include "runtime/core/TypeInfo.h"

namespace runtime {

template const Type& TypeOf<AudioClip>();
static const Described<AudioClip> describedAudioClip;

AudioClip* AudioClip::FromFile(std::vector<uint8_t> file) {
    std::shared_ptr<Sound> sound = Sound::FromFile(std::move(file));
    sound->LoadAsync();
    // The clip takes over this reference while the sound may still be decoding.
    return Make<AudioClip>(std::move(sound));
}

void AudioClip::UnloadAudioData() {
    if (sound_ != nullptr) {
        sound_->Unload();
    }
}

void AudioClip::Describe(TypeInfo<AudioClip>& type) {
    type.Name("NativeEngine.AudioClip").Property("name", &AudioClip::Name, &AudioClip::SetName);
}

}  // namespace runtime
