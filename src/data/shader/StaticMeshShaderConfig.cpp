/*
 * Maps the shader of a single mesh or effect to the shader that draws many of them merged. Scene
 * meshes go by name through kSlots to a slot number, and from there through kMerged to the merged
 * shader. Effects use a numbering of their own, the position in kEffects, where one entry holds
 * both names. The final step asks the runtime for the shader by name, so the shader must be known
 * there by then.
 */
#include "data/shader/StaticMeshShaderConfig.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

#include "runtime/graphics/Material.h"
#include "runtime/graphics/Shader.h"

namespace LightQz {
namespace {

using Config = StaticMeshShaderConfig;

// Two names share slot 8, so both are drawn by the same merged shader and a slot cannot be turned
// back into one single name.
constexpr std::pair<std::string_view, int32_t> kSlots[] = {
    {Config::strDiffuseShader, 0},           {Config::strOldCutoff, 1},      {Config::strOpaqueTexture, 2},
    {Config::strTransparentTexture, 3},      {Config::strParticleAddUV, 4},  {Config::strShadowBranchOpaque, 5},
    {Config::strShadoeBranchTransparent, 6}, {Config::strSurDiffuse, 7},     {Config::strSurCutoff, 8},
    {Config::strSurCutoutSpark, 8},          {Config::strSurTransparent, 9},
};

// Indexed by the slot numbers in kSlots, so a change of order here needs the same change there.
constexpr std::array<std::string_view, Config::ShaderNum> kMerged = {
    Config::strMergeDiffuse,
    Config::strMergeCutoff,
    Config::strMergeOpaqueTexture,
    Config::strMergeTransparentTexture,
    Config::strParticleAddUV,  // also draws merged meshes
    Config::strMergeShadowBranchOpaque,
    Config::strMergeShadoeBranchTransparent,
    Config::strMergeLightMapDiffuse,
    Config::strMergeLightMapCutoff,
    Config::strMergeLightMapTransparent,
};

// One effect shader: its name for a single effect, its name for merged ones, and the flag that
// MaterialIsUVShader reports.
struct EffectSlot {
    std::string_view single, merged;
    bool movesTexture;
};

// The position is the slot number that callers hold, so inserting or moving an entry renumbers the
// effects. These numbers are separate from those in kSlots: strParticleAddUV is 6 here and 4
// there.
constexpr std::array<EffectSlot, Config::s_EffectShaderNum> kEffects = {{
    {Config::strParticleVertexAdd, Config::strMergeAddVertex, false},
    {Config::strParticleVertexAlpha, Config::strMergeAlphaVertex, false},
    {Config::strParticleVertexAddUV, Config::strMergeAddVertexUV, true},
    {Config::strParticleVertexAlphaUV, Config::strMergeAlphaVertexUV, true},
    {Config::strParticleAdd, Config::strMergeAdd, false},
    {Config::strParticleAlpha, Config::strMergeAlpha, false},
    {Config::strParticleAddUV, Config::strMergeAddUV, true},
    {Config::strParticleAlphaUV, Config::strMergeAlphaUV, true},
}};

// Turns any slot outside the table into null, including the -1 that EffectShaderToIndex returns
// for an unknown name.
const EffectSlot* FindEffect(int32_t slot) {
    return slot >= 0 && slot < Config::s_EffectShaderNum ? &kEffects[slot] : nullptr;
}

}  // namespace

int32_t StaticMeshShaderConfig::ShaderNameToIndex(std::string_view shaderName) {
    const auto* found = std::ranges::find(kSlots, shaderName, &std::pair<std::string_view, int32_t>::first);
    return found != std::end(kSlots) ? found->second : -1;
}

std::string_view StaticMeshShaderConfig::IdToShaderName(int32_t shaderID) {
    // Slots outside 0 to ShaderNum - 1, such as the -1 from ShaderNameToIndex, give an empty name.
    return shaderID >= 0 && shaderID < ShaderNum ? kMerged[shaderID] : std::string_view();
}

runtime::Shader* StaticMeshShaderConfig::IdToShader(int32_t shaderID) {
    return runtime::Shader::Find(IdToShaderName(shaderID));
}

// Tells whether a name is already a merged one. strParticleAddUV counts too, since it stands in
// both tables.
bool StaticMeshShaderConfig::IsTargetShader(std::string_view shaderName) {
    return std::ranges::find(kMerged, shaderName) != kMerged.end();
}

// Chooses a branch name for this one shader; a null material, a missing shader or another name
// gives an empty result. The returned name can be passed to ShaderNameToIndex: a nonzero
// "_transparent" leads to slot 6, zero to slot 5.
std::string_view StaticMeshShaderConfig::GetBranchShader(const runtime::Material* mat) {
    const runtime::Shader* shader = mat != nullptr ? mat->Shader() : nullptr;
    if (shader == nullptr || shader->Name() != "lightqz/scenelight/surface_cutout_spark_dark") {
        return {};
    }
    return mat->Float(runtime::Shader::Id("_transparent")) != 0 ? strShadoeBranchTransparent : strShadowBranchOpaque;
}

// Searches the single names only, so the name of a merged shader gives -1.
int32_t StaticMeshShaderConfig::EffectShaderToIndex(std::string_view shaderName) {
    const auto* found = std::ranges::find(kEffects, shaderName, &EffectSlot::single);
    return found != kEffects.end() ? static_cast<int32_t>(found - kEffects.begin()) : -1;
}

runtime::Shader* StaticMeshShaderConfig::IdToEffectShader(int32_t shaderID) {
    const EffectSlot* slot = FindEffect(shaderID);
    return slot != nullptr ? runtime::Shader::Find(slot->merged) : nullptr;
}

runtime::Shader* StaticMeshShaderConfig::IdToStaticEffectShader(int32_t shaderID, bool isBillboard) {
    const EffectSlot* slot = FindEffect(shaderID);
    if (slot == nullptr) {
        return nullptr;
    }
    if (!isBillboard) {
        // Without a billboard, a static effect keeps its single shader; the merged name is used by
        // IdToEffectShader.
        return runtime::Shader::Find(slot->single);
    }
    // Only slots 4 and 0 have a billboard version. The other six return null, which callers must
    // handle.
    return slot->single == strParticleAdd         ? runtime::Shader::Find(strMergeStaticAddBillboard)
           : slot->single == strParticleVertexAdd ? runtime::Shader::Find(strMergeStaticAddVertexBillboard)
                                                  : nullptr;
}

bool StaticMeshShaderConfig::MaterialIsUVShader(int32_t shaderID) {
    const EffectSlot* slot = FindEffect(shaderID);
    return slot != nullptr && slot->movesTexture;
}

bool StaticMeshShaderConfig::HaveFilterTexture(std::string_view shaderName) {
    // Qualifies the single names in slots 2, 3, 6 and 7. The merged name is compared separately
    // because EffectShaderToIndex does not find merged names.
    return MaterialIsUVShader(EffectShaderToIndex(shaderName)) || shaderName == strMergeAddVertexUV;
}

void StaticMeshShaderConfig::InitCombineEffectPropertyID() {
    // The first id doubles as the mark that the lookups are done, so repeated calls cost one
    // comparison. The other eight ids are set only here, together with it, so call this before
    // using them.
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
