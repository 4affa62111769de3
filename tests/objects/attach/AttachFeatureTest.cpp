#include <gmock/gmock.h>

#include <array>
#include <functional>

#include "components/option/SceneNodeOption.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/equipment/EquipFeature.h"
#include "runtime/graphics/Renderer.h"
#include "tests/render/effects/trails/EffectRecords.h"
#include "tests/support/ObjectFixture.h"

namespace LightQz {
namespace {

using runtime::Vec3;
using enum eBoneName;

class AttachFeatureTest : public ObjectFixture {
protected:
    static constexpr int kDamaged = 20000010, kAbsent = 20000011, kDamagedClip = 50000010, kMagic = 30000010;

    AttachFeatureTest() {
        AddFile({.id = kDamaged, .name = "damaged", .type = "model", .extra = 1}, {1, 2, 3});
        AddFile({.id = kDamagedClip, .name = "damagedclip", .type = "anim"}, {1, 2, 3});
        catalogue.rows.push_back({.id = kAbsent, .name = "absent", .type = "model", .extra = 1});
        AddTemplate(kMagic, "magic", "effect",
                    {.nodes = {{1, "magic"},
                               {2, "trail", 1, TrailRecord(0)},
                               {3, "bolt", 1, BoltRecord(0, {})},
                               {4, "beam", 1, BeamRecord(0, {})},
                               {5, "chain", 1, ChainRecord({0}, 1, 1)}}});
        Start();
    }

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

TEST_F(AttachFeatureTest, WhatCannotBeLoadedHidesNobodyAndMayBeRequestedAgain) {
    for (const int weapon : {kDamaged, kAbsent, 404, 0}) {
        SCOPED_TRACE(weapon);
        DisplayObjectQz& armed = *Registry().GetDisplayObject(CreateDisplay());
        ASSERT_TRUE(armed.AttachByInfo(Request(eWeapon_r, weapon)));
        ASSERT_TRUE(armed.AttachByInfo(Request(eWeapon_l, kSword)));
        FramesUntil([&armed] { return armed.IsShowing(); });
        EXPECT_TRUE(armed.GetAttachFeature()->IsAllAttached());

        log.Clear();
        Frames(3);
        EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;  // It is not tried again in every frame.
        EXPECT_TRUE(armed.AttachByInfo(Request(eWeapon_r, weapon)));
        EXPECT_EQ(armed.GetAttachFeature()->GetBoneAttachInfo(eWeapon_r)->size(), 1U);
        armed.DetachAllObject(eWeapon_r, true);
        EXPECT_TRUE(armed.GetAttachFeature()->IsAllAttached());
    }
}

TEST_F(AttachFeatureTest, ADisplayThatWaitsForItsStandingClipAppearsWithoutOneThatCannotBeLoaded) {
    const auto clips = CsvWrapperManager::Inst->GetCsv<ObjectAnimationResidCsv>(eAllCSV::eObjectAnimationResID);
    clips->Add(std::make_shared<OBJECTANIMTION>(OBJECTANIMTION{kSuit, "", {0, kDamagedClip}}));
    AddDisplayRow(10, kSuit)._nAnimTree = 1;   // damaged
    AddDisplayRow(11, kSword)._nAnimTree = 1;  // none
    AddDisplayRow(12, kSpark)._nAnimTree = 1;  // An effect has no animations.
    for (const int displayID : {10, 11, 12, kHero}) {
        auto request = Take<DisplayObjectInfo>();
        request->_displayID = displayID;
        request->_bNeedWaitAnim = true;
        const DisplayObjectQz& display =
            *Registry().GetDisplayObject(Registry().CreateDisplayObject(std::move(request), 0, {}, {}, {}, {}));
        FramesUntil([&display] { return display.IsShowing(); });
        EXPECT_EQ(display.GetCurAnim(), displayID == kHero ? kStand : 0);
    }
}

TEST_F(AttachFeatureTest, AWeaponThatTheScriptHidesStaysHiddenWhateverHappensToItsOwner) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue);
    DisplayObjectQz& rider = ReadyDisplay(kHero);
    rider.AttachByInfo(Request(eWeapon_r, kSword));
    const AttachInfo& sword = Placed(rider, eWeapon_r);
    rider.SetAttachVisible(eWeapon_r, "sword", false);
    Mount(mount, rider);
    EXPECT_FALSE(sword.m_obj->IsShowing());
    rider.SetVisible(false);
    rider.SetVisible(true);
    EXPECT_FALSE(sword.m_obj->IsShowing());
    rider.SetVisible(false);
    rider.SetAttachVisible(eWeapon_r, "sword", true);
    EXPECT_FALSE(sword.m_obj->IsShowing());
    rider.SetVisible(true);
    EXPECT_TRUE(sword.m_obj->IsShowing());
}

TEST_F(AttachFeatureTest, TrailsBoltsBeamsAndChainsAreHiddenWithTheirOwner) {
    DisplayObjectQz& hero = ReadyDisplay(kHero);
    hero.SetVisible(false);
    hero.AttachByInfo(Request(eWeapon_r, kMagic));
    const AttachInfo& magic = Placed(hero, eWeapon_r);
    const auto drawn = [&magic] {
        Frames(2);
        std::vector<std::string> names;
        for (const runtime::Node* effect : magic.m_ent->Children()) {
            if (const auto* renderer = effect->GetBelow<runtime::Renderer>();
                renderer && renderer->ActiveAndEnabled()) {
                names.push_back(effect->Name());
            }
        }
        return names;
    };
    const auto all = testing::ElementsAre("trail", "bolt", "beam", "chain");
    EXPECT_THAT(drawn(), testing::IsEmpty());
    hero.SetVisible(true);
    EXPECT_THAT(drawn(), all);
    hero.SetShield(true);
    EXPECT_THAT(drawn(), testing::IsEmpty());
    hero.SetShield(false);
    EXPECT_THAT(drawn(), all);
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
    mount.SetPos(5, 6);
    mount.SetDirection(90);
    mount.RemoveRefObject(rider);
    EXPECT_EQ(rider.GetNode()->Parent(), nullptr);
    EXPECT_EQ(rider.GetNode()->Transform().Position(), (Vec3{5, 0, 6}));
    EXPECT_EQ(rider.GetNode()->Transform().Forward(), mount.GetNode()->Transform().Forward());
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

TEST_F(AttachFeatureTest, ARiderStaysWithAMountThatHasNoSaddleOrNoModel) {
    AddDisplayRow(9, kAbsent);
    for (const int mountID : {kProp, 9}) {
        SCOPED_TRACE(mountID);
        DisplayObjectQz& mount = ReadyDisplay(mountID, {3, 4});
        DisplayObjectQz& rider = ReadyDisplay(kHero, {9, 9});
        Mount(mount, rider);
        mount.SetPos(5, 6);
        EXPECT_EQ(rider.GetPosInWorld(), (Vec3{5, 0, 6}));
        EXPECT_TRUE(log.Contains("have not the bone--:v_ride_link"));
        log.Clear();
        mount.RemoveRefObject(rider);
        EXPECT_EQ(rider.GetNode()->Transform().Position(), (Vec3{5, 0, 6}));
    }
}

TEST_F(AttachFeatureTest, ARiderEndsItsWalkWhereItMounts) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue, {3, 4});
    DisplayObjectQz& rider = ReadyDisplay(kHero, {9, 9});
    Vec3 end;
    rider._GetInnerObject()->SetListener([&end](Vec3 position, int32_t, const auto&) { end = position; }, {}, {});
    rider._GetInnerObject()->Go(std::array{Vec3{9, 0, 60}, Vec3{60, 0, 60}}, 2, 5);
    Frames(2);
    Mount(mount, rider);
    Frames(2);
    EXPECT_EQ(rider.GetNode()->Transform().Position(), (Vec3{3, 2, 4}));
    EXPECT_EQ(rider.GetRotation(), 0);
    EXPECT_EQ(end, (Vec3{3, 2, 4}));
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

    // What the rider puts on meanwhile is hidden too.
    mount.SetbShield(true);
    rider.ChangeEquipment("suit", ePart_shoes, false);
    rider.AttachByInfo(Request(eWeapon_r, kSword));
    EXPECT_FALSE(Placed(rider, eWeapon_r).m_obj->IsShowing());
    FramesUntil([&rider] { return rider.GetEquipFeature()->SuitChanged(); });
    EXPECT_FALSE(rider.IsShowing());
    mount.RemoveRefObject(rider);
    Frames();
    EXPECT_TRUE(rider.IsShowing());
}

TEST_F(AttachFeatureTest, ARiderThatDismountsIsIndependentOfItsMountAgain) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue);
    DisplayObjectQz& rider = *Registry().GetDisplayObject(CreateDisplay(kHero));  // It mounts while it loads.
    rider.SetCanPick(true);
    mount.AddRefObject(rider, eRide_link, false);
    FramesUntil([&rider] { return rider.HasParent() && rider.IsShowing(); });
    EXPECT_EQ(rider.IsPick({{0, 2, -9}, {0, 0, 1}}), nullptr);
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

TEST_F(AttachFeatureTest, WhatHangsOnADisplayIsInItsWorldAndOnItsLayer) {
    using enum eCullLayerDefine;
    constexpr auto kOther = static_cast<eCullLayerDefine>(25);
    DisplayObjectQz& mount = ReadyDisplay(kStatue);
    DisplayObjectQz& rider = ReadyDisplay(kHero);
    const auto layers = [&] {
        return std::array{mount.GetNode()->Layer(), rider.GetNode()->Layer(), Placed(rider, eWeapon_r).m_ent->Layer()};
    };
    const auto all = [](eCullLayerDefine layer) {
        return std::array{static_cast<int>(layer), static_cast<int>(layer), static_cast<int>(layer)};
    };
    mount.SetworldType(eWorldType::eBigPhotoWorld);
    Mount(mount, rider);
    rider.AttachByInfo(Request(eWeapon_r, kSword));
    EXPECT_EQ(layers(), all(eCL_BigPhotoWorld));
    EXPECT_EQ(rider.worldType(), eWorldType::eBigPhotoWorld);
    mount.SetworldType(eWorldType::eTrueWorld);
    EXPECT_EQ(layers(), all(eCL_Default));
    EXPECT_EQ(rider.worldType(), eWorldType::eTrueWorld);

    mount.RemoveRefObject(rider);
    rider.DetachAllObject(eWeapon_r, true);
    mount.SetLayer(kOther);
    Mount(mount, rider);
    rider.AttachByInfo(Request(eWeapon_r, kSword));
    EXPECT_EQ(layers(), all(kOther));
    rider.SetLayer(eCL_UICutScene);
    mount.SetLayer(kOther);  // It has this layer already.
    EXPECT_EQ(rider.GetNode()->Layer(), static_cast<int>(eCL_UICutScene));
    rider.SetLayer(eCL_Default);
    mount.RemoveRefObject(rider);
    EXPECT_EQ(rider.GetNode()->Layer(), static_cast<int>(eCL_Default));
    EXPECT_EQ(Placed(rider, eWeapon_r).m_ent->Layer(), static_cast<int>(eCL_Default));

    DisplayObjectQz& loading = *Registry().GetDisplayObject(CreateDisplay());
    loading.SetLayer(kOther);
    FramesUntil([&loading] { return loading.IsShowing(); });
    EXPECT_EQ(loading.GetNode()->Layer(), static_cast<int>(kOther));
}

TEST_F(AttachFeatureTest, ARiderChangesBetweenMountsWithoutLeavingThemFirst) {
    DisplayObjectQz &first = ReadyDisplay(kStatue), &second = ReadyDisplay(kStatue);
    DisplayObjectQz& rider = ReadyDisplay(kHero);
    Mount(first, rider);
    second.AddRefObject(rider, eRide_link, false);
    first.RemoveRefObject(rider);
    Frames(2);
    EXPECT_EQ(rider.GetNode()->Parent(), second._GetBoneObject(eRide_link));
    EXPECT_TRUE(rider.m_bBindDisplay);

    first.AddRefObject(rider, eRide_link, false);
    second.AddRefObject(rider, eRide_link, false);
    first.AddRefObject(rider, eRide_link, false);
    Frames(2);
    EXPECT_EQ(rider.GetNode()->Parent(), first._GetBoneObject(eRide_link));
    first.RemoveRefObject(rider);
    EXPECT_FALSE(rider.HasParent());
}

TEST_F(AttachFeatureTest, ARiderWithANewBodyStandsBelowItsMountAndMayMountAgain) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue, {3, 4});
    DisplayObjectQz& rider = ReadyDisplay(kHero);
    Mount(mount, rider);
    ASSERT_TRUE(rider.ChangeDisplayID(kProp));
    FramesUntil([&rider] { return rider.IsShowing(); });
    EXPECT_EQ(rider.GetNode()->Transform().Position(), (Vec3{3, 0, 4}));
    Mount(mount, rider);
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

TEST_F(AttachFeatureTest, EachDisplayOnAHiddenOneWaitsForIt) {
    DisplayObjectQz& statue = ReadyDisplay(kStatue);
    for (const eBoneName bone : {eWeapon_r, eHead}) {
        SCOPED_TRACE(BoneName::GetBoneName(bone));
        statue.SetVisible(false);
        ASSERT_TRUE(statue.AttachByInfo(Request(bone, kProp, true)));
        const auto prop = [&] { return statue.GetAttachFeature()->GetAttachedDisplay(bone); };
        FramesUntil([&] { return prop() != nullptr && prop()->HasParent(); });
        Frames(3);
        EXPECT_FALSE(prop()->IsShowing());
        statue.SetVisible(true);
        Frames();
        EXPECT_TRUE(prop()->IsShowing());
    }
}

}  // namespace
}  // namespace LightQz
