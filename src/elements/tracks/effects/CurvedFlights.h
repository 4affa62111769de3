#pragma once

#include "elements/tracks/effects/LinerFlights.h"
#include "runtime/math/Rotation.h"

namespace LightQz {

/// Base of the flights along a curve whose flight time is fixed at their start. They have the ends of a straight
/// flight, and place the effect's node directly.
class TimedFlightElementTrack : public LinerFlightElementTrack {
public:
    using LinerFlightElementTrack::LinerFlightElementTrack;

protected:
    bool TryEffectLocation() override;
    void OnObjectCreated() override { UpdateCustom(0); }
    bool UpdateCustom(float fDTime) final;
    /// Plans the curve between the two ends and sets `m_needTime`. Returns false if there is none.
    virtual bool InitTrackData() = 0;
    /// Moves the effect to its position at `m_hasRunTime`. Returns whether it has arrived.
    virtual bool Fly(float fDTime) = 0;
    void Place(runtime::Vec3 position) const;

    float m_hasRunTime = 0, m_needTime = 0;
};

/// Flies over the ground towards its target, at a constant height plus a sine-shaped offset.
class SplineFlightElementTrack final : public TimedFlightElementTrack {
public:
    explicit SplineFlightElementTrack(const TrackContext& context)
        : TimedFlightElementTrack(context), m_data(context.As<FLIGHT_SPLINE_ELEMLENTDATA>()) {}

protected:
    bool InitTrackData() override;
    bool Fly(float fDTime) override;

private:
    const FLIGHT_SPLINE_ELEMLENTDATA& m_data;
    runtime::Quat m_quatertion;  // turns the offset about the flight direction
};

/// Is thrown in an arc towards where its target stood, and lands on the target.
class Spline3DFlightElementTrack final : public TimedFlightElementTrack {
public:
    using TimedFlightElementTrack::TimedFlightElementTrack;

protected:
    bool InitTrackData() override;
    bool Fly(float fDTime) override;

private:
    runtime::Vec3 m_startVelocity;
    runtime::Vec3 m_nextPos;  // The node is one frame behind it, so that it can look ahead.
};

/// Circles and then flies straight to its target. With `eLinerToSin` it first flies to a point beside the target and
/// circles there.
class SpecialFlightElementTrack final : public FlightTypeElementTrack {
public:
    explicit SpecialFlightElementTrack(const TrackContext& context);

protected:
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    bool UpdateBeginPos() override;
    bool UpdateEndPos() override;

private:
    bool CirclesFirst() const { return m_spData._eSpecialFlyType == eSpecialFlyType::eSinToLiner; }
    bool LinerFly(float fDTime, bool lastLeg);
    void SinFly(float fDTime);
    void BeginCirclingAtTarget();
    void MoveObject() const;
    void TurnToEnd() const;

    const FLIGHT_SPECIAL_ELEMENTDATA& m_spData;
    runtime::Vec3 m_linerOffset;  // from the target to the end of the first straight phase
    bool m_finishLiner = false;   // That phase has ended.
    float m_linerCurSpeed = 0;
    runtime::Vec3 m_sinCenterPos;  // Its y is the height by which the begin is raised.
    float m_sinStartAngle = 0, m_sinCurSpeed = 0, m_sinRadius = 0;
    float m_hasRunTime = 0;  // seconds of circling
};

}  // namespace LightQz
