#pragma once

#include <cstdint>
#include <string>

namespace LightQz {

enum class eCutSceneItemsType : int32_t {
    eCSI_Camera,
    eCSI_Object,
    eCSI_Element,
    eCSI_UI,
    eCSI_Env,
    eCSI_Sound,
    eCSI_Shake,
    eCSI_NONE,
};

enum class eCutSceneKeyType : int32_t {
    ePosition = 1,
    eScale,
    eRotation,
    eColor,
    eAnim,
    eEquip,
    eCamClip,
    eUIText1,
    eUIText2,
    eMax,
};

/// How a rotation key orients its item.
enum class eCutSceneDirectionType : int32_t {
    eEulerKey,
    eTangent,       // along the position path
    eLevelTangent,  // along the position path, without pitching
    eTargetObject,  // towards a role
};

enum class eCutSceneEquipType : int32_t { eNone, eAttachRes, eDetachRes, eAttachDisplay, eDetachDisplay, eChangePart };

/// How a key or a camera clip passes to what follows it.
enum class eCutSceneTransitionMode : int32_t {
    eSmooth,       // interpolates
    eImmediately,  // shows the next value for the whole segment
    eLazy,         // holds its own value until the next key
};

/// The versions of the file format, named after what each one added.
enum class eCutSceneVersion : int32_t {
    eCutVer0,
    eCutVer1_ScreenID,
    eCutVer2_CamAnimClip,
    eCutVer3_DynBindMVP,
    eCutVer4_UIUserDefID,
    eCutVer5_StopTime,
    eCutVer6_TranstionMode,
    eCutVer7_FogConfig,
    eCutVer8_OnlyCutScene,
    eCutVer9_ClonseUse,
    eCutVer10_AnimPlayLength,
    eCutVerMax,
};

/// The bits that say which camera properties a cut sets.
namespace eCameraProperty {
enum : int32_t {
    eNone = 0,
    ebOrthographic = 1,
    ebFOV = 2,
    ebOrthSize = 4,
    eFarClip = 8,
    eNearClip = 16,
    eColor = 32,
    eUseAnimation = 64,
};
}  // namespace eCameraProperty

enum class eCutSceneState : int32_t { eStop, eStart, eLoading, ePlaying };

/// Whether the cuts of a requested chain can be played.
enum class eCutSceneResInspectionResult : int32_t { eInit, eAllExist, eChecking, eSomeLost };

/// Scale and rotation have each other's numbers in `eCutSceneKeyType`.
enum class eCutScenePreviewKeyType : int32_t {
    ePosKeyPreview = 1,
    eRotKeyPreview,
    eScaKeyPreview,
    eAnimKeyPreview = 5,
    eEquKeyPreview,
};

// These return the member's name, or the number if there is no such member.
std::string MemberName(eCutSceneItemsType type);
std::string MemberName(eCutSceneKeyType type);

// The converters turn a number from a file into a member. An invalid number is logged and gives the first member, and
// an invalid member is logged and gives an empty string.

struct CutSceneItemsType {
    /// An invalid number gives `eCSI_NONE`.
    static eCutSceneItemsType IntToType(int32_t val);
};

struct CutSceneKeyType {
    static eCutSceneKeyType ToType(int32_t val);
    static std::string TypeToString(eCutSceneKeyType type);
};

struct CutSceneDirectionType {
    static eCutSceneDirectionType IntToType(int32_t val);
};

struct CutSceneEquipType {
    /// Logs nothing.
    static eCutSceneEquipType ToType(int32_t val);
};

struct CutSceneTransitionMode {
    static eCutSceneTransitionMode ToType(int32_t val);
    static std::string TypeToString(eCutSceneTransitionMode type);
};

/// Accepts only `eCutVer0` and `eCutVerMax`. The file reader does not use it.
struct CutSceneVersion {
    static eCutSceneVersion ToType(int32_t val);
    static std::string TypeToString(eCutSceneVersion type);
};

}  // namespace LightQz
