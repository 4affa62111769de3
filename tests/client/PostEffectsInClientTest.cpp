/*
 * Opens post effects on the running sample and checks what they do to the picture and to the
 * components behind them. Both tests bake the sample, play to the login screen, switch effects
 * through the engine bridge and look at the result on the main camera, by the pixels of
 * screenshots or by the state of the effects on its node. The engine bridge and the camera exist
 * only while the client runs, so the helpers come after the start.
 */
#include "components/collision/world/PhysicsWorld.h"
#include "render/camera/RenderSingleton.h"
#include "render/post/PostEffectCsv.h"
#include "render/post/image/Distortion.h"
#include "tests/support/ClientFixture.h"

namespace {

/// The sample's post effects, opened through the engine facade.
class PostEffectsInClient : public ClientFixture {
protected:
    using Effect = LightQz::ePostEffectType;
    static constexpr LightQz::eWorldType kWorld = LightQz::eWorldType::eTrueWorld;

    static LightQz::EngineBridge& Engine() { return *ZUroz::Global::m_Engine; }
    static runtime::Camera& WorldCamera() { return *LightQz::RenderSingleton::Inst->GetMainCamera(); }
};

TEST_F(PostEffectsInClient, GreyAppliesToTheWorldButNotToTheUI) {
    Bake();
    options.openGl = true;
    options.width = 640, options.height = 360;
    PlayToLoginScreen();
    // The login screen normally hides the world.
    runtime::Node::Find("backdrop")->SetActive(false);
    WorldCamera().background = {0, 1, 0, 1};
    const runtime::Vec2 button = ScreenPoint(PartNode("LoginView.view", "enter"));
    // Two frames run first, so that a switched effect has reached the picture. One pixel is the
    // bare world, the other lies 65 pixels left of the button's centre; 359 - y turns a height
    // above the bottom into a row from the top.
    const auto worldAndButton = [&] {
        RunFrames(2);
        const runtime::Image picture = client->Screenshot();
        const auto rgb = [&picture](int x, int y) { return std::vector<int>(picture.At(x, y), picture.At(x, y) + 3); };
        return std::pair(rgb(10, 10), rgb(static_cast<int>(button.x) - 65, 359 - static_cast<int>(button.y)));
    };
    const auto plain = worldAndButton();
    ASSERT_EQ(plain.first, (std::vector{0, 255, 0}));
    ASSERT_GT(plain.second[0], plain.second[2] + 50) << "The button must have a colour to lose.";

    Engine().OpenPostEffect(Effect::eGray, kWorld);
    // Grey replaces pure green by its brightness: 255 * 0.587 is about 150 in all three channels.
    // The button belongs to the UI and must keep its colours exactly.
    EXPECT_EQ(worldAndButton(), std::pair(std::vector{150, 150, 150}, plain.second));
    Engine().ClosePostEffect(Effect::eGray, kWorld);
    EXPECT_EQ(worldAndButton(), plain);
}

TEST_F(PostEffectsInClient, EveryRowOpensAndQualityAndScenesControlIt) {
    using LightQz::EngineQualitySet;
    Bake();
    PlayToLoginScreen();
    Engine().SetEnegineQuality(1);
    EngineQualitySet::s_OpenRunTimerDistortion = false;
    const auto table = LightQz::CsvWrapperManager::Inst->GetCsv<LightQz::PostEffectCsv>(LightQz::eAllCSV::ePostEffect);
    for (const auto& row : table->Rows()) {
        Engine().OpenPostEffect(static_cast<Effect>(row->id), kWorld);
    }
    // At quality 1, opening the distortion with the other rows must not switch this flag on; at
    // quality 2 the same call does, as the end of the test shows.
    EXPECT_FALSE(EngineQualitySet::s_OpenRunTimerDistortion);
    const runtime::Node& node = WorldCamera().GetNode();
    const runtime::Ref distortion = node.GetExact<LightQz::Distortion>();
    // The map arrives some frames after the effect is opened.
    RunUntil([&] { return distortion->distortionMap.Get() != nullptr; });
    RunFrames(2);
    const auto effects = node.GetAll<LightQz::PostEffectsBase>();
    EXPECT_EQ(std::ranges::count_if(effects, &LightQz::PostEffectsBase::Enabled), 12);
    EXPECT_EQ(std::ranges::count_if(effects, &LightQz::PostEffectsBase::CanShow), 7);

    Engine().SetEnegineQuality(2);
    // The same 12 components are asked again: at quality 1 only 7 of them could show, at quality 2
    // all 12 can.
    EXPECT_EQ(std::ranges::count_if(effects, &LightQz::PostEffectsBase::CanShow), 12);
    EXPECT_EQ(distortion->Power, 0.003f);
    LightQz::PostEffectProxy::SetPostEffect(0, 3, "Power", 0.5f);
    EXPECT_EQ(distortion->Power, 0.5f);

    Engine().DeletePostEffect(Effect::eDistortion, LightQz::eWorldType::eCutSceneWorld);
    EXPECT_FALSE(EngineQualitySet::s_OpenRunTimerDistortion);
    // The quality is 2 by now, so opening the effect again sets the flag that stayed false above.
    Engine().OpenPostEffect(Effect::eDistortion, kWorld);
    EXPECT_TRUE(EngineQualitySet::s_OpenRunTimerDistortion);
}

}  // namespace
