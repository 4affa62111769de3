#include "render/effects/animation/ColorMask.h"
#include "render/effects/animation/MaterialColor.h"
#include "render/effects/animation/MaterialUv.h"
#include "render/effects/animation/RotCamera.h"
#include "render/effects/animation/Spread.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/platform/Device.h"
#include "tests/support/EffectFixture.h"
#include "ui/controls/tween/TweenColor.h"

namespace LightQz {
namespace {

using namespace runtime;

class EffectAnimationTest : public EffectFixture {
protected:
    ~EffectAnimationTest() override {
        Device::Reset();
        GraphicsDevice::Install(nullptr);
    }

    /// A node with a mesh renderer and the given components.
    Node& InstantiateMesh(const std::string& shader, const std::string& components) {
        return Instantiate(R"({"materials": {"m": {"shader": ")" + shader + R"("}}, "components": [
            {"type": "NativeEngine.MeshRenderer", "fields": {"sharedMaterial": {"material": "m"}}},)" +
                           components + "]}");
    }
    static Vec4 VectorOf(Node& node, std::string_view name) {
        return node.Get<Renderer>()->SharedMaterial()->Vector(Shader::Id(name));
    }
    static float FloatOf(Node& node, std::string_view name) {
        return node.Get<Renderer>()->SharedMaterial()->Float(Shader::Id(name));
    }
};

TEST_F(EffectAnimationTest, ColorAndOffsetChangeOnlyTheMaterialOfTheirOwnNode) {
    Node& node = InstantiateMesh("ColorMaskAdd", R"(
        {"type": "Talo.EffectMake.MaterialColor", "fields": {"v_Color": [1, 2, 3, 4]}},
        {"type": "Talo.EffectMake.MaterialColor", "fields": {"v_Color": [5, 6, 7, 8], "v_ColorName": ""}},
        {"type": "Talo.EffectMake.MaterialUv", "fields": {"v_UVOffset": [2, 3]}},
        {"type": "Talo.EffectMake.MaterialUv", "fields": {"v_UVOffset": [4, 5], "v_TexName": "_MaskTex"}})");
    Frames();
    Node& clone = *Clone(&node);
    clone.Get<MaterialColor>()->F_SetColor(0, 0, 1, 1);
    clone.Get<MaterialUv>()->F_SetUv(8, 9);
    EXPECT_EQ(VectorOf(clone, "_TintColor"), (Vec4{0, 0, 1, 1}));
    EXPECT_EQ(VectorOf(clone, "_MainTex_ST"), (Vec4{1, 1, 8, 9}));
    EXPECT_EQ(VectorOf(node, "_TintColor"), (Vec4{1, 2, 3, 4}));
    EXPECT_EQ(VectorOf(node, "_Color"), (Vec4{5, 6, 7, 8}));
    EXPECT_EQ(VectorOf(node, "_MainTex_ST"), (Vec4{1, 1, 2, 3}));
    EXPECT_EQ(VectorOf(node, "_MaskTex_ST"), (Vec4{1, 1, 4, 5}));
}

TEST_F(EffectAnimationTest, MaskFieldsReachTheMaterialAtOnceAndInEveryFrame) {
    Node& node = InstantiateMesh("ColorMaskAdd", R"({"type": "Talo.EffectMake.ColorMaskAdd_o", "fields": {
        "m_alphaColor": [1, 2, 3, 4], "m_color": [5, 6, 7, 8], "m_alphaCon": 9, "m_mainScale": [10, 11],
        "m_mainOff": [12, 13], "m_maskScale": [14, 15], "m_maskOff": [16, 17]}})");
    EXPECT_EQ(VectorOf(node, "_Alpha"), (Vec4{1, 2, 3, 4}));
    EXPECT_EQ(VectorOf(node, "_Color"), (Vec4{5, 6, 7, 8}));
    EXPECT_EQ(VectorOf(node, "_MainTex_ST"), (Vec4{10, 11, 12, 13}));
    EXPECT_EQ(VectorOf(node, "_MaskTex_ST"), (Vec4{14, 15, 16, 17}));
    Frames();
    Node& clone = *Clone(&node);
    clone.Get<ColorMaskAdd_o>()->m_alphaCon = 3;
    Frames();
    EXPECT_EQ(FloatOf(node, "_AlphaCon"), 9);
    EXPECT_EQ(FloatOf(clone, "_AlphaCon"), 3);
}

TEST_F(EffectAnimationTest, FlowSkipsThePropertiesThatTheShaderLacksUnlessAsked) {
    const std::string flow = R"({"type": "Talo.Effect.ColorMaskFlow_o", "fields": {
        "m_scrollX": 3, "m_scrollY": 4, "m_scrollX2": 5, "m_scrollY2": 6, "m_times": 7, "m_color": [1, 0, 0, 1],
        "m_mainScale": [8, 9], "m_mainOff": [10, 11], "m_detailScale": [12, 13], "m_detailOff": [14, 15]}})";
    const auto expectAll = [](Node& node) {
        float wanted = 3;
        for (const char* name : {"_ScrollX", "_ScrollY", "_Scroll2X", "_Scroll2Y", "_MMultiplier"}) {
            EXPECT_EQ(FloatOf(node, name), wanted++) << name;
        }
        EXPECT_EQ(VectorOf(node, "_Color"), (Vec4{1, 0, 0, 1}));
        EXPECT_EQ(VectorOf(node, "_DetailTex_ST"), (Vec4{12, 13, 14, 15}));
    };
    expectAll(InstantiateMesh("ColorMaskFlow", flow));

    Node& plain = InstantiateMesh("Sprite", flow);
    EXPECT_EQ(FloatOf(plain, "_ScrollX"), 0);
    EXPECT_EQ(VectorOf(plain, "_DetailTex_ST"), (Vec4{1, 1, 0, 0}));
    EXPECT_EQ(VectorOf(plain, "_MainTex_ST"), (Vec4{8, 9, 10, 11}));
    plain.Get<ColorMask>()->F_SetValue();
    expectAll(plain);
}

TEST_F(EffectAnimationTest, WarningFlashesTheRimOfTheModelUntilItsTimeIsUp) {
    Node& model = Instantiate(R"({
        "materials": {
            "skin": {"shader": "Mobile/Diffuse", "floats": {"_RimValue": 0.5}, "vectors": {"_RimColor": [0, 0, 1, 1]}},
            "tint": {"shader": "Sprite"}},
        "children": [
            {"name": "warning", "components": [
                {"type": "NativeEngine.MeshRenderer", "fields": {"sharedMaterial": {"material": "tint"}}},
                {"type": "LightQz.CommonSystem.UICommon.Tweening.TweenColor",
                 "fields": {"from": [1, 0, 0, 1], "to": [1, 0, 0, 1]}},
                {"type": "LightQz.CommonSystem.UICommon.Tweening.TweenPosition",
                 "fields": {"from": [0.25, 0, 0], "to": [0.25, 0, 0]}},
                {"type": "Talo.Effect.MonsterWarnEffect", "fields": {"m_tc": "warning", "m_tp": "warning"}},
                {"type": "Talo.Effect.OnTimeDestroy", "fields": {"v_DestroyTime": 0.5}}]},
            {"name": "body", "components": [
                {"type": "NativeEngine.SkinnedMeshRenderer", "fields": {"sharedMaterial": {"material": "skin"}}}]}]})");
    Node& body = *model.Child("body");
    Frames(24);
    EXPECT_EQ(VectorOf(body, "_RimColor"), (Vec4{1, 0, 0, 1}));
    EXPECT_EQ(FloatOf(body, "_RimValue"), 2);
    EXPECT_EQ(model.GetBelow<TweenColor>()->duration, 0.25f);
    Frames(4);
    EXPECT_EQ(model.Child("warning"), nullptr);
    EXPECT_EQ(VectorOf(body, "_RimColor"), (Vec4{0, 0, 1, 1}));
    EXPECT_EQ(FloatOf(body, "_RimValue"), 0.5f);
}

TEST_F(EffectAnimationTest, TheTimeOfAnEffectRunsOnWhileItIsHidden) {
    const Ref<Node> effect =
        &Instantiate(R"({"components": [{"type": "Talo.Effect.OnTimeDestroy", "fields": {"v_DestroyTime": 0.5}}]})");
    Frames(2);
    effect->SetActive(false);
    Frames(10);
    effect->SetActive(true);
    Frames(10);
    effect->SetActive(false);
    EXPECT_TRUE(effect);
    Frames(6);
    EXPECT_FALSE(effect);
}

TEST_F(EffectAnimationTest, ComponentsWithoutWhatTheyNeedDoNothing) {
    for (const char* space : {"Talo.Effect.", "Talo.EffectMake."}) {
        for (const char* name : {"CurveRangeAni", "CurveFadeAni", "MeshEffect", "MaterialColor", "MaterialUv",
                                 "ColorMaskAdd_o", "ColorMaskFlow_o", "MonsterWarnEffect", "RotCamera", "Spread"}) {
            Instantiate(std::string(R"({"components": [{"type": ")") + space + name + R"("}]})");
        }
    }
    Frames(2, 0);
    Frames(2);
    FrameLoop::Reset();
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(EffectAnimationTest, RotCameraRollsAwayFromTheCameraAndKeepsItsForwardAxis) {
    Node& camera = AddMainCamera({7, 0, -3});
    Node* beam = Node::Create();
    beam->Transform().SetEuler({0, 90, 0});
    beam->Add<RotCamera>();
    EXPECT_TRUE(IsNear(beam->Transform().Up(), {0, 0, 1}));
    const std::pair<Vec3, Vec3> upByCamera[] = {
        {{2, 5, 0}, {0, -1, 0}}, {{2, -5, 0}, {0, 1, 0}}, {{4, 0, 0}, {0, 1, 0}}, {{}, {0, 1, 0}}};
    for (const auto& [position, up] : upByCamera) {
        camera.Transform().SetPosition(position);
        Frames();
        EXPECT_TRUE(IsNear(beam->Transform().Up(), up));
        EXPECT_TRUE(IsNear(beam->Transform().Forward(), {1, 0, 0}));
    }
    Destroy(&camera);
    Frames();
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(EffectAnimationTest, SpreadPassesItsFieldsAndOwnsItsMaterialOnlyWhileEnabled) {
    GraphicsDevice::Install(std::make_unique<RecordingDevice>(1, 1));
    const auto& drawn = static_cast<RecordingDevice&>(GraphicsDevice::Current()).drawn;
    Bundle::FromBytes(BundleWriter().Add("wave", AssetKind::Shader, "Custom/Spread").Bytes());
    const std::string json =
        R"({"components": [{"type": "NativeEngine.Camera"}, {"type": "Talo.Effect.Spread", "fields": {
        "shader": {"asset": "wave"}, "m_intensity": [1, 2, 3, 4], "V_R": 5, "V_Delta": 6, "redCoeff": 7,
        "greenCoeff": 8, "blueCoeff": 9, "brightness": 20, "contrast": -50, "gamma": 10}}]})";
    Node& camera = Instantiate(json);
    Frames();
    ASSERT_FALSE(drawn.empty());
    const Ref<Material> material = drawn.back().material;
    EXPECT_EQ(drawn.back().pass, "image_spread");
    EXPECT_EQ(material->Vector(Shader::Id("_Intensity")), (Vec4{1, 2, 3, 4}));
    const std::pair<const char*, float> floats[] = {{"_R", 5},           {"_Delta", 6},  {"_rCoeff", 7},
                                                    {"_gCoeff", 8},      {"_bCoeff", 9}, {"_brightness", 1.2f},
                                                    {"_contrast", 0.5f}, {"_gamma", 10}};
    for (const auto& [name, value] : floats) {
        EXPECT_FLOAT_EQ(material->Float(Shader::Id(name)), value) << name;
    }
    camera.SetActive(false);
    EXPECT_FALSE(material);

    Device::Current().supportsImageEffects = false;
    const Spread* unsupported = Instantiate(json).Get<Spread>();
    Frames();
    EXPECT_FALSE(unsupported->Enabled());
}

}  // namespace
}  // namespace LightQz
