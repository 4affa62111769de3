#pragma once

#include "elements/records/BindRecords.h"

// The records of tracks that move an effect or a dropped item along a path. Speeds are in map units per second.

namespace LightQz {

/// Base of the records of flights, which end when they arrive.
class FLIGHT_BASE_ELEMENTDATA : public TrackRecord<FLIGHT_BASE_ELEMENTDATA, BIND_DOUBLE_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    bool GetLoopEnable() const override { return false; }
    bool EndTimeIsInvalid() const override { return true; }

    /// The seconds that the effect stays after its arrival. The hit is reported after them.
    float _delayDestory = 0;
};

/// The fields that straight flights of constant and of variable speed share. `_pos` is the offset of the start.
class LinerFlightRecord : public TrackRecord<LinerFlightRecord, FLIGHT_BASE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;

    runtime::Vec3 _srcPos, _srcDest;
    float _fSpeed = 8, _fAccSpeed = 0;
    runtime::Vec3 _vOffsetTarget;
    bool _bAutoRotate = true;
    bool _bRotateY = false;
    eFlightType _eFlightType = eFlightType::eSrc2Dest;
    /// If false, the flight keeps its initial direction and flies past the target.
    bool _bFollowDst = true;
    int32_t _eLerpType = 0;
};

/// A straight flight.
class FLIGHT_LINER_ELEMENTDATA : public TrackRecord<FLIGHT_LINER_ELEMENTDATA, LinerFlightRecord> {};

/// A straight flight whose speed follows the track's offset keys.
class FLIGHT_LINER_VARY_SPEED_ELEMENTDATA : public TrackRecord<FLIGHT_LINER_VARY_SPEED_ELEMENTDATA, LinerFlightRecord> {
};

/// A flight over the ground with a sine-shaped offset.
class FLIGHT_SPLINE_ELEMLENTDATA : public TrackRecord<FLIGHT_SPLINE_ELEMLENTDATA, FLIGHT_LINER_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;

    float _fAnmplitude = 2;
    float _fCenterPos = 1;  // the exponent of the progress, which shifts the peak
    int32_t _fCricle = 1;   // the number of half waves
    float _fRotate = 0;     // degrees by which the offset is turned about the flight direction
};

/// A thrown arc. `_fSpeed` is the speed along the chord, and `_fAccSpeed` the vertical acceleration.
class FLIGHT_SPLINE3D_ELEMLENTDATA : public TrackRecord<FLIGHT_SPLINE3D_ELEMLENTDATA, FLIGHT_LINER_ELEMENTDATA> {
public:
    FLIGHT_SPLINE3D_ELEMLENTDATA() {
        _fSpeed = 9;
        _fAccSpeed = -9;
    }
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;
};

/// The fields that straight 3D flights and through flights share.
class Liner3DFlightRecord : public TrackRecord<Liner3DFlightRecord, FLIGHT_BASE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    float _fSpeed = 8;
    float _fAccSpeed = 0;  // added once per frame
    runtime::Vec3 _vOffsetSrc, _vOffsetDest;
    // Each end can get a further random offset between two corners.
    bool _bRandomSrc = false;
    runtime::Vec3 _vOffsetRandSrc1, _vOffsetRandSrc2;
    bool _bRandomDest = false;
    runtime::Vec3 _vOffsetRandDest1, _vOffsetRandDest2;
    bool _bAutoRotate = true;
    bool _bUseDefalutRotate = false;
    runtime::Vec3 _vDefalutRotate;  // Euler angles in degrees
    eFlightType _eFlightType = eFlightType::eSrc2Dest;
};

/// A straight flight in all three dimensions.
class FLIGHT_LINER3D_ELEMENTDATA : public TrackRecord<FLIGHT_LINER3D_ELEMENTDATA, Liner3DFlightRecord> {
public:
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;
};

/// A straight flight through the request's further targets, one after the other.
class FLIGHT_THROUGH_ELEMENTDATA : public TrackRecord<FLIGHT_THROUGH_ELEMENTDATA, Liner3DFlightRecord> {};

/// A flight with a circling phase and a straight phase.
class FLIGHT_SPECIAL_ELEMENTDATA : public TrackRecord<FLIGHT_SPECIAL_ELEMENTDATA, FLIGHT_BASE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;

    float _fSinTime = 0.5f;                   // seconds of circling
    float _fSinSpeed = 8, _fSinAccSpeed = 0;  // radians per second
    float _fSinRadius = 0.7f, _fSinAccRadius = 0;
    float _fLinerSpeed = 16, _fLinerAccSpeed = 0;
    /// The corners of the random offset of the circle's centre.
    runtime::Vec3 _vRandomStartMin, _vRandomStartMax{1, 0, 0.3f};
    bool _bAutoRotate = true;
    eFlightType _eFlightType = eFlightType::eSrc2Dest;
    eSpecialFlyType _eSpecialFlyType = eSpecialFlyType::eSinToLiner;
};

/// An effect that circles a position or an object. Each value has a start and a growth per second.
class SPIRAL_ELEMENTDATA : public TrackRecord<SPIRAL_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    float _fAngleDefault = 1, _fAngelSpeed = 0;  // radians
    float _fRadiusDefault = 1, _fRadiusSpeed = 0.1f;
    float _fYUpDefault = 0, _fYUpSpeed = 0;  // world height
    eLinkTargetType _eSpiralType = eLinkTargetType::eLink2Obj;
};

/// A ring of effects that fly outwards and then wander within a circle.
class RANDOM_FLY_ELEMENTDATA : public TrackRecord<RANDOM_FLY_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    float _fSpeed = 15;
    uint32_t _uCreatNum = 4;
    float _fMaxRadius = 7;
    float _fDelay = 0;
};

/// A dropped item that flies to a bone of the bound display object.
class DROP_FLY_ELEMENTDATA : public TrackRecord<DROP_FLY_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    bool NeedAddCreatWeight() const override { return false; }

    float _fSpeed = 8, _fAccSpeed = 2;
    /// The corners of the random offset from the bone.
    runtime::Vec3 _fEndRandomRadiusMin{-0.5f, 0, -0.5f}, _fEndRandomRadiusMax{0.5f, 0, 0.5f};
    bool _bAutoRotate = false;
};

/// An item that is thrown from a bone of the bound display object to its landing point.
class DROP_ITEM_ELEMENTDATA : public TrackRecord<DROP_ITEM_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    bool GetLoopEnable() const override { return false; }
    bool EndTimeIsInvalid() const override { return true; }
    bool NeedAddCreatWeight() const override { return false; }

    float _fDropTime = 6;   // seconds
    float _fAmplitude = 2;  // the initial upward speed
    float _fStartRandomRadiusMin = 0, _fStartRandomRadiusMax = 0.5f;
    runtime::Vec3 _vRotateNum{0, 0, 1};  // turns about each axis
    /// Whether the first child of the item's node spins, rather than the item itself.
    bool _insertToLand = false;
    /// If set, the turns are repeated once for each such distance over the ground.
    float _fRotateUnitDis = 0;
    bool _bUseSrcPosition = false;
    float _fStartHeightMin = 1, _fStartHeightMax = 3;  // above the ground
};

}  // namespace LightQz
