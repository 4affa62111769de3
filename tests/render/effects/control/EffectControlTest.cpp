#include "render/effects/control/EffectControl.h"

#include "render/effects/control/AniEffect.h"
#include "render/effects/control/DelayEffect.h"
#include "render/effects/control/EffectCommon.h"
#include "render/effects/control/ParticleEffect.h"
#include "render/effects/control/RandTransform.h"
#include "render/effects/control/RenderLayer.h"
#include "render/effects/control/RepeatEffect.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/particles/ParticleSystem.h"
#include "tests/support/EffectFixture.h"

namespace LightQz {
namespace {

using namespace runtime;

class EffectControlTest : public EffectFixture {
protected:
    /// A clip that moves its node along x from `from`, by one unit per second.
    static AnimationClip* Slide(std::string_view name, float from) {
        auto* clip = Make<AnimationClip>();
        clip->SetName(name);
        clip->SetCurve("", TypeOf<Transform>(), "m_LocalPosition.x", AnimationCurve::Linear(0, from, 10, from + 10));
        return clip;
    }
    static Node* InactiveRoot() {
        Node* root = Node::Create("root");
        root->SetActive(false);
        return root;
    }
};

constexpr char kDelayedEffect[] = R"({
    "components": [{"type": "Talo.EffectMake.EffectControl", "fields": {
        "m_fSpeed": 2, "V_BeLongId": 8589934592, "V_EffRoot": "", "v_EffectList": [null, "late", "early"]}}],
    "children": [
        {"name": "late", "components": [
            {"type": "Talo.EffectMake.DelayEffect", "fields": {"v_ShowTime": 1, "v_ShowTimeLen": 2}}]},
        {"name": "early", "active": false, "components": [{"type": "Talo.EffectMake.DelayEffect"}]}]})";

TEST_F(EffectControlTest, CloneDrivesItsOwnNodesAtItsSpeedAndRestartsWhenEnabled) {
    Node& effect = Instantiate(kDelayedEffect);
    auto* control = effect.Get<EffectControl>();
    EXPECT_EQ(control->V_EffRoot, &effect);
    EXPECT_EQ(control->V_BeLongId, int64_t{1} << 33);

    const auto timeline = [&] {
        std::string shown;
        for (int i = 0; i < 8; ++i) {
            Frames(1, 0.25);
            shown += effect.Child("late")->Active() ? '#' : '.';
            EXPECT_TRUE(effect.Child("early")->Active());
        }
        return shown;
    };
    Frames(1, 0);
    EXPECT_EQ(timeline(), ".#####..");  // From 0.5 s to 1.5 s, both included.
    effect.SetActive(false);
    Frames(3, 0.25);
    effect.SetActive(true);
    EXPECT_EQ(timeline(), ".#####..");
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(EffectControlTest, SpeedOfZeroOrBelowFreezesTheSchedule) {
    for (const float speed : {0.0f, -3.0f}) {
        Node& effect = Instantiate(kDelayedEffect);
        effect.Get<EffectControl>()->m_fSpeed = speed;
        Frames(30, 0.25);
        EXPECT_FALSE(effect.Child("late")->Active());
        EXPECT_TRUE(effect.Child("early")->Active());
    }
}

TEST_F(EffectControlTest, DestroyedEffectsAreSkippedAndCanBeCleared) {
    Node& effect = Instantiate(kDelayedEffect);
    Destroy(effect.Child("late"));
    Frames(2);
    auto* control = effect.Get<EffectControl>();
    control->F_ClearNull();
    ASSERT_EQ(control->v_EffectList.size(), 1u);
    EXPECT_EQ(EffectCommon::F_GetPath(control->v_EffectList[0]->GetNode()), "effect/early");
    EXPECT_EQ(EffectCommon::F_GetPath(effect), "effect");
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(EffectControlTest, ScanListsEffectsDepthFirstAndAddsTheMissingOnes) {
    Node* root = InactiveRoot();
    Node* first = Node::Create("first", root);
    Node* inner = Node::Create("inner", first);
    Node* second = Node::Create("second", root);
    ParticleSystem::AddTo(*first);
    first->Add<ClipPlayer>();
    first->Add<DelayEffect>();
    first->Add<RandTransform>();
    inner->Add<Animator>();
    second->Add<DelayEffect>();

    auto* control = root->Add<EffectControl>();
    control->F_Init();
    control->F_Init();
    control->FindEffect(*inner);
    const std::vector<Ref<BaseEffect>> wanted{first->Get<RandTransform>(), first->Get<DelayEffect>(),
                                              first->Get<AniEffect>(),     first->Get<ParticleEffect>(),
                                              inner->Get<AniEffect>(),     second->Get<DelayEffect>()};
    EXPECT_EQ(control->v_EffectList, wanted);
    EXPECT_EQ(first->GetAll<BaseEffect>().size(), 4u);
}

TEST_F(EffectControlTest, ParticlesOfACloneStartSoonerFlyFasterAndLiveShorter) {
    Node* root = InactiveRoot();
    MainModule& authored = ParticleSystem::AddTo(*Node::Create("sparks", root)).EditSettings().main;
    authored.startDelay = 1;
    authored.startLifetime.mode = MinMaxCurve::Mode::TwoConstants;
    authored.startLifetime.constantMin = 2;
    authored.startLifetime.constantMax = 4;
    authored.startSpeed.mode = MinMaxCurve::Mode::Curve;
    authored.startSpeed.curveMax = AnimationCurve::Linear(0, 1, 1, 1);
    authored.startSpeed.multiplier = 3;
    authored.playOnAwake = false;
    root->Add<EffectControl>()->F_Init();
    root->Get<EffectControl>()->m_fSpeed = 2;

    Node* clone = Clone(root);
    clone->SetActive(true);
    const ParticleSystem& sparks = *clone->GetBelow<ParticleSystem>();
    Frames(20);
    EXPECT_EQ(sparks.ParticleCount(), 0);
    Frames(20);
    EXPECT_GT(sparks.ParticleCount(), 0);
    EXPECT_FLOAT_EQ(sparks.Settings().main.startLifetime.At(0, 0), 1);
    EXPECT_FLOAT_EQ(sparks.Settings().main.startLifetime.At(0, 1), 2);
    EXPECT_FLOAT_EQ(sparks.Settings().main.startSpeed.At(0, 0), 6);
    EXPECT_EQ(root->GetBelow<ParticleSystem>(true)->Settings().main.startDelay.At(0, 0), 1);
}

TEST_F(EffectControlTest, NamedOrDefaultClipPlaysAtTheSpeed) {
    for (const auto& [name, start] : {std::pair{"", 0.0f}, std::pair{"other", 100.0f}}) {
        Node* root = InactiveRoot();
        auto* player = root->Add<ClipPlayer>();
        player->clip = Slide("default", 0);
        player->AddClip(player->clip.Get(), "default");
        player->AddClip(Slide("other", 100), "other");
        root->Add<EffectControl>()->F_Init();
        root->Get<EffectControl>()->m_fSpeed = 3;
        root->Get<AniEffect>()->F_SetAniName(name);

        Node* clone = Clone(root);
        clone->SetActive(true);
        Frames(51);
        EXPECT_NEAR(clone->Transform().LocalPosition().x, start + 3, 0.1f) << name;
        clone->Get<EffectControl>()->F_SetSpeed(-1);
        Frames(50);
        EXPECT_NEAR(clone->Transform().LocalPosition().x, start + 2, 0.1f) << name;
    }
}

TEST_F(EffectControlTest, AnimatorTakesTheNamedStateAtOnce) {
    auto* controller = Make<AnimatorController>();
    auto& states = controller->layers.emplace_back().states;
    states.resize(2);
    states[1].name = "attack";
    states[1].clip = Slide("attack", 100);
    Node* root = InactiveRoot();
    root->Add<Animator>()->SetController(controller);
    root->Add<EffectControl>()->F_Init();
    root->Get<EffectControl>()->m_fSpeed = 2;
    root->Get<AniEffect>()->F_SetAniName("attack");

    root->SetActive(true);
    EXPECT_EQ(root->Transform().LocalPosition().x, 100);
    Frames(50);
    EXPECT_NEAR(root->Transform().LocalPosition().x, 102, 0.1f);
}

TEST_F(EffectControlTest, EffectsWithoutTheirTargetsDoNothing) {
    Instantiate(R"({"components": [
        {"type": "Talo.EffectMake.EffectControl", "fields": {"v_EffectList": [
            {"path": "", "type": "Talo.EffectMake.AniEffect"}, {"path": "", "type": "Talo.EffectMake.ParticleEffect"},
            {"path": "", "type": "Talo.EffectMake.RandTransform"}]}},
        {"type": "Talo.EffectMake.AniEffect", "fields": {"m_AniName": "a", "m_Ani": null, "m_Anim": null}},
        {"type": "Talo.EffectMake.ParticleEffect", "fields": {
            "m_Particle": null, "m_StartDelay": 1, "m_StartLifeTime": 2, "m_StartSpeed": 3}},
        {"type": "Talo.EffectMake.RandTransform", "fields": {"v_ObjList": [null], "v_CreateObjNum": 0}},
        {"type": "Talo.EffectMake.RepeatEffect"}, {"type": "Talo.EffectMake.RenderLayer"},
        {"type": "Talo.EffectMake.RepeatMark", "fields": {"m_CopyEffect": ""}},
        {"type": "Talo.EffectMake.CameraRotation"}, {"type": "Talo.EffectMake.FaceCamera"},
        {"type": "Talo.EffectMake.PlatCamera"}, {"type": "Talo.EffectMake.OrderShow"}]})");
    Frames(2, 0);
    Frames(10, 0.25);
    EXPECT_TRUE(log.Lines().empty());
}

TEST_F(EffectControlTest, RepeatCopiesItsSourceAndRegistersTheAnimationDuringAnUpdate) {
    Node& effect = Instantiate(R"({
        "components": [{"type": "Talo.EffectMake.EffectControl", "fields": {"v_EffectList": ["holder"]}}],
        "children": [
            {"name": "source", "position": [1, 2, 3], "rotation": [0, 90, 0], "scale": [2, 2, 2], "components": [
                {"type": "Talo.EffectMake.DelayEffect"}, {"type": "Talo.EffectMake.AniEffect"}]},
            {"name": "holder", "active": false, "position": [5, 0, 0], "components": [
                {"type": "Talo.EffectMake.DelayEffect"},
                {"type": "Talo.EffectMake.RepeatEffect", "fields": {"m_CopyEffect": "source"}}]}]})");
    Frames();
    Node* copy = effect.Child("holder/source");
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(copy->Transform().World(), effect.Child("holder")->Transform().World());
    EXPECT_EQ(copy->Get<DelayEffect>(), nullptr);
    EXPECT_EQ(effect.Get<EffectControl>()->v_EffectList.back(), copy->Get<AniEffect>());

    Node* again = Clone(&effect);
    EXPECT_EQ(again->Child("holder")->ChildCount(), 1);
    EXPECT_EQ(again->GetBelow<RepeatEffect>()->m_Effect, again->Child("holder/source"));
}

TEST_F(EffectControlTest, RepeatsThatFormACycleAreReportedAndEnd) {
    const auto repeat = [](std::string name, std::string source, std::string children = "") {
        return R"({"name": ")" + name + R"(", "children": [)" + children + R"(], "components": [)" +
               R"({"type": "Talo.EffectMake.RepeatEffect", "fields": {"m_CopyEffect": ")" + source + R"("}}]})";
    };
    for (const std::string& nodes :
         {repeat("a", "a"), repeat("a", "b") + "," + repeat("b", "a"), repeat("a", "a/b", repeat("b", "a"))}) {
        log.Clear();
        Instantiate(R"({"children": [)" + nodes + "]}");
        EXPECT_TRUE(log.Contains("repeats itself")) << nodes;
    }
}

TEST_F(EffectControlTest, RenderLayerSetsTheQueueOfSharedOrOwnMaterials) {
    struct Case {
        const Type& type;
        int32_t layer, queue;
        bool particlesShare;
    };
    for (const Case& test :
         {Case{TypeOf<RenderLayer>(), 500, 3500, false}, Case{TypeOf<RenderLayerShare>(), 1000, 1000, true}}) {
        Node* node = Node::Create();
        auto* meshMaterial = Make<Material>();
        auto* particleMaterial = Make<Material>();
        node->Add<MeshRenderer>()->SetSharedMaterial(meshMaterial);
        Renderer* particles = ParticleSystem::AddTo(*node).GetRenderer();
        particles->SetSharedMaterial(particleMaterial);
        auto* layer = static_cast<RenderLayer*>(node->Add(test.type));
        test.type.FindField("v_CurLayer")->Set(layer, test.layer);
        Frames();
        EXPECT_EQ(meshMaterial->Queue(), test.queue);
        EXPECT_EQ(particles->SharedMaterial()->Queue(), test.queue);
        EXPECT_EQ(particleMaterial->Queue() == test.queue, test.particlesShare);
        EXPECT_EQ(layer->F_GetRenderLayer(), test.queue);
    }
}

}  // namespace
}  // namespace LightQz
