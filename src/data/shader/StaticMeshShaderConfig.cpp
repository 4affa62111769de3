#include "data/shader/StaticMeshShaderConfig.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "kernel/data/EnumTools.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

namespace {

constexpr std::string_view kShadowBranchOpaque = "Hidden/lightqz/scenelight/shadow_branch_opaque";
constexpr std::string_view kShadowBranchTransparent = "Hidden/lightqz/scenelight/shadow_branch_transparent";

/// The slot of each shader whose meshes can be merged.
constexpr std::pair<std::string_view, int32_t> kMeshSlots[] = {
    {"Mobile/Diffuse", 0},
    {"runtime/diffuse_cutout", 1},
    {"lightqz/3d/normal/opaque/texture", 2},
    {"lightqz/3d/normal/transparent/texture", 3},
    {"lightqz/particle/particle_uv_add", 4},
    {kShadowBranchOpaque, 5},
    {kShadowBranchTransparent, 6},
    {"lightqz/surface/diffuse", 7},
    {"lightqz/surface/cutoff", 8},
    {"lightqz/scenelight/surface_cutout_spark", 8},
    {"lightqz/surface/transparent", 9},
};

/// What each slot draws with once merged.
constexpr std::string_view kMergedMeshes[StaticMeshShaderConfig::ShaderNum] = {
    "Hidden/merge/static/diffuse",
    "Hidden/merge/static/cutout",
    "Hidden/merge/static/opaque/texture",
    "Hidden/merge/static/transparent/texture",
    "lightqz/particle/particle_uv_add",
    "Hidden/merge/scenelight/shadow_branch_opaque",
    "Hidden/merge/scenelight/shadow_branch_transparent",
    "Hidden/merge/scene_light/sl_lightmap_diffuse",
    "Hidden/merge/scene_light/sl_lightmap_cutout",
    "Hidden/merge/scene_light/sl_lightmap_transparent",
};

/// Spelled as the shader files are, "vectex" included. Unmerged parts of an effect keep their own shader.
struct EffectShader {
    std::string_view name;
    std::string_view merged;
    bool scrolls;  // and takes a filter texture
};
constexpr EffectShader kEffects[StaticMeshShaderConfig::s_EffectShaderNum] = {
    {"lightqz/particle/particle_add_color_vertex_colored", "Hidden/merge/particle/particle_add_vertex_colored", false},
    {"lightqz/particle/particle_alpha_color_vertex_colored", "Hidden/merge/particle/particle_alpha_vertex_colored",
     false},
    {"lightqz/particle/particle_uv_add_vertex_colored", "Hidden/merge/particle/particle_uv_add_vectex_colored", true},
    {"lightqz/particle/particle_uv_alpha_vertex_colored", "Hidden/merge/particle/particle_uv_alpha_vectex_colored",
     true},
    {"lightqz/particle/particle_add_color", "Hidden/merge/particle/particle_add_color", false},
    {"lightqz/particle/particle_alpha_color", "Hidden/merge/particle/particle_alpha_color", false},
    {"lightqz/particle/particle_uv_add", "Hidden/merge/particle/particle_uv_add", true},
    {"lightqz/particle/particle_uv_alpha", "Hidden/merge/particle/particle_uv_alpha", true},
};

const EffectShader* FindEffect(int32_t slot) {
    return slot >= 0 && slot < StaticMeshShaderConfig::s_EffectShaderNum ? &kEffects[slot] : nullptr;
}

}  // namespace

int32_t StaticMeshShaderConfig::ShaderNameToIndex(std::string_view shaderName) {
    const int32_t* slot = FindText(kMeshSlots, shaderName);
    return slot != nullptr ? *slot : -1;
}

std::string_view StaticMeshShaderConfig::IdToShaderName(int32_t shaderID) {
    return shaderID >= 0 && shaderID < ShaderNum ? kMergedMeshes[shaderID] : "";
}

runtime::Shader* StaticMeshShaderConfig::IdToShader(int32_t shaderID) {
    return runtime::Shader::Find(IdToShaderName(shaderID));
}

bool StaticMeshShaderConfig::IsTargetShader(std::string_view shaderName) {
    return std::ranges::find(kMergedMeshes, shaderName) != std::end(kMergedMeshes);
}

std::string_view StaticMeshShaderConfig::GetBranchShader(const runtime::Material* mat) {
    if (mat == nullptr || mat->Shader() == nullptr ||
        mat->Shader()->Name() != "lightqz/scenelight/surface_cutout_spark_dark") {
        return "";
    }
    return mat->Float(runtime::Shader::Id("_transparent")) != 0 ? kShadowBranchTransparent : kShadowBranchOpaque;
}

int32_t StaticMeshShaderConfig::EffectShaderToIndex(std::string_view shaderName) {
    const EffectShader* effect = std::ranges::find(kEffects, shaderName, &EffectShader::name);
    return effect != std::end(kEffects) ? static_cast<int32_t>(effect - kEffects) : -1;
}

runtime::Shader* StaticMeshShaderConfig::IdToEffectShader(int32_t shaderID) {
    const EffectShader* effect = FindEffect(shaderID);
    return effect != nullptr ? runtime::Shader::Find(effect->merged) : nullptr;
}

runtime::Shader* StaticMeshShaderConfig::IdToStaticEffectShader(int32_t shaderID, bool isBillboard) {
    if (isBillboard) {
        switch (shaderID) {
            case 0: return runtime::Shader::Find("Hidden/merge/particle/merge_static_add_vertex_billboard");
            case 4: return runtime::Shader::Find("Hidden/merge/particle/merge_static_add_color_billboard");
            default: return nullptr;
        }
    }
    const EffectShader* effect = FindEffect(shaderID);
    return effect != nullptr ? runtime::Shader::Find(effect->name) : nullptr;
}

bool StaticMeshShaderConfig::MaterialIsUVShader(int32_t shaderID) {
    const EffectShader* effect = FindEffect(shaderID);
    return effect != nullptr && effect->scrolls;
}

bool StaticMeshShaderConfig::HaveFilterTexture(std::string_view shaderName) {
    return MaterialIsUVShader(EffectShaderToIndex(shaderName)) ||
           shaderName == "Hidden/merge/particle/particle_uv_add_vectex_colored";
}

void StaticMeshShaderConfig::InitCombineEffectPropertyID() {
    if (nArrTintColor != -1) {
        return;
    }
    nArrTintColor = runtime::Shader::Id(strArrTintColor);
    nArrScroll = runtime::Shader::Id(strArrScroll);
    nArrUVTrans = runtime::Shader::Id(strArrUVTrans);
    nArrUVTrans2 = runtime::Shader::Id(strArrUVTrans2);
    nArrMultiplier = runtime::Shader::Id(strArrMultiplier);
    nArrMatrix = runtime::Shader::Id(strArrMatrix);
    nArrMatrixRow0 = runtime::Shader::Id(strArrMatrixRow0);
    nArrMatrixRow1 = runtime::Shader::Id(strArrMatrixRow1);
    nArrMatrixRow2 = runtime::Shader::Id(strArrMatrixRow2);
}

}  // namespace LightQz
