#pragma once

#include "elements/records/FlightRecords.h"
#include "elements/tracks/FrameKeyLerpManager.h"
#include "elements/tracks/ResourceTrack.h"

// The tracks that show an effect at or around one point.

namespace LightQz {

/// Shows an effect at the request's position of the bound side, and animates it with the track's keys.
class PositionElementTrack : public ResourceTrack {
public:
    explicit PositionElementTrack(const TrackContext& context);

protected:
    void OnPrepareStart() override;
    bool TryEffectLocation() override;
    void OnObjectCreated() override { m_keyFrameLerp.ObjectInit(); }
    void OnUpdateKeyframe(float fCurTime, float fDTime) override;
    void OnDestroy(bool toTargetState) override;
    /// Writes the position at which the effect is created. Returns false if it is not known yet.
    virtual bool GetLocationPostion(runtime::Vec3& position);

    runtime::Vec3 m_vOffset;  // the offset from that position, as it was applied

private:
    void _SetPosition(runtime::Vec3 position);

    const BIND_POSITION_ELEMENTDATA& m_positionData;
    FrameKeyLerpManager m_keyFrameLerp;
};

/// Keeps an effect at a bone of the bound display object, without turning it. Keys are not played.
class FollowObjectElementTrack final : public PositionElementTrack {
public:
    explicit FollowObjectElementTrack(const TrackContext& context)
        : PositionElementTrack(context), m_followData(context.As<FOLLOW_OBJECT_ELEMENTDATA>()) {}

protected:
    bool GetLocationPostion(runtime::Vec3& position) override;
    void OnObjectCreated() override {}
    bool UpdateCustom(float fDTime) override;

private:
    bool GetBonePosition(runtime::Vec3& position) const;

    const FOLLOW_OBJECT_ELEMENTDATA& m_followData;
};

/// Spins an effect while it circles the place where the bound display object stood. Keys are not played.
class WeaponRotateElementTrack final : public PositionElementTrack {
public:
    explicit WeaponRotateElementTrack(const TrackContext& context)
        : PositionElementTrack(context), m_data(context.As<WEAPON_ROTATE_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    void OnObjectCreated() override;
    bool UpdateCustom(float fDTime) override;

private:
    /// An accelerated rotation, in degrees.
    struct Turn {
        float Advance(float fDTime);

        float angle = 0, speed = 0, acceleration = 0;
    };

    const WEAPON_ROTATE_ELEMENTDATA& m_data;
    Turn m_spin, m_revolution;
    float m_revolutionRadius = 0;
    runtime::Vec3 m_centre;
};

/// Moves an effect around a position or the bound display object, with a growing angle, radius and height.
class SpiralElementTrack final : public ResourceTrack {
public:
    explicit SpiralElementTrack(const TrackContext& context);

protected:
    void OnPrepareStart() override;
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    void OnVisibleChange() override;

private:
    bool UpdateCentre();

    const SPIRAL_ELEMENTDATA& m_data;
    runtime::Vec3 m_lifePoint;  // the centre
    float m_angle = 0, m_radius = 0, m_YUp = 0;
};

}  // namespace LightQz
