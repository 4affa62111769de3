#include "runtime/graphics/Material.h"

#include <set>

#include "runtime/graphics/BuiltInShaders.h"
#include "tests/support/SceneFixture.h"

using namespace runtime;

namespace {

class MaterialTest : public SceneFixture {
protected:
    const int32_t color = Shader::Id("_Color");
    const int32_t mainTexture = Shader::Id("_MainTex");
    const int32_t mainTextureSt = Shader::Id("_MainTex_ST");
    const int32_t unknown = Shader::Id("_NobodyKnowsThis");
};

}  // namespace

TEST_F(MaterialTest, ShadersAreFoundByTheNamesOfTheList) {
    const struct {
        const char* name;
        const char* program;
        Blend blend;
        int32_t queue;
    } cases[] = {
        {"runtime/diffuse", program::kLit, Blend::Off, 2000},
        {"lightqz/surface/cutoff", program::kLitCutout, Blend::Off, 2450},
        {"lightqz/particle/particle_uv_add", program::kParticleFiltered, Blend::Add, 3000},
        {"Unlit/Transparent Colored", program::kUi, Blend::Alpha, 3000},
        {"Hidden/Unlit/Transparent Colored 2", program::kUi, Blend::Alpha, 3000},
        {"Hidden/Unlit/T2/Transparent Colored Add_T2 (TextureClip)", program::kUi, Blend::Add, 3000},
        {"Hidden/Unlit/Text 3", program::kUiText, Blend::Alpha, 3000},
        {"Hidden/Merger/Premultiplied ColoredT2", program::kUiMerged, Blend::Premultiplied, 3000},
        {"lightqz/imageeffect/dof_gaussian", program::kBlur, Blend::Off, 2000},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.name);
        Shader* shader = Shader::Find(one.name);
        // The lines below dereference the shader, so a missing one must end the test here.
        ASSERT_NE(shader, nullptr);
        EXPECT_EQ(shader, Shader::Find(one.name));
        EXPECT_EQ(shader->Name(), one.name);
        EXPECT_EQ(shader->Passes().at(0).program, one.program);
        EXPECT_EQ(shader->Passes().at(0).blend, one.blend);
        EXPECT_EQ(shader->Queue(), one.queue);
    }
    EXPECT_EQ(Shader::Find("Hidden/Image Effects/Cinematic/Bloom")->Passes().size(), 5u);
    // Near misses get null, not the closest match: a trailing 4 is refused although 2 is listed,
    // and "Unlit/Text 1" lacks the "Hidden/" that "Hidden/Unlit/Text 3" has.
    for (const char* name : {"", "mobile/diffuse", "Hidden/Unlit/Transparent Colored 4", "Unlit/Text 1", "Missing"}) {
        EXPECT_EQ(Shader::Find(name), nullptr) << name;
    }
}

TEST_F(MaterialTest, MissingShadersAreLoggedOnceAndSeen) {
    Shader* standIn = Shader::FindOrStandIn("no/such/material/shader");
    EXPECT_EQ(Shader::FindOrStandIn("no/such/material/shader"), standIn);
    EXPECT_EQ(log.Lines().size(), 1u);
    EXPECT_TRUE(log.Contains("no/such/material/shader"));
    EXPECT_EQ(Make<Material>()->Shader(), standIn);
    EXPECT_EQ(Make<Material>()->Color(), (Color{1, 0, 1, 1}));
}

// A name outside the list is unknown to Find until Register admits it; program and blend then come
// out as in the table. "admitted/player_x_ray" must not end up with the program of
// "admitted/player", although it begins the same way.
TEST_F(MaterialTest, AdmittedNamesAreServedByWhatTheySay) {
    const struct {
        const char* name;
        const char* program;
        Blend blend;
    } cases[] = {
        {"admitted/particle/depth_add", program::kParticle, Blend::Add},
        {"admitted/grass_cutout", program::kLitCutout, Blend::Off},
        {"admitted/quad_base_image", program::kQuads, Blend::Alpha},
        {"admitted/model_texture_transparent", program::kUnlit, Blend::Alpha},
        {"Hidden/scene_light/admitted_road", program::kLampLit, Blend::Off},
        {"admitted/player", program::kCharacter, Blend::Off},
        {"admitted/player_x_ray", program::kXRay, Blend::Alpha},
        {"lightqz/admitted/texture_color_mul", program::kUnlit, Blend::Off},
    };
    for (const auto& one : cases) {
        // Registration lasts, so this holds only while each name appears once in the table.
        EXPECT_EQ(Shader::Find(one.name), nullptr);
        Shader* shader = Shader::Register(one.name);
        EXPECT_EQ(shader, Shader::Register(one.name));
        EXPECT_EQ(shader, Shader::Find(one.name));
        EXPECT_EQ(shader->Passes().at(0).program, one.program) << one.name;
        EXPECT_EQ(shader->Passes().at(0).blend, one.blend) << one.name;
    }
}

// Has answers for the shader's properties, not for the values stored in the material. A value
// under an undeclared id can thus be read back while Has still says false, until
// AddPropertiesToShader declares it.
TEST_F(MaterialTest, KeepsWhatTheShaderDoesNotKnow) {
    Material* material = Make<Material>(Shader::Find("runtime/diffuse"));
    EXPECT_TRUE(material->Has(color));
    EXPECT_EQ(material->Vector(color), (Vec4{1, 1, 1, 1}));
    EXPECT_FALSE(material->Has(unknown));
    material->Values().SetFloat(unknown, 3);
    EXPECT_EQ(material->Float(unknown), 3);
    EXPECT_FALSE(material->Has(unknown));
    material->AddPropertiesToShader();
    // The second material never held the value. It knows the property because both share one
    // shader object, which also means that the declaration reaches beyond the material that made
    // it.
    EXPECT_TRUE(Make<Material>(material->Shader())->Has(unknown));

    // An id of -1 names no property: the write is dropped and the read gives 0.
    material->Values().SetFloat(-1, 7);
    EXPECT_EQ(material->Float(-1), 0);
    EXPECT_FALSE(material->Has(-1));
    EXPECT_GT(Shader::Id("_Color"), 0);
}

TEST_F(MaterialTest, ANewShaderBringsItsQueueAndKeepsTheValues) {
    Material* material = Make<Material>(Shader::Find("lightqz/surface/diffuse"));
    material->SetQueue(2100);
    material->SetColor({1, 0, 0, 0.5f});
    Material* copy = material->Copy();
    EXPECT_EQ(copy->Queue(), 2100);
    copy->SetShader(Shader::Find("lightqz/surface/transparent"));
    // SetShader replaces even a queue set by hand: the copied 2100 gives way to the 3000 of the
    // transparent shader.
    EXPECT_EQ(copy->Queue(), 3000);
    EXPECT_EQ(copy->Color(), (Color{1, 0, 0, 0.5f}));
    copy->SetColor(kWhite);
    // The copy has its own values, so turning it white leaves the original red.
    EXPECT_EQ(material->Color(), (Color{1, 0, 0, 0.5f}));
}

// Scale and offset of a texture live in one vector named after it with "_ST": x and y are the
// scale, z and w the offset. Writing either way must show in the other. From {2, 3, 0.5, 0.25},
// setting the offset to {0, 1} leaves {2, 3, 0, 1}.
TEST_F(MaterialTest, TexturesMoveByTheirVectorToo) {
    Material* material = Make<Material>(Shader::Find("runtime/diffuse"));
    Texture2D* texture = Texture2D::White();
    material->SetMainTexture(texture);
    material->Values().SetVector(mainTextureSt, {2, 3, 0.5f, 0.25f});
    EXPECT_EQ(material->TextureScale(mainTexture), (Vec2{2, 3}));
    material->Values().SetTextureOffset(mainTexture, {0, 1});
    EXPECT_EQ(material->Vector(mainTextureSt), (Vec4{2, 3, 0, 1}));
    EXPECT_EQ(material->MainTexture(), texture);
    EXPECT_TRUE(material->Has(mainTextureSt));
}

TEST_F(MaterialTest, PassesAreSwitchedByNameOrTag) {
    Material* material = Make<Material>(Shader::Find("lightqz/specific/talo/player_flow_light_phone"));
    const int32_t shadow = material->FindPass("SHADOW");
    // FindPass gives -1 for an unknown name, which must not reach the index below.
    ASSERT_EQ(shadow, 1);
    const ShaderPass& pass = material->Shader()->Passes()[shadow];
    EXPECT_TRUE(material->PassEnabled(pass));
    // The pass was found as "SHADOW" but is switched as "Vertex". Pass 0 does not answer to that
    // and stays enabled.
    material->SetPassEnabled("Vertex", false);
    EXPECT_FALSE(material->PassEnabled(pass));
    EXPECT_TRUE(material->PassEnabled(material->Shader()->Passes()[0]));
    material->SetPassEnabled("Vertex", true);
    EXPECT_TRUE(material->PassEnabled(pass));
    EXPECT_EQ(material->FindPass("NONE"), -1);
}
