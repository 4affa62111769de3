/*
 * Passes the settings of camera shakes, post effects, slow motion and foot prints through an
 * archive in stored order. A post effect is also checked while it is read, and a refused one
 * disables its track instead of stopping the load.
 */
#include "elements/records/ScreenRecords.h"

#include "data/stream/RecordArchive.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

void CAMERA_EFFECT_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fXSpeed, _fYSpeed, _fZSpeed, _fXDecay, _fYDecay, _fZDecay);
    // Older data has no such value, so the flag keeps its default of true.
    if (field.Since(28)) {
        field(_bIsShakeFocus);
    }
}

void POST_EFFECT_ELEMENTDATA::Fields(RecordArchive& field) {
    RESOURCE_ELEMENTDATA::Fields(field);
    // Copied through a plain integer without a converter, so an unknown number survives reading
    // and writing unchanged.
    auto type = static_cast<int32_t>(_ePostEffectType);
    field(type);
    _ePostEffectType = static_cast<ePostEffectType>(type);
    if (field.Reading() && !PostEffectType::IsAccepted(type)) {
        LDebug::Error("An element track is not played, because data cannot use its post effect: " +
                      std::to_string(type));
        _bEnable = false;
    }
}

void SLOWMOTION_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fFadeOut, _fFadeIn, _fSpeed);
}

void FOOT_PRINT_ELEMENTDATA::Fields(RecordArchive& field) {
    RESOURCE_ELEMENTDATA::Fields(field);
    field(_fStartScale, _fStartAlpha, _fEndScale, _fEndAlpha, _fRotateSpeed, _fPrintTime, _fGridWidth, _fGridHeight);
    field(_fRoundSizeW, _fRoundSizeH, _fRoundDrawMinTime, _fRoundDrawMaxTime, _uSegmentWNum, _uSegmentHNum);
}

}  // namespace LightQz
