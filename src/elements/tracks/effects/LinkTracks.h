#pragma once

#include "elements/tracks/effects/FlightTypeElementTrack.h"

namespace LightQz {

class LinkLinesBehaviour;

/// Base of the tracks that stretch the lines of an effect between the two ends until their time is over.
class LinesElementTrack : public FlightTypeElementTrack {
public:
    LinesElementTrack(const TrackContext& context, eFlightType flightType);

protected:
    bool TryEffectLocation() override { return CreatObject(); }
    bool UpdateCustom(float fDTime) override;
    void OnDestroy(bool toTargetState) override;
    /// Restarts the effect's behaviour and starts to drive it. Without one it logs `missing` and ends the track.
    void Drive(LinkLinesBehaviour* behaviour, const char* missing);

private:
    runtime::Ref<LinkLinesBehaviour> m_linkBehaviour;
};

/// A smooth beam.
class LinkElementTrack final : public LinesElementTrack {
public:
    explicit LinkElementTrack(const TrackContext& context)
        : LinesElementTrack(context, context.As<LINK_OBJECT_ELEMENTDATA>()._eFlightType) {}

protected:
    void OnObjectCreated() override;
};

/// A lightning bolt.
class LightingBlotElementTrack final : public LinesElementTrack {
public:
    explicit LightingBlotElementTrack(const TrackContext& context)
        : LinesElementTrack(context, context.As<LIGHTING_BLOT_ELEMENTDATA>()._eFlightType) {}

protected:
    void OnObjectCreated() override;
};

}  // namespace LightQz
