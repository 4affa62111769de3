#include <set>

#include "components/effects/CustomAnimationController.h"
#include "components/effects/Lenses.h"
#include "components/effects/ParticleSystemProxy.h"
#include "components/effects/PlayerEffectControl.h"
#include "components/effects/Stage3DProxy.h"
#include "data/anim/EffectCombineDataBeta.h"
#include "runtime/core/Random.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/particles/ParticleSystem.h"
#include "tests/support/Bytes.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;

class EffectsTest : public SceneFixture {
protected:
    static Renderer* Draw(Node* node) {
        auto* renderer = node->Add<MeshRenderer>();
        renderer->SetSharedMaterial(Make<Material>());
        return renderer;
    }
    /// One object with one child, whose brightness in the material is the effect's time.
    static std::shared_ptr<EffectCombineDataBeta> Ramp() {
        Bytes bytes;
        bytes.Int(1).Text("a").Int(1, 4).Byte(1).Int(1, 8, 2);
        bytes.Int(9, 0, 0, 2).Float(0, 0, 1, 1, 100, 100, 1, 1).Int(1, 0, 0);
        bytes.Int(10, 0, 0, 1).Float(0, 1, 0, 0).Int(1, 0, 0);
        bytes.Byte(0).Text("Tranform").Int(0, 0);
        RuvoStream stream = bytes.Stream();
        auto data = std::make_shared<EffectCombineDataBeta>();
        data->Read(stream, 0);
        return data;
    }

    Node* const root = Node::Create("fire");
};

TEST_F(EffectsTest, AMergedEffectPlaysReplaysAndOutlivesItsDescription) {
    Node* part = Node::Create("merger0", Node::Create("group", root));
    const Renderer* renderer = Draw(part);
    Node::Create("merger0", part);  // Nodes below a part are not searched.
    Node::Create("merger1", root);
    auto data = Ramp();
    auto* controller = root->Add<CustomAnimationController>();
    controller->InitCombineData(data);
    EXPECT_TRUE(log.Contains("no slot for the part merger1"));
    const auto shown = [renderer] {
        return renderer->SharedMaterial()->Values().Find<std::vector<float>>(Shader::Id("_MMultiplierArr"))->at(0);
    };

    Frames();
    Frames(4, 0.25);
    EXPECT_NEAR(shown(), 1, 1e-3);
    controller->SetSpeed(2);
    Frames(1, 0.25);
    EXPECT_NEAR(shown(), 2.5, 1e-3);
    controller->Replay();
    Frames(1, 0.25);
    EXPECT_NEAR(shown(), 0.5, 1e-3);

    data.reset();
    Frames();
    controller->Replay();
    EXPECT_TRUE(log.Contains("合并资源为空，资源已被释放"));
    Destroy(controller);
    EXPECT_EQ(renderer->SharedMaterial(), nullptr);
}

TEST_F(EffectsTest, AMergedEffectWithAMissingPartSaysSo) {
    const auto data = Ramp();
    root->Add<CustomAnimationController>()->InitCombineData(data);
    Frames(2);
    EXPECT_TRUE(log.Contains("材质为空,该特效节点为:fire,请检查"));
}

TEST_F(EffectsTest, EquipmentColoursAdvanceEveryHalfSecond) {
    const Renderer* renderer = Draw(root);
    auto* control = root->Add<PlayerEffectControl>();
    control->SetControllerColor(3, {1, 0, 0, 0}, {2, 0, 0, 0}, {3, 0, 0, 0});
    control->SetControllerColor(4, {1, 0, 0, 0}, {2, 0, 0, 0}, {3, 0, 0, 0});
    Frames();
    const Material& material = *renderer->SharedMaterial();
    const auto pair = [&material] {
        return Vec2{material.Vector(Shader::Id("_Color1")).x, material.Vector(Shader::Id("_Color2")).x};
    };
    control->ReSetIndex();
    for (const Vec2 expected : {Vec2{2, 3}, {3, 1}, {1, 2}}) {
        Frames(2, 0.25);
        EXPECT_EQ(pair(), expected);
    }
    control->nColorNumber = 0;
    Frames(2, 0.25);
    EXPECT_EQ(pair(), (Vec2{1, 1}));
}

TEST_F(EffectsTest, ThePlayingFlagIsDrawnOnlyAtTheStartOfEvenSeconds) {
    const Renderer* renderer = Draw(root);
    root->Add<PlayerEffectControl>();
    Frames();
    std::set<float> seen;
    const auto playing = [renderer] { return renderer->SharedMaterial()->Float(Shader::Id("_Playing")); };
    Random::Seed(1);
    for (int i = 0; i < 200; ++i) {
        const float before = playing();
        const int period = static_cast<int>(Time::Now() / 2);
        Frames(1, 0.25);
        EXPECT_TRUE(playing() == before || static_cast<int>(Time::Now() / 2) != period);
        seen.insert(playing());
    }
    EXPECT_EQ(seen, (std::set<float>{0, 1}));
}

TEST(RenderContextTest, TheContextIsAlwaysUsableAndLensesDoNotProject) {
    Stage3DProxy stage;
    stage.Destroy();
    EXPECT_TRUE(stage.RecoverFromDisposal());
    LensBase lens;
    lens.Setmatrix({});
    EXPECT_EQ(lens.matrix(), kIdentity);
}

TEST_F(EffectsTest, OnlyAConstantEmissionRateIsSetAndOnlyWithinItsRange) {
    ParticleSystem& system = ParticleSystem::AddTo(*Node::Create("rain"));
    EXPECT_TRUE(ParticleSystemProxy::SetROTConst(&system, 0));
    EXPECT_TRUE(ParticleSystemProxy::SetROTConst(&system, 110));
    EXPECT_TRUE(log.Lines().empty());
    EXPECT_FALSE(ParticleSystemProxy::SetROTConst(nullptr, 5));
    for (const float rate : {-0.5f, 110.5f, NAN}) {
        EXPECT_FALSE(ParticleSystemProxy::SetROTConst(&system, rate));
    }
    system.EditSettings().emission.rateOverTime.mode = MinMaxCurve::Mode::TwoConstants;
    EXPECT_FALSE(ParticleSystemProxy::SetROTConst(&system, 5));
    EXPECT_EQ(system.Settings().emission.rateOverTime.constantMax, 110);
    EXPECT_EQ(log.Lines().size(), 5U);
}

}  // namespace
