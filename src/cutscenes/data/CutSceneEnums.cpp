#include "cutscenes/data/CutSceneEnums.h"

#include <initializer_list>

#include "kernel/core/LDebug.h"

namespace LightQz {
namespace {

template <class Enum>
std::string NameOrNumber(Enum value, int64_t first, std::initializer_list<const char*> names) {
    const auto number = static_cast<int64_t>(value);
    const bool named = number >= first && number < first + static_cast<int64_t>(names.size());
    return named ? names.begin()[number - first] : std::to_string(number);
}

template <class Enum>
Enum MemberInRange(int32_t number, Enum first, Enum last, Enum fallback, const char* error) {
    const auto value = static_cast<Enum>(number);
    if (value >= first && value <= last) {
        return value;
    }
    LDebug::Error(error + std::to_string(number));
    return fallback;
}

}  // namespace

std::string MemberName(eCutSceneItemsType type) {
    return NameOrNumber(
        type, 0,
        {"eCSI_Camera", "eCSI_Object", "eCSI_Element", "eCSI_UI", "eCSI_Env", "eCSI_Sound", "eCSI_Shake", "eCSI_NONE"});
}

std::string MemberName(eCutSceneKeyType type) {
    return NameOrNumber(
        type, 1,
        {"ePosition", "eScale", "eRotation", "eColor", "eAnim", "eEquip", "eCamClip", "eUIText1", "eUIText2", "eMax"});
}

eCutSceneItemsType CutSceneItemsType::IntToType(int32_t val) {
    using enum eCutSceneItemsType;
    return MemberInRange(val, eCSI_Camera, eCSI_Shake, eCSI_NONE, "CutSceneItemsType.IntToType 无效的 val = ");
}

eCutSceneKeyType CutSceneKeyType::ToType(int32_t val) {
    using enum eCutSceneKeyType;
    return MemberInRange(val, ePosition, eUIText2, ePosition, "CutSceneKeyType.ToType Invalid val = ");
}

std::string CutSceneKeyType::TypeToString(eCutSceneKeyType type) {
    if (type >= eCutSceneKeyType::ePosition && type < eCutSceneKeyType::eMax) {
        return "eCutSceneKeyType." + MemberName(type);
    }
    LDebug::Error("CutSceneKeyType.TypeToString Invalid type = " + MemberName(type));
    return {};
}

eCutSceneDirectionType CutSceneDirectionType::IntToType(int32_t val) {
    using enum eCutSceneDirectionType;
    return MemberInRange(val, eEulerKey, eTargetObject, eEulerKey, "CutSceneDirectionType.IntToType invalid val = ");
}

eCutSceneEquipType CutSceneEquipType::ToType(int32_t val) {
    using enum eCutSceneEquipType;
    const auto type = static_cast<eCutSceneEquipType>(val);
    return type >= eAttachRes && type <= eChangePart ? type : eNone;
}

eCutSceneTransitionMode CutSceneTransitionMode::ToType(int32_t val) {
    using enum eCutSceneTransitionMode;
    return MemberInRange(val, eSmooth, eLazy, eSmooth, "CamAnimClipInOutType.ToType Invalid val = ");
}

std::string CutSceneTransitionMode::TypeToString(eCutSceneTransitionMode type) {
    const std::string name = NameOrNumber(type, 0, {"eSmooth", "eImmediately", "eLazy"});
    if (type >= eCutSceneTransitionMode::eSmooth && type <= eCutSceneTransitionMode::eLazy) {
        return "eCutSceneTransitionMode." + name;
    }
    LDebug::Error("CamAnimClipInOutType.TypeToString Invalid type = " + name);
    return {};
}

eCutSceneVersion CutSceneVersion::ToType(int32_t val) {
    using enum eCutSceneVersion;
    return val == static_cast<int32_t>(eCutVerMax)
               ? eCutVerMax
               : MemberInRange(val, eCutVer0, eCutVer0, eCutVer0, "CutSceneVersion.ToType Invalid val = ");
}

std::string CutSceneVersion::TypeToString(eCutSceneVersion type) {
    const std::string name =
        NameOrNumber(type, 0,
                     {"eCutVer0", "eCutVer1_ScreenID", "eCutVer2_CamAnimClip", "eCutVer3_DynBindMVP",
                      "eCutVer4_UIUserDefID", "eCutVer5_StopTime", "eCutVer6_TranstionMode", "eCutVer7_FogConfig",
                      "eCutVer8_OnlyCutScene", "eCutVer9_ClonseUse", "eCutVer10_AnimPlayLength", "eCutVerMax"});
    if (type == eCutSceneVersion::eCutVer0 || type == eCutSceneVersion::eCutVerMax) {
        return "eCutSceneVersion." + name;
    }
    LDebug::Error("CutSceneVersion.TypeToString Invalid type = " + name);
    return {};
}

}  // namespace LightQz
