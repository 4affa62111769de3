#include <cmath>
#include <set>

#include "elements/tracks/effects/RandomFlyElementTrack.h"
#include "render/effects/trails/LinkLinesBehaviour.h"
#include "resources/tables/FeatureCsv.h"
#include "tests/elements/tracks/TrackFixture.h"

namespace {

using namespace LightQz;
using enum LightQz::eElementType;
using runtime::Vec3;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

using EffectTracks = TrackFixture;

TEST_F(EffectTracks, AStraightFlightStepsWithinItsLimitsAndHitsAfterItsStay) {
    auto& flight = AddTrack<FLIGHT_LINER_ELEMENTDATA>(1, eFly);
    flight._fSpeed = 4;
    flight._fAccSpeed = 10;
    std::vector<Vec3> path = EffectPath(Request(1));
    ASSERT_THAT(path, SizeIs(11));  // 0.5, 0.6, ... 1.0, and then at most 1 a frame
    EXPECT_THAT(path[1], IsAt(0, 0, 1.1));
    EXPECT_THAT(path[10], IsAt(0, 0, 9.5));
    EXPECT_THAT(TakeEvents(), ElementsAre("hit 0", "end 0", "done"));

    // The offsets turn with the rotations of their ends.
    flight._delayDestory = 0.25f;
    flight._pos = flight._vOffsetTarget = {0, 0, 1};
    ElementCombineLocation& turned = Request(1);
    turned._fYSrcPosRotate = turned._fYDestPosRotate = 90;
    path = EffectPath(turned);
    ASSERT_THAT(path, SizeIs(14));
    EXPECT_THAT(path[0], IsAt(1, 0, 0.5));
    EXPECT_THAT(path[11], IsAt(1, 0, 10));
}

TEST_F(EffectTracks, AFlightThatLandsOnItsEndKeepsItsDirection) {
    auto& flight = AddTrack<FLIGHT_LINER_ELEMENTDATA>(1, eFly);
    auto& special = AddTrack<FLIGHT_SPECIAL_ELEMENTDATA>(2, eSpecialFly);
    flight._fSpeed = special._fLinerSpeed = 10;
    flight._delayDestory = special._delayDestory = 0.5f;
    special._fSinTime = special._fSinRadius = 0;
    special._vRandomStartMax = {};
    for (const int id : {1, 2}) {
        for (const int framesPerSecond : {10, 30}) {  // It lands exactly, or misses the end by a rounding error.
            Play(Request(id));
            Frames(framesPerSecond * 6 / 5, 1.0 / framesPerSecond);
            EXPECT_GT(EffectNode().Position().z, 9.6f);
            EXPECT_THAT(EffectNode().Forward(), IsAt(0, 0, 1));
            Frames(framesPerSecond, 1.0 / framesPerSecond);
        }
    }
}

TEST_F(EffectTracks, TheFlightTypeAndTheBindFlagChooseTheEnds) {
    using enum eFlightType;
    const struct {
        eFlightType type;
        bool bindSource;
        float begin, end;  // z: the displays are at 0 and 10, and the request's positions at 2 and 7
    } cases[] = {{ePos2Pos, true, 2, 7},   {ePos2Dest, true, 2, 7},   {eSrc2Pos, true, 0, 7},
                 {eSrc2Pos, false, 10, 2}, {eSrc2Dest, false, 10, 0}, {eDest2Src, true, 10, 0},
                 {eSrc2Src, true, 0, 0},   {eDest2Dest, true, 10, 10}};
    for (const eElementType kind : {eLinkObject, eLightingBolt}) {
        auto& record = AddTrack(static_cast<int>(kind), kind);
        for (const auto& c : cases) {
            (kind == eLinkObject ? static_cast<LINK_OBJECT_ELEMENTDATA&>(record)._eFlightType
                                 : static_cast<LIGHTING_BLOT_ELEMENTDATA&>(record)._eFlightType) = c.type;
            record._bPosBindSource = c.bindSource;
            ElementCombineLocation& request = Request(static_cast<int>(kind));
            request._vSrcPos.z = 2;
            request._vDestPos.z = 7;
            const uint32_t handle = Play(request);
            Steps(2);
            const auto* lines = Effects().at(0)->GetObject()->GetBelow<LinkLinesBehaviour>();
            EXPECT_EQ(std::pair(lines->srcPos.z, lines->destPos.z), std::pair(c.begin, c.end))
                << static_cast<int>(c.type);
            Elements()._DeleteElementCombine(handle, true);
        }
    }
    AddTrack<LINK_OBJECT_ELEMENTDATA>(1, eLinkObject)._uResID = kSpark;
    Play(Request(1));
    Steps(2);
    EXPECT_TRUE(log.Contains("resource can not find LinkTargetBehaviour or ChainBehaviour!1"));
    EXPECT_THAT(Effects(), IsEmpty());
}

TEST_F(EffectTracks, AStraightFlightCanPassItsTargetOrTakeAnotherDirection) {
    auto& flight = AddTrack<FLIGHT_LINER_ELEMENTDATA>(1, eFly);
    flight._fSpeed = 10;
    Definition(1)._fLifeTime = 1.45f;
    flight._bFollowDst = false;
    EXPECT_THAT(EffectPath(Request(1)).back(), IsAt(0, 0, 13));

    flight._bFollowDst = true;
    ElementCombineLocation& aimed = Request(1);
    aimed._UseCustomFlightDir = true;
    aimed._FlightDir = {-3, 0, 4};
    EXPECT_THAT(EffectPath(aimed).at(4), IsAt(-3, 0, 4));

    Keys(1).rotationFrame._keyFrames = {{0, {0, 90, 0}}};
    EXPECT_THAT(EffectPath(Request(1)).back(), IsAt(9, 0, 0));

    // Outside 3D games it stays in the x-y plane.
    Keys(1).rotationFrame._keyFrames.clear();
    Target().SetPosXYZ(3, 4, 12);
    const runtime::ScopedAssign gameType(GlobalConfig::s_GameType, 3);
    EXPECT_THAT(EffectPath(Request(1)).back(), IsAt(12 * 3 / 13.0, 12 * 4 / 13.0, 12 * 12 / 13.0));
    GlobalConfig::s_GameType = 0;
    EXPECT_THAT(EffectPath(Request(1)).back(), IsAt(2.4, 3.2, 0));
}

TEST_F(EffectTracks, SpeedsFollowTheKeysOrGrowOnceAFrame) {
    AddTrack(1, eFlyVarySpeed);
    Keys(1).offsetFrame._keyFrames = {{0, {2, 0, 0}}, {1, {6, 0, 0}}};
    std::vector<Vec3> path = EffectPath(Request(1));
    EXPECT_NEAR(path.at(3).z - path.at(2).z, 0.4, 1e-3);  // at 0.5 s
    EXPECT_NEAR(path.at(12).z - path.at(11).z, 0.6, 1e-3);

    auto& flight = AddTrack<FLIGHT_LINER3D_ELEMENTDATA>(2, eLinerFly3D);
    flight._fSpeed = flight._fAccSpeed = 1;
    flight._bRandomSrc = true;
    flight._vOffsetRandSrc1 = flight._vOffsetRandSrc2 = flight._vOffsetDest = {0, 2, 0};
    path = EffectPath(Request(2));
    EXPECT_THAT(path.at(2), IsAt(0, 2, 0.2 + 0.3 + 0.4));
}

TEST_F(EffectTracks, AThroughFlightHitsOnlyAfterItsLastTarget) {
    AddTrack<FLIGHT_THROUGH_ELEMENTDATA>(1, eThroughFly)._fSpeed = 10;
    ElementCombineLocation& request = Request(1);
    request._uOthers = {ReadyDisplay(kHero, {3, 0}).GetDisplayHandle(), ReadyDisplay(kHero, {3, 2}).GetDisplayHandle()};
    EXPECT_THAT(EffectPath(request), ElementsAre(IsAt(1, 0, 0), IsAt(2, 0, 0), IsAt(3, 0, 0), IsAt(3, 0, 1)));
    EXPECT_THAT(TakeEvents(), ElementsAre("hit 0", "end 0", "done"));

    EXPECT_THAT(EffectPath(Request(1)), IsEmpty());
    EXPECT_TRUE(log.Contains("元素-传入飞行穿透目标对象，数量为零，无法播放元素!"));
}

TEST_F(EffectTracks, AFlightThatCannotBeginLogsEachErrorOnce) {
    const runtime::ScopedAssign develop(GlobalConfig::s_UseDevelop, true);
    AddTrack(1, eThroughFly);
    AddTrack<FLIGHT_SPLINE_ELEMLENTDATA>(2, eSplineFly)._fSpeed = 0;
    AddTrack<FLIGHT_LINER_ELEMENTDATA>(3, eFly)._eFlightType = eFlightType::eDest2Dest;
    for (const int id : {1, 2, 3}) {
        ElementCombineLocation& request = Request(id);
        if (id == 3) {
            request._uHandleSrc = request._uHandleDest = 0;
        }
        Play(request);
        Steps(1);
        EXPECT_FALSE(log.Lines().empty());
        log.Clear();
        Steps(5);
        EXPECT_TRUE(log.Lines().empty()) << log.Lines().front().text;
    }
}

TEST_F(EffectTracks, CurvedFlightsFollowTheirFormulas) {
    auto& wave = AddTrack<FLIGHT_SPLINE_ELEMLENTDATA>(1, eSplineFly);
    wave._fSpeed = 10;
    EXPECT_THAT(EffectPath(Request(1)).at(4), IsAt(0, 2, 5));
    wave._fRotate = 90;
    EXPECT_THAT(EffectPath(Request(1)).at(4), IsAt(-2, 0, 5));
    wave._fAccSpeed = -21;  // It stops after 0.48 s, short of the target.
    EXPECT_THAT(EffectPath(Request(1)), SizeIs(4));

    // Ten units at speed 10 take one second, and start upwards at 4.5. The node is one frame behind.
    auto& arc = AddTrack<FLIGHT_SPLINE3D_ELEMLENTDATA>(2, eSplineFly3D);
    arc._fSpeed = 10;
    arc._delayDestory = 0.15f;
    const std::vector<Vec3> path = EffectPath(Request(2));
    EXPECT_THAT(path.at(5), IsAt(0, 0.1 * (5 * 4.5 - 0.9 * 15), 5));
    EXPECT_THAT(path.back(), IsAt(0, 0, 10));
}

TEST_F(EffectTracks, AFlightAlsoHitsIfItsEffectCannotBeLoaded) {
    ASSERT_TRUE(runtime::Files::Delete(shipped + "/res/sword.Qz"));
    auto& straight = AddTrack<FLIGHT_LINER_ELEMENTDATA>(1, eFly);
    auto& arc = AddTrack<FLIGHT_SPLINE3D_ELEMLENTDATA>(1, eSplineFly3D);
    straight._uResID = arc._uResID = kSword;
    straight._fSpeed = 5;
    arc._fSpeed = 10;
    const uint32_t handle = Play(Request(1));
    FramesUntil([handle] { return !IsPlaying(handle); });
    EXPECT_THAT(TakeEvents(), ElementsAre("hit 1", "end 1", "hit 0", "end 0", "done"));
}

TEST_F(EffectTracks, ASpecialFlightCirclesAtItsStartOrAtItsTarget) {
    auto& flight = AddTrack<FLIGHT_SPECIAL_ELEMENTDATA>(1, eSpecialFly);
    flight._vRandomStartMin = flight._vRandomStartMax = {1, 2, 0};
    flight._fSinTime = 0.35f;
    flight._fSinRadius = 2;
    std::vector<Vec3> path = EffectPath(Request(1));
    for (const int i : {0, 1, 2}) {
        EXPECT_NEAR(runtime::Length(path.at(i) - Vec3{1, 2, 0}), 2, 1e-3);
    }
    EXPECT_NEAR(runtime::Length(path.at(2) - path.at(1)), 4 * std::sin(0.4), 1e-3);
    EXPECT_NEAR(runtime::Length(path.at(3) - path.at(2)), 1, 1e-3);

    // It passes beside the target, and circles about a centre one radius beyond that point.
    flight._eSpecialFlyType = eSpecialFlyType::eLinerToSin;
    path = EffectPath(Request(1));
    const float side = path.at(0).x / path.at(0).z * 10;
    EXPECT_THAT(std::abs(side), testing::AllOf(testing::Ge(0.99f), testing::Le(2.01f)));
    for (const int i : {10, 13}) {
        EXPECT_NEAR(runtime::Length(path.at(i) - Vec3{side - std::copysign(2.0f, side), 0, 10}), 2, 1e-2);
    }
    EXPECT_THAT(TakeEvents(), ElementsAre("hit 0", "end 0", "done", "hit 0", "end 0", "done"));
}

TEST_F(EffectTracks, APositionEffectIsScaledTurnedAndAnimated) {
    AddTrack<BIND_POSITION_ELEMENTDATA>(1, eAttachPos, 0, 2)._vOffsetCenter = {0, 1, 0};
    Keys(1).offsetFrame._keyFrames = {{0, {1, 0, 0}}, {1, {1, 0, 2}}};
    Keys(1).scaleFrame._keyFrames = {{0, {1, 1, 1}}, {1, {3, 3, 3}}};
    Caster()._GetInnerObject()->SetScaleXYZ(2, 2, 2);
    ElementCombineLocation& request = Request(1);
    request._vSrcPos = {5, 0, 0};
    request._fYSrcPosRotate = 90;
    request._sortingOrder = 7;
    const uint32_t handle = Play(request);
    Steps(6);
    EXPECT_THAT(EffectNode().Position(), IsAt(5 + 2, 2, -2));
    EXPECT_THAT(EffectNode().LocalScale(), IsAt(4, 4, 4));
    EXPECT_EQ(Effects()[0]->GetObjectBaseInfo()->m_nSortingOrder, 7);
    Elements()._DeleteElementCombine(handle, true);

    // The request can replace the resource, and in game type 4 move the effect.
    AddTrack(2, eDissolveAttachPostion);
    CsvWrapperManager::Inst->GetCsv<FeatureCsv>(eAllCSV::eFeatureInfo)
        ->Add(std::make_shared<FEATUREINFOCSV>(FEATUREINFOCSV{"beam", kBeam}));
    const runtime::ScopedAssign gameType(GlobalConfig::s_GameType, 4);
    ElementCombineLocation& moved = Request(2);
    moved._sBindPosResName = "beam";
    Play(moved);
    Steps(2);
    moved.SetPosition(1, 2, 3);
    EXPECT_EQ(Effects().at(0)->GetResID(), kBeam);
    EXPECT_THAT(Effects()[0]->GetPos(), IsAt(1, 2, 3));

    const runtime::ScopedAssign dissolve(EngineQualitySet::s_OpenRunTimerDissolve, false);
    Play(Request(2));
    Steps(2);
    EXPECT_THAT(Effects(), SizeIs(1));
}

TEST_F(EffectTracks, AHiddenCombineStaysHiddenWhenItRepeats) {
    for (const eElementType type : {eAttachPos, eAttachBone}) {
        const int id = static_cast<int>(type);
        AddTrack(id, type, 0, 0.45f);
        Definition(id)._bRepeat = true;
        const uint32_t handle = Play(Request(id));
        const auto isShown = [] { return Effects().at(0)->IsShowing() && Effects()[0]->GetObject()->ActiveInTree(); };
        Steps(3);
        EXPECT_TRUE(isShown());
        Elements().SetElementVisible(handle, false);
        Steps(5);
        EXPECT_THAT(TakeEvents(), ElementsAre("end 0"));
        EXPECT_FALSE(isShown());
        Elements().SetElementVisible(handle, true);
        EXPECT_TRUE(isShown());
        Elements()._DeleteElementCombine(handle, true);
        TakeEvents();
    }
}

TEST_F(EffectTracks, EffectsStayOnTheirBones) {
    for (const eElementType type : {eAttachBone, eDissolveAttachBone}) {
        auto& bind = AddTrack<BIND_OBJECT_ELEMENTDATA>(static_cast<int>(type), type);
        bind._object1Bone = eBoneName::eWeapon_r;
        bind._bPosBindSource = false;
        bind._pos = {0, 1, 0};
        ElementCombineLocation& request = Request(static_cast<int>(type));
        request._fAddScale = 1;
        const uint32_t handle = Play(request);
        Steps(4);
        EXPECT_THAT(EffectNode().Position(), IsAt(1, 2, 10));
        Elements().SetElementVisible(handle, false);
        EXPECT_FALSE(Effects()[0]->IsShowing() && Effects()[0]->GetObject()->ActiveInTree());
        Steps(8);
        EXPECT_THAT(Effects(), IsEmpty());
    }

    // Two combines share an effect, which stays until the second one ends.
    const uint32_t first = Play(Request(static_cast<int>(eAttachBone)));
    Steps(4);
    const uint32_t second = Play(Request(static_cast<int>(eAttachBone)));
    Steps(1);
    Elements().SetElementVisible(second, false);
    EXPECT_TRUE(Effects().at(0)->IsShowing());
    Elements()._DeleteElementCombine(first, true);
    ASSERT_THAT(Effects(), SizeIs(1));
    EXPECT_FALSE(Effects()[0]->IsShowing());
    Elements()._DeleteElementCombine(second, true);
    EXPECT_THAT(Effects(), IsEmpty());

    // An effect that a script requests too, before the combine or during it, is the script's.
    const auto attach = [this] {
        return Target().AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eBoneName::eWeapon_r, kSpark, false, 0));
    };
    for (const bool before : {true, false}) {
        EXPECT_EQ(before && attach(), before);
        Play(Request(static_cast<int>(eAttachBone)));
        Steps(2);
        EXPECT_FALSE(attach());
        Steps(12);
        EXPECT_THAT(Effects(), SizeIs(1));
        EXPECT_TRUE(Target().DetachObject_Engine(eBoneName::eWeapon_r, kSpark, false));
    }

    auto& follow = AddTrack<FOLLOW_OBJECT_ELEMENTDATA>(2, eFollowObject);
    follow._eFollowBone = eBoneName::eWeapon_r;
    follow._vOffsetCenter = {0, 3, 0};
    Play(Request(2));
    Steps(1);
    Caster().SetPosXYZ(4, 0, 4);
    Steps(1);
    EXPECT_THAT(EffectNode().Position(), IsAt(5, 3, 4));
}

TEST_F(EffectTracks, WeaponsAndSpiralsCircle) {
    AddTrack<WEAPON_ROTATE_ELEMENTDATA>(1, eWeaponRot)._fsRevolutionAcc = 1;
    const uint32_t weapon = Play(Request(1));
    Steps(2);
    const float angle = (43.2f + 50.4f) * runtime::kDegToRad;  // 360 degrees a second, plus 72 in each frame
    EXPECT_THAT(EffectNode().Position(), IsAt(2 * std::sin(angle), 1.5, 2 * std::cos(angle)));
    EXPECT_THAT(EffectNode().LocalEuler(), IsAt(0, 288, 90));
    Elements()._DeleteElementCombine(weapon, true);

    auto& spiral = AddTrack<SPIRAL_ELEMENTDATA>(2, eSpiral);
    spiral._bPosBindSource = false;
    spiral._fAngelSpeed = spiral._fRadiusSpeed = spiral._fYUpSpeed = 2;
    EXPECT_THAT(EffectPath(Request(2)).at(3), IsAt(2 * std::cos(2), 1, 10 + 2 * std::sin(2)));
}

TEST_F(EffectTracks, RandomFlyersStartInARingAndStayNearTheirCircle) {
    for (const eElementType type : {eRandomFly, eRandomFly2D}) {
        auto& record = AddTrack<RANDOM_FLY_ELEMENTDATA>(static_cast<int>(type), type, 0, 4);
        record._fSpeed = 5;
        record._fMaxRadius = 1;
        const uint32_t handle = Play(Request(static_cast<int>(type)));
        Steps(2);
        std::multiset<std::pair<long, long>> ring;
        for (const EffectObject* flyer : Effects()) {
            const Vec3 at = flyer->GetPos();
            ring.emplace(std::lround(at.x * 100), std::lround((type == eRandomFly ? at.z : at.y) * 100));
        }
        EXPECT_THAT(ring, ElementsAre(std::pair(-100, 0), std::pair(0, -100), std::pair(0, 100), std::pair(100, 0)));
        while (IsPlaying(handle)) {
            for (const EffectObject* flyer : Effects()) {
                EXPECT_LT(runtime::Length(flyer->GetPos()), 1 + 5 * 0.8f);
            }
            Steps(1);
        }
    }
    AddTrack<RANDOM_FLY_ELEMENTDATA>(1, eRandomFly)._uCreatNum = 4'000'000'000;
    Play(Request(1));
    Steps(1);
    EXPECT_THAT(Effects(), SizeIs(RandomFlyElementTrack::kMaxFlyers));
}

}  // namespace
