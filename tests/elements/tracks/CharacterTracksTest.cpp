/*
 * Plays tracks on a caster and a target and checks what they do to the displays: animation,
 * visibility, material, transparency, position, rotation and scale. A test adds tracks to a
 * numbered definition, fills in a request for it, plays the request and advances time, with one
 * step lasting 0.1 s. The caster starts at the origin and the target at z = 10. A track acts on
 * the caster or on the target according to _bPosBindSource. Much of the work concerns what remains
 * after a track ends, is deleted early, overlaps another one or loses its target.
 */
#include "components/option/SceneNodeOption.h"
#include "objects/display/attach/AttachFeature.h"
#include "runtime/graphics/Material.h"
#include "tests/elements/tracks/TrackFixture.h"

namespace {

using namespace LightQz;
using enum LightQz::eElementType;
using runtime::Vec3;
using testing::ElementsAre;
using testing::FloatNear;

using CharacterTracks = TrackFixture;

TEST_F(CharacterTracks, AnAnimationPlaysThroughItsSkillEventAndReportsItsEnd) {
    auto& animation = AddTrack<ANIMATION_ELEMENTDATA>(1, eAniamtion, 0, 0.15f);
    animation._uAnim = kAttack;
    // Six units become 0.2 s, so one unit is a thirtieth of a second.
    animation._nBeAttackTime = 6;
    ELEMENT_ANIMATION_INFO_DATA info;
    ASSERT_TRUE(Elements()._GetElementAnimationInfo(1, info));
    EXPECT_FLOAT_EQ(info._fAttackTime, 0.2f);

    std::vector<int32_t> ends;
    for (const bool onCaster : {true, false}) {
        animation._bPosBindSource = onCaster;
        ElementCombineLocation& request = Request(1);
        request._useCallIDSkillAnimEvent = luaBridge::CallbackId(42);
        // The callback keeps a reference to `ends`, which must therefore outlive the playback.
        // Both runs set it, yet one report is expected in total.
        request._SrcSkillAnimEventEnd = [&ends](const runtime::Value&, int32_t id) { ends.push_back(id); };
        Play(request);
        const DisplayObjectQz& display = onCaster ? Caster() : Target();
        // The start has to be seen first. Otherwise the wait for kStand could be over before the
        // attack has begun.
        FramesUntil([&] { return display.GetCurAnim() == kAttack; });
        FramesUntil([&] { return display.GetCurAnim() == kStand; });
    }
    EXPECT_THAT(ends, ElementsAre(42));
}

// Visibility comes back only if the deletion asks for the target state. The after-image goes off
// either way, but not before the last track that uses it is gone.
TEST_F(CharacterTracks, LooksAreRestoredOnlyInTheTargetState) {
    AddTrack(1, eHide);
    AddTrack(1, eAfterImage);
    AddTrack(2, eAfterImage, 0, 2);
    for (const bool toTargetState : {true, false}) {
        const uint32_t first = Play(Request(1)), second = Play(Request(2));
        Steps(1);
        EXPECT_FALSE(Caster().IsShow());
        Elements()._DeleteElementCombine(first, toTargetState);
        EXPECT_EQ(Caster().IsShow(), toTargetState);
        EXPECT_TRUE(Caster().afterImageEnable());
        Elements()._DeleteElementCombine(second, toTargetState);
        EXPECT_FALSE(Caster().afterImageEnable());
    }

    // What a script requests during the track holds after it.
    for (const bool show : {true, false, true}) {
        const uint32_t hiding = Play(Request(1));
        Steps(1);
        Caster().SetShow(show);
        Elements()._DeleteElementCombine(hiding, true);
        EXPECT_EQ(Caster().IsShow(), show);
    }

    const int32_t flash = runtime::Shader::Id("_FlashCol");
    runtime::Material& material = *Caster()._GetInnerObject()->m_voz->_child.begin()->second->_mtrl;
    material.SetShader(runtime::Shader::Find("lightqz/specific/talo/player_flow_light_phone"));
    // The track ends at 0.15 s, between the first step and the second, so the flash value is 0.75
    // after one step and 0 after two.
    AddTrack<COLOR_ELEMENTDATA>(3, eColorEx, 0, 0.15f)._lightValue = 0.75f;
    Play(Request(3));
    Steps(1);
    EXPECT_EQ(material.Float(flash), 0.75f);
    Steps(1);
    EXPECT_EQ(material.Float(flash), 0);
}

TEST_F(CharacterTracks, ATrackThatEndsLeavesTheLooksOfALaterOne) {
    const int32_t flash = runtime::Shader::Id("_FlashCol");
    runtime::Material& material = *Caster()._GetInnerObject()->m_voz->_child.begin()->second->_mtrl;
    material.SetShader(runtime::Shader::Find("lightqz/specific/talo/player_flow_light_phone"));
    // The later tracks come first, so they start in the frame in which the earlier ones end, and before that end.
    AddTrack(1, eHide, 0.25f, 0.45f);
    AddTrack(1, eHide, 0, 0.25f);
    AddTrack<COLOR_ELEMENTDATA>(1, eColorEx, 0.25f, 0.45f)._lightValue = 0.5f;
    AddTrack<COLOR_ELEMENTDATA>(1, eColorEx, 0, 0.25f)._lightValue = 0.75f;
    Play(Request(1));
    Steps(1);
    EXPECT_FALSE(Caster().IsShow());
    EXPECT_EQ(material.Float(flash), 0.75f);
    // The clock is now at 0.3 s. The tracks 1 and 3 ended at 0.25 s, and their clean-up must not
    // undo what the tracks 0 and 2 have already set.
    Steps(2);
    EXPECT_THAT(TakeEvents(), ElementsAre("end 1", "end 3"));
    EXPECT_FALSE(Caster().IsShow());
    EXPECT_EQ(material.Float(flash), 0.5f);
    Steps(3);
    EXPECT_TRUE(Caster().IsShow());
    EXPECT_EQ(material.Float(flash), 0);
}

TEST_F(CharacterTracks, ADeadBodySinksAndFadesWithItsWeapon) {
    Target().AttachByInfo(DisplayAttachInfo::NewEmpty_Engine(eBoneName::eWeapon_r, kSword, false, 0));
    const AttachInfo& sword = *Target().GetAttachFeature()->GetBoneAttachInfo(eBoneName::eWeapon_r)->back();
    // The sword is attached some frames after the request. Its object is used below, so the test
    // has to wait for it.
    FramesUntil([&sword] { return sword.IsAttached(); });
    AddTrack<DISPLAY_DEAD_ELEMENTDATA>(1, eDisplayDead, 0, 2)._fTargetAlpha = 0.2f;
    Play(Request(1));
    Steps(5);
    // A quarter of the 2 s has passed, so the body has sunk by a quarter of one unit, and its
    // alpha is 1 - 0.8 * 0.25 = 0.8.
    EXPECT_THAT(PositionOf(Target()), IsAt(0, -0.25, 10));
    EXPECT_NEAR(Target().GetObjectBaseInfo()->m_fAlpha, 0.8, 1e-3);
    Steps(16);
    EXPECT_THAT(PositionOf(Target()), IsAt(0, -1, 10));
    // The body keeps the final alpha of 0.2 after the track has ended. The first pass checks that
    // and then forces alpha to 1, and the second pass checks that the sword has followed.
    for (const float alpha : {0.2f, 1.0f}) {
        EXPECT_NEAR(Target().GetObjectBaseInfo()->m_fAlpha, alpha, 1e-3);
        EXPECT_NEAR(sword.m_obj->GetObjectBaseInfo()->m_fAlpha, alpha, 1e-3);
        Target().ForceSetAlpha(1);
    }
}

TEST_F(CharacterTracks, WhoIsRevivedReturnsToTheHeightFromWhichHeSank) {
    // The ground rises with x, so a height taken from the ground can be told from one that was
    // merely kept.
    PhysicsWorld::s_GetHeight = [](eWorldType, float x, float) { return x; };
    AddTrack(1, eDisplayDead, 0, 1);
    AddTrack<ATTACKED_SHAKE_ELEMENTDATA>(2, eAttackedShake)._bPosBindSource = false;
    for (const float height : {0, 5}) {
        Target().SetPosXYZ(0, height, 10);
        Play(Request(1));
        Steps(5);
        Play(Request(1));  // Two casters have killed him,
        Play(Request(2));  // and a third one hits the body.
        Steps(20);
        EXPECT_LT(PositionOf(Target()).y, height - 0.5f);
        // The first SetPos after the sinking gives the ground height 2 plus the original 0 or 5,
        // without any of the sinking. The second one moves the body sideways and keeps y, although
        // the ground at x = 3 is higher.
        Target().SetPos(2, 10);
        EXPECT_THAT(PositionOf(Target()), IsAt(2, 2 + height, 10));
        Target().SetPos(3, 10);
        EXPECT_THAT(PositionOf(Target()), IsAt(3, 2 + height, 10));
    }
}

TEST_F(CharacterTracks, BodiesTurnAndScale) {
    auto& turn = AddTrack<OBJECT_ROTATE_ELEMENTDATA>(1, eObjectRotate, 0, 0.5f);
    // Speed and acceleration are in turns, and the acceleration term is not halved: after 0.2 s
    // the angle has grown by 0.2 + 0.04 turns. The step past the end counts as 0.5 s, which gives
    // 0.5 + 0.25 turns. Results wrap at 360 degrees.
    turn._fRotateSpeed = turn._fRotateAcc = 1;
    Caster().SetDirection(350);
    Play(Request(1));
    Steps(2);
    EXPECT_NEAR(Caster().GetRotation(), 350 + 360 * (0.2 + 0.04) - 360, 0.01);
    Steps(4);
    EXPECT_NEAR(Caster().GetRotation(), 350 + 360 * (0.5 + 0.25) - 360, 0.01);

    auto& scale = AddTrack<OBJECT_SCALE_ELEMENTDATA>(2, eObjectScale, 0, 0.75f);
    scale._fTargetScale = 2;
    scale._fInScaleTime = 0.2f;
    scale._fOutScaleTime = 0.3f;
    // Plays the definition to its end and records the scale in percent after each step, including
    // the step in which the track ends.
    const auto scales = [this] {
        std::vector<float> values;
        for (const uint32_t handle = Play(Request(2)); IsPlaying(handle);) {
            Steps(1);
            values.push_back(std::round(Caster()._GetInnerObject()->GetScale().x * 100));
        }
        return values;
    };
    // Growing takes 0.2 s, hence 150 and 200. Shrinking is due at 0.75 - 0.3 = 0.45 s. The first
    // step after that is at 0.5 s, and the scale falls from there by a third of the difference per
    // step.
    EXPECT_THAT(scales(), ElementsAre(150, 200, 200, 200, 200, 167, 133, 100));
    // Without the two phases the scale grows evenly over the whole 0.75 s: 100 + 100 * 0.1 / 0.75
    // = 113 after one step. The refused second track must not disturb these values.
    scale._bUseInOut = false;
    AddTrack(2, eObjectScale);  // A second track on the same body is refused.
    EXPECT_THAT(scales(), ElementsAre(113, 127, 140, 153, 167, 180, 193, 200));
    EXPECT_TRUE(log.Contains("已经存在缩放轨迹作用于形象，无法继续添加!!"));
}

TEST_F(CharacterTracks, MovesAndKnockBacksEndOnTheirEndPoints) {
    auto& move = AddTrack<MOVE_ELEMENTDATA>(1, eMove, 0, 0.25f);
    // Only the direction counts, not the length of 5. The path is 2t + 4t², so 0.1 s gives 0.24
    // and 0.2 s gives 0.56, and the third step is cut to the end at 0.25 s, which gives 0.75.
    move._vMoveDir = {0, 0, 5};
    move._fStartSpeed = 2;
    move._fAcceSpeed = 8;
    EXPECT_THAT(PathOf(Caster(), Request(1)), ElementsAre(IsAt(0, 0, 0.24), IsAt(0, 0, 0.56), IsAt(0, 0, 0.75)));

    AddTrack<KNOCK_BACK_ELEMENTDATA>(2, eKnockBack)._bFaceToSrc = true;
    ElementCombineLocation& push = Request(2);
    push._vDestPos = {0, 0, 13};
    // Clears the events of the move, so that the list below holds those of the knock-back alone.
    TakeEvents();
    EXPECT_THAT(PathOf(Target(), push), ElementsAre(IsAt(0, 0, 10.9), IsAt(0, 0, 11.9), IsAt(0, 0, 13)));
    EXPECT_THAT(std::abs(Target().GetRotation()), FloatNear(180, 0.01f));
    EXPECT_THAT(TakeEvents(), ElementsAre("hit 0", "end 0", "done"));

    AddTrack(3, eKnockBack2D);
    ElementCombineLocation& flat = Request(3);
    // The 2D variant moves the body in height, up to the 2 given here. The z of 77 is ignored, and
    // the body stays at 13.
    flat._vSrcPos = {0, 2, 77};
    EXPECT_THAT(PathOf(Target(), flat), ElementsAre(IsAt(0, 0.9, 13), IsAt(0, 2, 13)));

    // Tracks that have not begun leave the body where it is.
    AddTrack(4, eMove, 1, 2);
    AddTrack(4, eAttackedShake, 1, 2);
    Elements()._DeleteElementCombine(Play(Request(4)), true);
    EXPECT_THAT(PositionOf(Caster()), IsAt(0, 0, 0.75));
}

TEST_F(CharacterTracks, ChargesAndTeleportsStopShortOfTheirTarget) {
    // The radius becomes the stop distance: the charge towards z = 10 ends at 8, and the teleport
    // towards x = 0 ends at -2.
    Target().DisplayConfig()->_fR = 2;
    auto& charge = AddTrack<CHARGE_ELEMENTDATA>(1, eCharge);
    charge._eTargetType = eLinkTargetType::eLink2Obj;
    charge._fightedRound = 1;
    Play(Request(1));
    const uint32_t second = Play(Request(1));
    Steps(1);
    EXPECT_TRUE(log.Contains("目标已经在冲锋过程中，无法重复冲锋同一对象!"));
    EXPECT_THAT(PositionOf(Caster()), IsAt(0, 0, 0.9));
    // Deleting the refused charge must not stop the first one, which goes on to its end.
    Elements()._DeleteElementCombine(second, true);
    Steps(6);
    EXPECT_THAT(PositionOf(Caster()), IsAt(0, 0, 8));

    auto& teleport = AddTrack<TELEPORT_ELEMENTDATA>(2, eTeleport, 0, 0.15f);
    teleport._eTeleportTarType = eLinkTargetType::eLink2Obj;
    teleport._fightedRound = 1;
    for (const float start : {-9.0f, 1.5f}) {  // From within the stop distance it does not jump.
        Caster().SetPosXYZ(start, 0, 10);
        Play(Request(2));
        Steps(1);
        EXPECT_FALSE(Caster().IsShow());
        EXPECT_THAT(PositionOf(Caster()), IsAt(start < 0 ? -2 : 1.5, 0, 10));
        // In the second run the target lies on the other side, but without a jump the caster keeps
        // the 90 degrees from the first run.
        EXPECT_NEAR(Caster().GetRotation(), 90, 0.01);
        Steps(1);
        EXPECT_TRUE(Caster().IsShow());
    }
}

TEST_F(CharacterTracks, AChargeThatLandsOnItsEndKeepsItsDirection) {
    AddTrack<CHARGE_ELEMENTDATA>(1, eCharge)._fSpeed = 10;
    ElementCombineLocation& request = Request(1);
    request._vDestPos = {0, 0, 9};  // The last step misses it by a rounding error.
    Play(request);
    // The way takes 0.9 s at speed 10, which is 27 frames. The remaining frames show that the tiny
    // rest does not turn the caster.
    Frames(30, 1.0 / 30);
    EXPECT_THAT(PositionOf(Caster()), IsAt(0, 0, 9));
    EXPECT_EQ(Caster().GetRotation(), 0);
}

// The position of a rider is relative to its mount. Whoever aims at him has to use his place in
// the world, but stay on the ground, and tracks that would move him must leave him at zero in his
// seat.
TEST_F(CharacterTracks, ARiderIsAimedAtOnTheGroundAndKeepsItsSeat) {
    DisplayObjectQz& mount = ReadyDisplay(kStatue, {0, 10});
    mount.AddRefObject(Target(), eBoneName::eRide_link, false);
    FramesUntil([this] { return Target().HasParent(); });
    AddTrack<CHARGE_ELEMENTDATA>(1, eCharge)._eTargetType = eLinkTargetType::eLink2Obj;
    AddTrack<TELEPORT_ELEMENTDATA>(2, eTeleport)._eTeleportTarType = eLinkTargetType::eLink2Obj;
    for (const int id : {1, 2}) {
        Caster().SetPosXYZ(0, 0, 0);
        PathOf(Caster(), Request(id));
        EXPECT_NEAR(PositionOf(Caster()).z, 10, 0.5);
        EXPECT_EQ(PositionOf(Caster()).y, 0);
    }

    Caster().SetPosXYZ(0, 0, 0);
    for (const eElementType type : {eMove, eKnockBack, eCharge, eTeleport, eAttackedShake, eDisplayDead}) {
        SCOPED_TRACE(static_cast<int>(type));
        AddTrack(10 + static_cast<int>(type), type, 0, 0.5f)._bPosBindSource = false;
        ElementCombineLocation& request = Request(10 + static_cast<int>(type));
        request._vDestPos = {0, 0, 13};
        EXPECT_THAT(PathOf(Target(), request), testing::Each(Vec3{}));
        EXPECT_EQ(Target().GetRotation(), 0);
    }
}

// Handles are reused, so a track that looks up its target by handle alone would find a stranger.
// Each type is tried with a track that has begun before the exchange and with one that begins
// after it.
TEST_F(CharacterTracks, WhoeverGetsTheHandleOfADeletedTargetIsLeftAlone) {
    for (int type = 1; type < ElementType::kCount; ++type) {
        for (const bool hasBegun : {true, false}) {
            SCOPED_TRACE(testing::Message() << "type " << type << ", begun " << hasBegun);
            // Gives each combination its own definition: type 1 uses 2 and 3, type 2 uses 4 and 5.
            const int id = 2 * type + (hasBegun ? 1 : 0);
            AddTrack(id, static_cast<eElementType>(type), hasBegun ? 0 : 0.25f, 2)._bPosBindSource = false;
            ElementCombineLocation& request = Request(id);
            request._vDestPos = {0, 0, 40};
            request._uDropItemHandleID = request._uItemFlyHandleID = target;
            request._uOthers = {target};
            const uint32_t combine = Play(request);
            // At 0.2 s a track that starts at 0.25 s has not begun. It comes due during the next
            // three steps, when the handle already belongs to the stranger.
            Steps(2);
            Registry().DeleteDisplayObject(target);
            // The new display must get the freed handle, or the checks prove nothing. It then
            // serves as the target of the next pass.
            DisplayObjectQz& stranger = ReadyDisplay(kHero, {0, 10});
            ASSERT_EQ(stranger.GetDisplayHandle(), target);
            Steps(3);
            Elements()._DeleteElementCombine(combine, true);
            EXPECT_TRUE(stranger.IsShow());
            EXPECT_EQ(PositionOf(stranger), (Vec3{0, 0, 10}));
            EXPECT_EQ(stranger.GetVecRotation(), Vec3{});
            EXPECT_EQ(stranger._GetInnerObject()->GetScale(), (Vec3{1, 1, 1}));
            EXPECT_EQ(stranger.GetObjectBaseInfo()->m_fAlpha, 1);
            EXPECT_FALSE(stranger.afterImageEnable());
        }
    }
}

TEST_F(CharacterTracks, OverlappingShakesDoNotDisturbEachOther) {
    for (const bool onCaster : {true, false}) {
        auto& shake = AddTrack<ATTACKED_SHAKE_ELEMENTDATA>(1, eAttackedShake);
        shake._bPosBindSource = onCaster;
        // The shake lasts 0.5 s for the caster and 0.25 s for the target. Half of the time leads
        // one unit away and half leads back, so after 7/60 s they are at 7/15 and 14/15 of a unit,
        // in opposite directions.
        shake._fShakeTime = 0.125f * (onCaster ? 4 : 2);
    }
    Play(Request(1));
    Frames(7, 1 / 60.0);
    EXPECT_THAT(PositionOf(Caster()), IsAt(0, 0, -7 / 15.0));
    EXPECT_THAT(PositionOf(Target()), IsAt(0, 0, 10 + 14 / 15.0));
    Frames(24, 1 / 60.0);
    EXPECT_THAT(PositionOf(Caster()), IsAt(0, 0, 0));
    EXPECT_THAT(TakeEvents(), ElementsAre("end 1", "end 0", "done"));
}

TEST_F(CharacterTracks, AShakeStopsAtAnObstacle) {
    // The turning point falls exactly on frame 16, so the farthest distance is really sampled.
    AddTrack<ATTACKED_SHAKE_ELEMENTDATA>(1, eAttackedShake)._fShakeTime = 32 / 60.0f;
    // The first map has a wall half way. The second one finds no line and reports no obstacle, as 2D maps do.
    const std::pair<decltype(PhysicsWorld::s_GetLinePath), float> maps[] = {
        {[](float, float, float x1, float, Vec3& last) {
             // The comma operator stores the last reachable point and then returns false.
             return last = {x1, 0, -0.5f}, false;
         },
         -0.5f},
        {[](float, float, float, float, Vec3&) { return false; }, -1},
    };
    PhysicsWorld::s_IsActiveWorldInited = [] { return true; };
    for (const auto& [findLine, farthest] : maps) {
        PhysicsWorld::s_GetLinePath = findLine;
        float reached = 0;
        for (const uint32_t handle = Play(Request(1)); IsPlaying(handle);) {
            Frames(1, 1 / 60.0);
            reached = std::min(reached, PositionOf(Caster()).z);
        }
        EXPECT_NEAR(reached, farthest, 0.01f);
        EXPECT_THAT(PositionOf(Caster()), IsAt(0, 0, 0));
    }
}

TEST_F(CharacterTracks, AnItemIsThrownToItsLandingPointAndFliesToItsFinder) {
    DisplayObjectQz& item = ReadyDisplay(kProp);
    auto& drop = AddTrack<DROP_ITEM_ELEMENTDATA>(1, eDropItem);
    drop._fDropTime = 1;
    // No random start offset, so that the path can be calculated.
    drop._fStartRandomRadiusMax = 0;
    drop._fRotateUnitDis = 1.5f;
    ElementCombineLocation& request = Request(1);
    request._uDropItemHandleID = item.GetDisplayHandle();
    request._vDropItemPos = {4, 0, 0};
    Play(request);
    Steps(2);
    EXPECT_THAT(PositionOf(item), IsAt(0.8, 1 + 2 * 0.2 - 3 * 0.04, 0));  // from height 1, with an acceleration of -6
    // 72 degrees per step are two full turns over the throw of one second.
    EXPECT_NEAR(item.GetVecRotation().z, 2 * 72, 0.01);
    Steps(8);
    EXPECT_THAT(PositionOf(item), IsAt(4, 0, 0));
    EXPECT_THAT(item.GetVecRotation(), IsAt(0, -135, 0));
    EXPECT_THAT(TakeEvents(), ElementsAre("hit 0", "end 0", "done"));

    auto& fly = AddTrack<DROP_FLY_ELEMENTDATA>(2, eDropFly);
    // Equal limits fix the random end offset at x = 1.4. The item goes from 4 over 3.18 and 2.34
    // to 1.48, and the track ends there, with less than a step left.
    fly._fEndRandomRadiusMin = fly._fEndRandomRadiusMax = {1.4f, 0, 0};
    ElementCombineLocation& pickUp = Request(2);
    pickUp._uItemFlyHandleID = item.GetDisplayHandle();
    EXPECT_THAT(PathOf(item, pickUp), ElementsAre(IsAt(3.18, 0, 0), IsAt(2.34, 0, 0), IsAt(1.48, 0, 0)));
}

}  // namespace
