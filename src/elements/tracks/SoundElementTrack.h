#pragma once

#include <optional>

#include "elements/records/BindRecords.h"
#include "elements/tracks/KeyCurve.h"
#include "elements/tracks/ResourceTrack.h"

namespace LightQz {

class AttachInfo;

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
    void OnAttachSuccess(uint32_t handle);
    void _SetVolumeValue(float volume);

    /// One playing sound. A positional one that is not attached is the effect object of the base.
    struct Playing {
        runtime::Ref<AttachInfo> attachment;
        int32_t handle2D = 0;
        KeyCurve volume;
        std::optional<float> lastVolume;
    };

    const SOUND_ELEMENTDATA& _soundData;
    Playing m_playing;
};

}  // namespace LightQz
