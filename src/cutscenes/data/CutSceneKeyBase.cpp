/*
 * Reads the fields that open each key record and refuses the operations that a plain key does not
 * support.
 */
#include "cutscenes/data/CutSceneKeyBase.h"

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Errors.h"

namespace LightQz {

void CutSceneKeyBase::Load(RuvoStream& lf, eCutSceneVersion /*version*/) {
    mKeyTime = lf.ReadFloat();
    // With key time 2 and factor 0.5, GetInterpolateCoe at 3 gives (3 - 2) * 0.5 = 0.5.
    _inner_coe = lf.ReadFloat();
}

CutSceneKeyBase* CutSceneKeyBase::GetNextClip() const {
    throw runtime::NotSupportedError("CutSceneKeyBase.GetNextClip 只有 CutSceneCamPosKey、CutSceneCamRotKey 可以调用");
}

void CutSceneKeyBase::SetNextClip(CutSceneKeyBase* /*clip*/) {
    throw runtime::NotSupportedError("CutSceneKeyBase.SetNextClip 只有 CutSceneCamPosKey、CutSceneCamRotKey 可以调用");
}

void CutSceneKeyBase::SetKeyTime(float /*time*/) {
    LDebug::Error("CutSceneKeyBase.KeyTime.set Should NOT Use!");
}

}  // namespace LightQz
