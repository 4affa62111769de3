#include "components/option/SceneNodeOption.h"

#include <gmock/gmock.h>

#include <functional>

#include "components/collision/ECCollider.h"
#include "data/csv/CsvWrapperManager.h"
#include "data/render/RenderObjectVisiableMask.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/pool/PoolManager.h"
#include "kernel/pool/VectorCacheManager.h"
#include "runtime/animation/Animator.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/particles/ParticleSystem.h"
#include "tests/support/SceneFixture.h"

namespace {

using namespace LightQz;
using namespace runtime;
using testing::ElementsAre;

constexpr Color kPaint{0.25f, 0.5f, 0.75f, 0.5f};
constexpr std::nullopt_t kRoot = std::nullopt;

class SceneNodeOptionTest : public SceneFixture {
protected:
    SceneNodeOptionTest() {
        GlobalConfig::s_EngineInited = true;
        PoolManager::Inst = &pools;
        VectorCacheManager::Inst = &caches;
        CsvWrapperManager::Inst = &tables;
        ShaderManager::Inst = &shaders;
        shaders.InitSingleton();
        auto made = MakePool<SCENENODEOPTIONSPool>();
        pool = made.get();
        pools.RegObjectPool(ePoolObjectType::eSceneNodeOpS, std::move(made));
        shared->SetColor(kPaint);
        shared->SetQueue(2100);
    }
    ~SceneNodeOptionTest() override {
        Scene::Reset();
        EXPECT_EQ(pool->IdleCount(), 1024) << "Each record returns to the pool exactly once.";
        ShaderManager::Inst = nullptr;
        CsvWrapperManager::Inst = nullptr;
        VectorCacheManager::Inst = nullptr;
        PoolManager::Inst = nullptr;
        GlobalConfig::s_EngineInited = false;
        GlobalConfig::s_GameType = 2;
        GlobalConfig::s_RenderOrder = 0;
        RenderObjectVisiableMask::s_ROVMask = 0;
    }

    Renderer* Draw(Node* node, std::size_t vertexCount = 4) {
        auto* mesh = Make<Mesh>();
        mesh->SetPositions(std::vector<Vec3>(vertexCount));
        node->Add<MeshFilter>()->SetSharedMesh(mesh);
        auto* renderer = node->Add<MeshRenderer>();
        renderer->SetSharedMaterial(shared.Get());
        return renderer;
    }
    Renderer* Part(std::string_view name, std::size_t vertexCount = 4) {
        return Draw(Node::Create(name, root), vertexCount);
    }
    static SceneNodeOption& Cache(Node* node) {
        auto* option = node->Add<SceneNodeOption>();
        option->CatchComponent(*node, true);
        option->Optimize();
        return *option;
    }
    static Material& MaterialOf(const Renderer* renderer) { return *renderer->SharedMaterial(); }

    PoolManager pools;
    PoolBase* pool = nullptr;
    VectorCacheManager caches;
    CsvWrapperManager tables;
    ShaderManager shaders;
    Shader* const solid = Shader::Register("test/player/solid");
    Shader* const glass = Shader::Register("test/player/transparent");
    const Ref<Material> shared = Make<Material>(solid);
    Node* const root = Node::Create("hero");
};

TEST_F(SceneNodeOptionTest, AnEmptyRootTakesTheFirstRendererAndItsName) {
    Node::Create("hand", Node::Create("hand", root));
    Renderer *body = Part("body"), *wing = Part("wing");
    SceneNodeOption& option = Cache(root);
    EXPECT_EQ(option._rootName, "body");
    EXPECT_EQ(option._childCount, 1);
    EXPECT_EQ(option._MeshNums, 2);
    EXPECT_FALSE(option._bPureNode);
    EXPECT_EQ(option.GetRenderer(kRoot), body);
    EXPECT_EQ(option.GetRenderer("body"), body);
    EXPECT_EQ(option.GetRenderer("wing"), wing);
    EXPECT_EQ(option.GetRenderer(""), nullptr);
    EXPECT_THAT(option.m_lisBoneName, ElementsAre("hero", "hand", "hand"));
    EXPECT_TRUE(log.Contains("重复的 bone hand in hero"));

    option.SetShader(glass, "body");
    EXPECT_EQ(option.GetShader("body"), solid) << "SetShader does not know the root by its name.";
}

TEST_F(SceneNodeOptionTest, ANameReachesItsSiblingsAndLeavesTheSharedMaterialAlone) {
    Renderer *top = Draw(root), *left = Part("wing"), *right = Part("wing");
    SceneNodeOption& option = Cache(root);
    EXPECT_EQ(option._rootName, std::nullopt);
    EXPECT_EQ(option.GetRenderer("wing"), left);

    option.SetColorV3(1, 0, 0, "wing");
    option.SetColor("tail", {});
    EXPECT_EQ(MaterialOf(right).Color(), (Color{1, 0, 0, 0.5f}));
    EXPECT_EQ(MaterialOf(top).Color(), kPaint);
    EXPECT_EQ(shared->Color(), kPaint);
    option.ReSetMainColor();
    EXPECT_EQ(MaterialOf(right).Color(), kPaint);

    const int32_t direction = Shader::Id("_SDirection");
    option.SetMatPropertyVec("wing", "_SDirection", {1, 0, 0, 0});
    EXPECT_EQ(MaterialOf(right).Vector(direction), Vec4{});
    option._SetConst("_SDirection", Value::Pack(Vec4{2, 0, 0, 0}), eShaderDataType::eFloat4, "wing");
    EXPECT_EQ(MaterialOf(right).Vector(direction).x, 2);
    option._SetConst("_Absent", 1.0f, eShaderDataType::eFloat, "wing");
    EXPECT_EQ(option._GetConst("wing", "_Absent", eShaderDataType::eFloat), Value(0.0f));
    option.SetVector("_Forced", {3, 0, 0, 0}, "wing");
    EXPECT_EQ(option._GetConst("wing", "_Forced", eShaderDataType::eFloat4).As<Vec4>().x, 3);

    option.SetCloseShadow();
    EXPECT_FALSE(MaterialOf(right).PassEnabled("Vertex"));
    option.SetSortingOrder(7);
    EXPECT_EQ(right->SortingOrder(), 7);
}

TEST_F(SceneNodeOptionTest, ANamedTextureGoesToEveryChildButIsRemovedFromOne) {
    Renderer *top = Draw(root), *left = Part("wing"), *right = Part("wing"), *tail = Part("tail");
    SceneNodeOption& option = Cache(root);
    auto* texture = Make<Texture2D>();
    option.SetTexture(0, texture, "anything");
    option.SetTexture(5, texture, kRoot);
    EXPECT_EQ(option.RemoveTexture("wing", Shader::Id("_MainTex")), texture);
    EXPECT_EQ(MaterialOf(top).MainTexture(), nullptr);
    EXPECT_EQ(MaterialOf(left).MainTexture(), nullptr);
    EXPECT_EQ(MaterialOf(right).MainTexture(), texture);
    EXPECT_EQ(MaterialOf(tail).MainTexture(), texture);
}

TEST_F(SceneNodeOptionTest, APromotedSiblingKeepsWhatItMustRestoreAndItsSharedMaterial) {
    Part("wing");
    Renderer* second = Part("wing");
    auto* option = root->Add<SceneNodeOption>();
    option->CatchComponent(*root, true);
    SCENENODEOPTIONS& sibling = *option->GetChildByName("wing")->_brother.at(0);
    second->SetSharedMaterial(shared.Get());
    sibling._mtrl = shared;
    sibling._bSharedMat = true;
    option->Optimize();

    option->SetAllShader(glass);
    option->SetAllColor({});
    option->ReSetAllShader();
    option->ReSetMainColor();
    EXPECT_EQ(option->GetChildByName("wing")->_render, second);
    EXPECT_EQ(shared->Color(), kPaint);
    EXPECT_EQ(shared->Queue(), 2100);

    const Ref<Material> own = option->_op->_mtrl;
    Destroy(root);
    EXPECT_FALSE(own);
    EXPECT_TRUE(shared);
}

TEST_F(SceneNodeOptionTest, AChangedObjectLeavesTheSharedMaterialToTheOthers) {
    const std::function<void(SceneNodeOption&)> changes[] = {
        [](SceneNodeOption& option) { option.SetAlphaWithShader(0); },
        [](SceneNodeOption& option) { option.SetAllColor({}); },
        [](SceneNodeOption& option) { option.SetMatPropertyVec(kRoot, "_Color", {}); }};
    for (const auto& change : changes) {
        Node* spark = Node::Create("spark");
        Renderer* renderer = Draw(spark);
        auto* option = spark->Add<SceneNodeOption>();
        option->_op->_render = renderer;
        option->_op->_mtrl = shared;
        option->_op->_bSharedMat = true;
        change(*option);
        EXPECT_EQ(MaterialOf(renderer).Color().a, 0);
        EXPECT_EQ(shared->Color(), kPaint);
    }
}

TEST_F(SceneNodeOptionTest, RestoringUndoesTransparencyAndTheLastReplacement) {
    ShaderindexCsv::RegisterCSV();
    const auto table = tables.GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex);
    table->AddShaderCSV(std::make_shared<SHADERIND>(SHADERIND{solid->Name(), 90002, 90003, "solid"}));
    table->AddShaderCSV(std::make_shared<SHADERIND>(SHADERIND{glass->Name(), 90003, -1, "glass"}));
    shaders.PreLoadShader();
    shaders.SetShaderAB([this](const std::string& path) -> Object* { return path == "solid" ? solid : glass; });
    shaders.GetShader(90002);

    Draw(root);
    Part("wing");
    const Renderer* sibling = Part("wing");
    SceneNodeOption& option = Cache(root);
    const Material& material = MaterialOf(sibling);
    option.SetAlphaWithShader(1);
    EXPECT_EQ(material.Shader(), solid);
    option.SetAlphaWithShader(0.25f);
    EXPECT_EQ(material.Shader(), glass);
    EXPECT_EQ(material.Queue(), 3000);
    EXPECT_EQ(material.Color(), (Color{0.25f, 0.5f, 0.75f, 0.25f}));
    option.ReSetAllShader();
    EXPECT_EQ(material.Shader(), solid);
    EXPECT_EQ(material.Queue(), 2100);

    option.SetAllShader(glass);
    option.SetAllShader(Shader::StandIn());
    option.ReSetAllShader();
    EXPECT_EQ(material.Shader(), glass);
}

TEST_F(SceneNodeOptionTest, MaterialsAreCreatedReplacedAndRequeued) {
    Renderer* top = Draw(root);
    top->SetSharedMaterial(nullptr);
    SceneNodeOption& option = Cache(root);
    option.SetShader(solid, kRoot);
    const Ref<Material> created = top->SharedMaterial();
    ASSERT_EQ(option._op->_mtrl, created);

    option.SetMVPRenderOrder();
    EXPECT_EQ(created->Queue(), 2000);
    GlobalConfig::s_RenderOrder = 1;
    option.SetMVPRenderOrder();
    option.SetSceneModelRenderOrder();
    EXPECT_EQ(created->Queue(), 1999);

    option.SetMaterial(kRoot, created.Get());
    EXPECT_TRUE(created);
    option.SetMaterial(kRoot, shared.Get());
    EXPECT_FALSE(created);
    EXPECT_EQ(MaterialOf(top).Color(), kPaint);
    Destroy(root);
    EXPECT_TRUE(shared);
}

TEST_F(SceneNodeOptionTest, TheRootMaskAndTheFlagDecideVisibilityAlsoForHungObjects) {
    Draw(root);
    Part("wing");
    Renderer* sibling = Part("wing");
    SceneNodeOption& option = Cache(root);
    Node* sword = Node::Create("sword");
    Renderer* blade = Draw(sword);
    option._nextOri = {nullptr, &Cache(sword)};

    option.Setvisible(false);
    EXPECT_FALSE(sibling->Enabled());
    EXPECT_FALSE(blade->Enabled());

    option.SetROV(4);
    RenderObjectVisiableMask::s_ROVMask = 6;
    option.Setvisible(true);
    EXPECT_FALSE(sibling->Enabled());
    EXPECT_TRUE(blade->Enabled());
    option.SetROV(0);
    EXPECT_FALSE(sibling->Enabled());
    option._bAccpteShadow = true;
    option.DirtyVisible();
    EXPECT_TRUE(sibling->Enabled());
    EXPECT_FALSE(sibling->castsShadows);
    EXPECT_TRUE(sibling->receivesShadows);
}

TEST_F(SceneNodeOptionTest, AnObjectIsNotHiddenByTheMaskOfThePreviousOne) {
    Draw(root);
    Cache(root).SetROV(4);
    runtime::Destroy(root);
    RenderObjectVisiableMask::s_ROVMask = 4;

    Node* tower = Node::Create("tower");
    Renderer* walls = Draw(tower);
    Cache(tower).DirtyVisible();
    EXPECT_TRUE(walls->Enabled());
}

TEST_F(SceneNodeOptionTest, NestedComponentsShareRecordsAndMayBeDestroyedInAnyOrder) {
    for (const bool nestedFirst : {false, true}) {
        Node* outer = Node::Create("outer");
        Draw(outer);
        Node* inner = Node::Create("sword", outer);
        Renderer* blade = Draw(inner);
        Draw(Node::Create("gem", inner));
        Renderer* ownGem = Draw(Node::Create("gem", outer));
        SceneNodeOption& nested = Cache(inner);
        SceneNodeOption& option = Cache(outer);
        EXPECT_FALSE(nested.IsRoot());
        EXPECT_EQ(option.GetRenderer("sword"), blade);

        if (nestedFirst) {
            Destroy(inner);
        } else {
            Destroy(&option);
        }
        Frames();
        (nestedFirst ? option : nested).SetColor("gem", {1, 1, 0, 1});
        EXPECT_EQ(MaterialOf(ownGem).Color(), (Color{1, 1, 0, 1}));
        Destroy(outer);
        EXPECT_EQ(pool->IdleCount(), 1024);
    }

    auto* option = root->Add<SceneNodeOption>();
    option->CatchComponent(*root, false);
    EXPECT_EQ(option->GetChildByName(""), option->_op.get());
    EXPECT_EQ(option->_childCount, 0);
}

TEST_F(SceneNodeOptionTest, AnimationsMoveToTheRootChangeSpeedInTheUpdateAndRestart) {
    auto* clip = Make<AnimationClip>();
    clip->SetCurve("", TypeOf<Transform>(), "m_LocalPosition.x", AnimationCurve::Linear(0, 0, 100, 100));
    auto* player = Node::Create("rig", root)->Add<ClipPlayer>();
    player->AddClip(clip, "walk");
    player->clip = clip;
    auto* controller = Make<AnimatorController>();
    controller->layers.emplace_back().states.emplace_back().name = "idle";
    auto* animator = Node::Create("face", root)->Add<Animator>();
    animator->SetController(controller);
    SceneNodeOption& option = Cache(root);
    EXPECT_EQ(option._op->_ani, player);
    EXPECT_EQ(option._op->_ator, animator);
    EXPECT_TRUE(option._child.Empty());

    const ClipPlayer::State& state = *player->Find("walk");
    option._fUpdateScale = 2;
    option.DirtyAnimation();
    option.ResetAnimation();
    EXPECT_EQ(state.speed, 1);
    Frames(3);
    EXPECT_EQ(state.speed, 2);
    EXPECT_EQ(animator->speed, 2);
    ASSERT_GT(state.time, 0);
    ASSERT_GT(animator->NormalizedTime(), 0);

    option.ResetAnimation();
    EXPECT_EQ(state.time, 0);
    option._bNeedReCreateAnimator = true;
    option.DirtyVisible();
    EXPECT_EQ(animator->NormalizedTime(), 0);
}

TEST_F(SceneNodeOptionTest, EveryParticleSystemPlaysAlsoAfterItsRecordHasMoved) {
    std::vector<ParticleSystem*> systems;
    for (const char* name : {"spark", "spark", "spark", "smoke"}) {
        systems.push_back(&ParticleSystem::AddTo(*Node::Create(name, root)));
        systems.back()->Pause();
    }
    SceneNodeOption& option = Cache(root);
    EXPECT_EQ(option._op->_particle, systems[0]);
    EXPECT_EQ(option.GetChildByName("spark")->_particle, systems[1]);
    option.PlayParticleSystem();
    for (const ParticleSystem* system : systems) {
        EXPECT_TRUE(system->IsPlaying());
    }
}

TEST_F(SceneNodeOptionTest, MeshesBoundsAndStatistics) {
    Draw(root, 100);
    Renderer* wing = Part("wing", 40);
    SceneNodeOption& option = Cache(root);
    EXPECT_EQ(option.GetVertexNum(), 140);
    EXPECT_EQ(option.GetTriangleNum(), 45);

    auto* mesh = Make<Mesh>();
    option._SetMesh("wing", mesh);
    EXPECT_EQ(wing->MeshToDraw(), mesh);
    std::vector<Mesh*> meshes;
    option.GetSharePrimitives("wing", meshes);
    option.GetSharePrimitives(kRoot, meshes);
    EXPECT_THAT(meshes, ElementsAre(mesh, option.GetSharePrimitive()));

    root->Transform().SetLocalPosition({10, 0, 0});
    option.UpdateVisibleBoundSphere(kRoot, 0, 1, 0, 2);
    EXPECT_EQ(option.GetVisibleWorldBound(), (Bounds{{10, 1, 0}, {2, 2, 2}}));
    EXPECT_EQ(option.GetPhysicalBound(), (Bounds{{10, 0, 0}, {0.5f, 0.5f, 0.5f}}));
}

TEST_F(SceneNodeOptionTest, ThePickVolumeIsASphereOnlyInTheBallGame) {
    SceneNodeOption& option = Cache(root);
    const auto cornerIsHit = [&option] {
        option.SetPhysicalBoundMinMax({-1, -1, -1}, {1, 1, 1});
        return option._op->_collider->IsRayCast({0.9f, 0.9f, -5}, {0, 0, 1});
    };
    EXPECT_TRUE(cornerIsHit());
    GlobalConfig::s_GameType = 4;
    EXPECT_FALSE(cornerIsHit());
    for (const bool needed : {true, false}) {
        option._bNeedCollider = needed;
        option.RemovePhysicalBound();
        EXPECT_EQ(option._op->_collider != nullptr, needed);
    }
}

TEST_F(SceneNodeOptionTest, ACopyGetsTheNamesAndMasksButNoComponents) {
    Draw(root);
    Part("wing");
    SceneNodeOption& option = Cache(root);
    option.SetROV(8);
    option.SetGray(true);
    auto* copy = Node::Create()->Add<SceneNodeOption>();
    option.CloneTo(copy);
    EXPECT_TRUE(copy->_bGray);
    EXPECT_EQ(copy->GetRenderer("wing"), nullptr);
    EXPECT_EQ(copy->RemoveChildByName("wing")->_ROVMask, 8u);
    EXPECT_EQ(copy->RemoveChildByName("wing"), nullptr);
    EXPECT_THROW(option.CloneTo(root->Add<RuvoBehaviour>()), NullReferenceError);
}

TEST_F(SceneNodeOptionTest, BeforeTheEngineStartsTheComponentIsInert) {
    GlobalConfig::s_EngineInited = false;
    Draw(root);
    Renderer* wing = Part("wing");
    SceneNodeOption& option = Cache(root);
    EXPECT_TRUE(log.Contains("SceneNodeOption used before EngineInited"));
    option.SetAllShader(glass);
    option.SetPhysicalBoundMinMax({}, {});
    option.Setvisible(false);
    option.DirtyAll();
    Frames();
    EXPECT_FALSE(option.OptimizeAnim());
    EXPECT_EQ(option.GetTriangleNum(), 0);
    EXPECT_TRUE(wing->Enabled());
    EXPECT_EQ(log.Lines().size(), 1u);
}

}  // namespace
