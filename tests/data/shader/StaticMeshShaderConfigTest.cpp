/*
 * Tests the fixed lists that sort static meshes and particle effects by their shader. A shader
 * name leads to a slot number, and the slot leads back to a shader, to its merged form or to a
 * form for static batches. The tests walk through the slots in both directions and then try the
 * numbers just outside the range, which must give an empty result instead of a failure. The last
 * two tests cover a shader whose branch depends on a material value, and the property ids that
 * have to be set up before use.
 */
#include "data/shader/StaticMeshShaderConfig.h"

#include <gtest/gtest.h>

#include "runtime/graphics/Material.h"

namespace LightQz {
namespace {

using Config = StaticMeshShaderConfig;
using runtime::Shader;

TEST(StaticMeshShaderConfigTest, MeshesAreSortedByTheirShader) {
    // Two names share slot 8, so a slot doesn't identify one name. The match is exact: a longer
    // name or a capital letter gives -1, as does the empty name.
    const std::pair<std::string_view, int32_t> cases[] = {
        {Config::strDiffuseShader, 0},
        {"lightqz/particle/particle_uv_add", 4},
        {"lightqz/surface/cutoff", 8},
        {"lightqz/scenelight/surface_cutout_spark", 8},
        {"lightqz/scenelight/surface_cutout_spark_dark", -1},
        {"Lightqz/surface/cutoff", -1},
        {"", -1},
    };
    for (const auto& [name, slot] : cases) {
        EXPECT_EQ(Config::ShaderNameToIndex(name), slot) << name;
    }
    for (int32_t slot = 0; slot < Config::ShaderNum; ++slot) {
        // ASSERT is needed because the next line dereferences the pointer.
        ASSERT_NE(Config::IdToShader(slot), nullptr) << slot;
        EXPECT_EQ(Config::IdToShader(slot)->Name(), Config::IdToShaderName(slot));
        EXPECT_TRUE(Config::IsTargetShader(Config::IdToShaderName(slot)));
    }
    for (const int32_t slot : {-1, Config::ShaderNum}) {
        EXPECT_EQ(Config::IdToShaderName(slot), "");
        EXPECT_EQ(Config::IdToShader(slot), nullptr);
    }
    // This name has slot 8 in the cases above and still is no target shader. Having a slot is
    // therefore not enough to be one.
    EXPECT_FALSE(Config::IsTargetShader("lightqz/surface/cutoff"));
    EXPECT_FALSE(Config::IsTargetShader(""));
}

TEST(StaticMeshShaderConfigTest, EffectsHaveMergedAndStaticShaders) {
    // Some slots have no billboard shader. The word none represents the null pointer, so the
    // tables can be compared as text.
    const auto nameOf = [](const Shader* shader) { return shader != nullptr ? shader->Name() : "none"; };
    // The position in this array is the expected slot, so the order matters. The loop below runs
    // to s_EffectShaderNum, and the array must have at least that many entries.
    const struct {
        const char *single, *merged, *billboard;
        bool movesTexture;
    } slots[] = {
        {"lightqz/particle/particle_add_color_vertex_colored", "Hidden/merge/particle/particle_add_vertex_colored",
         "Hidden/merge/particle/merge_static_add_vertex_billboard", false},
        {"lightqz/particle/particle_alpha_color_vertex_colored", "Hidden/merge/particle/particle_alpha_vertex_colored",
         "none", false},
        {"lightqz/particle/particle_uv_add_vertex_colored", "Hidden/merge/particle/particle_uv_add_vectex_colored",
         "none", true},
        {"lightqz/particle/particle_uv_alpha_vertex_colored", "Hidden/merge/particle/particle_uv_alpha_vectex_colored",
         "none", true},
        {"lightqz/particle/particle_add_color", "Hidden/merge/particle/particle_add_color",
         "Hidden/merge/particle/merge_static_add_color_billboard", false},
        {"lightqz/particle/particle_alpha_color", "Hidden/merge/particle/particle_alpha_color", "none", false},
        {"lightqz/particle/particle_uv_add", "Hidden/merge/particle/particle_uv_add", "none", true},
        {"lightqz/particle/particle_uv_alpha", "Hidden/merge/particle/particle_uv_alpha", "none", true},
    };
    for (int32_t i = 0; i < Config::s_EffectShaderNum; ++i) {
        EXPECT_EQ(Config::EffectShaderToIndex(slots[i].single), i);
        EXPECT_EQ(nameOf(Config::IdToEffectShader(i)), slots[i].merged);
        // The static form without billboards is the original shader itself. With billboards there
        // is a shader for slots 0 and 4, and null for the others.
        EXPECT_EQ(nameOf(Config::IdToStaticEffectShader(i, false)), slots[i].single);
        EXPECT_EQ(nameOf(Config::IdToStaticEffectShader(i, true)), slots[i].billboard);
        // The same property is asked for by slot and by name, and both answers must agree.
        EXPECT_EQ(Config::MaterialIsUVShader(i), slots[i].movesTexture);
        EXPECT_EQ(Config::HaveFilterTexture(slots[i].single), slots[i].movesTexture);
    }
    for (const int32_t slot : {-1, Config::s_EffectShaderNum}) {
        EXPECT_EQ(Config::IdToEffectShader(slot), nullptr);
        EXPECT_EQ(Config::IdToStaticEffectShader(slot, false), nullptr);
        EXPECT_FALSE(Config::MaterialIsUVShader(slot));
    }
    // Slots are found by the name of the single shader, not by that of the merged one.
    EXPECT_EQ(Config::EffectShaderToIndex("Hidden/merge/particle/particle_uv_add"), -1);
    // HaveFilterTexture does accept a merged name, but not for each moving texture: the additive
    // form counts and the alpha form does not.
    EXPECT_TRUE(Config::HaveFilterTexture("Hidden/merge/particle/particle_uv_add_vectex_colored"));
    EXPECT_FALSE(Config::HaveFilterTexture("Hidden/merge/particle/particle_uv_alpha_vectex_colored"));
}

TEST(StaticMeshShaderConfigTest, OneShaderCountsAsTwoByItsMaterial) {
    runtime::Material* material =
        runtime::Make<runtime::Material>(Shader::Find("lightqz/scenelight/surface_cutout_spark_dark"));
    // The value has not been set yet, and the material counts as opaque. With 0.5 the same shader
    // leads to the transparent branch.
    EXPECT_EQ(Config::GetBranchShader(material), "Hidden/lightqz/scenelight/shadow_branch_opaque");
    material->Values().SetFloat(Shader::Id("_transparent"), 0.5F);
    EXPECT_EQ(Config::GetBranchShader(material), "Hidden/lightqz/scenelight/shadow_branch_transparent");
    material->SetShader(Shader::Find("lightqz/scenelight/surface_cutout_spark"));
    // Another shader has no branch, and neither has a missing material; both give an empty name.
    EXPECT_EQ(Config::GetBranchShader(material), "");
    EXPECT_EQ(Config::GetBranchShader(nullptr), "");
}

TEST(StaticMeshShaderConfigTest, ArrayPropertiesAreThoseThatMaterialsFindByName) {
    // This call fills the ids compared below, so it has to come first. Some fields are named
    // differently from their property: nArrUVTrans, for example, belongs to _UVFrame1.
    Config::InitCombineEffectPropertyID();
    EXPECT_EQ(Config::nArrTintColor, Shader::Id("_TintColorArr"));
    EXPECT_EQ(Config::nArrScroll, Shader::Id("_ScrollArr"));
    EXPECT_EQ(Config::nArrUVTrans, Shader::Id("_UVFrame1"));
    EXPECT_EQ(Config::nArrUVTrans2, Shader::Id("_UVFrame2"));
    EXPECT_EQ(Config::nArrMultiplier, Shader::Id("_MMultiplierArr"));
    EXPECT_EQ(Config::nArrMatrix, Shader::Id("_TransMatrix"));
    EXPECT_EQ(Config::nArrMatrixRow0, Shader::Id("_TransRow0"));
    EXPECT_EQ(Config::nArrMatrixRow2, Shader::Id("_TransRow2"));
}

}  // namespace
}  // namespace LightQz
