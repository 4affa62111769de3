#include "render/effects/animation/ColorMask.h"
#include "render/effects/animation/Spread.h"
#include "runtime/core/Clock.h"
#include "tests/support/GlFixture.h"

namespace LightQz {
namespace {

using namespace runtime;

/// Draws the components through a camera that sees the square from -1 to 1.
class EffectShadersTest : public GlFixture {
protected:
    void SetUp() override {
        Time::Freeze(0);
        FrameLoop::Reset();
        camera = Node::Create()->Add<Camera>();
        camera->Transform().SetPosition({0, 0, -50});
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->clearFlags = ClearFlags::Color;
        camera->background = kBlack;
    }
    void TearDown() override {
        GlFixture::TearDown();
        Time::Thaw();
    }

    static Renderer& AddMesh(std::string_view shader, Mesh* mesh = Square()) {
        Node* node = Node::Create();
        node->Add<MeshFilter>()->SetSharedMesh(mesh);
        auto* renderer = node->Add<MeshRenderer>();
        renderer->SetSharedMaterial(Make<Material>(Shader::Register(shader)));
        return *renderer;
    }
    /// Two greys, the first on the left.
    static Texture2D* Halves(float left, float right) {
        Texture2D* texture = Make<Texture2D>(kSize, 1);
        for (int32_t x = 0; x < kSize; ++x) {
            const float grey = x < kSize / 2 ? left : right;
            texture->SetPixel(x, 0, {grey, grey, grey, 1});
        }
        return texture;
    }
    static void RenderAfter(double seconds = 0) {
        Time::Advance(seconds);
        FrameLoop::Frame();
        Camera::RenderAll();
    }
    static void ExpectRed(float left, float right) {
        RenderAfter();
        EXPECT_NEAR(Seen(kSize / 4).r, left, 0.01f);
        EXPECT_NEAR(Seen(kSize * 3 / 4).r, right, 0.01f);
    }

    Camera* camera = nullptr;
};

TEST_F(EffectShadersTest, MaskLimitsWhatIsAddedAndRangeDissolvesDarkPartsFirst) {
    Renderer& renderer = AddMesh("Custom/Effect/ColorMaskAdd");
    PropertyBlock& values = renderer.OwnMaterial()->Values();
    Texture2D* halves = Halves(0.4f, 1);
    halves->SetRepeat(true);
    values.SetTexture(Shader::Id("_MaskTex"), halves);
    auto* mask = renderer.GetNode().Add<ColorMaskAdd_o>();
    ExpectRed(0.4f, 1);
    mask->m_maskOff = {0.5f, 0};
    mask->m_color.r = 0.5f;
    mask->m_alphaColor.r = 0.25f;
    mask->m_alphaCon = 0.8f;
    camera->background.r = 0.1f;
    ExpectRed(0.3f, 0.18f);
    values.SetFloat(Shader::Id("_Range"), 0.5f);
    ExpectRed(0.3f, 0.1f);
    values.SetFloat(Shader::Id("_Range"), 1);
    ExpectRed(0.1f, 0.1f);
    values.SetFloat(Shader::Id("_Range"), 0);
    values.SetVector(Shader::Id("_ClipRange0"), {0, 1, 1, -1});
    ExpectRed(0.1f, 0.18f);
}

TEST_F(EffectShadersTest, FlowScrollsItsTwoTexturesApart) {
    Renderer& renderer = AddMesh("Custom/Effect/ColorMaskFlow");
    renderer.OwnMaterial()->SetMainTexture(Halves(0.2f, 0.4f));
    renderer.OwnMaterial()->Values().SetTexture(Shader::Id("_DetailTex"), Halves(0.5f, 1));
    auto* flow = renderer.GetNode().Add<ColorMaskFlow_o>();
    flow->m_scrollX = flow->m_scrollX2 = 0;
    RenderAfter(0.25);
    ExpectRed(0.2f, 0.8f);
    const auto halfWayByNow = static_cast<float>(0.5 / Time::Now());
    flow->m_scrollX = halfWayByNow;
    ExpectRed(0.4f, 0.4f);
    flow->m_scrollX2 = halfWayByNow;
    flow->m_color.r = 0.5f;
    ExpectRed(0.4f, 0.1f);
}

TEST_F(EffectShadersTest, ParticlesWithAFilterScrollAndAreTintedByTheirMaterial) {
    PropertyBlock& values = AddMesh("lightqz/particle/particle_uv_add").OwnMaterial()->Values();
    for (const auto& [name, image] : {std::pair{"_MainTex", Halves(0.2f, 0.4f)}, {"_Texture2", Halves(0.5f, 1)}}) {
        image->SetRepeat(true);
        values.SetTexture(Shader::Id(name), image);
    }
    RenderAfter(0.25);
    ExpectRed(0.1f, 0.4f);
    const auto halfWayByNow = static_cast<float>(0.5 / Time::Now());
    values.SetVector(Shader::Id("_Scroll_X_Y_2X_2Y"), {halfWayByNow, 0, 0, 0});
    ExpectRed(0.2f, 0.2f);
    values.SetVector(Shader::Id("_Scroll_X_Y_2X_2Y"), {0, 0, halfWayByNow, 0});
    values.SetColor(Shader::Id("_Color"), {0.5f, 1, 1, 1});
    ExpectRed(0.1f, 0.1f);
}

TEST_F(EffectShadersTest, RimLightsTheOutlineButNotTheMiddle) {
    Renderer& ball = AddMesh("Custom/ModelBase/NormalViewFlashAlphaTest_Specular", Mesh::Primitive(Mesh::Kind::Sphere));
    ball.Transform().SetLocalScale({2, 2, 2});
    PropertyBlock& values = ball.OwnMaterial()->Values();
    ball.OwnMaterial()->SetColor(kBlack);
    values.SetColor(Shader::Id("_RimColor"), {1, 0, 0, 1});
    RenderAfter();
    EXPECT_EQ(Seen(1).r, 0);

    values.SetFloat(Shader::Id("_RimValue"), 2);
    RenderAfter();
    const Color rim = Seen(1);
    EXPECT_GT(rim.r, 0.4f);
    EXPECT_EQ(rim.g, 0);
    EXPECT_LT(Seen().r, 0.01f);

    values.SetFloat(Shader::Id("_RimValue"), 0);
    values.SetVector(Shader::Id("_Parameter"), {0, 0, 2, 0});
    RenderAfter();
    ExpectNear(Seen(1), rim);
}

TEST_F(EffectShadersTest, SpreadChangesOnlyItsRingAndThenCorrectsTheColor) {
    AddMesh("Sprite").OwnMaterial()->SetMainTexture(Halves(0.2f, 0.4f));
    auto* spread = camera->GetNode().Add<Spread>();
    spread->shader = Shader::Find("Spread");
    spread->V_R = 0.5f;  // The ring is strongest around the two probed pixels.
    spread->V_Delta = 0.3f;
    ExpectRed(0.28f, 0.555f);
    EXPECT_NEAR(Seen(0, 0).r, 0.2f, 0.01f);
    EXPECT_NEAR(Seen().r, 0.4f, 0.01f);
    spread->m_intensity = {0.5f, 0, 0, 0};
    ExpectRed(0.4f, 0.2f);

    spread->V_R = spread->V_Delta = 0;
    ExpectRed(0.2f, 0.4f);
    spread->brightness = 50;
    spread->contrast = 100;
    spread->redCoeff = 0.4f;
    ExpectRed(0.2f, 0.8f);
    spread->gamma = 0.5f;
    ExpectRed(0.04f, 0.64f);
}

}  // namespace
}  // namespace LightQz
