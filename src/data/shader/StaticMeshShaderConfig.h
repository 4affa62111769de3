#pragma once

#include <cstdint>
#include <string_view>

namespace runtime {
class Material;
class Shader;
}  // namespace runtime

namespace LightQz {

/// Maps the shaders of single meshes to the shaders used after merging. Static scene meshes and effects are each sorted
/// into slots by their original shader. An unknown name gives -1; an unknown slot gives an empty name or null.
class StaticMeshShaderConfig {
public:
    static constexpr int32_t ShaderNum = 10;
    static constexpr int32_t s_EffectShaderNum = 8;
    /// The most effect objects of one name that are merged into one.
    static constexpr int32_t s_nMaxEffectMergeNum = 10;

    // Static meshes.
    static int32_t ShaderNameToIndex(std::string_view shaderName);
    static std::string_view IdToShaderName(int32_t shaderID);
    static runtime::Shader* IdToShader(int32_t shaderID);
    /// Whether this is a shader for merged meshes.
    static bool IsTargetShader(std::string_view shaderName);
    /// For a material with the scene-light shader that serves both opaque and transparent objects, returns the shader
    /// it counts as for merging. Returns an empty name for all other materials.
    static std::string_view GetBranchShader(const runtime::Material* mat);

    // Effects.
    static int32_t EffectShaderToIndex(std::string_view shaderName);
    static runtime::Shader* IdToEffectShader(int32_t shaderID);
    /// Returns the shader for merged effects without animation. Only a few slots have a billboard variant.
    static runtime::Shader* IdToStaticEffectShader(int32_t shaderID, bool isBillboard);
    /// Whether the slot's shader animates its UVs.
    static bool MaterialIsUVShader(int32_t shaderID);
    /// Whether the shader takes a second texture as a filter.
    static bool HaveFilterTexture(std::string_view shaderName);

    /// Looks up the property ids below. Call it before setting properties of merged effects.
    static void InitCombineEffectPropertyID();
    /// Ids of the array properties of merged effects; -1 until `InitCombineEffectPropertyID` has run.
    static inline int32_t nArrTintColor = -1, nArrScroll = -1, nArrUVTrans = -1, nArrUVTrans2 = -1, nArrMultiplier = -1,
                          nArrMatrix = -1, nArrMatrixRow0 = -1, nArrMatrixRow1 = -1, nArrMatrixRow2 = -1;

    // Shaders of single meshes.
    static constexpr std::string_view strDiffuseShader = "Mobile/Diffuse",
                                      strOldCutoff = "Legacy Shaders/Transparent/Cutout/Diffuse",
                                      strOpaqueTexture = "lightqz/3d/normal/opaque/texture",
                                      strTransparentTexture = "lightqz/3d/normal/transparent/texture",
                                      strSurDiffuse = "lightqz/surface/diffuse",
                                      strSurCutoff = "lightqz/surface/cutoff",
                                      strSurTransparent = "lightqz/surface/transparent",
                                      strSurCutoutSpark = "lightqz/scenelight/surface_cutout_spark",
                                      strShadowBranchOpaque = "Hidden/lightqz/scenelight/shadow_branch_opaque",
                                      strShadoeBranchTransparent =
                                          "Hidden/lightqz/scenelight/shadow_branch_transparent";
    // The same for merged meshes.
    static constexpr std::string_view strMergeDiffuse = "Hidden/merge/static/diffuse",
                                      strMergeCutoff = "Hidden/merge/static/cutout",
                                      strMergeOpaqueTexture = "Hidden/merge/static/opaque/texture",
                                      strMergeTransparentTexture = "Hidden/merge/static/transparent/texture",
                                      strMergeLightMapDiffuse = "Hidden/merge/scene_light/sl_lightmap_diffuse",
                                      strMergeLightMapCutoff = "Hidden/merge/scene_light/sl_lightmap_cutout",
                                      strMergeLightMapTransparent = "Hidden/merge/scene_light/sl_lightmap_transparent",
                                      strMergeShadowBranchOpaque = "Hidden/merge/scenelight/shadow_branch_opaque",
                                      strMergeShadoeBranchTransparent =
                                          "Hidden/merge/scenelight/shadow_branch_transparent";
    // Shaders of single effects.
    static constexpr std::string_view strParticleAdd = "lightqz/particle/particle_add_color",
                                      strParticleAlpha = "lightqz/particle/particle_alpha_color",
                                      strParticleAddUV = "lightqz/particle/particle_uv_add",
                                      strParticleAlphaUV = "lightqz/particle/particle_uv_alpha",
                                      strParticleVertexAdd = "lightqz/particle/particle_add_color_vertex_colored",
                                      strParticleVertexAlpha = "lightqz/particle/particle_alpha_color_vertex_colored",
                                      strParticleVertexAddUV = "lightqz/particle/particle_uv_add_vertex_colored",
                                      strParticleVertexAlphaUV = "lightqz/particle/particle_uv_alpha_vertex_colored";
    // Shaders of merged effects. "vectex" is the actual spelling in the shader names.
    static constexpr std::string_view strMergeAdd = "Hidden/merge/particle/particle_add_color",
                                      strMergeAlpha = "Hidden/merge/particle/particle_alpha_color",
                                      strMergeAddVertex = "Hidden/merge/particle/particle_add_vertex_colored",
                                      strMergeAlphaVertex = "Hidden/merge/particle/particle_alpha_vertex_colored",
                                      strMergeAddUV = "Hidden/merge/particle/particle_uv_add",
                                      strMergeAlphaUV = "Hidden/merge/particle/particle_uv_alpha",
                                      strMergeAddVertexUV = "Hidden/merge/particle/particle_uv_add_vectex_colored",
                                      strMergeAlphaVertexUV = "Hidden/merge/particle/particle_uv_alpha_vectex_colored",
                                      strMergeStaticAddBillboard =
                                          "Hidden/merge/particle/merge_static_add_color_billboard",
                                      strMergeStaticAddVertexBillboard =
                                          "Hidden/merge/particle/merge_static_add_vertex_billboard";
    // Properties.
    static constexpr std::string_view strMainTexture = "_MainTex", strTextureTwo = "_Texture2",
                                      strArrTintColor = "_TintColorArr", strArrScroll = "_ScrollArr",
                                      strArrUVTrans = "_UVFrame1", strArrUVTrans2 = "_UVFrame2",
                                      strArrTexTrans = "_UVTransform1", strArrTexTrans2 = "_UVTransform2",
                                      strArrMultiplier = "_MMultiplierArr", strArrSampleMode = "_TexSampleMode",
                                      strArrMatrix = "_TransMatrix", strArrMatrixRow0 = "_TransRow0",
                                      strArrMatrixRow1 = "_TransRow1", strArrMatrixRow2 = "_TransRow2";
};

}  // namespace LightQz
