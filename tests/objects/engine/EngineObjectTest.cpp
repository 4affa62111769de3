#include <gmock/gmock.h>

#include "components/option/SceneNodeOption.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "data/shader/ShaderindexCsv.h"
#include "kernel/config/DataConfig.h"
#include "objects/display/DisplayAttachInfo.h"
#include "objects/engine/EffectObject.h"
#include "objects/engine/ModelObject.h"
#include "objects/engine/StaticObject.h"
#include "render/effects/animation/OnTimeDestroy.h"
#include "runtime/graphics/Material.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

using runtime::Vec3;
using testing::ElementsAre;

class EngineObjectTest : public ObjectFixture {
protected:
    static constexpr int kFadedShader = 30003;

    EngineObjectTest() {
        Start();
        ShaderManager::Inst->m_mats[kFadedShader] = runtime::Shader::Find("lightqz/3d/normal/transparent/texture");
    }

    static void Delete(const EngineObject& object, bool cache) {
        Registry()._DeleteObject(object.GetObjectHandle(), object.IsStaticObject(), cache);
    }
    static void ExpectNear(Vec3 actual, Vec3 expected) {
        EXPECT_LT(Length(actual - expected), 1e-3f) << actual.x << ", " << actual.y << ", " << actual.z;
    }
    static Vec3 NodePosition(const ObjectWrapper& object) { return object.GetObject()->Transform().Position(); }
    static runtime::Color ColorOf(const ObjectWrapper& object) { return object.m_voz->_op->_mtrl->Color(); }
    static std::string ShaderOf(const ObjectWrapper& object) { return object.m_voz->_op->_mtrl->Shader()->Name(); }
};

TEST_F(EngineObjectTest, ValuesSetDuringTheLoadReachTheNode) {
    int notified = 0;
    auto& model =
        CreateObject<ModelObject>(kFigure, [&](EngineObject&, uint32_t, const runtime::Value&) { ++notified; });
    model.SetPos({1, 2, 3});
    model.SetHeightOffset(0.5f);
    model.SetScale({2, 2, 2});
    model.SetLogicSize({1, 3, 1});
    model.SetRot(90);
    model.SetVecColor(0.5f, 1, 1);
    model.SetVecColorScale(1, 0.25f, 1, 1);
    model.ForceSetAlpha(0.5f);
    model.SetNeedShow(false);
    FramesUntil([&] { return model.IsInited(); });

    const runtime::Transform& transform = model.GetObject()->Transform();
    ExpectNear(transform.Position(), {1, 2.5f, 3});
    ExpectNear(transform.LocalScale(), {2, 6, 2});
    ExpectNear(transform.Forward(), {1, 0, 0});
    EXPECT_EQ(ColorOf(model), (runtime::Color{0.5f, 0.25f, 1, 0.5f}));
    EXPECT_FALSE(model.IsShowing());
    EXPECT_EQ(model.GetBone(eBoneName::eWeapon_r)->Name(), "v_weapon_r");
    EXPECT_EQ(model.GetBone(eBoneName::eBoneCount), nullptr);
    EXPECT_EQ(model.AddBone(eBoneName::eBoneCount, model.GetObject()), nullptr);
    EXPECT_EQ(notified, 1);
}

TEST_F(EngineObjectTest, LoadsAndInstantiationsAreSpreadOverFrames) {
    const auto keptLoaded = Load(kSword);
    std::vector<DynamicObject*> objects;
    for (int i = 0; i < 5; ++i) {
        objects.push_back(&CreateObject(kSword));
    }
    objects.back()->SetImportObjectWrapper(true);
    const auto count = [&](auto predicate) { return std::ranges::count_if(objects, predicate); };

    Frames();
    EXPECT_EQ(count([](auto* object) { return object->GetRes() != nullptr; }), 4);
    EXPECT_EQ(objects[3]->GetRes(), nullptr);
    for (int frame = 1; frame <= 5; ++frame, Frames()) {
        EXPECT_EQ(count([](auto* object) { return object->IsInited(); }), frame);
    }
}

TEST_F(EngineObjectTest, AResourceWithoutANodeDoesNotUseUpTheBudgetOfOthers) {
    DynamicObject& clip = CreateObject(kFirstClip + kRun);
    FramesUntil([&] { return clip.GetRes() != nullptr && clip.GetRes()->IsLoaded(); });
    ReadyObject(kSword);
    EXPECT_FALSE(clip.IsInited());
}

TEST_F(EngineObjectTest, ARevivedObjectKeepsNothingOfItsPreviousUser) {
    auto& first = ReadyObject<ModelObject>(kFigure);
    runtime::Node* carrier = runtime::Node::Create("carrier");
    int moveEnds = 0, removals = 0, destructions = 0;
    first.SetListener([&](Vec3, int32_t, const runtime::Value&) { ++moveEnds; }, {}, {});
    first.AddDestroyNotify([&](EngineObject&) { ++removals; });
    first.AddRealDestroyNotify([&](EngineObject&) { ++destructions; });
    first.SetParent(carrier);
    first.SetROVMask(4);
    first.SetHeightOffset(2);
    first.SetPickWeight(100);
    first.SetVecColor(0, 1, 0);
    first.SetCastGray(true);
    first.MoveTo(100, 0, 1);
    const uint32_t firstHandle = first.GetObjectHandle();
    Delete(first, true);
    runtime::Destroy(carrier);
    EXPECT_EQ(Registry()._GetObject(firstHandle, false), nullptr);
    EXPECT_EQ(Registry().ObjectCacheNums(), 1);

    auto& second = CreateObject<ModelObject>(kFigure);
    ASSERT_EQ(&second, &first);
    EXPECT_GT(second.GetObjectHandle(), firstHandle);
    Frames(10);
    EXPECT_TRUE(second.IsShowing());
    EXPECT_TRUE(second.GetObject()->ActiveInTree());
    ExpectNear(NodePosition(second), {});
    EXPECT_EQ(second.ROVMask(), 0u);
    EXPECT_FALSE(second.GetCastGray());
    EXPECT_EQ(second.PickWeight(), PickResult()._PickWeight);
    EXPECT_EQ(ColorOf(second), (runtime::Color{1, 0, 0, 1}));
    EXPECT_TRUE(second.MoveTo(0, 0, 1));
    Frames();

    const std::shared_ptr<Resource> resource = second.GetRes();
    const runtime::Ref<runtime::Node> node = second.GetObject();
    Delete(second, false);
    EXPECT_FALSE(node);
    EXPECT_EQ(resource->GetRef(), 1);
    EXPECT_THAT((std::array{moveEnds, removals, destructions}), ElementsAre(0, 2, 1));
}

TEST_F(EngineObjectTest, ARevivedEffectHasItsOwnColourOrTheOneSetBeforeItIsReady) {
    auto& effect = ReadyObject<EffectObject>(kSpark);
    const runtime::Color own = ColorOf(effect);
    effect.SetVecColor(0, 1, 0);
    Delete(effect, true);
    ASSERT_EQ(&ReadyObject<EffectObject>(kSpark), &effect);
    EXPECT_EQ(ColorOf(effect), own);
    Delete(effect, true);
    CreateObject<EffectObject>(kSpark).SetVecColor(0, 0, 1);
    Frames();
    EXPECT_EQ(ColorOf(effect), (runtime::Color{0, 0, 1, 1}));
}

TEST_F(EngineObjectTest, ARevivedObjectHasItsOwnSortingOrderShaderAndAlpha) {
    for (const int resID : {kFigure, kSpark}) {
        const auto create = [resID](int32_t order, int32_t shaderID) {
            auto info = ObjectSingleton::_CreateCommonBaseInfo(resID, eWorldType::eTrueWorld, true, {}, 0);
            info->m_nSortingOrder = order;
            info->m_uShaderID = shaderID;
            auto* object =
                Registry().GetDynamicObject<DynamicObject>(Registry()._CreateBaseObject({}, std::move(info)));
            FramesUntil([object] { return object->IsInited(); });
            return object;
        };
        DynamicObject* object = create(7, kFadedShader);
        EXPECT_EQ(ShaderOf(*object), "lightqz/3d/normal/transparent/texture");
        object->ForceSetAlpha(0.25f);
        for (const int32_t order : {3, 0}) {
            Delete(*object, true);
            ASSERT_EQ(create(order, 0), object);
            EXPECT_EQ(object->m_voz->_op->_render->SortingOrder(), order);
            EXPECT_EQ(ShaderOf(*object), "lightqz/3d/normal/opaque/texture");
            EXPECT_EQ(ColorOf(*object).a, 1);
        }
    }
}

TEST_F(EngineObjectTest, AnOutlineWithoutAShaderLeavesTheMaterialAlone) {
    const auto table = CsvWrapperManager::Inst->GetCsv<ShaderindexCsv>(eAllCSV::eShaderIndex);
    table->AddShaderCSV(std::make_shared<SHADERIND>(
        SHADERIND{"lightqz/3d/normal/transparent/texture", ShaderIds::SHADER_TRANSPARENT_TEXTURE, 0, ""}));
    ShaderManager::Inst->PreLoadShader();
    auto& model = ReadyObject<ModelObject>(kFigure);
    model.m_voz->SetAllShader(runtime::Shader::Find("lightqz/3d/normal/transparent/texture"));
    for (const bool outline : {true, false}) {
        model.SetCastOutline(outline, {});
        EXPECT_EQ(ShaderOf(model), "lightqz/3d/normal/transparent/texture");
    }
    ShaderManager::Inst->m_mats[ShaderIds::SHADER_OUTLINE_TRANSPARENT_TEXTURE] =
        runtime::Shader::Register("test/outlined");
    model.SetCastOutline(true, {});
    EXPECT_EQ(ShaderOf(model), "test/outlined");
}

TEST_F(EngineObjectTest, AnObjectWhoseNodeWasDestroyedWithItsParentIsHarmlessAndNotCached) {
    auto& model = ReadyObject<ModelObject>(kFigure);
    runtime::Node* carrier = runtime::Node::Create("carrier");
    model.SetParent(carrier);
    model.MoveTo(1, 1, 1);
    runtime::Destroy(carrier);
    model.SetPos({1, 1, 1});
    model.PlayAnimationFade(kRun, 0, true);
    Frames(20);
    Delete(model, true);
    EXPECT_EQ(Registry().ObjectCacheNums(), 0);
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(EngineObjectTest, AParkedObjectWhoseNodeWasDestroyedIsNotRevived) {
    const runtime::Ref<ModelObject> parked = &ReadyObject<ModelObject>(kFigure);
    runtime::Node* node = parked->GetObject();
    Delete(*parked, true);
    runtime::Destroy(node);
    EXPECT_TRUE(ReadyObject<ModelObject>(kFigure).IsShowing());
    EXPECT_FALSE(parked);
    EXPECT_EQ(Registry().ObjectCacheNums(), 0);
}

TEST_F(EngineObjectTest, AnEffectThatEndsByItselfIsNotReused) {
    const auto& effect = ReadyObject<EffectObject>(kSpark);
    effect.GetObject()->Add<OnTimeDestroy>();
    Delete(effect, true);
    EXPECT_EQ(Registry().ObjectCacheNums(), 0);
}

TEST_F(EngineObjectTest, AFullCacheEvictsOnlyOldObjectsOfOtherResources) {
    const runtime::ScopedAssign littleMemory(runtime::Device::Current().memoryMegabytes, 1024);
    Registry().GetObjectFactory(eObjectType::eModelObject)->SetcacheMax(1);
    const auto staysAlive = [](int resID) {
        const runtime::Ref<DynamicObject> object = &ReadyObject(resID);
        Delete(*object, true);
        return static_cast<bool>(object);
    };
    const runtime::Ref<DynamicObject> sword = &ReadyObject(kSword);
    Delete(*sword, true);
    EXPECT_FALSE(staysAlive(kFigure));

    Frames(610, 0.3);  // A cached object is old after three minutes.
    EXPECT_TRUE(staysAlive(kFigure));
    EXPECT_FALSE(sword);
    EXPECT_EQ(Registry().ObjectCacheNums(), 1);
}

TEST_F(EngineObjectTest, ADeletionDuringTheUpdatePassIsDeferredAndNotCached) {
    runtime::Ref<DynamicObject> object;
    bool aliveInCallback = false;
    object = &CreateObject(kSword, [&](EngineObject& self, uint32_t, const runtime::Value&) {
        Delete(self, true);
        aliveInCallback = Registry()._GetObject(self.GetObjectHandle(), false) != nullptr;
    });
    FramesUntil([&] { return !object; });
    EXPECT_TRUE(aliveInCallback);
    EXPECT_EQ(Registry().ObjectCacheNums(), 0);
}

TEST_F(EngineObjectTest, AStraightMoveKeepsItsProgressWhenTheSpeedChanges) {
    DynamicObject& object = ReadyObject(kSword);
    std::vector<Vec3> ends;
    object.SetListener([&](Vec3 position, int32_t, const runtime::Value&) { ends.push_back(position); }, {}, {});
    ASSERT_TRUE(object.MoveTo(4, 0, 2));
    EXPECT_FALSE(object.MoveTo(9, 9, 2));
    Frames(50);
    ExpectNear(NodePosition(object), {2, 0, 0});
    object.SetMoveSpeed(10);
    Frames(5);
    ExpectNear(NodePosition(object), {3, 0, 0});
    Frames(10);
    EXPECT_THAT(ends, ElementsAre(Vec3{4, 0, 0}));
}

TEST_F(EngineObjectTest, APathWalkFollowsTheGroundAndIsNotSpedUpByItsTurns) {
    PhysicsWorld::s_GetHeight = [](eWorldType, float x, float) { return x; };
    DynamicObject& object = ReadyObject(kSword);
    int ends = 0;
    object.SetListener([&](Vec3, int32_t, const runtime::Value&) { ++ends; }, {}, {});
    const std::vector<Vec3> path = {{0, 0, 0}, {1.01f, 0, 0}, {1.01f, 0, -1}};
    object.Go(path, 1, 0.2f);
    Frames(25);
    ExpectNear(NodePosition(object), {0.5f, 0.5f, 0});
    EXPECT_FLOAT_EQ(object.GetRotate(), 90);
    Frames(50);
    ExpectNear(NodePosition(object), {1.01f, 1.01f, -0.49f});
    EXPECT_NEAR(std::abs(object.GetRotate()), 180, 0.01);
    Frames(26);
    ExpectNear(NodePosition(object), {1.01f, 1.01f, -1});
    EXPECT_EQ(ends, 0);
    Frames();
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(object.DynamicState(), 0);
}

TEST_F(EngineObjectTest, AnObjectThatIsPutElsewhereWhileItMovesGoesOnFromThere) {
    DynamicObject& object = ReadyObject(kSword);
    const auto move = [&](std::string_view kind) {
        object.SetPos({});
        if (kind == "straight") {
            object.MoveTo(3, 0, 1);
        } else {
            object.Go(std::vector<Vec3>{{3, 0, 0}, {3, 0, 1}}, 1, 0);
        }
    };
    for (const char* kind : {"straight", "path"}) {
        SCOPED_TRACE(kind);
        move(kind);
        Frames(25);
        object.SetPos({3, 0, -4});  // The next 4 s lead straight to the end of the move or the segment.
        Frames(100);
        ExpectNear(NodePosition(object), {3, 0, -2});
        Frames(100);
        ExpectNear(NodePosition(object), {3, 0, 0});
        FramesUntil([&] { return object.DynamicState() == 0; });
    }
    ExpectNear(NodePosition(object), {3, 0, 1});

    move("path");
    object.SetPos({3, 0, -1});  // before the first step
    Frames(25);
    ExpectNear(NodePosition(object), {3, 0, -0.5f});
}

TEST_F(EngineObjectTest, TurnsTakeTheShorterWayAndMotionsWithoutDurationEndAtOnce) {
    DynamicObject& object = ReadyObject(kSword);
    std::vector<float> turns;
    int scalings = 0;
    object.SetListener(
        {}, [&] { ++scalings; }, [&](float facing) { turns.push_back(facing); });
    object.SetRot(170 + 720);
    object.RotateTo(-170, 0.2f);
    object.SacleTo(3, 0.2f);
    Frames(5);
    EXPECT_NEAR(object.GetRotate(), 180, 0.01);
    ExpectNear(object.GetLogicSize(), {2, 2, 2});
    Frames(10);

    object.RotateTo(-170, 1);
    object.RotateTo(-90, 0);
    object.MoveTo(0, 0, 1);
    Frames(1, 0);
    EXPECT_THAT(turns, ElementsAre(190, -90));
    EXPECT_EQ(scalings, 1);
    object.RotateToPos({0, 9, 0}, 0);  // The object stands there already, at another height.
    EXPECT_EQ(object.DynamicState(), 0);
    ExpectNear(NodePosition(object), {});
}

TEST_F(EngineObjectTest, AGroupShowsOnlyItsFirstEffects) {
    DisplayObjectQz& hero = ReadyDisplay();  // The reused effect that hung on it counts like the others.
    hero.AttachByInfo(DisplayAttachInfo::NewEmpty(eBoneName::eWeapon_r, "spark", false, 0, 0));
    Frames(10);
    hero.DetachObject_Engine(eBoneName::eWeapon_r, kSpark, false);
    ASSERT_EQ(Registry().ObjectCacheNums(), 1);

    std::vector<EffectObject*> effects;
    for (int i = 0; i < 4; ++i) {
        effects.push_back(&ReadyObject<EffectObject>(kSpark));
        effects.back()->SetROVMask(2);
    }
    const auto shown = [&] {
        Frames();
        std::string flags;
        for (const EffectObject* effect : effects) {
            flags += effect->IsShowing() ? '1' : '0';
        }
        return flags;
    };
    RenderObjectVisiableMask::SetROVCount(2, 2);
    EXPECT_EQ(shown(), "1100");
    effects[0]->SetNeedShow(false);
    EXPECT_EQ(shown(), "0110");
    RenderObjectVisiableMask::OpenMask(2);
    EXPECT_EQ(shown(), "0000");
}

class Scenery final : public StaticObject {
public:
    using StaticObject::StaticObject;

private:
    void _SetActive() override { m_Object->SetActive(IsActive()); }
};

TEST_F(EngineObjectTest, SceneryIgnoresTheInstantiationBudgetAndWaitsForItsDelay) {
    Registry().AddObjectFactory(eObjectType::eSceneObject,
                                std::make_unique<ObjectFactoryOf<Scenery>>(eObjectType::eSceneObject, "scenery"));
    const auto keptLoaded = Load(kSword);
    const auto create = [] {
        auto info = Take<ObjectBaseInfo>();
        info->m_eObjectType = eObjectType::eSceneObject;
        info->m_uResID = kSword;
        return Registry()._GetObject(Registry()._CreateBaseObject({}, std::move(info)), true);
    };
    ObjectWrapper& prompt = *create();
    ObjectWrapper& delayed = *create();
    delayed.SetDelay(110, 110);
    Frames(5);
    EXPECT_TRUE(prompt.GetObject()->Active());
    EXPECT_FALSE(delayed.GetObject()->Active());
    Frames();
    EXPECT_TRUE(delayed.GetObject()->Active());
}

}  // namespace
}  // namespace LightQz
