#include "elements/records/ScreenRecords.h"

#include "elements/records/ElementArchive.h"

namespace LightQz {

void CAMERA_EFFECT_ELEMENTDATA::Fields(ElementArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fXSpeed, _fYSpeed, _fZSpeed, _fXDecay, _fYDecay, _fZDecay);
    if (field.Since(28)) {
        field(_bIsShakeFocus);
    }
}

void POST_EFFECT_ELEMENTDATA::Fields(ElementArchive& field) {
    RESOURCE_ELEMENTDATA::Fields(field);
    field.Enum(_ePostEffectType, PostEffectType::GetPostEffectByUint);
}

void SLOWMOTION_ELEMENTDATA::Fields(ElementArchive& field) {
    ELEMENTDATA::Fields(field);
    field(_fFadeOut, _fFadeIn, _fSpeed);
}

void FOOT_PRINT_ELEMENTDATA::Fields(ElementArchive& field) {
    RESOURCE_ELEMENTDATA::Fields(field);
    field(_fStartScale, _fStartAlpha, _fEndScale, _fEndAlpha, _fRotateSpeed, _fPrintTime, _fGridWidth, _fGridHeight);
    field(_fRoundSizeW, _fRoundSizeH, _fRoundDrawMinTime, _fRoundDrawMaxTime, _uSegmentWNum, _uSegmentHNum);
}

}  // namespace LightQz
