/*
 * Plays skills in the sample's world and checks their damage, animations, camera shake and sounds.
 * The Skills tests start combines through buttons or Lua, let frames pass, and use the number of
 * playing combines to tell when a skill is over. SoundTracks builds its combines from sound
 * records and starts and deletes them by handle, comparing the newest audible sound before and
 * after. In each test baking comes before entering the world, and figures are used once the script
 * reports them as present.
 */
#include <gmock/gmock.h>

#include "objects/sound/EngineSound.h"
#include "render/camera/CameraWorld.h"
#include "tests/client/world/WorldFixture.h"
#include "tests/support/ElementFixture.h"

namespace {

using namespace LightQz;

class Skills : public WorldFixture {
protected:
    void PlayToTheMonsters() {
        Bake();
        PlayToTheWorld();
        // Waits for the full group of four, so that there is a nearest monster to choose and the
        // later wait for four means that the beaten one was replaced.
        RunUntilLua("#Monsters.alive == 4");
    }
    void RunUntilNoCombinePlays() {
        RunUntil([] { return ElementCombineSingleton::AllowElementCombineNums() == 0; });
    }
};

TEST_F(Skills, EachButtonHitsTheNearestMonsterWhichDropsAGemWhenItIsBeaten) {
    constexpr int kRide = 6;
    PlayToTheMonsters();
    RunLua("World.SetMount('stag')");
    RunUntilLua("World.hero.mount");
    // The health is raised so that the victim outlives all three skills. If it died early, the
    // later skills would have no lasting victim to measure.
    RunLua("victim = Monsters.Nearest(World.hero:Position(), 99) victim.health = 1000");
    const CameraWorld& camera = *RenderSingleton::Inst->GetCameraWorld(eWorldType::eTrueWorld);
    for (const char* skill : {"ember", "frost", "thunder"}) {
        SCOPED_TRACE(skill);
        RunLua("before = victim.health");
        ClickPart("HudView.view", skill);
        RunFrames(5);
        EXPECT_TRUE(Eval<bool>("victim.health == before")) << "The damage must wait for the hit.";
        RunUntilLua("victim.health < before");
        EXPECT_TRUE(camera.IsInCameraShake());
        RunUntilNoCombinePlays();
        // The skill's own animation must give way to riding again, since the hero is still
        // mounted.
        EXPECT_EQ(Display("World.hero").GetCurAnim(), kRide);
    }
    RunLua("World.SetMount('foot')");

    // With 1 health left the next hit beats the monster, which is what drops the gem.
    RunLua("victim.health = 1");
    ClickPart("HudView.view", "ember");
    RunUntilLua("next(Gems.lying)");
    RunLua("local _, gem = next(Gems.lying) World.hero:WalkTo(gem.x, gem.z)");
    RunUntilLua("Gems.collected == 1");
    RunUntilLua("#Monsters.alive == 4");

    // Logging out in the middle of a skill stops it.
    ClickPart("HudView.view", "frost");
    // Exactly one skill has to be playing here, or the zero after logging out would prove nothing.
    EXPECT_EQ(ElementCombineSingleton::AllowElementCombineNums(), 1);
    ClickPart("HudView.view", "leave");
    RunUntilLua("not World.hero");
    EXPECT_EQ(ElementCombineSingleton::AllowElementCombineNums(), 0);
    // Gives callbacks that still refer to the departed hero time to run, so that their failures
    // reach Errors().
    RunFrames(100);
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

TEST_F(Skills, AFigureDiesOrWalksAwayAtAnyMomentOfItsOwnSkill) {
    constexpr int kDie = 4, kRun = 7;
    PlayToTheMonsters();
    RunLua("figure = require('Sample.Actor').New{display = 2, x = 30, z = 26}");
    RunUntilLua("figure.ready");
    // The walk goes to 64 - x, the mirror image about x = 32: from 30 it leads to 34, and from
    // there back to 30. So the figure has some way to go in each round and is still running when
    // it is checked.
    for (const auto& [action, animation] :
         {std::pair("figure:Play('die')", kDie), std::pair("figure:WalkTo(64 - figure:Position().x, 26)", kRun)}) {
        for (const int frames : {0, 1, 4, 15}) {  // The skill is protected in its first frames.
            SCOPED_TRACE(action + std::string(" after ") + std::to_string(frames));
            // Standing first clears the pose of the last round, so a death seen afterwards comes
            // from this round's action.
            RunLua(
                "figure:Play('stand') require('Sample.Combine').Play('ember', {caster = figure, target = World.hero})");
            RunFrames(frames);
            RunLua(action);
            RunFrames(15);
            EXPECT_EQ(Display("figure").GetCurAnim(), animation);
            RunUntilNoCombinePlays();
        }
    }
}

class SoundTracks : public ElementContent<ObjectContent<ClientFixture>> {
protected:
    /// The newest sound that can be heard, or null. A cached sound object keeps its sound on an inactive node.
    static std::shared_ptr<EngineSound> NewestSound() {
        // Counts down because later sounds get higher handles, so the first match is the newest. A
        // sound with a handle above 99 would be missed.
        for (int32_t handle = 99; handle > 0; --handle) {
            const auto sound = SoundSingleton::Inst->_TryGetSound(handle, false);
            if (sound != nullptr && !sound->_bPause() &&
                (sound->ObjectHandle() == 0 || sound->sceneNode()->ActiveInTree())) {
                return sound;
            }
        }
        return nullptr;
    }
};

TEST_F(SoundTracks, PlayForThePlayerWithTheVolumeOfTheirKeysAndEndWithTheirCombine) {
    // The sound lasts 0.1 seconds but loops, so it ends because its combine ends and not by
    // itself.
    Bake(
        "sound{name = 'hum', seconds = 0.1, loop = true, positional = true, notes = {{key = 60, level = 1, decay = "
        "1}}}");
    PlayToTheWorld();
    RunUntilLua("Monsters.alive[1]");
    const auto hero = Eval<uint32_t>("World.hero.handle");
    int id = 100;
    for (const auto& [is3D, type] :
         {std::pair(false, eLinkTargetType::eLink2Pos), std::pair(true, eLinkTargetType::eLink2Pos),
          std::pair(true, eLinkTargetType::eLink2Obj)}) {
        // The id is raised inside the trace, giving 101, 102 and 103. Without this line all rounds
        // would add their track to the same combine.
        SCOPED_TRACE(++id);
        auto& record = AddTrack<SOUND_ELEMENTDATA>(id, eElementType::eSound, 0, 4);
        record._sResName = "hum";
        record._uResID = SoundSingleton::Inst->GetBankResIdByName("hum");
        record._bIs3DSound = is3D;
        record._eSoundType = type;
        // The first number of a key is the volume: it goes from 1 at time 0 to 0.25 at time 1, and
        // after the last key it stays at 0.25.
        Keys(id).offsetFrame._keyFrames = {{0, {1, 0, 0}}, {1, {0.25f, 0, 0}}};
        const auto play = [id](uint32_t source) {
            auto request = Take<ElementCombineLocation>();
            request->_uElementCombineID = id;
            request->_uHandleSrc = source;
            return Elements()._CreateElementCombine(std::move(request), true);
        };
        // Other sounds may already play, so the test looks for a change from this one and not for
        // null.
        const auto before = NewestSound();
        // A monster as the source must add no sound, because these tracks are heard for the
        // player's own skills.
        uint32_t handle = play(Eval<uint32_t>("Monsters.alive[1].handle"));
        RunFrames(10);
        EXPECT_EQ(NewestSound(), before);
        Elements()._DeleteElementCombine(handle, true);

        handle = play(hero);
        RunFrames(60);
        const auto sound = NewestSound();
        ASSERT_NE(sound, before);
        EXPECT_FLOAT_EQ(sound->VolumeScale(), 0.25f);
        Elements()._DeleteElementCombine(handle, true);
        RunFrames(3);
        EXPECT_EQ(NewestSound(), before);

        Keys(id).offsetFrame._keyFrames = {{0, {0.5f, 0, 0}}};
        handle = play(hero);
        RunFrames(10);
        EXPECT_FLOAT_EQ(NewestSound()->VolumeScale(), 0.5f);

        // A second cast has a sound of its own, which the end of the first one leaves alone.
        const uint32_t second = play(hero);
        RunFrames(10);
        const auto newest = NewestSound();
        Elements()._DeleteElementCombine(handle, true);
        RunFrames(3);
        EXPECT_EQ(NewestSound(), newest);
        // Ends the looping sound before the next round, which takes its own starting point from
        // what can be heard then.
        Elements()._DeleteElementCombine(second, true);
        RunFrames(3);
    }
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

}  // namespace
