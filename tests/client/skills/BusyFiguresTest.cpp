// For a long fight: FIGHT_ROUNDS=100 FIGHT_SEED=2 client_tests --gtest_filter='BusyFiguresTest.*'

#include <gmock/gmock.h>

#include <cstdlib>
#include <random>

#include "cutscenes/player/CutScenesSingleton.h"
#include "objects/animevent/AnimationEventLeaf.h"
#include "objects/display/attach/AttachFeature.h"
#include "objects/equipment/EquipFeature.h"
#include "runtime/graphics/Renderer.h"
#include "tests/client/world/WorldFixture.h"
#include "tests/support/CutSceneWriter.h"
#include "tests/support/ElementFixture.h"

namespace {

using namespace LightQz;

/// Figures on the sample's map that dress, ride, walk, hide and leave at random, while skills hit them and cut scenes
/// borrow them. Once all of that has ended, each must look as the scripts want it.
class BusyFiguresTest : public ElementContent<ObjectContent<WorldFixture>> {
protected:
    // kActions has to equal the number of functions in the script's actions table, since the test
    // draws an index from 1 to kActions and a missing entry would make Act call nil. kStag
    // likewise repeats the script's STAG.
    static constexpr int kFigures = 8, kActions = 8, kAttack = 2, kBlaze = 30000102, kLightning = 30000105;
    static constexpr int kTorch = 20009001, kArmour = 20000854, kStag = 10, kFirstCut = 145000010, kCuts = 4;
    // The script keeps the wanted look of each figure in the figure's own fields, such as
    // isHidden, alpha and weaponIsHidden, and Check compares the engine's state with them, so an
    // action that changes a look must also record it. math.random(4) picks from three weapons: a 4
    // gives nil, which means no weapon. Act creates a figure when its place is empty, whatever
    // action was drawn, so deleted figures come back.
    static constexpr const char* kScript = R"lua(
        local Actor, Display = require("Sample.Actor"), luaBridge.manager.DisplayBridgeManager
        local RIGHT_HAND, STAG = 6, 10
        local suits = {"wanderer", "guard", "dancer", "mg004", "unknown"}
        local weapons = {"sword", "glaive", "torch"}
        local function Dismount(figure)
            local stag = figure.mount
            if stag then
                stag:SetDown()
                stag:Delete()
            end
        end
        local function Show(figure, show)
            figure.isHidden = not show
            Display.SetShow(figure.handle, not figure.isHidden)
        end
        figures = {}
        actions = {
            function(figure)
                local weapon = weapons[math.random(4)]
                figure.weaponIsHidden = figure.weaponIsHidden and weapon == figure.weapon
                figure:Wear{suit = suits[math.random(#suits)], weapon = weapon}
            end,
            function(figure)
                if figure.weapon then
                    figure.weaponIsHidden = not figure.weaponIsHidden
                    Display.SetAttachVisible(figure.handle, RIGHT_HAND, figure.weapon, not figure.weaponIsHidden)
                end
            end,
            function(figure)
                if figure.ready and not figure.mount then
                    Show(figure, true)  -- A mount shows its rider.
                    Actor.New{display = STAG, x = 30, z = 24}:Carry(figure)
                end
            end,
            Dismount,
            function(figure) Show(figure, figure.isHidden or figure.mount) end,
            function(figure)
                figure.alpha = math.random(2) / 2
                Display.ForceSetAlpha(figure.handle, figure.alpha)
            end,
            function(figure) figure:WalkTo(26 + math.random(10), 22 + math.random(8)) end,
            function(figure, i)
                Dismount(figure)
                figure:Delete()
                figures[i] = nil
            end,
        }
        function Act(i, action)
            if figures[i] then
                actions[action](figures[i], i)
            else
                figures[i] = Actor.New{display = 1, x = 25 + i, z = 24}
                figures[i].alpha = 1
            end
        end
    )lua";

    // Text that isn't a number counts as 0, not as the fallback, because atoi returns 0 for it.
    // With 0 rounds the fight is skipped and the last expectation of the test fails, as no cut has
    // started.
    static int Setting(const char* name, int fallback) {
        const char* text = std::getenv(name);
        return text != nullptr ? std::atoi(text) : fallback;
    }
    // Returns a number from 0 to limit - 1, so Below(8) gives 0 to 7. The limit must be positive,
    // because the remainder of a division by 0 is undefined.
    int Below(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(limit)); }

    static std::string Figure(int i) { return "figures[" + std::to_string(i) + "]"; }
    // The script owns the figures, so the engine's object is looked up through Lua, and an empty
    // place gives null. A pointer from here should not be kept across steps, since a step can
    // delete the figure.
    static DisplayObjectQz* Find(int i) { return Eval<bool>(Figure(i) + " ~= nil") ? &Display(Figure(i)) : nullptr; }

    /// Lua code that adds the cuts "busy0", "busy1" and so on. They play with the player's figure, or with a copy of
    /// it, in the game's world or in one of their own.
    static std::string DefineCuts() {
        constexpr int kHand = static_cast<int>(eBoneName::eWeapon_r), kBody = static_cast<int>(eBoneName::ePart_body);
        // The tracks change what Check looks at later: place, scale, animation, mount, the weapon
        // hand and the body part. The equipment track takes the sword away at 0, attaches the
        // torch at 0.1 and changes the body part at 0.2. Whatever a cut leaves on the player's
        // figure shows up as a difference from the script's fields.
        const cut::Tracks tracks = {
            {cut::kPosition, {cut::Position(0, 1, {{30, 3, 26}}), cut::Position(1, 0, {{32, 3, 27}})}},
            {cut::kScale, {cut::Scale(0, 0, 2)}},
            {cut::kRotation, {cut::Euler(0, 0, {20, 90, 0})}},
            {cut::kAnim, {cut::Anim{.id = kAttack}.Write(), cut::Anim{.time = 0.4f, .id = 1, .mount = kStag}.Write()}},
            {cut::kEquip,
             {cut::Equip(0, cut::kDetachRes, kHand, 1, "sword"), cut::Equip(0.1f, cut::kAttachRes, kHand, kTorch),
              cut::Equip(0.2f, cut::kChangePart, kBody, kArmour, "mg004")}}};
        std::string code = "model{id = " + std::to_string(kTorch) +
                           ", name = 'torch', material = 'figure', box{at = {0, 0, 0}, size = {0.1, 0.1, 0.9}, "
                           "color = {1, 1, 1}}}\n";
        for (int i = 0; i < kCuts; ++i) {
            const std::string id = std::to_string(kFirstCut + i), name = "'busy" + std::to_string(i) + "'";
            // The four cuts cover each mixture of the two flags: cut 0 takes the figure itself and
            // cut 1 a copy, both in the game's world, while cuts 2 and 3 do the same in a world of
            // their own.
            const bool clone = i % 2 != 0, trueWorld = i < 2;
            const Bytes file = cut::File{.length = 1.2f,
                                         .items = {cut::Object(0, 1.1f, 1, 0, tracks, clone)},
                                         .trueWorld = trueWorld,
                                         .mvpRole = 1}
                                   .Write();
            // The cut scene and its resource share one id and one name, and StartOrStopCut builds
            // that same name, without the quotes, to start it.
            code += "cutscene{id = " + id + ", name = " + name + ", length = 1}\nresource{id = " + id +
                    ", name = " + name + ", type = 'cut', folder = 'cutscenes/', extension = '.cut', data = '";
            for (const char byte : file.all) {
                // Each byte becomes a Lua escape of three decimal digits, so 10 turns into \010,
                // and quotes, line breaks and zeros survive inside the quoted string. Without the
                // cast a byte of 200 would be written as -56 where char is signed.
                const std::string digits = std::to_string(static_cast<unsigned char>(byte));
                code += "\\" + std::string(3 - digits.size(), '0') + digits;
            }
            code += "'}\n";
        }
        return code;
    }
    /// Starts a cut with this figure as the player's, or ends the one that plays.
    void StartOrStopCut(const DisplayObjectQz& player) {
        CutScenesSingleton& service = *CutScenesSingleton::Inst;
        if (service.HasChain()) {
            service.Stop(true);
        } else {
            // The player's figure is set before the cut starts, because the cut's object stands
            // for the player and is to be played by this figure.
            ObjectSingleton::Inst->SetMVPObject(player.GetDisplayHandle());
            const auto context = std::make_shared<CutSceneContext>();
            // Counts real starts, not requests, so the test can tell at its end that cuts have
            // played at all.
            context->funOnCutSceneStart = [this](const std::string&, int, int) { ++cuts; };
            service.ActiveCutScenes("busy" + std::to_string(Below(kCuts)), context);
        }
    }

    /// Defines a combine for each kind of track that leaves no look behind. `combines` lists them.
    void DefineSkills() {
        using enum eElementType;
        // Twenty types, each made once with the flag for the source set and once without, give 40
        // combines with the ids 100 to 139.
        for (const eElementType type :
             {eAttachBone,   eAttachPos,    eFly,       eKnockBack,     eAniamtion,   eColorEx,      eAfterImage,
              eCameraEffect, eHide,         eMove,      eSpiral,        eLinerFly3D,  eObjectRotate, eRandomFly,
              eCharge,       eLightingBolt, eWeaponRot, eAttackedShake, eObjectScale, eFollowObject}) {
            for (const bool onCaster : {true, false}) {
                // The size is read before the new element is added, so the first id is 100 and the
                // ids have no gaps.
                const int id = combines.emplace_back(100 + static_cast<int>(combines.size()));
                auto& record = AddTrack(id, type, 0.1f, 1);
                record._bPosBindSource = onCaster;
                // The record's class depends on the track type, so the casts find out which field
                // there is to fill. A record of neither class keeps the values that AddTrack gave
                // it.
                if (auto* effect = dynamic_cast<RESOURCE_ELEMENTDATA*>(&record)) {
                    effect->_uResID = type == eLightingBolt ? kLightning : kBlaze;
                } else if (auto* animation = dynamic_cast<ANIMATION_ELEMENTDATA*>(&record)) {
                    animation->_uAnim = kAttack;
                }
            }
        }
    }
    // Caster and target may be the same figure, as the test draws them independently. DefineSkills
    // must have run before, or the list is empty and Below would divide by 0.
    void Cast(DisplayObjectQz& caster, DisplayObjectQz& target) {
        auto request = Take<ElementCombineLocation>();
        request->_uElementCombineID = combines[Below(static_cast<int>(combines.size()))];
        request->_uHandleSrc = caster.GetDisplayHandle();
        request->_uHandleDest = target.GetDisplayHandle();
        request->_vDestPos = {30, 0, 26};
        request->_ImportElementCombine = true;
        Elements()._CreateElementCombine(std::move(request), true);
    }

    // Compares one figure with the fields its script keeps. It is meant for a figure at rest:
    // during a skill, a cut or a walk, the scale, the animation or the weapons may rightly differ.
    static void Check(const DisplayObjectQz& display, const std::string& figure) {
        const runtime::Node& body = *display.GetNode();
        EXPECT_EQ(body.Layer(), body.Child("mod_chest")->Layer());
        EXPECT_EQ(display.worldType(), eWorldType::eTrueWorld);
        // A figure that was never dressed has no suit to compare, and the name 'unknown' is left
        // out because it stands for no suit whose id could be expected.
        if (Eval<bool>(figure + ".suit and " + figure + ".suit ~= 'unknown'")) {
            EXPECT_EQ(display.GetEquipFeature()->GetSuitID(eBoneName::ePart_body),
                      DisplayObjectQz::GetFeatureIDByName(Eval<std::string>(figure + ".suit")));
        }
        const bool isShown = !Eval<bool>(figure + ".isHidden");
        for (const char* part : {"mod_chest", "mod_helmet", "mod_glove", "mod_leg", "mod_shoes"}) {
            EXPECT_EQ(display.GetNode()->Child(part)->Get<runtime::Renderer>()->Enabled(), isShown) << part;
        }
        // Collects what can really be seen in the right hand, so both the object and its node must
        // be shown. Whole lists are compared, which also catches extras: a torch left by a cut
        // beside the script's sword gives two entries where one is expected.
        std::vector<int> weapons, expectedWeapons;
        display.GetAttachFeature()->ForeachObject(eBoneName::eWeapon_r, [&weapons](const AttachInfo& weapon) {
            if (weapon.m_obj->IsShowing() && weapon.m_ent->ActiveInTree()) {
                weapons.push_back(weapon.m_uResId);
            }
        });
        // A hidden figure must show no weapon either, even when the script's weaponIsHidden is
        // false.
        if (isShown && Eval<bool>(figure + ".weapon and not " + figure + ".weaponIsHidden")) {
            expectedWeapons.push_back(DisplayObjectQz::GetFeatureIDByName(Eval<std::string>(figure + ".weapon")));
        }
        EXPECT_EQ(weapons, expectedWeapons);
        // An exact comparison works here because alpha is 0.5 or 1, and a float holds both without
        // rounding.
        EXPECT_EQ(display.GetObjectBaseInfo()->m_fAlpha, Eval<float>(figure + ".alpha"));
        EXPECT_NEAR(display.GetNode()->Transform().LocalScale().x, 1, 0.01f);
        EXPECT_FALSE(display.afterImageEnable());
        EXPECT_EQ(display.HasParent(), Eval<bool>(figure + ".mount ~= nil"));
        // A rider sits above the ground and has a riding animation, so height and standing are
        // checked for figures on foot.
        if (!display.HasParent()) {
            EXPECT_EQ(display.GetNode()->Transform().Position().y, 0);
            EXPECT_EQ(display.GetCurAniEventLeaf()->m_nNodeID, 1) << "It must stand.";
        }
    }

    std::vector<int> combines;
    int cuts = 0;  // that have started

private:
    std::mt19937 random_{static_cast<unsigned>(Setting("FIGHT_SEED", 1))};
};

TEST_F(BusyFiguresTest, AtRestEachFigureLooksAsTheScriptsWantIt) {
    Bake(DefineCuts());
    PlayToTheWorld();
    RunLua(kScript);
    // Lua's random numbers get their seed from the C++ generator, so FIGHT_SEED alone decides both
    // sequences.
    RunLua("math.randomseed(" + std::to_string(Below(1000)) + ")");
    DefineSkills();
    // Figures live on from round to round, so a later round starts with the looks the last one
    // left. The loop ends after a round with a failure, which keeps later rounds from burying it.
    for (int rounds = Setting("FIGHT_ROUNDS", 3); rounds > 0 && !HasFailure(); --rounds) {
        for (int step = 0; step < 80; ++step) {
            const int i = 1 + Below(kFigures);
            DisplayObjectQz *figure = Find(i), *target = Find(1 + Below(kFigures));
            // With both figures present, a step is a cut in 1 of 16 cases, and the rest is split
            // evenly between a skill and a script action. An empty place falls through to Act,
            // which fills it.
            if (figure != nullptr && Below(16) == 0) {
                StartOrStopCut(*figure);
            } else if (figure != nullptr && target != nullptr && Below(2) == 0) {
                Cast(*figure, *target);
            } else {
                // Lua counts from 1, hence the 1 added to the action.
                RunLua("Act(" + std::to_string(i) + ", " + std::to_string(1 + Below(kActions)) + ")");
            }
            // Zero frames are possible, so two steps can fall into the same frame and interrupt
            // each other at once.
            RunFrames(Below(10));
        }
        RunUntil([] {
            return ElementCombineSingleton::AllowElementCombineNums() == 0 && !CutScenesSingleton::Inst->HasChain();
        });
        // The wait above knows about skills and cuts but not about walks, so these frames give the
        // figures time to arrive and stand still before Check.
        RunFrames(200);
        for (int i = 1; i <= kFigures; ++i) {
            if (const DisplayObjectQz* figure = Find(i)) {
                SCOPED_TRACE(Figure(i));
                Check(*figure, Figure(i));
            }
        }
        // Figures may stay, but an effect still present at this point has outlived its skill.
        EXPECT_THAT(Effects(), testing::IsEmpty());
    }
    // Guards the test itself: if no cut ever started, the checks above would pass without having
    // tested any.
    EXPECT_GT(cuts, 0);
}

}  // namespace
