/*
 * Builds catalogue rows in memory from `DataConfig` ids and literal names, without reading a file.
 * Single rows come first, then a run of custom rows whose names are derived from their ids.
 * Nothing is kept between calls, so a caller may change the rows it receives without touching
 * another caller's.
 */
#include "resources/core/InnerResourceDefine.h"

#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/ResInfo.h"

namespace LightQz {

std::vector<std::shared_ptr<ResInfo>> InnerResourceDefine::GetAllInnerResourceInfo(bool bForce) {
    std::vector<std::shared_ptr<ResInfo>> rows;
    if (!GlobalConfig::UseDevelop() && !bForce) {
        return rows;
    }
    // The id comes first here but last in the `ResInfo` constructor. The literals 1 and 0 are the
    // version and the size. The folder must end with "/", since the path is joined as plain text:
    // "bytes/" and "csv" give "bytes/csv" before the extension.
    const auto add = [&rows](int32_t id, std::string name, const char* folder, eResType type) {
        rows.push_back(std::make_shared<ResInfo>(std::move(name), folder, 1, type, 0, id));
    };
    using enum eResType;
    add(DataConfig::s_Resinfo, "resinfo", "bytes/", eResInfo);
    add(DataConfig::s_CsvDataID, "csv", "bytes/", eCsvList);
    add(DataConfig::s_AnimEventID, "animevent", "bytes/", eAnimEvent);
    add(DataConfig::s_FootShadowID, "footshadow", "errorres/", eTex);
    add(DataConfig::s_ElementCombineResID, "element", "bytes/", eElement);
    add(DataConfig::s_SceneBlackID, "mapblack", "errorres/", eTex);
    add(DataConfig::s_LoadShaderID, "allshaderes", "bytes/", eShader);
    add(DataConfig::s_ErrorTexID, "errortex", "errorres/", eTex);
    add(DataConfig::s_ErrorModel, "errormode", "errorres/", eModel);
    add(DataConfig::s_DistortionID, "distortion1", "errorres/", eTex);
    add(DataConfig::s_DistortionAID, "distortion1_a", "errorres/", eTex);
    add(DataConfig::s_ConcomiID, "concomitantevent", "bytes/", eConcomitant);
    add(DataConfig::s_TransparentTexID, "transparent", "errorres/", eTex);
    add(DataConfig::s_DefaultTexID, "defaulttex", "errorres/", eTex);
    add(DataConfig::s_FloatString, "floatstring", "bytes/", eFloatString);
    add(DataConfig::s_DynamicRes, "dynamicres", "bytes/", eDynamic);
    add(DataConfig::s_SoundConfigID, "soundcfg", "bytes/", eSoundConfig);
    add(DataConfig::s_TerrainElementID, "terrainelement", "bytes/", eTerrainElement);
    add(DataConfig::s_DropItemID, "merge_dropitem", "errorres/", eModel);
    add(DataConfig::s_EnvID, "environment", "bytes/", eEnvironment);
    // Both end ids are included. The suffix counts from 1, so the first id gives "custom_1" and
    // the id four above it gives "custom_5".
    for (int32_t id = DataConfig::s_CustomDataStart; id <= DataConfig::s_CustomDataEnd; ++id) {
        add(id, "custom_" + std::to_string(id - DataConfig::s_CustomDataStart + 1), "custom/", eCustom);
    }
    return rows;
}

}  // namespace LightQz
