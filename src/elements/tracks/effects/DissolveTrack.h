#pragma once

#include "elements/tracks/effects/AttachBoneElementTrack.h"
#include "elements/tracks/effects/PositionTracks.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

/// Plays like `Track` while the quality settings allow dissolving, and otherwise only runs out its time.
template <class Track>
class DissolveTrack final : public Track {
public:
    using Track::Track;

protected:
    bool TryEffectLocation() override {
        if (EngineQualitySet::s_OpenRunTimerDissolve) {
            return Track::TryEffectLocation();
        }
        LDebug::Log("engine close dissolve effect，can not play element", this->ElementId());
        return true;
    }
};
using DissolveAttachBoneElementTrack = DissolveTrack<AttachBoneElementTrack>;
using DissolveAttachPostionElementTrack = DissolveTrack<PositionElementTrack>;

}  // namespace LightQz
