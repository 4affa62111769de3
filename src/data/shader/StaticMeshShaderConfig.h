#pragma once

#include <cstdint>
#include <string_view>

namespace runtime {
class Material;
class Shader;
}  // namespace runtime

namespace LightQz {

/// Which shaders stand in for the ordinary ones once static meshes or the parts of an effect are merged. Merged meshes
/// have slots 0 to 9, merged effects slots 0 to 7. Names and slots outside the tables give -1, an empty name, null or
/// false.
class StaticMeshShaderConfig {
public:
    static constexpr int32_t ShaderNum = 10;
    static constexpr int32_t s_EffectShaderNum = 8;
    /// Of one name; the merger splits larger groups.
    static constexpr int32_t s_nMaxEffectMergeNum = 10;

    // Merged meshes.
    static int32_t ShaderNameToIndex(std::string_view shaderName);
    static std::string_view IdToShaderName(int32_t shaderID);
    static runtime::Shader* IdToShader(int32_t shaderID);
    static bool IsTargetShader(std::string_view shaderName);
    /// The shader that a material of the scene-light shader takes in the shadow's branch; empty for other materials.
    static std::string_view GetBranchShader(const runtime::Material* mat);

    // Merged effects.
    static int32_t EffectShaderToIndex(std::string_view shaderName);
    static runtime::Shader* IdToEffectShader(int32_t shaderID);
    static runtime::Shader* IdToStaticEffectShader(int32_t shaderID, bool isBillboard);
    /// Whether it scrolls its texture, and so has a second layer.
    static bool MaterialIsUVShader(int32_t shaderID);
    static bool HaveFilterTexture(std::string_view shaderName);

    /// Finds the numbers of the arrays that merged effects hand to their materials. Until then they are -1.
    static void InitCombineEffectPropertyID();
    static inline int32_t nArrTintColor = -1, nArrScroll = -1, nArrUVTrans = -1, nArrUVTrans2 = -1, nArrMultiplier = -1,
                          nArrMatrix = -1, nArrMatrixRow0 = -1, nArrMatrixRow1 = -1, nArrMatrixRow2 = -1;

    static constexpr std::string_view strArrTintColor = "_TintColorArr", strArrScroll = "_ScrollArr",
                                      strArrUVTrans = "_UVFrame1", strArrUVTrans2 = "_UVFrame2",
                                      strArrTexTrans = "_UVTransform1", strArrTexTrans2 = "_UVTransform2",
                                      strArrMultiplier = "_MMultiplierArr", strArrSampleMode = "_TexSampleMode",
                                      strArrMatrix = "_TransMatrix", strArrMatrixRow0 = "_TransRow0",
                                      strArrMatrixRow1 = "_TransRow1", strArrMatrixRow2 = "_TransRow2",
                                      strMainTexture = "_MainTex", strTextureTwo = "_Texture2";
};

}  // namespace LightQz
