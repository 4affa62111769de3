#pragma once

#include <memory>
#include <optional>

#include "elements/records/BindRecords.h"
#include "elements/tracks/KeyCurve.h"
#include "elements/tracks/ResourceTrack.h"

namespace LightQz {

/// Plays a sound at a position, on a bone or in 2D, with the volume of the track's offset keys. It plays only if the
/// player's character takes part or the request forces it, and hiding the combine does not silence it.
class SoundElementTrack final : public ResourceTrack {
public:
    explicit SoundElementTrack(const TrackContext& context);

protected:
    void OnPrepareStart() override;
    bool TryEffectLocation() override;
    void OnUpdateKeyframe(float fCurTime, float fDTime) override;
    void OnVisibleChange() override {}
    /// Gives a sound that has become ready the volume that it has missed.
    void OnObjectCreated() override;
    void OnDestroy(bool toTargetState) override;

private:
    bool PlayAtPosition();
    bool PlayAttached();
    void Play2D();
    void _SetVolumeValue(float volume);

    const SOUND_ELEMENTDATA& _soundData;
    /// Set while the sound is attached. The display object writes the sound object's handle into it, possibly after
    /// the track is gone.
    std::shared_ptr<uint32_t> _attachHandle;
    int32_t _2dSoundHanlde = 0;
    KeyCurve m_volume;
    std::optional<float> m_lastVolume;
};

}  // namespace LightQz
