#pragma once

#include "elements/records/ElementData.h"
#include "runtime/math/Vectors.h"

// The records of tracks that act on the bound display object itself.

namespace LightQz {

/// An animation, played through an animation event.
class ANIMATION_ELEMENTDATA : public TrackRecord<ANIMATION_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }

    int32_t _uAnim = 1;
    int32_t _uAnimEvent = 10;
    int32_t _uAnimEndTime = 0;  // in animation frames; 0 for none
    float _fSpeed = 1;
};

/// A flash of the whole body.
class COLOR_ELEMENTDATA : public TrackRecord<COLOR_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }

    bool _light = true;
    float _lightValue = 0.5f;
};

/// Fading copies of the body that it leaves behind.
class AFTERIMAGE_ELEMENTDATA : public TrackRecord<AFTERIMAGE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }

    runtime::Color _imgMixColor{0.7f, 0.7f, 0.7f, 1};
    float _imgDuration = 1, _imgInterval = 0.2f;  // seconds
};

/// Shows or hides the object while the track lasts.
class VISIBLE_ELEMENTDATA : public TrackRecord<VISIBLE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }

    bool _bShow = false;
};

/// Marks a time span for the nodes whose names contain `s_DEFAULT_NAME`. Its track changes nothing.
class INVERSE_VISIBLE_ELEMENTDATA : public TrackRecord<INVERSE_VISIBLE_ELEMENTDATA> {
public:
    int32_t UnitizationAddFrame() const override { return 1; }

    static constexpr std::string_view s_DEFAULT_NAME = "_open";
};

/// A body that sinks and fades.
class DISPLAY_DEAD_ELEMENTDATA : public TrackRecord<DISPLAY_DEAD_ELEMENTDATA> {
public:
    DISPLAY_DEAD_ELEMENTDATA() { _bPosBindSource = false; }
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }
    bool GetLoopEnable() const override { return false; }

    runtime::Vec3 _vDropDir{0, -1, 0};
    float _fDropSpeed = 0.5f;
    float _fTargetAlpha = 0;
};

/// Scales the body uniformly.
class OBJECT_SCALE_ELEMENTDATA : public TrackRecord<OBJECT_SCALE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    float _fTargetScale = 1.3f;
    /// Whether it scales up and back down over the two times below, rather than over the whole track.
    bool _bUseInOut = true;
    float _fInScaleTime = 0.3f, _fOutScaleTime = 0.5f;
};

/// Turns the object about the vertical axis: by speed * t + acceleration * t * t turns after t seconds.
class OBJECT_ROTATE_ELEMENTDATA : public TrackRecord<OBJECT_ROTATE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    float _fRotateSpeed = 5, _fRotateAcc = 0;
};

/// An accelerated move in a fixed direction.
class MOVE_ELEMENTDATA : public TrackRecord<MOVE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }
    bool GetLoopEnable() const override { return false; }

    /// The distance over the whole track, rounded to four decimals.
    float GetMoveDistence() const;

    runtime::Vec3 _vMoveDir{1, 0, 0};
    float _fStartSpeed = 0, _fAcceSpeed = 1;
};

/// A push to the landing point that the request gives.
class KNOCK_BACK_ELEMENTDATA : public TrackRecord<KNOCK_BACK_ELEMENTDATA> {
public:
    KNOCK_BACK_ELEMENTDATA() { _bPosBindSource = false; }
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }
    bool GetLoopEnable() const override { return false; }
    bool EndTimeIsInvalid() const override { return true; }

    float _fBackDistence = 1;  // for callers that compute the landing point
    float _fSpeed = 8, _fAcceSpeed = 10;
    bool _bFaceToSrc = false;
};

/// A dash to a position, or up to the other object.
class CHARGE_ELEMENTDATA : public TrackRecord<CHARGE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }
    bool GetLoopEnable() const override { return false; }
    bool EndTimeIsInvalid() const override { return true; }

    float _fSpeed = 8, _fAcceSpeed = 10;
    bool _bAutoRotate = true;  // not stored
    eLinkTargetType _eTargetType = eLinkTargetType::eLink2Pos;
    /// The distance kept from the other object, in addition to half its radius.
    float _fightedRound = 0;
    runtime::Vec3 _vOffset;
};

/// A jump to a position, or up to the other object.
class TELEPORT_ELEMENTDATA : public TrackRecord<TELEPORT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }

    eLinkTargetType _eTeleportTarType = eLinkTargetType::eLink2Pos;
    /// The distance kept from the other object, in addition to half its radius.
    float _fightedRound = 0;
    bool _bAutoRotate = true;
    /// Whether the object is hidden while the track lasts.
    bool _bHideVisible = true;
    runtime::Vec3 _vOffset;
};

/// A jerk away from the other object and back.
class ATTACKED_SHAKE_ELEMENTDATA : public TrackRecord<ATTACKED_SHAKE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }

    float _fShakeTime = 1;  // seconds at 60 frames per second
    float _fShakeDistance = 1;
    bool _bFaceTo = false;
};

}  // namespace LightQz
