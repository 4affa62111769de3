#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "objects/display/features/DistortionFeature.h"
#include "objects/display/features/EquipFlashFeature.h"
#include "objects/display/features/FindPathFeature2D.h"
#include "objects/display/features/PhysicsFeature.h"
#include "objects/display/features/ShadowFeature.h"
#include "objects/display/features/ViewFeature.h"
#include "objects/display/features/WarpFeature.h"
#include "objects/overlays/floating/OverlayAnchor.h"
#include "runtime/core/TypeInfo.h"
#include "tests/objects/display/DisplayFixture.h"
#include "tests/support/Allocations.h"

namespace LightQz {
namespace {

using runtime::Vec3;
using runtime::Vec4;
using testing::ElementsAre;
using enum eBoneName;

class DisplayFeaturesTest : public DisplayFixture {
protected:
    ~DisplayFeaturesTest() override {
        for (const runtime::Ref<Feature>& feature : features_) {
            if (feature) {
                feature->Destroy();
            }
        }
    }
    /// Creates a feature that 3D displays do not have. The test drives it.
    template <class T>
    T& MakeFeature(DisplayObjectQz& display) {
        T* feature =
            runtime::Make<T>(&display, display._GetInnerObject(), display.DisplayConfig(), &display.Conditions());
        features_.emplace_back(feature);
        feature->InitSelf();
        return *feature;
    }
    template <class T>
    static T& FeatureOf(const DisplayObjectQz& display, eFeatureType type) {
        return dynamic_cast<T&>(*display.GetFeature(type));
    }
    /// A node with a material of the characters' shader, which can flash.
    static runtime::Material& AddFlashingMaterial(runtime::Node& node) {
        auto* renderer = node.Add<runtime::MeshRenderer>();
        renderer->SetSharedMaterial(runtime::Make<runtime::Material>(
            runtime::Shader::FindOrStandIn("lightqz/specific/talo/player_flow_light_phone")));
        return *renderer->OwnMaterial();
    }
    static void ExpectNear(Vec3 actual, Vec3 expected) {
        EXPECT_LT(runtime::Length(actual - expected), 1e-4f) << runtime::ToText(actual);
    }

    const int32_t flashId = runtime::Shader::Id("_FlashCol");

private:
    std::vector<runtime::Ref<Feature>> features_;
};

TEST_F(DisplayFeaturesTest, TheShadowFollowsTheRowTheWorldAndTheQuality) {
    AddDisplayRow(10, kFigure)._bNeedShadow = true;
    DisplayObjectQz& display = ReadyDisplay(10);
    const auto& shadow = FeatureOf<ShadowFeature>(display, eFeatureType::eFT_Shadow);
    struct Case {
        eWorldType world;
        bool allowed;
        int32_t quality;
        std::string expected;
    };
    for (const Case& c : {Case{eWorldType::eTrueWorld, true, 2, "projected"},
                          {eWorldType::eTrueWorld, true, 1, "ground"},
                          {eWorldType::eBigPhotoWorld, false, 0, "projected"},
                          {eWorldType::eTrueWorld, false, 2, "none"}}) {
        const runtime::ScopedAssign quality(EngineQualitySet::s_QLevel, c.quality);
        const runtime::ScopedAssign allowed(ShadowFeature::s_allowCreateTrueworldShadow, c.allowed);
        display.RefreshShadow();
        display.SetworldType(c.world);
        EXPECT_EQ(!shadow.Actived() ? "none" : shadow.IsSoftShadow() ? "projected" : "ground", c.expected);
    }
    display.SetCastShadow(false);
    display.SetworldType(eWorldType::eBigPhotoWorld);
    EXPECT_FALSE(shadow.Actived());

    DisplayObjectQz& without = ReadyDisplay(kStatue);
    without.SetCastShadow(true);
    EXPECT_FALSE(FeatureOf<ShadowFeature>(without, eFeatureType::eFT_Shadow).Actived());
}

TEST_F(DisplayFeaturesTest, AVirtualPointFollowsAShownDisplayWithItsScaledOffset) {
    AddVirtualPoint(kHero, eBuff, "0_1_0.5_0_0_0_1");
    auto request = Take<DisplayObjectInfo>();
    request->_displayID = kHero;
    request->_fSize = 2;
    request->_fDir = 90;
    DisplayObjectQz& display =
        *Registry().GetDisplayObject(Registry().CreateDisplayObject(std::move(request), 0, {}, {}, {}, {}));
    FramesUntil([&] { return display.IsShowing(); });
    const runtime::Ref<runtime::Node> point = display._GetBoneObject(eBuff);
    EXPECT_EQ(point->Name(), "v_buff");
    ExpectNear(point->Transform().Position(), {1, 2, 0});
    ExpectNear(point->Transform().Forward(), {0, 0, 1});

    display.SetShow(false);
    display.SetPos(5, 5);
    Frames();
    ExpectNear(point->Transform().Position(), {1, 2, 0});
    display.SetShow(true);
    Frames();
    ExpectNear(point->Transform().Position(), {6, 2, 5});
    Delete(display);
    EXPECT_FALSE(point);
}

TEST_F(DisplayFeaturesTest, WhatFollowsARiderIsAtTheSaddle) {
    AddVirtualPoint(kHero, eBuff, "0_1_0.5_0_0_0_1");
    DisplayObjectQz& mount = ReadyDisplay(kStatue, {3, 4});
    mount.SetDirection(90);
    DisplayObjectQz& rider = ReadyDisplay(kHero, {9, 9});
    Registry().SetMVPObject(rider.GetDisplayHandle());
    Mount(rider, mount);
    ExpectNear(rider.GetPosInWorld(), {3, 2, 4});
    ExpectNear(OverlayAnchor::Of(&rider, eMax_Bone).position, {3, 2, 4});
    ExpectNear(rider._GetBoneObject(eBuff)->Transform().Position(), {3.5f, 3, 4});
    ExpectNear(RenderSingleton::Inst->FocusPosOffset(), {3, 0, 4});
    Vec3 offset{1, 1, 1};
    rider.GetPosValue(offset);
    EXPECT_EQ(offset, Vec3{});
}

TEST_F(DisplayFeaturesTest, TheGroundIsSampledOnlyWhileThePositionIsDirty) {
    DisplayObjectQz& display = ReadyDisplay();
    PhysicsWorld::s_GetHeight = [](eWorldType, float x, float z) { return x + z; };
    Registry().DisplayObjectPosDirty();
    display.SetPosXYZ(1, 9, 2);
    Frames();
    EXPECT_EQ(display._GetInnerObject()->GetPos().y, 9);
    Registry().DisplayObjectPosDirty();
    Frames();
    EXPECT_EQ(display._GetInnerObject()->GetPos().y, 3);

    const runtime::Ray ray{{1, 3, -5}, {0, 0, 1}};
    display.EnablePhysicsFeature(false);
    display.SetCanPick(false);
    EXPECT_EQ(display.GetPhysicsFeature(), nullptr);
    EXPECT_EQ(display.IsPick(ray), nullptr);
    display.SetCanPick(true);
    EXPECT_NE(display.IsPick(ray), nullptr);

    Mount(display, ReadyDisplay());
    Registry().DisplayObjectPosDirty();
    EXPECT_FALSE(display.GetPhysicsFeature()->PosDirty());
}

TEST_F(DisplayFeaturesTest, ARiderWhoLeavesAFlyingMountForOneThatNeverTakesHimReturnsToTheGround) {
    DisplayObjectQz &rider = ReadyDisplay(), &flying = ReadyDisplay(kStatue), &other = ReadyDisplay(kStatue);
    flying.SetPosXYZ(0, 9, 0);
    Mount(rider, flying);
    other.AddRefObject(rider, eBoneName::eRide_link, false);
    other.RemoveRefObject(rider);
    Frames();
    EXPECT_EQ(rider.GetPosInWorld().y, 0);
}

TEST_F(DisplayFeaturesTest, AColourIsMultipliedByItsScaleAndMayBeSetBeforeTheBodyIsReady) {
    DisplayObjectQz& display = *Registry().GetDisplayObject(CreateDisplay());
    display.SetColor(0xFF8000);
    EXPECT_FALSE(display.SetVecColorScale({0.5f, 1, 1, 1}));
    FramesUntil([&] { return display.IsShowing(); });
    EXPECT_EQ(MaterialOf(display).Color(), (runtime::Color{0.5f, 128 / 255.0f, 0, 1}));
    display.UseDefaultColorScale();
    EXPECT_EQ(MaterialOf(display).Color().r, 1);
}

TEST_F(DisplayFeaturesTest, OnlyAnEffectCastsDistortion) {
    AddDisplayRow(10, kSpark);
    for (const int32_t id : {10, kStatue}) {
        DisplayObjectQz& display = ReadyDisplay(id);
        display.SetCastDistortion(true);
        EXPECT_TRUE(FeatureOf<DistortionFeature>(display, eFeatureType::eFT_Distortion).CastDistortion());
        EXPECT_EQ(display._GetInnerObject()->GetCastDistortion(), id == 10);
    }
}

TEST_F(DisplayFeaturesTest, AFlashFallsToZeroAndASecondOneSupersedesIt) {
    DisplayObjectQz& display = ReadyDisplay();
    auto& flash = FeatureOf<EquipFlashFeature>(display, eFeatureType::eFT_EquitFlash);
    runtime::Node* part = runtime::Node::Create("part");
    const runtime::Material& material = AddFlashingMaterial(*runtime::Node::Create("mesh", part));
    const auto levels = [&](int updates) {
        std::vector<float> seen;
        for (int i = 0; i < updates; ++i) {
            flash.Update(0, 0.25f);
            seen.push_back(material.Float(flashId));
        }
        return seen;
    };
    flash.SetKeepEyeOnEquip(part, 1, 17);
    EXPECT_THAT(levels(2), ElementsAre(1, 0.75f));
    flash.SetKeepEyeOnEquip(part, 1, 17);
    EXPECT_THAT(levels(6), ElementsAre(1, 0.75f, 0.5f, 0.25f, 0, 0));

    flash.SetKeepEyeOnEquip(part, 1, EquipFlashFeature::kOwnNode);
    levels(1);
    flash.RemoveFeature(part);
    EXPECT_THAT(levels(1), ElementsAre(1));

    // The part may be a rider who has dismounted.
    flash.SetKeepEyeOnEquip(part, 1, EquipFlashFeature::kOwnNode);
    Delete(display);
    EXPECT_EQ(material.Float(flashId), 0);
}

TEST_F(DisplayFeaturesTest, MergedPartsFlashThroughOneArrayAndFollowANewMesh) {
    DisplayObjectQz& display = ReadyDisplay();
    const runtime::ScopedAssign merged(GlobalConfig::s_UseCombineEquipment, true);
    auto& flash = MakeFeature<EquipFlashFeature>(display);
    runtime::Node* oldMesh = runtime::Node::Create("old");
    runtime::Node* newMesh = runtime::Node::Create("new");
    const runtime::Material& material = AddFlashingMaterial(*newMesh);
    flash.SetKeepEyeOnEquip(oldMesh, 1, 1);
    flash.Update(0, 0.25f);
    flash.SetKeepEyeOnEquip(newMesh, 1, 4);
    flash.SetKeepEyeOnEquip(newMesh, 1, 5);
    runtime::Destroy(oldMesh);
    flash.Update(0, 0.25f);
    EXPECT_THAT(*material.Values().Find<std::vector<float>>(flashId), ElementsAre(0, 0.75f, 0, 0, 1));
}

TEST_F(DisplayFeaturesTest, TheWarpSpeedsUpAgainstItsDirectionAndSwitchesOffAtRest) {
    auto& warp = MakeFeature<WarpFeature>(ReadyDisplay());
    const auto run = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            Frames(1, 0.05);
            warp.Update(0, 0);
        }
    };
    warp.SetWarpParams({1, 0}, 2, 0.5f);
    EXPECT_FALSE(warp.Enabled());
    warp.ChangeWarpState(true);
    run(5);
    ExpectNear({warp.Params().x, warp.Params().y, warp.Params().z}, {-1, 0, 1});
    run(6);
    EXPECT_EQ(warp.Params(), (Vec4{-1, 0, 2, 1}));
    warp.ChangeWarpState(false);
    run(5);
    EXPECT_TRUE(warp.Enabled());
    run(6);
    EXPECT_FALSE(warp.Enabled());
}

TEST_F(DisplayFeaturesTest, TheViewDiscIsFittedToTheBodyAndReused) {
    DisplayObjectQz& display = ReadyDisplay();
    auto& view = MakeFeature<ViewFeature>(display);
    view.Update(0, 0);
    runtime::Node& disc = *view.GetViewObject();
    EXPECT_EQ(disc.Parent(), display.GetNode());
    EXPECT_EQ(std::tuple(disc.Active(), disc.Layer()), std::tuple(false, 14));
    EXPECT_EQ(disc.Transform().LocalScale(), (Vec3{6, 6, 6}));
    EXPECT_EQ(disc.Get<runtime::Renderer>()->SharedMaterial()->Vector(runtime::Shader::Id("_Param")),
              (Vec4{1, 2, 2, 0}));
    EXPECT_EQ(disc.Get<runtime::MeshFilter>()->SharedMesh()->VertexCount(), 101);

    view.Destroy();
    EXPECT_EQ(disc.Parent(), nullptr);
    EXPECT_EQ(MakeFeature<ViewFeature>(display).GetViewObject(), &disc);
}

TEST_F(DisplayFeaturesTest, AFailedSearchLeavesTheWalkAloneAndWalkingDoesNotAllocate) {
    PhysicsWorld::s_GetPath = [](float x0, float, float x1, float z1, PhysicsWorld::Path& path) {
        if (x1 >= 0) {
            path.Add({x0, 0, z1});
            path.Add({x1, 0, z1});
        }
        return x1 >= 0;
    };
    DisplayObjectQz& display = ReadyDisplay(kHero, {1, 1});
    EXPECT_THAT(display.Go({3, 99, 2}, 10, 0.1f)->ToList(), ElementsAre(Vec3{1, 0, 2}, Vec3{3, 0, 2}));
    EXPECT_EQ(display.Go({-1, 0, 0}, 10, 0.1f)->Count, 0);
    EXPECT_TRUE(display.IsInPathing());
    FramesUntil([&] { return !display.IsInPathing(); });
    EXPECT_EQ(display._GetInnerObject()->GetPos(), (Vec3{3, 0, 2}));

    FramesUntil([&] { return display.GetCurAnim() == kStand; });
    const Allocations allocations;
    display.Go({9, 0, 9}, 1, 0.1f);
    Registry().SingletonUpdate(1, 0.02f);
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(DisplayFeaturesTest, TwoDimensionalPathsChooseTheirSearchByDistanceAndGameType) {
    std::string searches;
    PhysicsWorld::s_GetPath = [&](float, float, float x, float, PhysicsWorld::Path&) {
        searches += "grid ";
        return x != 5;
    };
    PhysicsWorld::s_GetRoadPath = [&](float, float, float, float, PhysicsWorld::Path&) {
        searches += "road ";
        return false;
    };
    PhysicsWorld::s_GetPathExtended = [&](float, float, float, float, PhysicsWorld::Path&,
                                          const runtime::Value& radius) {
        searches += "radius " + radius.ToText();
        return false;
    };
    auto& paths = MakeFeature<FindPathFeature2D>(ReadyDisplay());
    const auto searchesFor = [&](Vec3 target) {
        searches.clear();
        paths.Go(target, 1, 0);
        return searches;
    };
    EXPECT_EQ(searchesFor({9, 12, 99}), "grid ");
    EXPECT_EQ(searchesFor({0, 20, 0}), "road ");
    EXPECT_EQ(searchesFor({5, 0, 0}), "grid road ");
    const runtime::ScopedAssign ballGame(GlobalConfig::s_GameType, GlobalConfig::s_GameBolobo);
    EXPECT_EQ(searchesFor({5, 0, 0}), "radius 0.5");
}

}  // namespace
}  // namespace LightQz
