#pragma once

#include "elements/records/ElementData.h"
#include "render/post/PostEffectType.h"

// The records of tracks that act on the picture, and of those that only occupy their time span.

namespace LightQz {

/// A shake of the main camera.
class CAMERA_EFFECT_ELEMENTDATA : public TrackRecord<CAMERA_EFFECT_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }

    float _fXSpeed = 1, _fYSpeed = 1, _fZSpeed = 1;
    float _fXDecay = 0, _fYDecay = 0, _fZDecay = 0;
    bool _bIsShakeFocus = true;
};

/// A post effect; the resource is its texture, if it needs one. A track whose effect data may not name is not played.
class POST_EFFECT_ELEMENTDATA : public TrackRecord<POST_EFFECT_ELEMENTDATA, RESOURCE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;
    int32_t UnitizationAddFrame() const override { return 1; }
    bool NeedAddCreatWeight() const override { return false; }

    ePostEffectType _ePostEffectType = ePostEffectType::eSceneDistortion;
};

/// An effect that is fixed in front of the camera.
class SPRITE_ELEMENTDATA : public TrackRecord<SPRITE_ELEMENTDATA, RESOURCE_ELEMENTDATA> {
public:
    int32_t UnitizationAddFrame() const override { return 1; }
};

/// A highlight of the scene. Its track shows nothing.
class SCENE_LIGHTING_ELEMENTDATA : public TrackRecord<SCENE_LIGHTING_ELEMENTDATA, RESOURCE_ELEMENTDATA> {};

/// A title above the head. Its track shows nothing.
class HEAD_TITLE_ELEMENTDATA : public TrackRecord<HEAD_TITLE_ELEMENTDATA, RESOURCE_ELEMENTDATA> {};

/// Slow motion. Its track does not change the game speed.
class SLOWMOTION_ELEMENTDATA : public TrackRecord<SLOWMOTION_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    float _fFadeIn = 0, _fFadeOut = 0;
    float _fSpeed = 0;
};

/// Foot prints on the ground. Its track shows nothing.
class FOOT_PRINT_ELEMENTDATA : public TrackRecord<FOOT_PRINT_ELEMENTDATA, RESOURCE_ELEMENTDATA> {
public:
    void Fields(RecordArchive& field) override;

    float _fStartScale = 0, _fStartAlpha = 1, _fEndScale = 0, _fEndAlpha = 1;
    float _fRotateSpeed = 0;
    float _fPrintTime = 2;
    float _fGridWidth = 0.5f, _fGridHeight = 0.5f;
    float _fRoundSizeW = 1, _fRoundSizeH = 0.5f, _fRoundDrawMinTime = 0.1f, _fRoundDrawMaxTime = 1;
    int32_t _uSegmentWNum = 3, _uSegmentHNum = 3;
};

}  // namespace LightQz
