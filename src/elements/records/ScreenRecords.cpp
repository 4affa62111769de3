#include "elements/records/ScreenRecords.h"

#include "data/stream/RecordArchive.h"

namespace LightQz {

void CAMERA_EFFECT_ELEMENTDATA::Fields(RecordArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fXSpeed, _fYSpeed, _fZSpeed, _fXDecay, _fYDecay, _fZDecay);
    if (field.Since(28)) {
        field(_bIsShakeFocus);
    }
}

void POST_EFFECT_ELEMENTDATA::Fields(RecordArchive& field) {
    RESOURCE_ELEMENTDATA::Fields(field);
    field.Enum(_ePostEffectType, PostEffectType::GetPostEffectByUint);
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
