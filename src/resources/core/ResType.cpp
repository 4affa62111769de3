#include "resources/core/ResType.h"

#include <algorithm>
#include <array>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/EnginePlatform.h"

namespace LightQz {
namespace {

struct TypeTable {
    std::array<ResTypeInfo, ResTypeInfo::s_nMaxNum> types;
    bool inited = false;
};

TypeTable& GetTypeTable() {
    static TypeTable table;
    return table;
}

/// Returns null for a value outside the table.
ResTypeInfo* FindTypeInfo(eResType type) {
    const auto index = static_cast<int32_t>(type);
    return index >= 0 && index < ResTypeInfo::s_nMaxNum ? &GetTypeTable().types[index] : nullptr;
}

}  // namespace

void ResType::Init() {
    if (GetTypeTable().inited) {
        return;
    }
    using enum eResType;
    const auto registBytes = [](eResType type, std::string_view name) {
        Regist(type, name, ".bytes", ".bytes", ".bytes", ".bytes");
    };
    // The extensions are those of the editor, the web player, the web and devices.
    Regist(eTex, "tex", ".png", ".native3d", ".Qz", ".assetbundle");
    Regist(eBone, "bone", ".err", ".native3d", ".Qz", ".Qz");
    Regist(eEffect, "effect", ".template", ".native3d", ".Qz", ".Qz");
    Regist(eModel, "model", ".template", ".native3d", ".Qz", ".Qz");
    Regist(eSceneCfg, "scenecfg", ".sc", ".native3d", ".sc", ".sc");
    Regist(eShader, "shader", ".bytes", ".bytes", ".bytes", ".assetbundle");
    Regist(eSprite2D, "sprite2d", ".png", ".native3d", ".Qz", ".Qz");
    Regist(eAnim, "anim", ".anim", ".native3d", ".Qz", ".Qz");
    Regist(eUITex, "uitex", ".png", ".native3d", ".Qz", ".assetbundle");
    Regist(eUVAnim, "uvanim", ".template", ".native3d", ".Qz", ".Qz");
    Regist(eMaterial, "material", ".err", ".native3d", ".Qz", ".Qz");
    Regist(eMerger, "merge", ".merge", ".native3d", ".Qz", ".Qz");
    Regist(eDynamic, "dynamic_res", ".bytes", ".bytes", ".zip", ".zip");
    Regist(eWgtResource, "wgt", ".template", ".native3d", ".Qz", ".assetbundle");
    Regist(eMesh, "mesh", ".err", ".native3d", ".Qz", ".Qz");
    Regist(eCutScene, "cut", ".cut", ".native3d", ".cut", ".cut");
    Regist(eUIAtlas, "uiatlas", ".template", ".native3d", ".Qz", ".assetbundle");
    Regist(eUIFont, "uifont", ".template", ".native3d", ".Qz", ".assetbundle");
    Regist(eFont, "font", ".ttf", ".native3d", ".bytes", ".assetbundle");
    Regist(eSprite, "overridecontroller", ".overridecontroller", ".native3d", ".bytes", ".bytes");
    Regist(eSkeletonModel2D, "smodel2d", ".template", ".native3d", ".Qz", ".Qz");
    Regist(eCustom, "custom", ".Qz", ".Qz", ".Qz", ".Qz");
    Regist(eVideo, "video", ".mp4", ".bytes", ".bytes", ".bytes");
    if (GlobalConfig::s_UseMiddleware) {
        Regist(eSound, "sound", ".err", ".native3d", ".Qz", ".Qz");
    } else {
        registBytes(eSound, "sound");
    }
    registBytes(eCsvList, "csvlist");
    registBytes(eResInfo, "resinfo");
    registBytes(eAnimEvent, "animevent");
    registBytes(eElement, "element");
    registBytes(eXlsxList, "xlsxlist");
    registBytes(eFloatString, "floatstring");
    registBytes(eEnvironment, "environment");
    registBytes(eConcomitant, "ccevent");
    registBytes(eSoundConfig, "soundcfg");
    registBytes(eTerrainElement, "terrainelement");
    registBytes(eUIData, "uidata");
    GetTypeTable().inited = true;
}

void ResType::Reset() {
    GetTypeTable() = {};
}

void ResType::Regist(eResType type, std::string_view name, std::string_view ext, std::string_view uqqrext,
                     std::string_view rext, std::string_view urext) {
    ResTypeInfo* info = FindTypeInfo(type);
    if (info == nullptr) {
        LDebug::Error("无效的资源类型: " + std::to_string(static_cast<int32_t>(type)) + ", " + std::string(name) + ", ",
                      ext);
        return;
    }
    const auto set = [](std::string& field, std::string_view value) {
        if (!value.empty()) {
            field = value;
        }
    };
    info->type = type;
    set(info->name, name);
    set(info->editorExt, ext);
    set(info->webPlayerExt, uqqrext);
    set(info->webExt, rext);
    set(info->deviceExt, urext);
}

eResType ResType::IntToResType(int32_t value) {
    const ResTypeInfo* info = FindTypeInfo(static_cast<eResType>(value));
    return info != nullptr ? info->type : eResType::eUnDefine;
}

eResType ResType::String2Type(std::string_view strName, bool showError) {
    const auto& types = GetTypeTable().types;
    const auto found = std::ranges::find(types, strName, &ResTypeInfo::name);
    if (found != types.end()) {
        return found->type;
    }
    if (showError) {
        LDebug::Error("未知的资源类型", strName);
    }
    return eResType::eUnDefine;
}

std::string_view ResType::Type2String(eResType type) {
    if (const ResTypeInfo* info = FindTypeInfo(type)) {
        return info->name;
    }
    LDebug::Error("未知的类型");
    return ResTypeInfo::s_strDefaultName;
}

std::string_view ResType::Type2ExtString(eResType type, bool bOrgResExt) {
    if (type == eResType::eOriginScene) {
        return ".assetbundle";
    }
    const ResTypeInfo* info = FindTypeInfo(type);
    if (info == nullptr) {
        throw OutOfRanceError();
    }
    if (GlobalConfig::UseDevelop() || bOrgResExt) {
        return info->editorExt;
    }
    switch (PlatformDefine::EngineRuntimePlatform()) {
        case eEnginePlatform::eFlash:
        case eEnginePlatform::eWebGLWindows:
        case eEnginePlatform::eWebGLAndroid:
        case eEnginePlatform::eWebGLIOS: return info->webExt;
        case eEnginePlatform::eWebGLNative: return info->webPlayerExt;
        default: return info->deviceExt;
    }
}

}  // namespace LightQz
