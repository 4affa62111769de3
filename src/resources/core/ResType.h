#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace LightQz {

/// The type of a resource. It selects the resource's manager and the extension of its file.
enum class eResType : int32_t {
    eTex,
    eBone,
    eEffect,
    eModel,
    eSceneCfg,
    eCsvList,
    eResInfo,
    eShader,
    eSprite2D,
    eAnim,
    eAnimEvent,
    eUITex,
    eElement,
    eUVAnim,
    eXlsxList,
    eMaterial,
    eTerrain,
    eMerger,
    eDynamic,
    eWgtResource,
    eMesh,
    eFloatString,
    eSound,
    eCutScene,
    eEnvironment,
    eConcomitant,
    eUIAtlas,
    eUIFont,
    eFont,
    eSprite,
    eSkeletonModel2D,
    eSoundConfig,
    eTerrainElement,
    eUIData,
    eCustom,
    eVideo,
    eFontConfig,
    eOriginScene,
    eUnDefine,
    eMaxResTypeNum,  // The number of types.
};

/// The name and the file extensions of one resource type. The defaults are those of a type that is not registered.
struct ResTypeInfo {
    static constexpr int32_t s_nMaxNum = static_cast<int32_t>(eResType::eMaxResTypeNum);
    static constexpr std::string_view s_strDefaultName = "undefine", s_strDefaultExt = ".err";
    static constexpr std::string_view s_strDefaultUReleaseExt = ".native3d", s_strDefaultReleaseExt = ".Qz";

    eResType type = eResType::eUnDefine;
    std::string name{s_strDefaultName};
    std::string editorExt{s_strDefaultExt};
    std::string webPlayerExt{s_strDefaultUReleaseExt};
    std::string webExt{s_strDefaultReleaseExt};
    std::string deviceExt{s_strDefaultReleaseExt};
};

/// The table of resource types. The catalogue reads type names through it, and catalogue rows take their file
/// extensions from it. It is filled on the main thread; after that, any thread may read it.
class ResType {
public:
    /// Fills the table. Later calls do nothing. The resource service calls it when it starts.
    static void Init();
    /// Empties the table again. For tests.
    static void Reset();
    /// Registers a type with its editor, web-player, web and device extensions. An empty string keeps the default.
    static void Regist(eResType type, std::string_view name, std::string_view ext, std::string_view uqqrext,
                       std::string_view rext, std::string_view urext);

    /// Returns `eUnDefine` for a value that is not a registered type.
    static eResType IntToResType(int32_t value);
    /// Returns `eUnDefine` for an unknown name.
    static eResType String2Type(std::string_view strName, bool showError);
    static std::string_view Type2String(eResType type);
    /// The file extension on the running platform, or the editor's in development mode and with `bOrgResExt`. Throws
    /// OutOfRanceError for a value outside the table.
    static std::string_view Type2ExtString(eResType type, bool bOrgResExt);
};

}  // namespace LightQz
