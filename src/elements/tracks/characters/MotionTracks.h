#pragma once

#include "elements/records/CharacterRecords.h"
#include "elements/tracks/ElementTrack.h"
#include "elements/tracks/characters/DisplayClaim.h"

// The tracks that move the bound display object. Only the shake tests the map for obstacles.

namespace LightQz {

/// Base of the tracks that move the display object to an end point, and put it there if they end in their target state.
class MotionElementTrack : public ElementTrack {
public:
    using ElementTrack::ElementTrack;

protected:
    /// Ends the track unless the display object is ready, and waits until the track has started.
    bool UpdateCustom(float fDTime) final;
    void OnDestroy(bool toTargetState) override;
    /// Moves the display object by one frame. Returns false to end the track.
    virtual bool Move(DisplayObjectQz& display, float fDTime) = 0;

    bool m_started = false;
    runtime::Vec3 m_position, m_vEndPos;
    float m_curSpeed = 0;
};

/// Moves in a fixed direction with a constant acceleration.
class MoveElementTrack final : public MotionElementTrack {
public:
    explicit MoveElementTrack(const TrackContext& context)
        : MotionElementTrack(context), m_data(context.As<MOVE_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    bool Move(DisplayObjectQz& display, float fDTime) override;

private:
    const MOVE_ELEMENTDATA& m_data;
    runtime::Vec3 m_vMoveDir;
};

/// Pushes the display object to the request's destination position.
class KnockBackTrack : public MotionElementTrack {
public:
    explicit KnockBackTrack(const TrackContext& context, bool is2D = false)
        : MotionElementTrack(context), m_backData(context.As<KNOCK_BACK_ELEMENTDATA>()), m_is2D(is2D) {}

protected:
    void OnPrepareStart() override { AddDependSrcObjectDestory(); }
    bool TryEffectLocation() override;
    bool Move(DisplayObjectQz& display, float fDTime) override;

private:
    const KNOCK_BACK_ELEMENTDATA& m_backData;
    const bool m_is2D;
    runtime::Vec3 m_vDir;
};

/// Pushes the display object in the x-y plane, to the request's position of the other side.
class KnockBackTrack2D final : public KnockBackTrack {
public:
    explicit KnockBackTrack2D(const TrackContext& context) : KnockBackTrack(context, true) {}
};

/// Dashes to the request's destination position, or up to the other display object. A second charge of the same display
/// object ends at once.
class ChargeElementTrack final : public MotionElementTrack {
public:
    explicit ChargeElementTrack(const TrackContext& context);

protected:
    bool TryEffectLocation() override;
    bool Move(DisplayObjectQz& display, float fDTime) override;
    void OnDestroy(bool toTargetState) override;

private:
    bool ChargesAtObject() const { return m_data._eTargetType == eLinkTargetType::eLink2Obj; }
    bool Start();
    /// Computes `m_targetPos`, and the end point in front of it.
    bool UpdateDestPos();

    const CHARGE_ELEMENTDATA& m_data;
    DisplayClaim<ChargeElementTrack> m_claim;
    runtime::Vec3 m_targetPos, m_vMoveDir;
    float m_fightedDis = 0;  // the distance that is kept from the target
};

/// Puts the display object at the request's destination position, or in front of the other display object.
class TeleportElementTrack final : public ElementTrack {
public:
    explicit TeleportElementTrack(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<TELEPORT_ELEMENTDATA>()) {}

protected:
    void OnPrepareStart() override { AddDependSrcObjectDestory(); }
    bool TryEffectLocation() override;
    void OnDestroy(bool toTargetState) override;

private:
    const TELEPORT_ELEMENTDATA& m_data;
    bool m_bIsUsed = false;  // The track has hidden or moved the display object.
};

/// Jerks the display object away from the other one and back. A second shake of the same object waits for the first.
class AttackedShakeElementTrack final : public ElementTrack {
public:
    explicit AttackedShakeElementTrack(const TrackContext& context)
        : ElementTrack(context), m_data(context.As<ATTACKED_SHAKE_ELEMENTDATA>()) {}

protected:
    bool TryEffectLocation() override;
    bool UpdateCustom(float fDTime) override;
    void OnDestroy(bool toTargetState) override;

private:
    /// The record's distance, or less if an obstacle is in the way.
    float FreeDistance() const;

    const ATTACKED_SHAKE_ELEMENTDATA& m_data;
    DisplayClaim<AttackedShakeElementTrack> m_claim;
    runtime::Vec3 m_start, m_position;
    runtime::Vec3 m_towardsOther;
    float m_distance = 0;
    float m_frame = 0, m_frames = 0;  // The shake is timed in frames.
};

}  // namespace LightQz
