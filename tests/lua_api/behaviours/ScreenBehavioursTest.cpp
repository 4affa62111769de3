/*
 * Renders small scenes with screen effects and reads pixels or material values back, then covers
 * two behaviours whose results lie elsewhere: one copies values to the flares of the main camera,
 * the other asks a platform plugin for the brightness. The fixture sets up an orthographic camera
 * on black, so a shape from Put decides what is seen. Changes show with the next frame, which is
 * why the sampling helpers render one first.
 */
#include <gmock/gmock.h>

#include "lua_api/behaviours/BrightnessContrastGamma.h"
#include "lua_api/behaviours/BrightnessSetting.h"
#include "lua_api/behaviours/CutEffect.h"
#include "lua_api/behaviours/LightSparkHelper.h"
#include "lua_api/behaviours/SpreadCamera.h"
#include "render/post/image/BloomAndLensFlares.h"
#include "runtime/platform/Device.h"
#include "tests/support/GlFixture.h"
#include "tests/support/PluginRecorder.h"

namespace runtime {
namespace {

/// A camera that sees x and y from -1 to 1.
class ScreenBehaviours : public GlFixture {
protected:
    void SetUp() override {
        camera = Node::Create("Camera")->Add<Camera>();
        camera->clearFlags = ClearFlags::Color;
        camera->background = kBlack;
        camera->orthographic = true;
        camera->orthographicSize = 1;
        camera->Transform().SetLocalPosition({0, 0, -10});
    }
    /// Adds a shape that fills the screen.
    static Node& Put(Mesh::Kind shape, Material* material, Node* parent = nullptr) {
        // The primitives are one unit wide, so a scale of 2 covers the view from -1 to 1.
        Node* node = Node::Create("Thing", parent);
        node->Transform().SetLocalScale({2, 2, 2});
        node->Add<MeshFilter>()->SetSharedMesh(Mesh::Primitive(shape));
        node->Add<MeshRenderer>()->SetSharedMaterial(material);
        return *node;
    }

    Camera* camera = nullptr;
};

TEST_F(ScreenBehaviours, BrightnessContrastAndGammaEachChangeTheImage) {
    using Levels = luaBridge::BrightnessContrastGamma;
    struct Case {
        float Levels::*field;
        float value;
        Color wanted;
    };
    camera->background = {0.25f, 0.5f, 0.64f, 1};
    // Brightness adds 0.2 to each channel. Contrast stretches around 0.5 by 1 + 0.5: 0.64 becomes
    // 0.5 + 0.14 * 1.5 = 0.71. Gamma 2 takes the square root, 0.64 to 0.8. The red coefficient
    // alone leaves the picture as it is.
    for (const Case& c :
         {Case{&Levels::redCoeff, 0.9f, camera->background}, Case{&Levels::brightness, 0.2f, {0.45f, 0.7f, 0.84f, 1}},
          Case{&Levels::contrast, 0.5f, {0.125f, 0.5f, 0.71f, 1}}, Case{&Levels::gamma, 2, {0.5f, 0.707f, 0.8f, 1}}}) {
        Levels* levels = camera->GetNode().Add<Levels>();
        levels->*c.field = c.value;
        FrameLoop::Frame();
        ExpectNear(Seen(), c.wanted);
        // Disabling destroys the effect's material and ends its influence, so the next case sees
        // one setting at a time.
        const Ref material = &levels->Mat();
        levels->SetEnabled(false);
        EXPECT_FALSE(material);
    }
}

TEST_F(ScreenBehaviours, ACutHidesOneSideOfItsOwnMeshOnly) {
    Material* shared = Colored("lightqz/3d/normal/transparent/texture", kWhite);
    auto* cut = Put(Mesh::Kind::Quad, shared).Add<luaBridge::CutEffect>();
    // The samples lie left and right of the cut at 0.25, so each of them tells one side.
    const auto visibleSides = [] {
        FrameLoop::Frame();
        return std::pair(Seen(6) == kWhite, Seen(10) == kWhite);
    };
    EXPECT_EQ(visibleSides(), std::pair(true, true));
    cut->a = 0.25f;
    EXPECT_EQ(visibleSides(), std::pair(false, true));
    cut->isReverce = true;
    EXPECT_EQ(visibleSides(), std::pair(true, false));
    // The cut went to a material of this mesh's own, so other users of the shared one keep 0.
    EXPECT_EQ(shared->Float(Shader::Id("_CutX")), 0);
}

TEST_F(ScreenBehaviours, TheHighlightFollowsTheLightOnMaterialsThatWereActiveAtTheStart) {
    Node& ball = Put(Mesh::Kind::Sphere, Colored("runtime/diffuse", kBlack));
    Material* hidden = Colored("runtime/diffuse", kBlack);
    // This child is inactive when the helper is added and is left out, so its light direction is
    // still zero at the end.
    Put(Mesh::Kind::Cube, hidden, &ball).SetActive(false);
    auto* spark = ball.Add<luaBridge::LightSparkHelper>();
    const auto brightSides = [] {
        FrameLoop::Frame();
        // Both materials are black, so a red value above 0.5 has to come from the highlight.
        return std::pair(Seen(4).r > 0.5f, Seen(27).r > 0.5f);
    };
    EXPECT_EQ(brightSides(), std::pair(false, false));
    spark->LightObj = Node::Create("Light");
    spark->LightObj->Transform().SetPosition({5, 0, 0});
    EXPECT_EQ(brightSides(), std::pair(false, true));
    spark->UseFront = false;
    EXPECT_EQ(brightSides(), std::pair(true, false));
    EXPECT_EQ(hidden->Vector(Shader::Id("_LightDir")), Vec4());
}

TEST_F(ScreenBehaviours, TheSpreadWaitsForAMainCameraWithFlares) {
    auto* spread = Node::Create("Effect")->Add<luaBridge::SpreadCamera>();
    spread->V_R = 2;
    spread->V_Delta = 3;
    // Two frames have to pass without trouble, first with no main camera and then with one that
    // has no flares.
    FrameLoop::Frame();
    camera->GetNode().SetTag("MainCamera");
    FrameLoop::Frame();
    const auto* flares = camera->GetNode().Add<LightQz::BloomAndLensFlares>();
    spread->Update();
    EXPECT_EQ(std::pair(flares->radius, flares->delta), std::pair(2.0f, 3.0f));
}

TEST_F(ScreenBehaviours, TheBrightnessIsReadFromThePluginWhenItsMessageArrives) {
    PluginRecorder plugin("com.lightqz.nativeplugin.Brightness");
    for (const char* method : {"setScreenBrightness", "registerBrightnessChange", "unRegisterBirghtnessChange"}) {
        plugin.Stub(method);
    }
    plugin.Stub("getSystemBrightness", 0.75f);
    luaBridge::BrightnessSetting& setting = luaBridge::BrightnessSetting::Instance();
    std::vector<float> reported;
    const auto change = [&plugin](float screenBrightness) {
        plugin.Stub("getScreenBrightness", screenBrightness);
        Node::Find("BrightnessSetting")->Send("OnBrightnessChange", "ignored");
    };

    setting.SetApplicationBrightnessTo(0.5f);
    setting.RegisterBrightnessChangeEvent([&reported](float brightness) { reported.push_back(brightness); });
    change(0.25f);
    // A screen brightness of -1 makes the setting ask for the system brightness, so 0.75 is
    // reported. After unregistering, the message causes no plugin call at all.
    change(-1);
    setting.UnRegisterBrightnessChangeEvent();
    change(1);
    EXPECT_THAT(reported, testing::ElementsAre(0.25f, 0.75f));
    EXPECT_THAT(plugin.Take(),
                testing::ElementsAre("setScreenBrightness(0.5)", "registerBrightnessChange(BrightnessSetting)",
                                     "getScreenBrightness()", "getScreenBrightness()", "getSystemBrightness()",
                                     "unRegisterBirghtnessChange()"));
}

}  // namespace
}  // namespace runtime
