#include "cutscenes/data/CutSceneCameraKeys.h"

#include "cutscenes/data/CutSceneCtrlData.h"
#include "cutscenes/data/CutSceneLog.h"
#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "runtime/core/Numbers.h"

namespace LightQz {

void CutSceneCamAnimClipKey::Load(RuvoStream& lf, eCutSceneVersion version) {
    CutSceneKeyBase::Load(lf, version);
    mAnimClipDataPath = lf.ReadString();
    mAnimationName = lf.ReadString();
    mAnimationID = lf.ReadInt();
    mAnimClipTimeLen = lf.ReadFloat();
    LogMissingClip();
    _inner_coe_pos = lf.ReadFloat();
    _inner_coe_rot = lf.ReadFloat();
    for (runtime::Vec3* pose : {&mBeginPos, &mEndPos, &mBeginAngle, &mEndAngle}) {
        *pose = lf.ReadVector3();
    }
    mbUseCtrlData = lf.ReadBool();
    mOffset = lf.ReadVector3();
    mYRotAngle = lf.ReadFloat();
    for (eCutSceneTransitionMode* out : {&mPosOutType, &mRotOutType}) {
        if (version < eCutSceneVersion::eCutVer6_TranstionMode) {
            lf.ReadShort();  // Newer files store the transition into the clip in the key before it.
        }
        *out = CutSceneTransitionMode::ToType(lf.ReadShort());
    }
}

void CutSceneCamAnimClipKey::Modify(const CutSceneCtrlData& ctrlData) {
    for (runtime::Vec3* position : {&mBeginPos, &mEndPos}) {
        ctrlData.ModifyPos(*position);
    }
    for (runtime::Vec3* angle : {&mBeginAngle, &mEndAngle}) {
        angle->y += ctrlData.YRotAngle();
    }
}

void CutSceneCamAnimClipKey::LogMissingClip() const {
    if (mAnimationName.empty() || mAnimClipTimeLen <= 0) {
        CutSceneWarning("CutSceneCamAnimClipKey.Load Empty AnimationClip Info. name = " + mAnimationName +
                        " , timeLen = " + runtime::ToText(mAnimClipTimeLen));
    }
    if (GlobalConfig::s_EngineInited && mAnimationID < 1) {
        const std::string text = "CutSceneCamAnimClipKey.Load AnimationClip ResID = 0 , name = " + mAnimationName;
        if (GlobalConfig::UseDevelop()) {
            CutSceneWarning(text);
        } else {
            LDebug::Error(text, ",需要在编辑器中启动引擎的情况下重新保存该文件，或者重新打包资源。");
        }
    }
}

}  // namespace LightQz
