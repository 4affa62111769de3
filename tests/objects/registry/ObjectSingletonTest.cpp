#include <gmock/gmock.h>

#include "objects/registry/DisplayRef.h"
#include "runtime/graphics/Camera.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

using testing::ElementsAre;

class ObjectSingletonTest : public ObjectFixture {
protected:
    ObjectSingletonTest() { Start(); }

    static DisplayObjectQz& Display(uint32_t handle) { return *Registry().GetDisplayObject(handle); }
    /// One character for each handle from 1: "1" if the display is drawn, "0" if not, "-" if there is none.
    static std::string Drawn(uint32_t count) {
        std::string flags;
        for (uint32_t handle = 1; handle <= count; ++handle) {
            const DisplayObjectQz* display = Registry().GetDisplayObject(handle);
            flags += display == nullptr ? '-' : display->IsShowing() ? '1' : '0';
        }
        return flags;
    }
    static void CreateProps(int count) {
        for (int i = 0; i < count; ++i) {
            DisplayObjectQz& display = Display(CreateDisplay(kProp));
            FramesUntil([&] { return display.IsVisibleAndShow() && display.IsInited(); });
        }
    }
};

TEST_F(ObjectSingletonTest, HandlesAreReusedLastFreedFirstAndFailedOnesOnlyWhenNoOtherIsLeft) {
    EXPECT_EQ(CreateDisplay(999), 1u);
    EXPECT_TRUE(log.Contains("error displayid---999"));
    EXPECT_EQ(Registry().GetDisplayObject(1), nullptr);
    for (uint32_t handle = 2; handle <= 8; ++handle) {
        EXPECT_EQ(CreateDisplay(kProp), handle);
    }
    Registry().DeleteDisplayObject(5);
    Registry().DeleteDisplayObject(7);
    Registry().DeleteDisplayObject(7);
    EXPECT_THAT((std::array{CreateDisplay(), CreateDisplay(), CreateDisplay()}), ElementsAre(7, 5, 9));
    EXPECT_EQ(Registry().LookUpObjectWithDisplayId(kHero), 5u);
    EXPECT_EQ(Registry().LookUpObjectWithDisplayId(999), 2048u);

    while (Registry().DisplayObjectQzNums() < 2046) {
        CreateDisplay(kProp);
    }
    EXPECT_EQ(CreateDisplay(kProp), 1u);
    EXPECT_EQ(CreateDisplay(kProp), 0u);
    EXPECT_TRUE(log.Contains("out of rance display total numbers"));
}

TEST_F(ObjectSingletonTest, FiveDisplaysAreDestroyedInAFrameNewestFirstAndDelayedOnesWait) {
    std::vector<uint32_t> destroyed;
    std::vector<DisplayObjectQz*> displays;
    for (uint32_t handle = 1; handle <= 8; ++handle) {
        displays.push_back(&Display(CreateDisplay(kProp)));
        displays.back()->AddDestoryNotify([&, handle](DisplayObjectQz&) { destroyed.push_back(handle); });
    }
    for (uint32_t handle = 1; handle <= 8; ++handle) {
        Registry().DeleteDisplayObject(handle);
    }
    Registry().UpdateForDestroy(0, 0);
    EXPECT_THAT(destroyed, ElementsAre(8, 7, 6, 5, 4));

    destroyed.clear();
    displays[0]->bDelayDestroy = displays[2]->bDelayDestroy = true;
    Registry().UpdateForDestroy(0, 0);
    EXPECT_THAT(destroyed, ElementsAre(2));

    Registry().OnExit();
    EXPECT_THAT(destroyed, testing::UnorderedElementsAre(1, 2, 3));
    EXPECT_EQ(Registry().GetObjectsNum() + Registry().ObjectCacheNums(), 0);
}

TEST_F(ObjectSingletonTest, DisplaysBeyondTheLimitAreShieldedUntilThereIsRoom) {
    const runtime::ScopedAssign limit(EngineQualitySet::s_MaxShowComplexObjectNums, 2);
    CreateProps(5);
    EXPECT_EQ(Drawn(5), "11000");
    Display(5).SetImportantDisplayObject(true);
    Registry().ForceUnShield(&Display(4));
    EXPECT_EQ(Drawn(5), "11011");

    for (const uint32_t handle : {1, 2, 4}) {
        Registry().DeleteDisplayObject(handle);
    }
    EXPECT_EQ(Drawn(5), "--0-1");
    Display(3).SetShow(false);
    Display(3).SetShow(true);
    EXPECT_EQ(Drawn(5), "--1-1");

    const runtime::ScopedAssign automatic(ObjectSingleton::s_bAutoUnshield, true);
    CreateProps(1);
    EXPECT_EQ(Drawn(5), "--101");
    Display(3).SetworldType(eWorldType::eBigPhotoWorld);
    EXPECT_EQ(Drawn(5), "--111");
    EXPECT_EQ(ObjectSingleton::s_ShieldStrategyCount, 2);
}

TEST_F(ObjectSingletonTest, ACrowdBeyondTheLimitLeavesAllItsPlaces) {
    const runtime::ScopedAssign limit(EngineQualitySet::s_MaxShowComplexObjectNums, 2);
    for (const bool automatic : {false, true}) {
        const runtime::ScopedAssign reveals(ObjectSingleton::s_bAutoUnshield, automatic);
        CreateProps(4);
        EXPECT_EQ(Drawn(4), "1100");
        for (const uint32_t handle : {4, 3, 2, 1}) {
            Registry().DeleteDisplayObject(handle);
        }
        EXPECT_EQ(ObjectSingleton::s_ShieldStrategyCount, 0);
        Registry().UpdateForDestroy(0, 0);
    }
}

TEST_F(ObjectSingletonTest, AFigureThatDismountsBeyondTheLimitIsHiddenWithItsPet) {
    DisplayObjectQz& mount = ReadyDisplay();
    DisplayObjectQz& rider = ReadyDisplay();
    DisplayObjectQz& pet = ReadyDisplay(kProp);
    mount.AddRefObject(rider, eBoneName::eRide_link, false);
    rider.AddRefObject(pet, eBoneName::eWeapon_r, false);
    FramesUntil([&] { return rider.GetNode()->Parent() != nullptr && pet.GetNode()->Parent() != nullptr; });
    Frames(2);
    EXPECT_EQ(Drawn(3), "111");

    const runtime::ScopedAssign limit(EngineQualitySet::s_MaxShowComplexObjectNums, 0);
    mount.SetShow(false);
    mount.SetShow(true);
    EXPECT_EQ(Drawn(3), "000");
    mount.RemoveRefObject(rider);
    EXPECT_EQ(Drawn(3), "000");
}

TEST_F(ObjectSingletonTest, ADisplayThatAnAnimationEventHidesLeavesItsPlace) {
    const runtime::ScopedAssign limit(EngineQualitySet::s_MaxShowComplexObjectNums, 1);
    const runtime::ScopedAssign automatic(ObjectSingleton::s_bAutoUnshield, true);
    CreateProps(2);
    EXPECT_EQ(Drawn(2), "10");
    Display(1)._GetInnerObject()->SetNeedShow(false);  // Events hide the body.
    EXPECT_EQ(Drawn(2), "01");
    Display(1)._GetInnerObject()->SetNeedShow(true);
    EXPECT_EQ(Drawn(2), "01");
}

TEST_F(ObjectSingletonTest, AGroupShowsItsLowestHandles) {
    CreateProps(4);
    Registry().ForEachDisplay([](DisplayObjectQz& display) { display._GetInnerObject()->SetROVMask(8); });
    RenderObjectVisiableMask::SetROVCount(8, 2);
    Frames(2);
    EXPECT_EQ(Drawn(4), "1100");
    RenderObjectVisiableMask::OpenMask(8);
    Frames(2);
    EXPECT_EQ(Drawn(4), "0000");
    RenderObjectVisiableMask::CloseMask(8);
    Registry().DeleteDisplayObject(1);
    Frames(2);
    EXPECT_EQ(Drawn(4), "-110");
}

TEST_F(ObjectSingletonTest, TheCameraFollowsTheMainPlayerAndTheHeaviestCandidateIsPicked) {
    ReadyDisplay(kProp, {30, 40}).SetPickResultObj("first");
    DisplayObjectQz& second = ReadyDisplay(kProp, {30, 40});
    second.SetPickResultObj("second");
    Registry().SetMVPObject(second.GetDisplayHandle());
    Frames(2);
    const runtime::Vec3 point = RenderSingleton::Inst->GetMainCamera()->WorldToScreen({30, 0, 40});
    const auto pick = [&] { return Registry().ForceRepick(eWorldType::eTrueWorld, point).ToText(); };
    EXPECT_EQ(RenderSingleton::Inst->FocusPosOffset(), (runtime::Vec3{30, 0, 40}));
    EXPECT_EQ(pick(), "first");

    PickResult door{._oCustom = "door"};
    const AddPickResult extension = [&](PickResultCollection& results) { results.Add(door); };
    Registry().AddPickFunction(extension);
    second.SetPickWeight(21);
    door._PickWeight = 21;
    EXPECT_EQ(pick(), "second");
    door._PickWeight = 22;
    EXPECT_EQ(pick(), "door");
    Registry().RemovePickFunction(extension);

    EXPECT_TRUE(Registry().RayCastPick(eWorldType::eTrueWorld, point + runtime::Vec3{300, 0, 0}).IsNone());
    EXPECT_EQ(Registry().GetRayObjectResult().ToText(), "door");

    const uint32_t player = second.GetDisplayHandle();
    Registry().DeleteDisplayObject(player);
    EXPECT_EQ(CreateDisplay(kProp), player);
    EXPECT_EQ(Registry().GetMVPObject(), 0u);
}

TEST_F(ObjectSingletonTest, AReferenceNamesADisplayAndNotWhoeverHasItsHandle) {
    const uint32_t handle = CreateDisplay();
    const DisplayRef display(handle), unknown(77u), none(0u);
    EXPECT_EQ(display.Handle(), handle);
    Registry().DeleteDisplayObject(handle);
    EXPECT_FALSE(display) << "The object still exists until it is destroyed.";
    ASSERT_EQ(CreateDisplay(), handle);
    EXPECT_TRUE(DisplayRef(handle));
    EXPECT_FALSE(display);
    EXPECT_EQ(display.Handle(), 0u);
    EXPECT_THROW(display->StopMove(), runtime::NullReferenceError);
    EXPECT_TRUE(display.WasSet() && unknown.WasSet());
    EXPECT_FALSE(none.WasSet() || DisplayRef().WasSet());
}

TEST_F(ObjectSingletonTest, CopiesAreNotCountedAndAStaleHandleDeletesNoStranger) {
    const uint32_t original = ReadyDisplay().GetDisplayHandle();
    Display(original).SetVisible(false);
    const uint32_t copy = Registry().CloneCutSceneObject(original, false, {});
    Registry().AddCopyForCutScene(Display(copy), copy, false);
    Frames(5);
    EXPECT_EQ(Drawn(2), "00") << "The copy must not reveal its hidden original.";
    Display(original).SetVisible(true);
    EXPECT_EQ(Display(copy).worldType(), eWorldType::eCutSceneWorld);
    Registry().DeleteDisplayObject(copy);
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 1);
    EXPECT_EQ(ObjectSingleton::s_ShieldStrategyCount, 1);

    ASSERT_EQ(CreateDisplay(), copy);
    Registry().DeleteCopyForCutScene();
    EXPECT_NE(Registry().GetDisplayObject(copy), nullptr);
}

}  // namespace
}  // namespace LightQz
