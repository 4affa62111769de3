/*
 * Fixes the stored layout of the track records tied to bones, positions or object pairs, and picks
 * which resource name of a request applies to each kind. Each Fields override runs its parent's
 * first, so a derived record's values follow those of its whole base chain. The order of the calls
 * is the layout, and in places it differs from the order of declaration.
 */
#include "elements/records/BindRecords.h"

#include "data/stream/RecordArchive.h"
#include "elements/ElementCombineLocation.h"

namespace LightQz {

void BIND_OBJECT_ELEMENTDATA::Fields(RecordArchive& field) {
    RESOURCE_ELEMENTDATA::Fields(field);
    field(_pos, _bAutoDisplayScale);
    field.Enum(_object1Bone, BoneName::IntToType);
    field(_bInnerRotate, _iSortingOrder, _bNeedRotation);
    // For data older than 27 these members are left alone, so a new record keeps no absolute size,
    // no offset scaling and a delta of 0.
    if (field.Since(27)) {
        field(_bFollowAbsoluteSize, _fScaleDelta, _bIsScaleOffset);
    }
}

// Returns a view, not a copy, so the request's name must outlive its use.
std::string_view BIND_OBJECT_ELEMENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._sBindBoneResName;
}

void BIND_DOUBLE_OBJECT_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_OBJECT_ELEMENTDATA::Fields(field);
    field.Enum(_targetBone, BoneName::IntToType);
}

void LINK_OBJECT_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_DOUBLE_OBJECT_ELEMENTDATA::Fields(field);
    field.Enum(_eFlightType, FlightType::IntToType);
}

std::string_view LINK_OBJECT_ELEMENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._sLinkResName;
}

void LIGHTING_BLOT_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_DOUBLE_OBJECT_ELEMENTDATA::Fields(field);
    field.Enum(_eFlightType, FlightType::IntToType);
}

std::string_view LIGHTING_BLOT_ELEMENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._sLightingBoltResName;
}

void BIND_POSITION_ELEMENTDATA::Fields(RecordArchive& field) {
    RESOURCE_ELEMENTDATA::Fields(field);
    field(_vOffsetCenter, _bAutoDisplayScale);
    // The flag sits in the middle of the layout: taking it from older data would shift the four
    // values after it.
    if (field.Since(38)) {
        field(_bUseCustomRotate);
    }
    // Both corners have their place in the data even when the random offset is off.
    field(_bRandomRadius, _vOffsetCenterR1, _vOffsetCenterR2);
}

std::string_view BIND_POSITION_ELEMENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._sBindPosResName;
}

void FOLLOW_OBJECT_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_POSITION_ELEMENTDATA::Fields(field);
    field.Enum(_eFollowBone, BoneName::IntToType);
    field(_bFollowObjDestory);
}

void WEAPON_ROTATE_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_POSITION_ELEMENTDATA::Fields(field);
    // The parent call has already handled _vOffsetCenter, so a stored offset replaces the height
    // of 1.5 from the constructor.
    field(_fsRotateSpeed, _fsRotateAcc, _fsRevolutionSpeed, _fsRevolutionAcc, _fsRevolutionRadius, _fsObjectScale,
          _fsAutoRotZ);
}

std::string_view WEAPON_ROTATE_ELEMENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._sWeaponRotResName;
}

void SOUND_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_OBJECT_ELEMENTDATA::Fields(field);
    field.Enum(_eSoundType, LinkTargetType::IntToType);
    field(_bIs3DSound);
}

void OBJECT_TO_OBJECT_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_OBJECT_ELEMENTDATA::Fields(field);
    field(_boneOffset);
    field.Enum(_boneName, BoneName::IntToType);
}

void OBJECT_TO_POSITION_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_OBJECT_ELEMENTDATA::Fields(field);
    field(_targetpos);
}

}  // namespace LightQz
