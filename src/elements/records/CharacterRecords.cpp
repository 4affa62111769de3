/*
 * Fixes the stored layout of the track records that act on the display object itself, and computes
 * the length of an accelerated move. Each Fields override handles the common track values first
 * and then its own, in an order that must match existing data.
 */
#include "elements/records/CharacterRecords.h"

#include "data/stream/RecordArchive.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

void ANIMATION_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_uAnim, _uAnimEvent, _fSpeed);
    // Older data leaves the end time at 0 in a new record, which means none.
    if (field.Since(37)) {
        field(_uAnimEndTime);
    }
}

void COLOR_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    if (field.Since(35)) {
        field(_light, _lightValue);
    } else {
        // The older layout has a float between the two members and three flags and three colors
        // after them. Skipping these keeps whatever follows the record aligned.
        field(_light);
        field.Skip<float>();
        field(_lightValue);
        field.Skip<bool, bool, bool, runtime::Color, runtime::Color, runtime::Color>();
    }
}

void AFTERIMAGE_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_imgDuration, _imgInterval, _imgMixColor);
}

void VISIBLE_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_bShow);
}

void DISPLAY_DEAD_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_vDropDir, _fDropSpeed, _fTargetAlpha);
}

void OBJECT_SCALE_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fTargetScale, _fInScaleTime, _fOutScaleTime, _bUseInOut);
}

void OBJECT_ROTATE_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fRotateSpeed, _fRotateAcc);
}

void MOVE_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_vMoveDir, _fAcceSpeed, _fStartSpeed);
}

void KNOCK_BACK_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fBackDistence, _bFaceToSrc, _fSpeed, _fAcceSpeed);
}

void CHARGE_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    // Unlike in the teleport record, _bAutoRotate has no place here, so it stays true unless code
    // changes it.
    field(_fSpeed, _fAcceSpeed, _fightedRound, _vOffset);
    field.Enum(_eTargetType, LinkTargetType::IntToType);
}

void TELEPORT_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fightedRound, _bAutoRotate, _bHideVisible, _vOffset);
    field.Enum(_eTeleportTarType, LinkTargetType::IntToType);
}

void ATTACKED_SHAKE_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fShakeTime, _fShakeDistance, _bFaceTo);
}

float MOVE_ELEMENTDATA::GetMoveDistence() const {
    const float time = duration();
    // Start speed * t + acceleration * t * t / 2. With speed 0, acceleration 1 and 0.333 seconds
    // this is 0.0554445, returned as 0.0554.
    const float distance = _fStartSpeed * time + time * (time * (_fAcceSpeed * 0.5f));
    // Rounds by way of decimal text, and falls back to the unrounded distance if that text does
    // not parse.
    return runtime::ParseFloat(runtime::ToFixed(distance, 4)).value_or(distance);
}

}  // namespace LightQz
