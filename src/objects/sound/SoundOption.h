/*
 * Gathers the settings of one playback, with defaults for a sound that starts on awake, does not
 * loop, keeps its pitch and bypasses effects and reverb zones.
 */
#pragma once

#include <cstdint>
#include <memory>

#include "objects/sound/SoundParam.h"
#include "runtime/animation/Curve.h"

namespace LightQz {

/// The playback settings that a live sound passes to its player.
class SoundOption : public LeakTracker {
public:
    static constexpr int32_t kCustomRollOff = 0, kLinearRollOff = 1, kLogarithmicRollOff = 2;

    int32_t resID = 0;
    bool bLoop = false;
    bool bPlayOnAwake = true;
    float fPitch = 1;
    float fSpatialBlend = 0;
    float fMaxDistance = 500;
    float fMinDistance = 1;
    int32_t iLoopCount = 0;
    float fLowPassGain = 0;
    int32_t iReverbInstant = 0;
    float fReverbWet = 0;
    int32_t iNumPoints = 0;
    float fReverbLevel = 0;
    int32_t iIndex = 0;  // The reverb to which `fReverbLevel` applies.
    bool bAllowFadeout = true;
    bool bAttenuation = false;
    uint32_t uListenerMask = 0;
    bool bBypassEffects = true;
    bool bBypassListenerEffects = true;
    bool bBypassReverbZones = true;
    int32_t iPriority = 128;
    float fStereoPan = 0;
    float fReverbZoneMix = 1;
    float fDopplerLevel = 1;
    float fSpread = 0;
    // Takes one of the constants above. The default is not 0, so a zeroed field would select the
    // custom roll-off instead.
    int32_t iRollOffMode = kLogarithmicRollOff;
    runtime::AnimationCurve cCustomCurve;
    // Null until assigned. The table is shared, so a change made through another pointer shows
    // here as well.
    std::shared_ptr<MiddlewareParamTable> MiddlewareParams;
};

}  // namespace LightQz
