#pragma once

#include <cstdint>
#include <string_view>

namespace runtime {
class Material;
class Shader;
}  // namespace runtime

namespace LightQz {

/// Which shaders take over once meshes are merged into one: for static scene meshes, sorted into slots by the shader
/// they had, and for effects, likewise with slots of their own. Unknown names give -1, unknown slots an empty name or
/// null.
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
    /// Whether merged meshes draw with it.
    static bool IsTargetShader(std::string_view shaderName);
    /// The shader that a material counts as when it uses the scene-light shader that serves both solid and transparent
    /// things. Empty for all other materials: they count as what they are.
    static std::string_view GetBranchShader(const runtime::Material* mat);

    // Effects.
    static int32_t EffectShaderToIndex(std::string_view shaderName);
    static runtime::Shader* IdToEffectShader(int32_t shaderID);
    /// For merged effects that do not move. Few slots have a shader that turns them to the camera.
    static runtime::Shader* IdToStaticEffectShader(int32_t shaderID, bool isBillboard);
    /// Whether the slot's shader moves its texture.
    static bool MaterialIsUVShader(int32_t shaderID);
    /// Whether the shader takes a second texture as a filter.
    static bool HaveFilterTexture(std::string_view shaderName);

    /// Fills the numbers below. Whoever sets properties of merged effects calls it first.
    static void InitCombineEffectPropertyID();
    /// Arrays with an entry for each merged object; -1 before the first use.
    static inline int32_t nArrTintColor = -1, nArrScroll = -1, nArrUVTrans = -1, nArrUVTrans2 = -1, nArrMultiplier = -1,
                          nArrMatrix = -1, nArrMatrixRow0 = -1, nArrMatrixRow1 = -1, nArrMatrixRow2 = -1;

    // Shaders of single meshes.
    static constexpr std::string_view strDiffuseShader = "runtime/diffuse", strOldCutoff = "runtime/diffuse_cutout",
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
    // The same for merged effects; "vectex" is how the shaders are called.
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
