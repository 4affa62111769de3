/*
 * Passes the settings of flights, spirals and dropped items through an archive field by field,
 * with the same calls for reading and writing. The argument order is the stored layout, not the
 * order of declaration, so swapping two arguments would load existing data into the wrong fields.
 * Overrides of `Fields` run their base first, which puts shared values ahead of special ones. The
 * name getters are separate from this and pick the location entry that belongs to a kind of
 * flight.
 */
#include "elements/records/FlightRecords.h"

#include "data/stream/RecordArchive.h"
#include "elements/ElementCombineLocation.h"

namespace LightQz {

void FLIGHT_BASE_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_DOUBLE_OBJECT_ELEMENTDATA::Fields(field);
    field(_delayDestory);
}

void LinerFlightRecord::Fields(RecordArchive& field) {
    FLIGHT_BASE_ELEMENTDATA::Fields(field);
    field(_srcPos, _srcDest);
    // The converter turns a stored number outside the enumeration into its own fallback, so no
    // invalid flight type gets in.
    field.Enum(_eFlightType, FlightType::IntToType);
    field(_eLerpType, _fSpeed, _bAutoRotate, _bRotateY, _fAccSpeed, _vOffsetTarget, _bFollowDst);
}

std::string_view LinerFlightRecord::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._s2DFlyResName;
}

void FLIGHT_SPLINE_ELEMLENTDATA::Fields(RecordArchive& field) {
    // The direct base declares no `Fields`, so this runs `LinerFlightRecord::Fields`, and the wave
    // values follow `_bFollowDst` in the data.
    FLIGHT_LINER_ELEMENTDATA::Fields(field);
    field(_fAnmplitude, _fCenterPos, _fCricle, _fRotate);
}

std::string_view FLIGHT_SPLINE_ELEMLENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._sSplineFlyResName;
}

// Without this override the arc would inherit `_s2DFlyResName` from `LinerFlightRecord`.
std::string_view FLIGHT_SPLINE3D_ELEMLENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._sSplineFlyResName;
}

void Liner3DFlightRecord::Fields(RecordArchive& field) {
    FLIGHT_BASE_ELEMENTDATA::Fields(field);
    field(_fSpeed, _fAccSpeed, _bAutoRotate, _vOffsetSrc, _vOffsetDest);
    field(_bRandomSrc, _vOffsetRandSrc1, _vOffsetRandSrc2, _bRandomDest, _vOffsetRandDest1, _vOffsetRandDest2);
    field(_bUseDefalutRotate, _vDefalutRotate);
    // The flight type comes last here but before the speed in `LinerFlightRecord`, so the two
    // layouts are not interchangeable.
    field.Enum(_eFlightType, FlightType::IntToType);
}

// Defined here and not on `Liner3DFlightRecord`, so through flights do not inherit this name.
std::string_view FLIGHT_LINER3D_ELEMENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._s3DFlyResName;
}

void FLIGHT_SPECIAL_ELEMENTDATA::Fields(RecordArchive& field) {
    FLIGHT_BASE_ELEMENTDATA::Fields(field);
    field(_vRandomStartMin, _vRandomStartMax, _fSinTime, _fSinSpeed, _fSinAccSpeed, _fSinRadius, _fSinAccRadius);
    field(_fLinerSpeed, _fLinerAccSpeed, _bAutoRotate);
    field.Enum(_eFlightType, FlightType::IntToType);
    field.Enum(_eSpecialFlyType, SpecialFlyType::IntToType);
}

std::string_view FLIGHT_SPECIAL_ELEMENTDATA::GetLocationReplaceName(const ElementCombineLocation& location) const {
    return location._sSpecialFlyResName;
}

void SPIRAL_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_OBJECT_ELEMENTDATA::Fields(field);
    field(_fAngleDefault, _fAngelSpeed, _fRadiusDefault, _fRadiusSpeed, _fYUpDefault, _fYUpSpeed);
    field.Enum(_eSpiralType, LinkTargetType::IntToType);
}

void RANDOM_FLY_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_OBJECT_ELEMENTDATA::Fields(field);
    field(_fSpeed, _uCreatNum, _fMaxRadius, _fDelay);
}

void DROP_FLY_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_OBJECT_ELEMENTDATA::Fields(field);
    field(_fSpeed, _fAccSpeed, _bAutoRotate, _fEndRandomRadiusMin, _fEndRandomRadiusMax);
}

void DROP_ITEM_ELEMENTDATA::Fields(RecordArchive& field) {
    BIND_OBJECT_ELEMENTDATA::Fields(field);
    field(_fDropTime, _fAmplitude, _fStartRandomRadiusMin, _fStartRandomRadiusMax, _vRotateNum, _insertToLand);
    field(_fRotateUnitDis, _bUseSrcPosition, _fStartHeightMin, _fStartHeightMax);
}

}  // namespace LightQz
