#pragma once

#include <optional>
#include <vector>

#include "elements/records/FlightRecords.h"
#include "elements/tracks/KeyCurve.h"
#include "elements/tracks/effects/FlightTypeElementTrack.h"

// The flights in a straight line. Their steps use the frame's time, not the scaled clock of the track.

namespace LightQz {

/// Follows its target, flies past it, or flies in the request's direction. It leaves the x-y plane only in a 3D game.
class LinerFlightElementTrack : public FlightTypeElementTrack {
public:
    explicit LinerFlightElementTrack(const TrackContext& context);

protected:
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    bool UpdateBeginPos() override;
    bool UpdateEndPos() override;
    /// Sets the speed at the start of the flight.
    virtual void StartSpeed() { m_curSpeed = m_linerData._fSpeed; }

    const LinerFlightRecord& m_linerData;
    float m_curSpeed;

private:
    const runtime::Vec3 m_offsetStartPos, m_offsetEndPos;  // in map units
    bool m_toClientDestination = false;                    // The flight keeps its direction and passes the target.
};

/// Takes its speed from the x of the track's offset keys, whose times count from the start of the combine.
class LinerFlightVarySpeedElementTrack final : public LinerFlightElementTrack {
public:
    using LinerFlightElementTrack::LinerFlightElementTrack;

protected:
    float StartFacing() const override { return 0; }
    void StartSpeed() override;
    void OnUpdateKeyframe(float fCurTime, float fDTime) override;

private:
    KeyCurve m_speedCurve;
};

/// Follows its target in all three dimensions, between ends with optional random offsets.
class Liner3DFlightElementTrack : public FlightTypeElementTrack {
public:
    explicit Liner3DFlightElementTrack(const TrackContext& context);

protected:
    bool TryEffectLocation() override { return Start(m_linerData._bUseDefalutRotate); }
    bool UpdateCustom(float fDTime) override;
    bool UpdateBeginPos() override;
    bool UpdateEndPos() override;
    void OnObjectCreated() override;
    /// Called when the flight has reached its target. Returns true if it flies on to another one.
    virtual bool NextTarget() { return false; }

    bool Start(bool useFixedRotation);
    /// Reads the end and adds its offset. The offset, with `extraOffset` and its random part, is computed only once.
    bool UpdateOffsetEndPos(runtime::Vec3 extraOffset);

    const Liner3DFlightRecord& m_linerData;

private:
    std::optional<runtime::Vec3> m_offsetDest;
    float m_curSpeed = 0;
};

/// Flies through the request's further targets in order, and reports only the hit on the last one.
class ThroughFlightElementTrack final : public Liner3DFlightElementTrack {
public:
    explicit ThroughFlightElementTrack(const TrackContext& context);

protected:
    bool TryEffectLocation() override;
    bool UpdateEndPos() override;
    const DisplayRef& GetDestObject() override { return m_destObjects[m_curThroughIndex]; }
    bool NextTarget() override;

private:
    const std::vector<DisplayRef> m_destObjects;
    std::size_t m_curThroughIndex = 0;
};

}  // namespace LightQz
