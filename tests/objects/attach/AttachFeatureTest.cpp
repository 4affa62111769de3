#include <gmock/gmock.h>

#include <functional>

#include "components/option/SceneNodeOption.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/equipment/EquipFeature.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

using runtime::Vec3;
using enum eBoneName;

class AttachFeatureTest : public ObjectFixture {
protected:
    AttachFeatureTest() { Start(); }

    static DisplayAttachInfo* Request(eBoneName bone, int id, bool isDisplay = false) {
        return DisplayAttachInfo::NewEmpty_Engine(bone, id, isDisplay, 0);
    }
    static AttachInfo& Placed(const DisplayObjectQz& display, eBoneName bone) {
        AttachInfo& info = *display.GetAttachFeature()->GetBoneAttachInfo(bone)->back();
        FramesUntil([&info] { return info.IsAttached(); });
        return info;
    }
    static void Mount(DisplayObjectQz& mount, DisplayObjectQz& rider) {
        mount.AddRefObject(rider, eRide_link, false);
        FramesUntil([&] { return rider.GetNode()->Parent() != nullptr && rider.IsShowing(); });
    }
    static void Delete(const DisplayObjectQz& display) {
        Registry().DeleteDisplayObject(display.GetDisplayHandle());
        FramesUntil([] { return Registry().WaitingDisplayNums() == 0; });
    }
};

TEST_F(AttachFeatureTest, TheDisplayIsRevealedTogetherWithItsDefaultAttachments) {
    DISPLAYCONFIG& row = AddDisplayRow(9, kFigure);
    row._mapDefaultDisplay[eWeapon_r] = {kSword, kSpark};
    row._mapOffsets[eWeapon_r] = {Vec3{1, 2, 3}, Vec3{}, Vec3{0, 90, 0}};
    DisplayObjectQz& armed = ReadyDisplay(9);
    int placed = 0;
    armed.GetAttachFeature()->ForeachObject([&](AttachInfo& info) {
        ++placed;
        EXPECT_EQ(info.m_ent->Parent(), armed._GetBoneObject(eWeapon_r));
        EXPECT_TRUE(info.m_ent->ActiveInTree());
        EXPECT_TRUE(info.m_obj->IsShowing());
        EXPECT_EQ(info.m_ent->Transform().LocalPosition(), Vec3{});  // The request's position replaces the row's.
        EXPECT_EQ(info.m_ent->Transform().LocalEuler(), (Vec3{0, 90, 0}));
    });
    EXPECT_EQ(placed, 2);

    Delete(armed);
    EXPECT_EQ(Registry().GetObjectsNum(), 0);
    EXPECT_TRUE(ReadyDisplay(kStatue)._GetInnerObject()->m_voz->_next.empty());  // It has the cached body.
}

TEST_F(AttachFeatureTest, ARequestGivesSizePositionAndCallbacksAndAMissingBoneIsCreated) {
    DisplayObjectQz& statue = ReadyDisplay(kStatue);
    statue.SetAbsoluteSize(2, 1, 4);
    std::vector<uint32_t> handles;
    DisplayAttachInfo* request = Request(eBuff, kSword);
    request->vpos = {0, 3, 0};
    request->bIsScaleOffset = true;
    request->fScaleDelta = 0.5f;
    request->onCreated = [&handles](uint32_t handle) { handles.push_back(handle); };
    ASSERT_TRUE(statue.AttachByInfo(request));
    EXPECT_FALSE(statue.AttachByInfo(Request(eBuff, kSword)));
    EXPECT_FALSE(statue.AttachByInfo(Request(eBoneCount, kSword)));
    EXPECT_FALSE(statue.GetAttachFeature()->IsAllAttached());

    const AttachInfo& ring = Placed(statue, eBuff);
    EXPECT_TRUE(statue.GetAttachFeature()->IsAllAttached());
    EXPECT_EQ(ring.m_ent->Parent()->Name(), "v_buff");
    EXPECT_EQ(ring.m_ent->Transform().LocalPosition(), (Vec3{0, 3, 0}));
    EXPECT_EQ(ring.m_ent->Transform().LocalScale(), (Vec3{1.25f, 1.5f, 1.125f}));
    EXPECT_EQ(handles, std::vector({ring.m_obj->GetObjectHandle()}));
}

TEST_F(AttachFeatureTest, DetachingMovesTheFirstEntryAndSettlesThePendingCount) {
    DisplayObjectQz& statue = ReadyDisplay(kStatue);
    AttachFeature& feature = *statue.GetAttachFeature();
    for (const int id : {kSword, kSpark, kSuit, kFigure}) {
        statue.AttachByInfo(Request(eHead, id));
    }
    EXPECT_TRUE(feature.DetachObject(eHead, kSuit, false));
    EXPECT_FALSE(feature.DetachObject(eHead, kSuit, false));
    std::vector<int> left;
    feature.ForeachObject([&left](const AttachInfo& info) { left.push_back(info.m_uResId); });
    EXPECT_EQ(left, std::vector({kSpark, kSword, kFigure}));

    feature.DetachAllObject(eHead, false);
    EXPECT_TRUE(feature.IsAllAttached());
    EXPECT_EQ(Registry().GetObjectsNum(), 4);
    Delete(statue);
    EXPECT_EQ(Registry().GetObjectsNum(), 0);
}

TEST_F(AttachFeatureTest, WhatIsAttachedToAHiddenDisplayAppearsWithIt) {
    const auto isSeen = [](const AttachInfo& info) { return info.m_ent->ActiveInTree() && info.m_obj->IsShowing(); };
    AddDisplayRow(9, kFigure)._mapDefaultDisplay[eWeapon_r] = {kSword, kSpark};
    DisplayObjectQz& armed = *Registry().GetDisplayObject(CreateDisplay(9));
    armed.SetbShield(true);
    FramesUntil([&armed] { return armed.IsVisibleAndShow(); });
    armed.DetachObject_Engine(eWeapon_r, kSword, false);  // The other one moves up in the list.

    const std::pair<eBoneName, std::function<void(bool)>> cases[] = {
        {eWeapon_r, [&armed](bool show) { armed.SetbShield(!show); }},
        {eWeapon_l, [&armed](bool show) { armed.SetbShield(!show); }},
        {eHead, [&armed](bool show) { armed.SetShow(show); }},
        {eBuff, [&armed](bool show) { armed.SetVisible(show); }},
    };
    for (const auto& [bone, show] : cases) {
        SCOPED_TRACE(BoneName::GetBoneName(bone));
        show(false);
        armed.AttachByInfo(Request(bone, kSpark));
        const AttachInfo& spark = Placed(armed, bone);
        EXPECT_FALSE(isSeen(spark));
        show(true);
        Frames();
        EXPECT_TRUE(isSeen(spark));
    }
}

TEST_F(AttachFeatureTest, ACallbackMayDetachItsAttachmentOrDeleteTheDisplay) {
    DisplayObjectQz& statue = ReadyDisplay(kStatue);
    const uint32_t handle = statue.GetDisplayHandle();
    DisplayAttachInfo* request = Request(eHead, kSword);
    request->onCreated = [&statue](uint32_t) { statue.DetachObject_Engine(eHead, kSword, false); };
    statue.AttachByInfo(request);
    FramesUntil([&statue] { return statue.GetAttachFeature()->GetBoneAttachInfo(eHead) == nullptr; });
    EXPECT_TRUE(statue.GetAttachFeature()->IsAllAttached());

    request = Request(eHead, kSword);
    request->onCreated = [handle](uint32_t) { Registry().DeleteDisplayObject(handle); };
    statue.AttachByInfo(request);
    FramesUntil([] { return Registry().GetObjectsNum() == 0; });
    EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
}

TEST_F(AttachFeatureTest, ARiderSitsOnTheBoneUntilItDismountsAndIsDeletedWithItsMount) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue, {3, 4});
    DisplayObjectQz& rider = ReadyDisplay(kHero, {9, 9});
    Mount(mount, rider);
    EXPECT_EQ(rider.GetNode()->Transform().Position(), (Vec3{3, 2, 4}));
    mount.RemoveRefObject(rider);
    EXPECT_EQ(rider.GetNode()->Parent(), nullptr);
    EXPECT_EQ(mount.GetAttachFeature()->FindDisplayInfo(eRide_link), nullptr);

    // A rider that leaves before it has been placed is not placed afterwards.
    mount.AddRefObject(rider, eRide_link, false);
    mount.RemoveRefObject(rider);
    Frames(2);
    EXPECT_EQ(rider.GetNode()->Parent(), nullptr);

    Mount(mount, rider);
    Delete(mount);
    EXPECT_EQ(Registry().DisplayObjectQzNums(), 0);
    EXPECT_EQ(Registry().GetObjectsNum(), 0);
}

TEST_F(AttachFeatureTest, AMountsShieldHidesItsRiderForNoLongerThanItLasts) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue);
    DisplayObjectQz& rider = ReadyDisplay(kHero);
    mount.SetbShield(true);
    mount.AddRefObject(rider, eRide_link, false);
    FramesUntil([&rider] { return rider.GetNode()->Parent() != nullptr; });
    mount.SetbShield(false);
    rider.ChangeEquipment("suit", ePart_leg, false);
    FramesUntil([&rider] { return rider.IsShowing() && rider.GetEquipFeature()->SuitChanged(); });
    EXPECT_TRUE(rider.GetNode()->Child("mod_leg")->Get<runtime::Renderer>()->Enabled());

    mount.SetbShield(true);
    EXPECT_FALSE(rider.IsShowing());
    mount.RemoveRefObject(rider);
    Frames();
    EXPECT_TRUE(rider.IsShowing());
}

TEST_F(AttachFeatureTest, ARiderThatDismountsIsIndependentOfItsMountAgain) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue);
    DisplayObjectQz& rider = ReadyDisplay(kHero);
    rider.SetCanPick(true);
    Mount(mount, rider);
    mount.SetVisible(false);
    Frames();
    EXPECT_FALSE(rider.IsShowing());
    mount.RemoveRefObject(rider);
    rider.SetPos(7, 8);
    Frames(2);
    EXPECT_TRUE(rider.IsShowing());
    EXPECT_TRUE(rider.IsRoot());
    EXPECT_NE(rider.IsPick({{7, 0, 0}, {0, 0, 1}}), nullptr);
}

TEST_F(AttachFeatureTest, LeavingAMountDoesNotTakeARiderOffItsNextOne) {
    DisplayObjectQz &first = ReadyDisplay(kStatue), &second = ReadyDisplay(kStatue);
    DisplayObjectQz& rider = ReadyDisplay(kHero);
    Mount(first, rider);
    second.AddRefObject(rider, eRide_link, false);
    first.RemoveRefObject(rider);
    Frames(2);
    EXPECT_EQ(rider.GetNode()->Parent(), second._GetBoneObject(eRide_link));
    EXPECT_TRUE(rider.m_bBindDisplay);
}

TEST_F(AttachFeatureTest, DeletingACopyOfARiderLeavesTheRiderOnItsMount) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue);
    DisplayObjectQz& rider = ReadyDisplay(kHero);
    Mount(mount, rider);
    Delete(*Registry().GetDisplayObject(Registry().CloneCutSceneObject(rider.GetDisplayHandle(), true, {})));
    EXPECT_EQ(mount.GetAttachFeature()->GetAttachedDisplay(eRide_link), &rider);
}

TEST_F(AttachFeatureTest, ARequestedDisplayIsCreatedAndAStaleHandleHarmsNobody) {
    DisplayObjectQz& statue = ReadyDisplay(kStatue);
    AttachFeature& feature = *statue.GetAttachFeature();
    ASSERT_TRUE(statue.AttachByInfo(Request(eWeapon_r, kProp, true)));
    EXPECT_FALSE(statue.AttachByInfo(Request(eWeapon_r, kProp, true)));
    statue.AttachByInfo(Request(eHead, 404, true));
    FramesUntil(
        [&] { return feature.GetAttachedDisplay(eWeapon_r) && feature.GetAttachedDisplay(eWeapon_r)->IsShowing(); });
    const DisplayObjectQz& prop = *feature.GetAttachedDisplay(eWeapon_r);
    EXPECT_EQ(prop.GetNode()->Parent(), statue._GetBoneObject(eWeapon_r));
    EXPECT_EQ(feature.GetRealTimeAttachInfo(), (std::map<int32_t, int32_t>{{6, kProp}}));

    const uint32_t handle = prop.GetDisplayHandle();
    Registry().DeleteDisplayObject(handle);
    ASSERT_EQ(CreateDisplay(kHero), handle);
    feature.DetachObject(eWeapon_r, 0, true);
    EXPECT_NE(Registry().GetDisplayObject(handle), nullptr);
    EXPECT_TRUE(feature.IsAllAttached());
}

}  // namespace
}  // namespace LightQz
