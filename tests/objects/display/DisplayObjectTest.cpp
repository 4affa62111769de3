#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <vector>

#include "objects/display/EmptyDisplayObject.h"
#include "objects/engine/AnimationObject.h"
#include "objects/equipment/EquipFeature.h"
#include "render/effects/lights/SceneLightInfo.h"
#include "tests/objects/display/DisplayFixture.h"

namespace LightQz {
namespace {

using runtime::Value;
using runtime::Vec3;
using testing::ElementsAre;
using enum eBoneName;

class DisplayObjectTest : public DisplayFixture {
protected:
    ~DisplayObjectTest() override { StopServices(); }  // The destroy callbacks write to `calls`.

    static int32_t Counted() { return ObjectSingleton::s_ShieldStrategyCount; }

    /// Creates a display whose callbacks write to `calls`.
    DisplayObjectQz& CreateWatched(int displayID = kHero) {
        auto request = Take<DisplayObjectInfo>();
        request->_displayID = displayID;
        request->_PickResulf = "picked";
        return *Registry().GetDisplayObject(Registry().CreateDisplayObject(
            std::move(request), 5, "data",
            [this](DisplayObjectQz&, int32_t id, const Value& data) { Note("ready", id, data); },
            [this](DisplayObjectQz&) { calls.emplace_back("destroyed"); },
            [this](Vec3, int32_t id, const Value& data) { Note("arrived", id, data); }));
    }
    void Note(const std::string& what, int32_t id, const Value& data) {
        calls.push_back(what + " " + std::to_string(id) + " " + data.ToText());
    }

    std::vector<std::string> calls;
};

TEST_F(DisplayObjectTest, ItTakesItsRowStaysHiddenUntilItsAttachmentsArePlacedAndReportsEachStep) {
    DISPLAYCONFIG& row = AddDisplayRow(10, kFigure);
    row._fSize = 2;
    row._fOffHeight = 0.5f;
    row.MakeShow(eWeapon_r, "AID" + std::to_string(kSword));
    DisplayObjectQz& display = CreateWatched(10);
    EXPECT_FALSE(display.Update(0, 0));
    EXPECT_THAT(display.GetNeededResID(), ElementsAre(kFigure, kSword, kFirstClip + kStand));

    FramesUntil([&] { return display.IsShowing(); });
    EXPECT_EQ(display._GetBoneObject(eWeapon_r)->ChildCount(), 1);
    EXPECT_EQ(display.GetNode()->Transform().Scale(), (Vec3{2, 2, 2}));
    EXPECT_EQ(display.GetColliderRadius(), 1);

    display.MoveTo({3, 99, 4}, 50);
    Frames(8);
    EXPECT_EQ(display.GetNode()->Transform().Position(), (Vec3{3, 0.5f, 4}));

    const runtime::Ref<DisplayObjectQz> ref = &display;
    Delete(display);
    EXPECT_FALSE(ref);
    EXPECT_THAT(calls, ElementsAre("ready 5 data", "arrived 5 data", "destroyed"));
}

TEST_F(DisplayObjectTest, AFigureWhoseModelIsDamagedIsInvisibleButReadyAndCanWalk) {
    AddDisplayRow(10, kSuit)._nAnimTree = 1;
    AddFile({.id = kSuit, .name = "suit", .type = "model", .extra = 1}, {1, 2, 3});  // in place of the good file
    DisplayObjectQz& first = CreateWatched(10);
    FramesUntil([&] { return first.IsInited(); });
    DisplayObjectQz& second = CreateWatched(10);  // It gets no resource at all, because the first holds the failed one.
    FramesUntil([&] { return second.IsShowing(); });
    second.MoveTo({3, 0, 4}, 50);
    Frames(8);
    const runtime::Ref<runtime::Node> node = second.GetNode();
    EXPECT_EQ(node->Transform().Position(), (Vec3{3, 0, 4}));
    Delete(first);
    Delete(second);
    EXPECT_FALSE(node);
    EXPECT_THAT(calls, ElementsAre("ready 5 data", "ready 5 data", "arrived 5 data", "destroyed", "destroyed"));
}

TEST_F(DisplayObjectTest, AllFiguresReceiveWhatTheExtraPackBrings) {
    MoveToExtraPack({kSuit, kSword, kFirstClip + kStand, kFirstClip + kAttack});
    AddDisplayRow(10, kSuit);
    std::vector<DisplayObjectQz*> heroes, suits;
    const auto chestOf = [](const DisplayObjectQz& display) {
        return display.GetNode()->Child("mod_chest")->Get<runtime::SkinnedRenderer>()->SharedMesh();
    };
    const runtime::Mesh* ownChest = nullptr;
    for (int i = 0; i < 3; ++i) {
        heroes.push_back(&ReadyDisplay());
        suits.push_back(&CreateWatched(10));
        ownChest = chestOf(*heroes.back());
        heroes.back()->ChangeEquipment_Engine(kSuit, ePart_body, false);
        heroes.back()->AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eWeapon_r, kSword, false, 0));
        heroes.back()->GetAnimationObject()->PlayAnimationFade(kAttack, 0, true, 0);
        Frames(10);
    }
    EXPECT_THAT(calls, testing::IsEmpty());

    InstallExtraPack();
    for (int i = 0; i < 3; ++i) {
        SCOPED_TRACE(i);
        FramesUntil([&] { return suits[i]->IsShowing(); });
        EXPECT_GT(suits[i]->GetNode()->ChildCount(), 0);
        FramesUntil([&] { return heroes[i]->GetAnimationObject()->IsAnimStarted(kAttack); });
        heroes[i]->GetAnimationObject()->PlayAnimationFade(kStand, 0, true, 0);
        FramesUntil([&] { return heroes[i]->GetAnimationObject()->IsAnimStarted(kStand); });
        FramesUntil([&] { return heroes[i]->_GetBoneObject(eWeapon_r)->ChildCount() == 1; });
        FramesUntil([&] { return chestOf(*heroes[i]) != ownChest; });
    }
}

TEST_F(DisplayObjectTest, ADisplayThatIsDeletedEarlyIsNeitherReportedReadyNorKeptWaitingForItsEquipment) {
    AddDisplayRow(10, kFigure)._strBody = "suit";
    {
        // Its body loads while it waits in the queue.
        const runtime::ScopedAssign paused(EngineQualitySet::s_DisplayDestroySpeed, -1);
        DisplayObjectQz& display = CreateWatched(10);
        Registry().DeleteDisplayObject(display.GetDisplayHandle());
        EXPECT_FALSE(display.bDelayDestroy);
        FramesUntil([&] { return display.IsInited(); });
    }
    Frames();
    EXPECT_THAT(calls, ElementsAre("destroyed"));

    DisplayObjectQz& display = *Registry().GetDisplayObject(CreateDisplay(10));
    const runtime::Ref<DisplayObjectQz> ref = &display;
    display.AddCreatedCallBack([](DisplayObjectQz& ready, int32_t, const Value&) {
        Registry().DeleteDisplayObject(ready.GetDisplayHandle());
    });
    FramesUntil([&] { return !ref; });
}

TEST_F(DisplayObjectTest, DestroyCallbacksRunOnceWhateverTheyDoToTheDisplay) {
    DisplayObjectQz& display = ReadyDisplay();
    OnDestroyDisplayObject first = [&](DisplayObjectQz& dying) {
        calls.emplace_back("first");
        dying.RemoveDestoryNotify(first);
        dying.Destroy();
    };
    display.AddDestoryNotify(first);
    display.AddDestoryNotify(first);
    display.AddDestoryNotify(nullptr);
    display.AddDestoryNotify([this](DisplayObjectQz&) { calls.emplace_back("second"); });
    Delete(display);
    EXPECT_THAT(calls, ElementsAre("first", "second"));
    EXPECT_TRUE(log.Contains("display对象被重复删除"));
}

TEST_F(DisplayObjectTest, AReusedBodyKeepsNothingOfItsLastDisplay) {
    AddVirtualPoint(kHero, eRide_link, "0_1_0_0_0_0_1");
    DisplayObjectQz& mount = ReadyDisplay(kStatue);
    DisplayObjectQz& hero = ReadyDisplay(kHero);
    runtime::Node* const body = hero.GetNode();
    const int32_t children = body->ChildCount();
    hero.SetHeadLightData({0, 2, 0}, runtime::kWhite, 5, 1, true);
    hero.SetGray(true);
    hero.SetVecColor(0, 1, 0);
    Attach(hero, eWeapon_r, kSword);
    Mount(hero, mount);
    Delete(hero);
    EXPECT_TRUE(log.Contains("被挂接的形象不能直接销毁"));

    DisplayObjectQz& next = ReadyDisplay(kStatue, {7, 8});
    ASSERT_EQ(next.GetNode(), body);
    EXPECT_EQ(body->Parent(), nullptr);
    EXPECT_EQ(body->ChildCount(), children);
    EXPECT_EQ(body->Transform().Position(), (Vec3{7, 0, 8}));
    EXPECT_TRUE(next.IsRoot());
    EXPECT_FALSE(next._GetInnerObject()->GetCastGray());
    EXPECT_EQ(MaterialOf(next).Color(), (runtime::Color{1, 0, 0, 1}));
    ASSERT_NE(next._GetBoneObject(eRide_link), nullptr);
    EXPECT_TRUE(next._GetBoneObject(eRide_link)->IsBelow(*body));
    EXPECT_EQ(next._GetBoneObject(eWeapon_r)->ChildCount(), 0);
    EXPECT_NE(next.IsPick({{7, 0, 0}, {0, 0, 1}}), nullptr);

    Delete(next);
    DisplayObjectQz& runner = ReadyDisplay(kHero);
    runner.FastPassEvent(kRun, {}, {}, {});
    FramesUntil([&] { return runner.GetCurAnim() == kRun; });
    Frames(10);
    EXPECT_NEAR(runner._GetBoneObject(eHead)->Transform().LocalPosition().x, kRun * runner.GetAnimTime(), 0.05f);
    EXPECT_GT(runner.GetAnimTime(), 0.15f);
}

TEST_F(DisplayObjectTest, ChangingTheIdKeepsPlacementCallbacksAndLightAndReleasesTheOldAttachments) {
    DisplayObjectQz& display = CreateWatched();
    FramesUntil([&] { return display.IsShowing(); });
    Registry().SetMVPObject(display.GetDisplayHandle());
    display.SetPos(3, 4);
    display.SetHeadLightData({0, 2, 0}, runtime::kWhite, 5, 1, true);
    Attach(display, eWeapon_r, kSpark);
    EXPECT_FALSE(display.ChangeDisplayID(99));

    // The first body is loaded, and the second comes from the cache.
    for (const auto& [id, model] : {std::pair(kProp, kSword), std::pair(kStatue, kFigure)}) {
        EXPECT_TRUE(display.ChangeDisplayID(id));
        FramesUntil([&] { return display.IsInited() && display.IsShowing(); });
        EXPECT_EQ(display._GetInnerObject()->GetResID(), model);
        EXPECT_EQ(display.GetNode()->Child("HeadSceneLight")->Transform().Position(), (Vec3{3, 2, 4}));
        EXPECT_EQ(display.PickResultObj(), Value("picked"));
        EXPECT_EQ(Registry().GetDynamicObjectsNums(), 1);
        EXPECT_EQ(Counted(), 1);
    }
    display.MoveTo({3, 0, 5}, 100);
    Frames(2);
    EXPECT_THAT(calls, ElementsAre("ready 5 data", "ready 5 data", "ready 5 data", "arrived 5 data"));
}

TEST_F(DisplayObjectTest, TheQuotaCountsADisplayWhileItIsShownUnboundAndInTheTrueWorld) {
    DisplayObjectQz& mount = ReadyDisplay();
    DisplayObjectQz& rider = ReadyDisplay();
    const std::pair<std::function<void()>, int32_t> steps[] = {
        {[&] { rider.SetShow(false); }, 1},
        {[&] { rider.SetVisible(false); }, 1},
        {[&] { rider.SetVisible(true); }, 1},
        {[&] { rider.SetShow(true); }, 2},
        {[&] { rider.SetworldType(eWorldType::eBigPhotoWorld); }, 1},
        {[&] { rider.SetworldType(eWorldType::eTrueWorld); }, 2},
        {[&] { mount.AddRefObject(rider, eMax_Bone, false); }, 2},
        {[&] { mount.RemoveRefObject(rider); }, 2},
        {[&] { Mount(rider, mount); }, 1},
        {[&] { mount.SetShow(false); }, 0},
        {[&] { mount.SetShow(true); }, 1},
        {[&] { mount.RemoveRefObject(rider); }, 2},
    };
    for (const auto& [step, counted] : steps) {
        step();
        EXPECT_EQ(Counted(), counted) << "after step " << &step - &steps[0].first;
    }
}

TEST_F(DisplayObjectTest, VisibilityRatesAndEventsReachWhatHangsOnTheBones) {
    DisplayObjectQz& mount = ReadyDisplay();
    DisplayObjectQz& rider = ReadyDisplay();
    Mount(rider, mount);
    const DynamicObject& sword = *Attach(rider, eWeapon_r, kSword).m_obj;
    for (const auto hide : {&DisplayObjectQz::SetShow, &DisplayObjectQz::SetVisible}) {
        (mount.*hide)(false);
        EXPECT_FALSE(rider.IsShowing() || sword.IsShowing());
        (mount.*hide)(true);
        EXPECT_TRUE(rider.IsShowing() && sword.IsShowing());
    }
    mount.SetbShield(true);
    EXPECT_FALSE(rider.IsShowing() || sword.IsShowing() || rider.bShield());
    mount.SetbShield(false);

    mount.SetAnimationRate(2);
    EXPECT_EQ(rider.GetAnimationRate(), 2);
    mount.FastPassEvent(kRun, {}, {}, {});
    FramesUntil([&] { return mount.GetCurAnim() == kRun && rider.GetCurAnim() == kRun; });
    mount.ReSetEvent(0);
    FramesUntil([&] { return mount.GetCurAnim() == kStand && rider.GetCurAnim() == kStand; });

    auto run = Take<UseEventData>();
    run->nEvent = kRun;
    run->onInterrupt = [&mount](const runtime::Value&, int32_t) { mount.FastPassEvent(kRun, {}, {}, {}); };
    mount.PassEvent(std::move(run));
    Frames();
    mount.FastPassEvent(kAttack, {}, {}, {});  // It overrides the event that the callback passes.
    FramesUntil([&] { return mount.GetCurAnim() == kAttack && rider.GetCurAnim() == kAttack; });
    mount.ReSetEvent(0);
    FramesUntil([&] { return mount.GetCurAnim() == kStand && rider.GetCurAnim() == kStand; });

    auto attack = Take<UseEventData>();
    attack->nEvent = kAttack;
    mount.PassEventToBone(eRide_link, std::move(attack));
    FramesUntil([&] { return rider.GetCurAnim() == kAttack; });
    EXPECT_EQ(mount.GetCurAnim(), kStand);
    EXPECT_EQ(mount.GetAnimLifeTime(kMissing), 0.1f);

    // A ring of displays would make all of this recurse without end.
    EXPECT_FALSE(mount.AttachTo(rider, eHead, false));
    EXPECT_FALSE(mount.m_bBindDisplay);
}

TEST_F(DisplayObjectTest, AMaterialChangeHoldsItsSuitAndKeepsTheBodyOutOfTheCache) {
    DisplayObjectQz& display = *Registry().GetDisplayObject(CreateDisplay());
    display.ChangeDisplayMaterial("nothing", ePart_body);
    EXPECT_TRUE(log.Contains("Can not find suit resource: nothing"));
    display.ChangeDisplayMaterial("sword", ePart_body);
    display.ChangeDisplayMaterial("suit", ePart_body);
    display.ChangeDisplayMaterial("suit", ePart_body);
    EXPECT_TRUE(log.Contains("change material duplicate, resID=20000002"));
    EXPECT_EQ(UsersOf(kSword), 0);
    FramesUntil([&] { return display.m_dirty; });
    EXPECT_EQ(MaterialOf(display).Color(), (runtime::Color{0, 0, 1, 1}));
    EXPECT_EQ(Resource::GetMapGame2Resource().count(kSuit) != 0 ? Resource::GetMapGame2Resource().at(kSuit) : 0, 0);

    for (int attempt = 0; attempt < 2; ++attempt) {  // One that could not be used may be requested again.
        log.Clear();
        display.ChangeDisplayMaterial("spark", ePart_end);
        FramesUntil([&] { return log.Contains("原形象换材质时加载了非模型资源: spark"); });
    }

    DisplayObjectQz& copy =
        *Registry().GetDisplayObject(Registry().CloneCutSceneObject(display.GetDisplayHandle(), true, {}));
    Delete(copy);
    EXPECT_EQ(UsersOf(kSuit), 1);
    const int32_t cached = Registry().ObjectCacheNums();
    Delete(display);
    EXPECT_EQ(UsersOf(kSuit) + UsersOf(kSpark), 0);
    EXPECT_EQ(Registry().ObjectCacheNums(), cached);
}

TEST_F(DisplayObjectTest, ACopyForACutSceneIsDressedAndMountedLikeItsSource) {
    DisplayObjectQz& source = CreateWatched();
    FramesUntil([&] { return source.IsShowing(); });
    source.SetHeadLightData({0, 2, 0}, {1, 0, 0, 1}, 5, 3, true);
    source.ChangeEquipment("suit", ePart_body, false);
    FramesUntil([&] { return source.GetEquipFeature()->SuitChanged(); });
    Attach(source, eWeapon_r, kSword);
    DisplayObjectQz& rider = ReadyDisplay(kStatue);
    Mount(rider, source);
    source.AddDestoryNotify([this](DisplayObjectQz&) { calls.push_back("a watcher of the source"); });

    DisplayObjectQz& copy = *Registry().GetDisplayObject(Registry().CloneCutSceneObject(
        source.GetDisplayHandle(), true, [&source](DisplayObjectQz& ready, int32_t, const Value&) {
            ready.CopyChangePart(source);
            ready.CopyAttachFeature(source, true);
            ready.CopyAttachFeatureByInfo(source);
        }));
    FramesUntil([&] {
        return copy.IsShowing() && copy._GetBoneObject(eWeapon_r)->ChildCount() == 1 &&
               copy._GetBoneObject(eRide_link)->ChildCount() == 1;
    });
    EXPECT_EQ(copy.GetLoadedEquipRes().size(), 1U);
    EXPECT_EQ(copy.GetAttachFeature()->GetAttachedDisplay(eRide_link)->GetDisplayID(), kStatue);
    EXPECT_EQ(copy.GetNode()->GetBelow<SceneLightInfo>()->LightIntensity, 3);

    log.Clear();
    copy.DetachAllDis();
    Delete(copy);
    EXPECT_FALSE(log.Contains("被挂接的形象不能直接销毁"));
    EXPECT_EQ(source.GetAttachFeature()->GetAttachedDisplay(eRide_link), &rider);
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 2);
    EXPECT_THAT(calls, ElementsAre("ready 5 data", "destroyed"));
}

TEST_F(DisplayObjectTest, RequestsComeBackFromTheirPoolsWithTheirDefaults) {
    DisplayAttachInfo* request = DisplayAttachInfo::NewEmpty(eHead, "sword", false, 4, 0);
    EXPECT_EQ(request->uResID, kSword);
    request->bIsScaleOffset = true;
    request->Destroy();
    request->Destroy();
    DisplayAttachInfo* first = DisplayAttachInfo::NewEmpty(eHead, "sword", true, 0, 7);
    DisplayAttachInfo* second = DisplayAttachInfo::NewEmpty_Engine(eHead, 8, true, 0);
    EXPECT_NE(first, second);
    EXPECT_EQ(std::tuple(first->uResID, first->bIsScaleOffset), std::tuple(7, false));
    first->Destroy();
    second->Destroy();

    using enum eCullLayerDefine;
    DisplayObjectInfo info;
    for (const auto& [world, layer] : {std::pair(eWorldType::eTrueWorld, eCL_Transparent),
                                       {eWorldType::eUIWorld, eCL_Default},
                                       {eWorldType::eCutSceneWorld, eCL_CutSceneWorld},
                                       {eWorldType::eTipsPhotoWorld, eCL_TipsPhotoWorld},
                                       {eWorldType::eCustomWorld3, eCL_CustomWorld3},
                                       {eWorldType::ePreCameraWorld, eCL_Default}}) {
        info._world = world;
        EXPECT_EQ(info.GetCullLayer({}), layer);
    }
}

class AnchorTest : public DisplayFixture {
protected:
    EmptyDisplayObject& anchor = *Registry().GetEmptyDisplayObject(
        Registry().CreateEmptyDisplayObject(eWorldType::eTrueWorld, {10, 0, 0}, {}, 2));
};

TEST_F(AnchorTest, ItHoldsOneDisplayAndNeverDeletesAStrangerWithItsHandle) {
    EXPECT_EQ(anchor.AttachDisplayObject(99, {}, {}, 1), 0U);
    const uint32_t handle = anchor.AttachDisplayObject(kHero, {0, 1, 0}, {0, 90, 0}, 3);
    EXPECT_EQ(anchor.AttachDisplayObject(kHero, {}, {}, 1), 0U);
    EXPECT_TRUE(log.Contains("EmptyDisplayObject only can attach an displayobject---"));

    DisplayObjectQz& display = *Registry().GetDisplayObject(handle);
    FramesUntil([&] { return display.IsShowing(); });
    const runtime::Ref<runtime::Node> body = display.GetNode();
    EXPECT_EQ(body->Transform().Position(), (Vec3{10, 2, 0}));
    EXPECT_EQ(body->Transform().Scale(), (Vec3{6, 6, 6}));
    anchor.SetShow(false);
    EXPECT_FALSE(body->ActiveInTree());

    Registry().DeleteDisplayObject(handle);
    ASSERT_EQ(CreateDisplay(), handle);
    Registry().DeleteEmptyDisplayObject(anchor.GetHandle());
    EXPECT_NE(Registry().GetDisplayObject(handle), nullptr);
    EXPECT_TRUE(body);
}

TEST_F(AnchorTest, EffectsTakeThePlacementsInOrderOfArrivalAndAreRemovedByTheirOwnName) {
    const std::shared_ptr<Resource> sword = Load(kSword);
    CsvWrapperManager::Inst->GetCsv<FeatureCsv>(eAllCSV::eFeatureInfo)
        ->Add(std::make_shared<FEATUREINFOCSV>(FEATUREINFOCSV{"lost", 404}));
    anchor.AttachObject("lost", {9, 0, 0}, {}, 1);  // Its placement goes with it.
    anchor.AttachObject("spark", {1, 0, 0}, {}, 1);
    anchor.SetFirstAttachTransform({0, 5, 0}, {}, 1);
    anchor.AttachObject("sword", {2, 0, 0}, {}, 1);
    anchor.AttachObject("spark", {3, 0, 0}, {}, 1);
    anchor.SetWorld(eWorldType::eBigPhotoWorld);
    const runtime::Node& node = *anchor.GetNode();
    FramesUntil([&] { return node.ChildCount() == 3; });
    for (const runtime::Node* effect : node.Children()) {
        EXPECT_EQ(effect->Layer(), static_cast<int32_t>(eCullLayerDefine::eCL_BigPhotoWorld));
    }
    const runtime::Ref<runtime::Node> first = node.ChildAt(0);
    EXPECT_EQ(first->Transform().LocalPosition(), (Vec3{0, 5, 0}));

    anchor.DetachObject("spark");
    EXPECT_THAT(node.Children(), ElementsAre(first.Get()));
    EXPECT_EQ(UsersOf(kSpark), 0);

    anchor.AttachObject("suit", {}, {}, 1);
    Registry().DeleteEmptyDisplayObject(anchor.GetHandle());
    EXPECT_EQ(UsersOf(kSuit), 0);
    EXPECT_EQ(UsersOf(kSword), 1);
    Load(kSuit);
}

}  // namespace
}  // namespace LightQz
