#pragma once

#include "elements/records/ElementData.h"
#include "objects/engine/BoneName.h"
#include "runtime/math/Vectors.h"

// The records of tracks that bind an effect or a sound to a bone, to a position or to two objects.

namespace LightQz {

/// An effect on a bone of the bound display object.
class BIND_OBJECT_ELEMENTDATA : public TrackRecord<BIND_OBJECT_ELEMENTDATA, RESOURCE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;

    eBoneName _object1Bone = eBoneName::eEffect;
    bool _bInnerRotate = true;
    runtime::Vec3 _pos;  // offset from the bone
    /// Whether the effect is sized by the size of the display object.
    bool _bAutoDisplayScale = true;
    int32_t _iSortingOrder = 0;  // used if the request gives none
    /// Whether the effect takes the bone's rotation.
    bool _bNeedRotation = true;
    bool _bFollowAbsoluteSize = false;
    /// Whether `_fScaleDelta` also scales the offset.
    bool _bIsScaleOffset = false;
    float _fScaleDelta = 0;
};

/// An effect on a bone that plays only while the quality settings allow dissolving.
class DISSOLVE_BIND_OBJECT_ELEMENTDATA : public TrackRecord<DISSOLVE_BIND_OBJECT_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    bool NeedAddCreatWeight() const override { return false; }
};

/// Base of the records of effects between two objects.
class BIND_DOUBLE_OBJECT_ELEMENTDATA : public TrackRecord<BIND_DOUBLE_OBJECT_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    eBoneName targetBone() const { return _bPosBindSource ? _targetBone : _object1Bone; }
    eBoneName srcBone() const { return _bPosBindSource ? _object1Bone : _targetBone; }

    eBoneName _targetBone = eBoneName::eEffect;
};

/// A beam between two ends.
class LINK_OBJECT_ELEMENTDATA : public TrackRecord<LINK_OBJECT_ELEMENTDATA, BIND_DOUBLE_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;

    eFlightType _eFlightType = eFlightType::eSrc2Dest;
};

/// A lightning bolt between two ends.
class LIGHTING_BLOT_ELEMENTDATA : public TrackRecord<LIGHTING_BLOT_ELEMENTDATA, BIND_DOUBLE_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;

    eFlightType _eFlightType = eFlightType::eSrc2Dest;
};

/// An effect at a position of the request.
class BIND_POSITION_ELEMENTDATA : public TrackRecord<BIND_POSITION_ELEMENTDATA, RESOURCE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;

    runtime::Vec3 _vOffsetCenter;
    /// Whether a random offset between the two corners below is added.
    bool _bRandomRadius = false;
    runtime::Vec3 _vOffsetCenterR1, _vOffsetCenterR2;
    /// Whether the effect takes the source's rotation.
    bool _bUseCustomRotate = true;
    bool _bAutoDisplayScale = false;
};

/// An effect at a position that plays only while the quality settings allow dissolving.
class DISSOLVE_BIND_POSTION_ELEMENTDATA
    : public TrackRecord<DISSOLVE_BIND_POSTION_ELEMENTDATA, BIND_POSITION_ELEMENTDATA> {
public:
    bool NeedAddCreatWeight() const override { return false; }
};

/// An effect that follows the position of a bone without turning with it.
class FOLLOW_OBJECT_ELEMENTDATA : public TrackRecord<FOLLOW_OBJECT_ELEMENTDATA, BIND_POSITION_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation&) const override { return {}; }

    eBoneName _eFollowBone = eBoneName::eEffect;
    /// Whether the track ends when the followed object is gone.
    bool _bFollowObjDestory = true;
};

/// An effect that spins while it circles the source position. Speeds are in turns per second.
class WEAPON_ROTATE_ELEMENTDATA : public TrackRecord<WEAPON_ROTATE_ELEMENTDATA, BIND_POSITION_ELEMENTDATA> {
public:
    WEAPON_ROTATE_ELEMENTDATA() { _vOffsetCenter = {0, 1.5f, 0}; }
    void Fields(RecordArchive& field) override;
    std::string_view GetLocationReplaceName(const ElementCombineLocation& location) const override;

    float _fsRotateSpeed = 4, _fsRotateAcc = 0;
    float _fsRevolutionSpeed = 1, _fsRevolutionAcc = 0, _fsRevolutionRadius = 2;
    float _fsObjectScale = 1;
    /// Whether the effect lies on its side.
    bool _fsAutoRotZ = true;
};

/// A sound; `_sResName` is its event name.
class SOUND_ELEMENTDATA : public TrackRecord<SOUND_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    bool NeedAddCreatWeight() const override { return false; }

    bool _bIs3DSound = true;
    /// Whether a 3D sound stays at a position or is attached to a bone.
    eLinkTargetType _eSoundType = eLinkTargetType::eLink2Pos;
};

/// A record for tools; no element type creates it.
class OBJECT_TO_OBJECT_ELEMENTDATA : public TrackRecord<OBJECT_TO_OBJECT_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    eBoneName _boneName = eBoneName::eEffect;
    runtime::Vec3 _boneOffset;
};

/// A record for tools; no element type creates it.
class OBJECT_TO_POSITION_ELEMENTDATA : public TrackRecord<OBJECT_TO_POSITION_ELEMENTDATA, BIND_OBJECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    runtime::Vec3 _targetpos;
};

}  // namespace LightQz
