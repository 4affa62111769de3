/*
 * Drives the client's figures with random script calls and keeps a model of what must be seen of
 * each of them. An action calls Lua through Do and changes the matching Figure, Skill or cut
 * scene; where timing decides the outcome, the model holds a set of possible values. Callbacks
 * come back by name: the Lua side notes them, and HearTold strikes them off due_ or allowed_.
 * BeginScripts must have loaded the script and entered a map before an action runs. Compare waits
 * for rest, checks the model against the scene and empties the lists of what was pending.
 */
#include <gmock/gmock.h>

#include <array>
#include <functional>
#include <list>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <vector>

#include "app/startup/FirstMeet.h"
#include "elements/ElementCombineSingleton.h"
#include "fuzz/players/Player.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/CameraWorld.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/graphics/Camera.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/graphics/Renderer.h"
#include "tests/support/ElementFixture.h"

namespace {

using namespace LightQz;

/// Plays figures by the functions that scripts call.
class FiguresPlayer : public ElementContent<ObjectContent<Player>> {
protected:
    // Each part of a model consists of as many boxes as its mark says, so that its mesh tells whose part is worn. The
    // display with the id kFirstDisplay + mark has that model. The file of the damaged model is cut off.
    static constexpr int kPlain = 1, kBlue = 2, kRed = 3, kBeast = 4, kDamaged = 5, kFirstDisplay = 100;
    // The index counts twice: kFirstPart + index is the slot that Dress passes to the client, and
    // the same index picks the entry of Figure::clothes. So mod_glove, with index 2, is slot 19.
    static constexpr const char* kParts[] = {"mod_chest", "mod_helmet", "mod_glove", "mod_leg", "mod_shoes"};
    // The last one is the damaged model. It can be attached and is kept in the figure's list, but
    // Compare does not expect to see it in the hand.
    static constexpr const char* kWeapons[] = {"sword", "staff", "doll5"};
    static constexpr int kLimit = 4;  // of figures that are drawn, unless they are important
    // The map kHighMap has its ground at height 2 in the content below, the other map at 0.
    // EnterMap repeats these heights, so both have to change together.
    static constexpr int kHand = 6, kSaddle = 15, kFirstPart = 17, kHighMap = 4;
    // DefineSkills counts up from kFirstSkill, two skills for each track. With 20 tracks these are
    // 100 to 139: even ids act on the caster, odd ones on the target.
    static constexpr int kFirstSkill = 100, kBlaze = 30000102, kLightning = 30000105;
    static constexpr eElementType kTracks[] = {
        eElementType::eAttachBone,   eElementType::eAttachPos,    eElementType::eFly,
        eElementType::eKnockBack,    eElementType::eAniamtion,    eElementType::eColorEx,
        eElementType::eAfterImage,   eElementType::eCameraEffect, eElementType::eHide,
        eElementType::eMove,         eElementType::eSpiral,       eElementType::eLinerFly3D,
        eElementType::eObjectRotate, eElementType::eRandomFly,    eElementType::eCharge,
        eElementType::eLightingBolt, eElementType::eWeaponRot,    eElementType::eAttackedShake,
        eElementType::eObjectScale,  eElementType::eFollowObject};
    // Marks 1 and 3 wear the guard's skeleton, 2 and 5 a copy that differs only in its clips 3 and
    // 5, which are files of three bytes. The clip ids are unpacked into a new table, so that the
    // guard's own list stays as it is. Doll 5 is built like the others and then its id 20009005 is
    // defined again with damaged data, so its display still refers to a model. The cut scene
    // "torn" is treated in the same way.
    static constexpr const char* kContent = R"lua(
        local function doll(mark, skeleton, ...)
            local parts = {}
            for _, name in ipairs{...} do
                parts[name] = times(mark, function(i)
                    return box{joint = "bip001", size = {0.3, 0.3, 0.3}, at = {0, i, 0}, color = rgb(0xffffff)}
                end)
            end
            display{id = 100 + mark, figure = figure{id = 20009000 + mark, name = "doll" .. mark, skeleton = skeleton,
                                                     parts = parts}}
        end
        local clips = {unpack(models.guard.skeleton.clipIds)}
        clips[3], clips[5] = 50009003, 50009005
        for index, seconds in pairs{[3] = 0.4, [5] = 1} do
            resource{id = clips[index], name = "torn" .. index, type = "anim", folder = "anim/", extension = ".Qz",
                     extra = index * 2 ^ 24 + seconds * 1000, data = "\1\2\3"}
        end
        local limp = setmetatable({clipIds = clips}, {__index = models.guard.skeleton})
        for mark, skeleton in pairs{models.guard.skeleton, limp, models.guard.skeleton, [5] = limp} do
            doll(mark, skeleton, "mod_chest", "mod_helmet", "mod_glove", "mod_leg", "mod_shoes")
        end
        doll(4, models.stag.skeleton, "hide")
        resource{id = 20009005, name = "doll5", type = "model", folder = "model/", extension = ".Qz", plain = true,
                 extra = 1, data = "\1\2\3"}

        -- No event refuses another one.
        for _, animation in ipairs(animations) do
            animation.firm = false
        end
        resource{id = 3, name = "animevent", type = "animevent", folder = "bytes/", extension = ".bytes",
                 data = require("formats.animevents")(animations, 0.15)}

        local function duel(id, name, opponent)
            cutscene{id = id, name = name, length = 1.5, playerRole = 1,
                {kind = "camera", from = 0, to = 1.5, fieldOfView = 40, position = {{0, {16, 3, 8}}}},
                {kind = "role", role = 1, name = "hero", from = 0.1, to = 1.4,
                 position = {{0.1, {10, 0, 10}}, {1.4, {14, 0, 10}}}, rotation = {{0.1, "path"}},
                 animation = {{0.1, 7}, {1, 2}}},
                {kind = "role", role = 2, display = opponent, name = "opponent", from = 0.3, to = 1.2,
                 position = {{0.3, {20, 0, 10}}, {1.2, {14, 0, 10}}}, animation = {{0.3, 7}}}}
        end
        duel(145000031, "duel", 104)
        duel(145000032, "haunted", 105)
        cutscene{id = 145000033, name = "torn", length = 1}
        resource{id = 145000033, name = "torn", type = "cut", folder = "cutscenes/", extension = ".cut", data = "\10\0"}

        local field = model{name = "field", material = "scenery",
                            box{at = {0, -0.5, 0}, size = {32, 1, 32}, color = rgb(0x70b050)}}
        for id, height in pairs{[3] = 0, [4] = 2} do
            map{id = id, name = "meadow" .. id, size = 32, entrance = {16, 16}, groundHeight = height,
                camera = {fieldOfView = 50, pitch = 25, distance = 10, near = 1, far = 200}, props = {{field, 16, 16}},
                walkable = function(x, z) return x > 1 and x < 31 and z > 1 and z < 31 end}
        end
    )lua";
    // Listen removes a reaction before it runs it, so a reaction runs once even if its callback
    // comes again. The names must equal those that Name builds in C++, such as "ready 3". Cast
    // hands the same hit callback to two parameters, which is why CastTrack allows two hits.
    static constexpr const char* kScript = R"lua(
        Display, Engine = luaBridge.manager.DisplayBridgeManager, luaBridge.EngineBridge.EngineBridgeManager
        Photos = luaBridge.manager.PhotoBridgeManager
        Cuts, Skills = luaBridge.manager.CutSceneBridgeManager, luaBridge.manager.ElementBridgeManager
        reactions = {}  -- What a script does when it is told something.
        local told = {}
        -- Returns a callback id. Each call of it is noted under the name.
        local function Listen(name, register)
            return (register or LuaCallBackMgr.Register)(function()
                table.insert(told, name)
                local react = reactions[name]
                reactions[name] = nil
                if react then
                    react()
                end
            end)
        end
        function TakeTold()
            local result = told
            told = {}
            return result
        end

        function Create(display, x, z, important, shown, name)
            return Display.CreateDisplayObject(display, x, z, 0, 1, important, shown, Listen("ready " .. name), 0,
                                               Listen("arrived " .. name), 1, 0, true)
        end
        -- The client calls the end of a pose that stays again in every frame, so only the first one is noted.
        function Pass(handle, event, name, stays)
            Display.PassEvent(handle, event, Listen("ended " .. name, stays and LuaCallBackMgr.RegisterOnce), -1, 0, 0)
        end
        -- `from` and `to` are the handles whose positions count: those of mounts for riders.
        function Cast(skill, caster, target, from, to, name)
            local a, b, hit = Display.GetPosValue(from, 0, 0, 0), Display.GetPosValue(to, 0, 0, 0), Listen("hit " .. name)
            return Skills.CreateElementCombine(
                require("Sample.Combines")[skill] or skill, caster, target, a.x, a.y, a.z, b.x, b.y, b.z,
                Display.GetDirection(caster), Display.GetDirection(target), true, Listen("cast " .. name),
                Listen("over " .. name), hit, 1, 1, 1, false, 0, "", "", "", "", false, "", 0, 0, 0, 0, hit, true, 1, 0)
        end
        function Play(cut, name)
            Cuts.ActiveCutScenes({cut}, Listen("begun " .. name), Listen("done " .. name), 0)
        end
    )lua";

    /// What something must be. Where requests race, there are several possibilities until it is seen at rest.
    template <class Value>
    struct Expected {
        // Not explicit, so that the fields of Figure can be set from plain values.
        Expected(Value value) : possible{value}, recent{value} {}
        // A certain value replaces the possibilities, an uncertain one joins them, and both are
        // kept in recent. From "stand", Set("run") leaves possible {run} and recent {stand, run};
        // Set("ride", false) then gives {run, ride} and {stand, run, ride}. Callers copy recent to
        // possible when an earlier request may have had no effect after all.
        void Set(Value value, bool isCertain = true) {
            if (isCertain) {
                possible.clear();
            }
            possible.insert(value);
            recent.insert(value);
        }
        // The seen value becomes the only possibility even if it was wrong, so that one mismatch
        // is not reported again in later comparisons.
        void Compare(Value seen, const std::string& what) {
            EXPECT_THAT(possible, testing::Contains(seen)) << what;
            possible = recent = {seen};
        }

        // This is a part of recent and holds at least one value, so that its first element can be
        // read without a check.
        std::set<Value> possible;
        std::set<Value> recent;  // since it was last seen
    };

    // What the scripts have asked of one figure. Mounts are pointers to other entries of figures_,
    // so entries must keep their addresses, and a rider has to be removed before his mount.
    struct Figure {
        uint32_t handle = 0;
        int number = 0;  // in the names of its callbacks
        int body = kPlain;
        Expected<bool> isShown = true;
        std::optional<runtime::Vec2> place = {};  // Without a value, it may be anywhere, but must stay there.
        Expected<float> height = 0;
        float size = 1;
        // The actions change only x and w, and CompareColor looks only at these.
        runtime::Vec4 color = {1, 1, 1, 1};
        // Mounts may ride on others, but a figure carries at most one rider itself, and the chain
        // must not be a ring.
        Figure* mount = nullptr;
        bool isSeated = false;  // has had the time to mount
        // Each part begins as that of the figure's own body, so body has to be declared before
        // this field. A blue figure starts with two boxes in each part.
        std::array<Expected<int>, std::size(kParts)> clothes = {body, body, body, body, body};
        std::map<std::string, bool> weapons = {};  // and whether they are shown
        Expected<std::string> pose{"stand"};
        bool isPosed = false;     // Its animation was requested without an event.
        int eventFrame = 0;       // in which the last event was passed
        Expected<int> world = 0;  // 0 is that of the map.
        bool mayLie = false;      // The last event may be the one that lets it die, whatever is seen.
        bool isSunk = false;
        bool wasSeen = false;  // at rest
        bool isBusy = false;   // with a cut scene or a skill that its mount has cast
    };

    // One cast since the last rest. Numbers of figures begin at 1, so the caster 0 means that no
    // figure counts as casting. With movesTarget the target is not free either, as IsFree reads
    // it.
    struct Skill {
        int number = 0, caster = 0, target = 0;
        bool movesTarget = false;
        uint32_t handle = 0;
    };

    // The content comes first, since everything after it runs in the client that uses it. The
    // skills are defined here and not in BeginScripts, because Restart calls that again.
    void Begin() override {
        Bake(kContent);
        PlayToLoginScreen();
        DefineSkills();
        BeginScripts();
    }
    /// Defines a skill for each kind of track that does not change the appearance of a figure after its end, on the
    /// caster and on the target.
    void DefineSkills() {
        using enum eElementType;
        int id = kFirstSkill;
        for (const eElementType type : kTracks) {
            for (const bool onCaster : {true, false}) {
                auto& record = AddTrack(id, type, 0.1f, 1);
                Definition(id++)._creatNumWeight = 1;  // so that `AllowElementCombineNums` counts it
                record._bPosBindSource = onCaster;
                // Only the real type of the record tells whether it needs a resource or an
                // animation. A track that is neither keeps what AddTrack has given it.
                if (auto* effect = dynamic_cast<RESOURCE_ELEMENTDATA*>(&record)) {
                    effect->_uResID = type == eLightingBolt ? kLightning : kBlaze;
                } else if (auto* animation = dynamic_cast<ANIMATION_ELEMENTDATA*>(&record)) {
                    animation->_uAnim = 2;
                }
            }
        }
    }
    // Used at the beginning and after a restart, so it drops all that the model knows about
    // figures and callbacks. created_ goes on counting, so that a late callback from before the
    // restart cannot bear the name of a new one.
    void BeginScripts() {
        figures_.clear();
        skills_.clear();
        cuts_.clear();
        due_.clear();
        allowed_.clear();
        reactions_.clear();
        hero_ = 0;
        crowd_ = 0;
        EngineQualitySet::s_MaxShowComplexObjectNums = kLimit;
        // Chosen anew for each start, as CompareLimit has a different rule for either value.
        ObjectSingleton::s_bAutoUnshield = Below(2) == 0;
        RunLua(kScript);
        // PutOnStage uses this stage 0, so it has to be active before the first action.
        RunLua("Photos.ActiveStage(0)");
        // This needs the alias Engine from kScript, and it sets ground_, from which new figures
        // take their height.
        GoToMap();
        RunUntilLua("Engine.GetLoadProgress(true) >= 1");
        RunFrames(10);
        // Taken while there are no figures but the map has been loaded, so that CompareEmptyWorld
        // can tell what figures leave behind.
        emptyWorld_ = Roots();
        // Messages from the start are dropped, so that the first comparison judges only those that
        // the actions cause.
        log.Clear();
    }

    void Act() override {
        // Reactions that have already run in Lua must reach the model before an action reads it;
        // otherwise a figure that is already deleted could be chosen.
        HearTold();
        // An action that finds no fitting figure returns without a call, so the weights give how
        // often it is tried, not how often it does something.
        struct Choice {
            int weight;
            void (FiguresPlayer::*act)();
        };
        static constexpr Choice kChoices[] = {
            {20, &FiguresPlayer::Create},    {10, &FiguresPlayer::Delete},    {10, &FiguresPlayer::Show},
            {10, &FiguresPlayer::Place},     {20, &FiguresPlayer::Walk},      {5, &FiguresPlayer::Stop},
            {10, &FiguresPlayer::Mount},     {7, &FiguresPlayer::Dismount},   {20, &FiguresPlayer::Dress},
            {10, &FiguresPlayer::Arm},       {5, &FiguresPlayer::ShowWeapon}, {15, &FiguresPlayer::PassEvent},
            {3, &FiguresPlayer::Resize},     {3, &FiguresPlayer::PutOnStage}, {5, &FiguresPlayer::PlayAnimation},
            {3, &FiguresPlayer::HoldPose},   {6, &FiguresPlayer::Paint},      {15, &FiguresPlayer::Cast},
            {15, &FiguresPlayer::CastTrack}, {3, &FiguresPlayer::BreakOff},   {4, &FiguresPlayer::Wither},
            {5, &FiguresPlayer::Revive},     {5, &FiguresPlayer::ChooseHero}, {8, &FiguresPlayer::PlayCut},
            {5, &FiguresPlayer::StopCut},    {10, &FiguresPlayer::React},     {5, &FiguresPlayer::GoToMap},
            {2, &FiguresPlayer::LeaveAll},   {2, &FiguresPlayer::FreeMemory}, {1, &FiguresPlayer::Restart},
        };
        int sum = 0;
        for (const Choice& choice : kChoices) {
            sum += choice.weight;
        }
        // The weights add up to 242, so this is 0 to 241. A value of 25 becomes 5 after Create's
        // 20 and -5 after Delete's 10, so Delete runs.
        int at = Below(sum);
        for (const Choice& choice : kChoices) {
            at -= choice.weight;
            if (at < 0) {
                (this->*choice.act)();
                return;
            }
        }
    }

    void Create() {
        // Eight is twice kLimit, so there is often a crowd in which somebody must be hidden.
        if (figures_.size() >= 8) {
            return;
        }
        // Plain figures and beasts are twice as likely as the others. The red doll is not created
        // at all and appears only as clothes.
        static constexpr int kBodies[] = {kPlain, kPlain, kBlue, kBeast, kBeast, kDamaged};
        const int body = kBodies[Below(std::size(kBodies))];
        const bool show = Below(4) != 0;
        // The designated fields have to follow the order of their declaration. The number is given
        // before the call, since the script builds the callback names from it.
        Figure& figure = figures_.emplace_back(
            Figure{.number = ++created_, .body = body, .isShown = show, .place = AnyPlace(), .height = ground_});
        figure.handle = Do<uint32_t>("Create", kFirstDisplay + body, figure.place->x, figure.place->y, Below(3) == 0,
                                     show, figure.number);
        Expect("ready", figure.number);
        // CompareLimit needs the largest crowd, also if some have left before the comparison.
        crowd_ = std::max(crowd_, figures_.size());
    }

    void Delete() {
        if (Figure* figure = Any()) {
            Do("Display.DeleteDisplayObject", figure->handle);
            Forget(*figure);
        }
    }
    void LeaveAll() {
        // Forget also removes the riders, so one pass can remove several entries. Looking at the
        // front each time avoids an iterator that may have been erased.
        while (!figures_.empty()) {
            Do("Display.DeleteDisplayObject", figures_.front().handle);
            Forget(figures_.front());
        }
    }

    void Show() {
        if (Figure* figure = Any()) {
            const bool show = Below(2) == 0;
            Do("Display.SetShow", figure->handle, show);
            SetShown(*figure, show);
        }
    }

    void Place() {
        if (Figure* figure = Any([](const Figure& f) { return IsOnMap(f) && !f.isSunk; })) {
            const runtime::Vec2 place = AnyPlace();
            // One that has reached its target may still be reported as walking. It counts as
            // standing, so the new place holds for it.
            if (!Ask("Display.IsInPathing", *figure) || HasArrived(*figure)) {
                SetPlace(*figure, place);  // One that walks goes on to its target.
            }
            Do("Display.SetPos", figure->handle, place.x, place.y);
            figure->height.Set(ground_, false);  // A skill may have left it at the height of the last map.
        }
    }

    void Walk() {
        Figure* figure = Any([](const Figure& f) { return IsOnMap(f) && !f.isSunk && IsReady(f); });
        if (figure == nullptr) {
            return;
        }
        // The y of a place is the z of the world, here and wherever a place is compared.
        const runtime::Vec2 target = AnyPlace();
        const auto path =
            Do<std::vector<runtime::Vec3>>("Engine.Go", figure->handle, target.x, 0, target.y, 2 + Below(8), 0.1f);
        // Without a path nothing changes in the model. With one, its last point counts, which need
        // not be the requested target.
        if (!path.empty()) {
            SetPlace(*figure, {path.back().x, path.back().z});
            figure->height.Set(ground_, IsFree(*figure));
            // The callback of a walk that is replaced may still come, and it has the same name as
            // the new one. So the old entry moves to allowed_ first, and then exactly one is due.
            Excuse("arrived", figure->number);
            Expect("arrived", figure->number);
        }
    }

    void Stop() {
        if (Figure* figure = Any([](const Figure& f) { return f.mount == nullptr; })) {
            Do("Display.StopMove", figure->handle);
            // Where it stops depends on the frame, so the place is left open, and the next
            // comparison takes the one it sees.
            figure->place.reset();
            Excuse("arrived", figure->number);
        }
    }

    /// Shows a figure on a photo stage, from where it does not return to the map.
    void PutOnStage() {
        if (Figure* figure = Any([this](const Figure& f) { return IsOnMap(f) && IsFree(f); })) {
            Do("Photos.SetDisplayObject", 0, figure->handle, 0);
            // The number is asked from the client, and all riders get the same world. As long as
            // it is not 0, IsOnMap and IsInWorld keep the figure out of walks and skills.
            const int world = Eval<int>("Photos.GetStageWorldType(0)");
            for (Figure* rider = figure; rider != nullptr; rider = RiderOf(*rider)) {
                SetWorld(*rider, world);
            }
            figure->place = {0, 0};
            figure->height.Set(0, IsFree(*figure));
            Excuse("arrived", figure->number);
        }
    }

    void Resize() {
        if (Figure* figure = Any()) {
            // The sizes are 0.5, 1, 1.5 and 2. A float holds them exactly, so Compare can test the
            // scale for equality.
            figure->size = static_cast<float>(1 + Below(4)) / 2;
            Do("Display.SetSize", figure->handle, figure->size);
        }
    }

    void Paint() {
        // Compare returns before the colors of a damaged figure, and a sunk one must keep its
        // alpha of 0 until Revive.
        if (Figure* figure = Any([](const Figure& f) { return f.body != kDamaged && !f.isSunk; })) {
            const float value = static_cast<float>(Below(3)) / 2;
            if (Below(2) == 0) {
                Do("Display.ForceSetAlpha", figure->handle, value);
                figure->color.w = value;
            } else {
                Do("Display.SetVecColor", figure->handle, value, 1, 1);
                figure->color.x = value;
            }
        }
    }

    void Mount() {
        Figure* rider = Any([](const Figure& f) { return !f.isSunk; });
        // Carries is also true for the rider himself, so nobody mounts himself or one that he
        // carries. If A rides B and B rides C, then C can mount neither of them. A ring would let
        // Carrier and IsFree recurse without end. The test for null is needed because the
        // condition runs even if no rider was found.
        Figure* mount = Any([&](const Figure& f) {
            return !f.isSunk && rider != nullptr && !Carries(*rider, &f) && RiderOf(f) == nullptr;
        });
        if (mount != nullptr) {
            Do("Display.AddRefObject", mount->handle, rider->handle, kSaddle, Below(2) == 0);
            rider->mount = mount;
            // This has to precede SetShown: as the rider is not seated yet, the mount's visibility
            // is added to what was possible for him and does not replace it.
            rider->isSeated = false;
            for (const bool show : mount->isShown.possible) {  // A mount shows or hides its rider when he sits down.
                SetShown(*rider, show, show == *mount->isShown.possible.begin());
            }
            // Those above the rider come along into the mount's world. The first possible world
            // replaces theirs, and further ones are added.
            for (Figure* other = rider; other != nullptr; other = RiderOf(*other)) {
                for (const int world : mount->world.possible) {
                    SetWorld(*other, world, world == *mount->world.possible.begin());
                }
            }
            Excuse("arrived", rider->number);
            if (!IsFree(*mount)) {
                LetStand(*rider);
            }
        }
    }

    void Dismount() {
        if (Figure* rider = Any([](const Figure& f) { return f.mount != nullptr; })) {
            Do("Display.RemoveRefObject", rider->mount->handle, rider->handle);
            // From here to the end the rider still has his mount in the model, because IsFree,
            // IsSettled and Carrier find it through that pointer. It is cleared last.
            if (!IsSettled(*rider) || !IsFree(*rider->mount)) {  // A skill may have hidden both of them.
                SetShown(*rider, true, false);
                SetShown(*rider, false, false);
                for (Figure* other = rider; other != nullptr; other = RiderOf(*other)) {
                    other->world.possible = other->world.recent;
                }
            }
            rider->place.reset();
            // He is left at the height of the one that carried them all, or he is put on the
            // ground, so both stay possible.
            rider->height = Carrier(*rider).height;
            rider->height.Set(ground_, false);
            // IsFree asks the mount too, but only while he sits on it. The answer is stored here,
            // so that a skill of the mount still counts for him until the next comparison.
            rider->isBusy = !IsFree(*rider);
            if (rider->isBusy) {  // A skill of the mount that has not begun does not change the rider's pose.
                rider->pose.possible = rider->pose.recent;
            }
            rider->mount = nullptr;
        }
    }

    void Dress() {
        // Only the dolls with marks up to kRed are built with separate parts and a hand; the beast
        // has one single part.
        Figure* figure = Any([](const Figure& f) { return f.body <= kRed; });
        if (figure == nullptr) {
            return;
        }
        // Suit 0 takes the part off, 1 to 3 are dolls whose parts count, 4 is the beast and 5 the
        // damaged model.
        const int part = Below(std::size(kParts)), suit = Below(kDamaged + 1);
        Expected<int>& worn = figure->clothes[part];
        if (suit == 0) {
            Do("Display.RemoveEquipment", figure->handle, kFirstPart + part);
            worn.Set(figure->body);
        } else {
            Do("Display.ChangeEquipment", figure->handle, Quoted("doll" + std::to_string(suit)), kFirstPart + part,
               Below(2) == 0);
            if (suit <= kRed) {
                worn.Set(suit);
            } else {
                // If a plain figure gets doll2 and then doll4 in the same slot, possible was {2}
                // and becomes {1, 2}, since the second request may have displaced the first.
                worn.possible = worn.recent;  // The beast has no such part, so this changes nothing either.
            }
        }
    }

    void Arm() {
        if (Figure* figure = Any([](const Figure& f) { return f.body <= kRed; })) {
            const std::string weapon = kWeapons[Below(std::size(kWeapons))];
            // erase tells whether the figure had the weapon, so the same choice detaches it or
            // attaches it, and no weapon is in the list twice.
            if (figure->weapons.erase(weapon) != 0) {
                Do("Display.DetachObject", figure->handle, kHand, Quoted(weapon));
            } else {
                Do("Display.AttachByInfo", figure->handle, kHand, Quoted(weapon), false, 1, true, 0, 0, 0,
                   Below(2) == 0);
                figure->weapons[weapon] = true;
            }
        }
    }
    void ShowWeapon() {
        if (Figure* figure = Any([](const Figure& f) { return !f.weapons.empty(); })) {
            // A reference into the map, so the flip changes the model too. It is the first weapon
            // by name, not a random one.
            auto& [weapon, isShown] = *figure->weapons.begin();
            isShown = !isShown;
            Do("Display.SetAttachVisible", figure->handle, kHand, Quoted(weapon), isShown);
        }
    }

    void PassEvent() {
        struct Event {
            int id;
            const char* pose;  // that follows
        };
        // Events 7 and 6 loop and have no end. 4 ends but leaves the figure lying, and after 2, 3
        // and 5 it stands again, so that is the pose to be seen at rest.
        static constexpr Event kEvents[] = {{7, "run"}, {2, "stand"}, {3, "stand"},
                                            {4, "die"}, {5, "stand"}, {6, "ride"}};
        Figure* figure = Any([](const Figure& f) { return f.body != kDamaged; });
        if (figure == nullptr) {
            return;
        }
        if (Below(3) == 0) {
            Do("Display.ReSetEvent", figure->handle, -1);
            SetPose(*figure, "stand");
            return;
        }
        // The beast gets only the first event, the run.
        const Event& event = kEvents[figure->body == kBeast ? 0 : Below(std::size(kEvents))];
        const bool loops = event.id >= 6, stays = event.id == 4;
        // One that lies already only falls again, and the new callback is not used.
        const bool goesOn = stays && figure->mayLie;
        Do("Pass", figure->handle, event.id, figure->number, stays);
        // SetPose excuses the end of the former event, so the new end may be expected only after
        // it. It also sets mayLie, which goesOn had to read before.
        SetPose(*figure, event.pose);
        if (!loops && !goesOn) {
            Expect("ended", figure->number);
        }
        if (goesOn) {
            allowed_.insert(Name("ended", figure->number));
        }
        // The same event of the mount, which the rider plays too, goes on without the new callback.
        if (!IsFree(*figure) || (figure->mount != nullptr && MayEnd(*figure->mount))) {
            Excuse("ended", figure->number);
        }
    }

    /// Whether the figure may play an event that ends.
    bool MayEnd(const Figure& figure) const {
        // An excused callback may still come, so the event behind it may still end and change the
        // pose.
        const std::string ended = Name("ended", figure.number);
        return due_.contains(ended) || allowed_.contains(ended);
    }
    /// Whether no event can replace an animation that is requested now. One begins in a later frame than it is passed,
    /// its end lets the figure stand, and a mount passes its events on to the rider.
    bool ArePosesCertain(const Figure& figure) const {
        return !MayEnd(figure) && (figure.mount == nullptr || !MayEnd(*figure.mount)) && IsFree(figure) &&
               runtime::Time::FrameNumber() > figure.eventFrame + 2;
    }
    void PlayAnimation() {
        if (Figure* figure = Any([](const Figure& f) { return f.body != kDamaged; })) {
            const bool force = Below(2) == 0;  // Without it, a held pose of this animation stays.
            Do("Display.PlayAnim", figure->handle, 7, 0.1f, force);
            // If an event may still take over, the run is only added to the possible poses.
            figure->pose.Set("run", force && ArePosesCertain(*figure));
            // Interrupt needs this: a looping event that is passed again may leave the requested
            // animation in place.
            figure->isPosed = true;
        }
    }
    void HoldPose() {
        if (Figure* figure = Any([](const Figure& f) { return f.body != kDamaged; })) {
            Do("Display.SetAnimationPercent", figure->handle, 7, 0.5f);
            // PlayedBy finds no enabled state with a weight for a held pose, hence the name
            // "none".
            figure->pose.Set("none", ArePosesCertain(*figure));
            figure->isPosed = true;
        }
    }

    void Cast() {
        static constexpr const char* kSkills[] = {"ember", "frost", "thunder"};
        Figure* caster = Any([](const Figure& f) { return f.body <= kRed && IsInWorld(f) && IsReady(f); });
        // The target may be the caster himself. Whoever can cast also fits here, so the test of
        // the caster below covers the target too.
        Figure* target = Any([](const Figure& f) { return IsInWorld(f) && IsReady(f); });
        if (caster == nullptr) {
            return;
        }
        // The skill that is added below makes the caster busy. So his freedom is read, and his new
        // pose set, before that; and SetPose thereby excuses only the "cast" of his earlier
        // skills.
        const bool isFree = IsFree(*caster);
        SetPose(*caster, "stand");
        Skill& skill = skills_.emplace_back(Skill{++created_, caster->number, target->number});
        // Riders have no place of their own on the map, so the positions are read from those that
        // carry them.
        skill.handle = Do<uint32_t>("Cast", Quoted(kSkills[Below(std::size(kSkills))]), caster->handle, target->handle,
                                    Carrier(*caster).handle, Carrier(*target).handle, skill.number);
        Expect("hit", skill.number);
        Expect("over", skill.number);
        Expect("cast", skill.number);
        if (!isFree) {
            Excuse("cast", skill.number);
        }
        constexpr float kFar = 20;  // Every skill ends after 5.1 s, also while something still flies to the target.
        if (Length(PositionOf(*target) - PositionOf(*caster)) > kFar) {
            Excuse("hit", skill.number);
        }
    }
    void CastTrack() {
        // A knock-back ends at the height of the other figure, so no one may have sunk.
        const auto canTakePart = [](const Figure& f) { return IsInWorld(f) && !f.isSunk && IsReady(f); };
        Figure* caster = Any([&](const Figure& f) { return f.body <= kRed && canTakePart(f); });
        Figure* target = Any(canTakePart);
        if (caster == nullptr) {
            return;
        }
        Skill& skill = skills_.emplace_back(Skill{++created_, caster->number, target->number, true});
        skill.handle = Do<uint32_t>("Cast", kFirstSkill + Below(2 * std::size(kTracks)), caster->handle, target->handle,
                                    Carrier(*caster).handle, Carrier(*target).handle, skill.number);
        // Only the end is certain for a skill with a single track. Hits and the end of the cast
        // depend on the track, so they go to allowed_ at once.
        Expect("over", skill.number);
        for (const char* kind : {"hit", "hit", "cast"}) {
            allowed_.insert(Name(kind, skill.number));
        }
        for (Figure* figure : {caster, target}) {  // It may move them, and ends at the height at which it began.
            figure->place.reset();
            // Each height since the last comparison is possible again, since the skill may begin
            // before or after a change of the map.
            figure->height.possible = figure->height.recent;
            Excuse("arrived", figure->number);
            LetStand(*figure);
            // The riders of a mount that the skill has hidden for a while appear with it, or stay hidden like it.
            for (Figure* rider = RiderOf(*figure); rider != nullptr; rider = RiderOf(*rider)) {
                for (const bool show : {true, *figure->isShown.possible.begin()}) {
                    rider->isShown.Set(show, false);
                }
            }
        }
    }
    /// A skill lets the target fade and sink into the ground, until the scripts place and show it again.
    void Wither() {
        Figure* target =
            Any([this](const Figure& f) { return f.body != kDamaged && IsOnMap(f) && IsFree(f) && f.wasSeen; });
        // A rider would sink too, and the client keeps the hero on the ground, so neither fits the
        // model of a sunk figure.
        if (target == nullptr || RiderOf(*target) != nullptr || target->number == hero_) {
            return;
        }
        // The figure is its own caster in the call, but the model notes 0, so that BreakOff passes
        // over this skill. movesTarget still keeps the figure from being free.
        Skill& skill = skills_.emplace_back(Skill{++created_, 0, target->number, true});
        skill.handle = Do<uint32_t>("Cast", Quoted("wither"), target->handle, target->handle, target->handle,
                                    target->handle, skill.number);
        Expect("over", skill.number);
        target->place.reset();
        Excuse("arrived", target->number);
        target->color.w = 0;
        // Its height is no longer compared, and most actions that would move or paint it pass over
        // it until Revive.
        target->isSunk = true;
    }
    void Revive() {
        // IsFree is false while the withering is in skills_, which only a comparison or a restart
        // empties. So the figure is seen faded at least once before it is shown again.
        if (Figure* figure = Any([this](const Figure& f) { return f.isSunk && IsOnMap(f) && IsFree(f); })) {
            figure->place = AnyPlace();
            figure->color.w = 1;
            figure->isSunk = false;
            figure->height.Set(ground_);
            Do("Display.SetPos", figure->handle, figure->place->x, figure->place->y);
            Do("Display.ForceSetAlpha", figure->handle, 1);
        }
    }
    // Breaks off the latest skill. Its record stays in skills_, so its caster counts as busy until
    // the next comparison.
    void BreakOff() {
        if (!skills_.empty() && skills_.back().caster != 0) {  // Withering may not have begun.
            Do("Skills.DeleteElementCombine", skills_.back().handle, true);
            Excuse(skills_.back());
            const int caster = skills_.back().caster;
            for (Figure& figure : figures_) {  // The skill may not have begun to change these poses.
                if (figure.number == caster || (figure.mount != nullptr && figure.mount->number == caster)) {
                    figure.pose.possible = figure.pose.recent;
                }
            }
        }
    }

    void ChooseHero() {
        if (Figure* figure = Any(&IsOnMap)) {
            Do("Engine.SetVIPObject", figure->handle);
            // The number is kept instead of a pointer. If the hero is deleted, it simply matches
            // no figure, as numbers are not used twice.
            hero_ = figure->number;
            figure->height.Set(ground_);  // The client keeps the hero there in every frame.
            LetHeroAct();
        }
    }
    void PlayCut() {
        static constexpr const char* kCuts[] = {"duel", "duel", "haunted", "torn"};
        const int number = ++created_;
        const std::string cut = kCuts[Below(std::size(kCuts))];
        // The errors stay in the log until Compare clears them, so only a higher count than before
        // the call shows that this one was refused.
        const auto refusals = [this] {
            return std::ranges::count_if(
                Errors(), [](const std::string& error) { return error.find("无法播放新剧情") != std::string::npos; });
        };
        const auto before = refusals();
        Do("Play", Quoted(cut), number);
        if (refusals() > before) {
            return;  // It is refused during another, which tells the scripts nothing.
        }
        // The damaged file does not begin, but its end is told all the same.
        if (cut != "torn") {
            Expect("begun", number);
        }
        Expect("done", number);
        cuts_.push_back(number);
        LetHeroAct();
    }
    // Called when a hero is chosen and when a cut scene starts, since either can come first. His
    // pose is then uncertain, and he is busy until the next comparison.
    void LetHeroAct() {
        for (Figure& figure : figures_) {
            if (!cuts_.empty() && figure.number == hero_) {
                figure.isBusy = true;
                LetStand(figure);
            }
        }
    }
    void StopCut() {
        Do("Cuts.StopCutScene", true);
        // One that is stopped early may not have begun, but its "done" remains due.
        for (const int cut : cuts_) {
            Excuse("begun", cut);
        }
    }

    void GoToMap() {
        const int map = 3 + Below(2);
        Do("Engine.GoToMap", map, 16, 0, 16);
        EnterMap(map);
    }
    void EnterMap(int map) {
        ground_ = map == kHighMap ? 2 : 0;
        for (Figure& figure : figures_) {
            // recent also finds a figure that was put on a stage since the last comparison. As it
            // is not on the map any more, the new height is only added for it.
            if (figure.world.recent.contains(0)) {
                figure.height.Set(ground_, IsFree(figure) && IsOnMap(figure));
            }
        }
    }

    void Restart() {
        Do("Engine.UnloadCurrentScene");
        Do("luaBridge.EngineBridge.CommonBridge.ReloadProcess", false);
        // The old process goes down over several frames. Only then can the count of displays be
        // checked and the script be loaded again.
        RunUntil([] { return ZUroz::FirstMeet::IsDestory; });
        RunFrames(3);
        EXPECT_EQ(ObjectSingleton::Inst->DisplayObjectQzNums(), 0);
        BeginScripts();
    }

    void FreeMemory() {
        // The model stays as it is: freed memory must not change anything that is seen.
        Step("low memory");
        runtime::FrameLoop::ReportLowMemory();
    }

    /// Lets the scripts do something to a figure at the moment in which they are told something.
    void React() {
        Figure* figure = Any();
        if (figure == nullptr || due_.empty()) {
            return;
        }
        // Only callbacks that are due can be a cause, so the reaction will normally run before the
        // next comparison.
        const std::string cause = *std::next(due_.begin(), Below(static_cast<int>(due_.size())));
        const std::string handle = std::to_string(figure->handle);
        const int number = figure->number;
        std::string code;
        // The same change for the model as the code makes in Lua. HearTold applies it when it
        // learns that the callback has come.
        std::function<void(Figure&)> change;
        switch (Below(6)) {
            case 0:
                code = "Display.DeleteDisplayObject(" + handle + ")";
                change = [this](Figure& f) { Forget(f); };
                break;
            case 1:
                code = "Display.SetShow(" + handle + ", false)";
                change = [this](Figure& f) { SetShown(f, false); };
                break;
            case 2:
                code = "Display.SetShow(" + handle + ", true)";
                change = [this](Figure& f) { SetShown(f, true); };
                break;
            case 3:
                // The callback id is 0, so there is no end to expect.
                code = "Display.PassEvent(" + handle + ", 7, 0, -1, 0, 0)";
                change = [this](Figure& f) { SetPose(f, "run"); };
                break;
            case 4:
                code = "Engine.GoToMap(4, 16, 0, 16)";
                change = [this](Figure&) { EnterMap(kHighMap); };
                break;
            case 5:
                code = "Display.ChangeEquipment(" + handle + ", 'doll2', 17, false)";
                // Slot 17 is kFirstPart, so index 0. For a beast or a damaged figure the entry
                // changes too, but Compare does not read it there.
                change = [](Figure& f) { f.clothes[0].Set(kBlue); };
                break;
        }
        Step("on \"" + cause + "\": " + code);
        // The figure may be gone when the callback comes, so the Lua code asks first whether the
        // handle still stands for something.
        RunLua("reactions['" + cause + "'] = function() if not Display.isNullObj(" + handle + ") then " + code +
               " end end");
        // A second reaction to the same cause replaces the first one here as it does in Lua.
        reactions_[cause] = {number, change};
    }

    void Compare() override {
        Rest();
        EXPECT_THAT(due_, testing::IsEmpty()) << "These callbacks have not come.";
        // Emptied even if something was missing, so that the next comparison does not report it
        // again. The skills may go only now, after Rest, because until then they make figures
        // busy.
        due_.clear();
        allowed_.clear();
        skills_.clear();
        cuts_.clear();
        EXPECT_EQ(ElementCombineSingleton::AllowElementCombineNums(), 0);
        if (figures_.empty()) {
            CompareEmptyWorld();
            // crowd_ starts again at 0 only when everybody is gone.
            crowd_ = 0;
        }
        CompareLimit();
        for (Figure& figure : figures_) {
            SCOPED_TRACE("figure " + std::to_string(figure.handle));
            Compare(figure);
            // By now everybody had the time to sit down, so from here on the mount's visibility
            // and events are certain for the rider.
            figure.isSeated = figure.mount != nullptr;
            figure.isBusy = false;
            figure.wasSeen = true;
        }
        for (const std::string& error : Errors()) {
            EXPECT_TRUE(IsExpected(error)) << error;
        }
        log.Clear();
    }

private:
    static bool IsExpected(const std::string& error) {
        // A part of the message is enough. "5000900" thus covers both damaged clips, 50009003 and
        // 50009005.
        static constexpr const char* kExpected[] = {
            "doll5", "20009005", "torn", "145000033", "5000900",  // damaged files
            "GetMVPObject = 0",                                   // a cut scene without a hero
            "装备资源为空",                                       // clothes for a damaged model
            "have not the bone",                                  // a mount without a saddle
            "正在播放剧情",                                       // a cut scene during another
            // This asks to dismount riders before they or their mount are deleted, but deleting them works.
            "被挂接的形象不能直接销毁"};
        return std::ranges::any_of(kExpected, [&](const char* text) { return error.find(text) != std::string::npos; });
    }

    /// Waits until nothing moves and everything that is due has been told, but at most for a minute.
    void Rest() {
        const auto walks = [](const Figure& f) { return Ask("Display.IsInPathing", f); };
        const auto isBusy = [&] {
            return !due_.empty() || ElementCombineSingleton::AllowElementCombineNums() != 0 ||
                   Eval<bool>("Cuts.IsInCutSceneMode()") || std::ranges::any_of(figures_, walks);
        };
        // HearTold has to run inside the loop, since due_ becomes empty only there. At most 300
        // steps of 10 frames are taken.
        for (int frame = 0; frame < 3000 && isBusy(); frame += 10) {
            RunFrames(10);
            HearTold();
        }
        // The loop does not wait for callbacks that are only allowed. These frames give them and
        // the last movements time before Compare drops the lists.
        RunFrames(150);
        HearTold();
    }
    void HearTold() {
        for (const std::string& name : Eval<std::vector<std::string>>("TakeTold()")) {
            // If a name is in both lists, the due one is taken first, so that a single callback
            // satisfies it.
            EXPECT_TRUE(TakeOne(due_, name) || TakeOne(allowed_, name)) << "unexpected: " << name;
            // The entry leaves the map before its change runs, because Forget erases from
            // reactions_ itself.
            if (const auto reaction = reactions_.extract(name)) {
                for (Figure& figure : figures_) {
                    if (figure.number == reaction.mapped().figure) {
                        reaction.mapped().change(figure);
                        // The change may be Forget, which erases this entry of the list, so the
                        // loop must not go on from it.
                        break;
                    }
                }
            }
        }
    }

    void Compare(Figure& figure) const {
        const DisplayObjectQz* display = ObjectSingleton::Inst->GetDisplayObject(figure.handle);
        ASSERT_NE(display, nullptr);
        const runtime::Node* node = display->GetNode();
        ASSERT_NE(node, nullptr);
        const runtime::Vec3 position = node->Transform().Position();
        if (figure.mount != nullptr) {
            const DisplayObjectQz& mount = *ObjectSingleton::Inst->GetDisplayObject(figure.mount->handle);
            // A mount without a saddle carries its rider at its own node.
            const runtime::Node* saddle = mount.GetNode()->Child("bip001/v_ride_link");
            EXPECT_TRUE(node->IsBelow(saddle != nullptr ? *saddle : *mount.GetNode()));
            EXPECT_EQ(node->Transform().LocalPosition(), runtime::Vec3{});
        } else {
            if (!figure.isSunk && IsInWorld(figure)) {  // A hero stays at the height of the map also on a photo stage.
                figure.height.Compare(position.y, "height");
            }
            // The first comparison after an unknown movement adopts the position; later ones
            // demand that the figure stays there.
            if (!figure.place) {
                figure.place = {position.x, position.z};
            }
            EXPECT_NEAR(position.x, figure.place->x, 0.01f);
            EXPECT_NEAR(position.z, figure.place->y, 0.01f);
        }
        EXPECT_EQ(node->Transform().LocalScale().x, figure.size);
        const bool isShielded = IsShielded(figure);
        // A rider is not counted for himself, so he must be hidden exactly when his mount is.
        EXPECT_EQ(isShielded, figure.mount != nullptr ? IsShielded(*figure.mount) : display->bShield());
        // Only worlds that are possible are tried. If none fits, WorldOf gives -1, which is not
        // among them, and the comparison fails.
        figure.world.Compare(WorldOf(*node, figure.world.possible), "world");
        if (figure.body == kDamaged) {
            EXPECT_EQ(node->GetBelow<runtime::Renderer>(true)->MeshToDraw(), nullptr);
            return;
        }

        const runtime::Node& hip = *node->Child("bip001");
        const std::string pose = PlayedBy(*node);
        figure.pose.Compare(pose, "pose");
        if (figure.body == kBeast) {
            CompareShown(figure, *node->Child("hide"), isShielded);
            CompareColor(*node->Child("hide"), figure.color);
            return;
        }
        if (pose != "none") {
            // The name of a state does not prove that its clip moves the bones, so the height of
            // the hip is checked as well. A held pose is left out, as it stops on the way.
            const float height = pose == "die" ? 0.18f : pose == "ride" ? 0.08f : 0.8f;
            EXPECT_NEAR(hip.Transform().LocalPosition().y, height, 0.06f) << pose;
        }
        for (std::size_t i = 0; i < std::size(kParts); ++i) {
            constexpr int kVerticesOfABox = 24;
            const runtime::Node& part = *node->Child(kParts[i]);
            const int vertices = part.Get<runtime::SkinnedRenderer>()->SharedMesh()->VertexCount();
            CompareColor(part, figure.color);
            // A blue part has two boxes with 48 vertices, and 48 / 24 gives the mark 2.
            figure.clothes[i].Compare(vertices / kVerticesOfABox, kParts[i]);
            CompareShown(figure, part, isShielded);
        }
        std::set<std::string> seen, expected;
        for (const runtime::Node* weapon : hip.Child("body/arm_r/forearm_r/v_weapon_r")->Children()) {
            if (IsSeen(*weapon)) {
                seen.insert(weapon->Name());
            }
        }
        for (const auto& [weapon, isShown] : figure.weapons) {
            // CompareShown has already run for the parts, so for a figure that is not shielded
            // only the visibility that was seen is left in isShown.
            if (isShown && !isShielded && figure.isShown.possible.contains(true) && weapon != "doll5") {
                expected.insert(weapon);
            }
        }
        EXPECT_EQ(seen, expected) << "in the hand";
    }
    /// A figure beyond the limit is not drawn, whatever is requested of it.
    static void CompareShown(Figure& figure, const runtime::Node& part, bool isShielded) {
        // While the figure is shielded, its requested visibility cannot be seen, so isShown keeps
        // all its possibilities for a later comparison.
        if (isShielded) {
            EXPECT_FALSE(IsSeen(part)) << part.Name();
        } else {
            figure.isShown.Compare(IsSeen(part), part.Name());
        }
    }
    /// Somebody is hidden only if there is no room, or if the crowd has been too large and nobody is revealed again.
    void CompareLimit() const {
        int counted = 0, hidden = 0;
        ObjectSingleton::Inst->ForEachDisplay([&](const DisplayObjectQz& display) {
            counted += display.IsSubjectToQuota();
            hidden += display.bShield();
            // Nobody who is important or outside the quota may be hidden by the limit.
            EXPECT_FALSE(display.bShield() && (display.ImportantDisplayObject() || !display.IsSubjectToQuota()));
        });
        EXPECT_EQ(ObjectSingleton::s_ShieldStrategyCount, counted);
        EXPECT_EQ(ObjectSingleton::Inst->ShieldCount(), hidden);
        if (hidden > 0) {
            // With automatic revealing, four counted figures must remain visible: 6 counted and 2
            // hidden is right, 6 and 3 is not. Without it, it is enough that there have been five
            // at some time, as 5 - 1 reaches the limit.
            EXPECT_GE(ObjectSingleton::s_bAutoUnshield ? counted - hidden : static_cast<int>(crowd_) - 1, kLimit);
        }
    }
    /// After everybody has left, only a template of each suit and parked scenery remain.
    void CompareEmptyWorld() {
        // Caches may keep objects of figures that have left, so they are asked to give them up
        // before the count.
        runtime::FrameLoop::ReportLowMemory();
        RunFrames(2);
        const ObjectSingleton& registry = *ObjectSingleton::Inst;
        EXPECT_EQ(registry.DisplayObjectQzNums() + registry.WaitingDisplayNums() + registry.GetDynamicObjectsNums() +
                      registry.ObjectCacheNums(),
                  0);
        std::vector<std::string> added;
        // Both sides are sorted multisets, so a second root with a known name counts as added. The
        // test below accepts each listed name only once.
        std::ranges::set_difference(Roots(), emptyWorld_, std::back_inserter(added));
        EXPECT_THAT(added, testing::IsSubsetOf({"SceneBuffer", "doll1", "doll2", "doll3", "doll4"}));
    }
    static std::multiset<std::string> Roots() {
        std::multiset<std::string> names;
        for (const runtime::Scene* scene : runtime::Scene::All()) {
            for (const runtime::Node* root : scene->Roots()) {
                names.insert(root->Name());
            }
        }
        return names;
    }
    /// The first of these worlds whose camera sees all parts of the node, or -1.
    static int WorldOf(const runtime::Node& node, const std::set<int>& worlds) {
        // The worlds are tried in ascending order, that of the map first. A node without any
        // renderer would match the first one.
        for (const int world : worlds) {
            const auto& camera = RenderSingleton::Inst->GetCameraWorld(static_cast<eWorldType>(world));
            if (std::ranges::all_of(node.GetAllBelow<runtime::Renderer>(true), [&](const runtime::Renderer* part) {
                    return (camera->GetCamera()->cullingMask & (1u << part->GetNode().Layer())) != 0;
                })) {
                return world;
            }
        }
        return -1;
    }
    static bool IsShielded(const Figure& figure) {
        return ObjectSingleton::Inst->GetDisplayObject(figure.handle)->_GetInnerObject()->IsShield();
    }
    // No renderer, a disabled one and an inactive node all count as not seen.
    static bool IsSeen(const runtime::Node& part) {
        const auto* renderer = part.GetBelow<runtime::Renderer>(true);
        return renderer != nullptr && renderer->Enabled() && renderer->GetNode().ActiveInTree();
    }
    static void CompareColor(const runtime::Node& part, runtime::Vec4 expected) {
        const auto color = part.Get<runtime::Renderer>()->SharedMaterial()->Vector(runtime::Shader::Id("_Color"));
        EXPECT_EQ(color.x, expected.x) << part.Name();
        EXPECT_NEAR(color.w, expected.w, 0.001f) << part.Name();
    }
    /// The animation that is seen on the node.
    static std::string PlayedBy(const runtime::Node& node) {
        // The enabled state with the largest weight wins, and the earlier one if two are equal.
        // States of weight 0 do not count.
        std::string playing = "none";
        float weight = 0;
        for (const auto& state : node.Get<runtime::ClipPlayer>()->States()) {
            if (state->enabled && state->weight > weight) {
                weight = state->weight;
                playing = state->name;
            }
        }
        return playing;
    }

    /// Calls a Lua function and notes that.
    template <class Result = void, class... Arguments>
    Result Do(const std::string& function, const Arguments&... arguments) {
        std::ostringstream call;
        // Without boolalpha, false would be written as 0, which Lua takes for true.
        // Do("Display.SetShow", 7, false) becomes "Display.SetShow(7, false)". The separator is
        // empty only for the first argument.
        call << std::boolalpha << function << "(";
        [[maybe_unused]] const char* separator = "";
        ((call << std::exchange(separator, ", ") << arguments), ...);
        call << ")";
        // Noted before it runs, so that a call that does not return is among the steps.
        Step(call.str());
        if constexpr (std::is_void_v<Result>) {
            RunLua(call.str());
        } else {
            return Eval<Result>(call.str());
        }
    }
    // Nothing is escaped, so the text must not contain an apostrophe or a backslash.
    static std::string Quoted(const std::string& text) { return "'" + text + "'"; }
    static bool Ask(const std::string& function, const Figure& figure) {
        return Eval<bool>(function + "(" + std::to_string(figure.handle) + ")");
    }
    /// False for one on a photo stage.
    static bool IsInWorld(const Figure& figure) { return figure.world.possible == std::set{0}; }
    static bool IsOnMap(const Figure& figure) { return figure.mount == nullptr && IsInWorld(figure); }
    static bool IsReady(const Figure& figure) { return Ask("Display.IsInited", figure); }
    static runtime::Vec3 PositionOf(const Figure& figure) {
        return Eval<runtime::Vec3>("Display.GetPosValue(" + std::to_string(Carrier(figure).handle) + ", 0, 0, 0)");
    }
    /// A walk ends one frame after the figure has reached its target.
    static bool HasArrived(const Figure& figure) {
        const runtime::Vec3 at = PositionOf(figure);
        // Equality is meant here: the end of a walk is the last point of its path. A figure with
        // an open place has not arrived.
        return figure.place && at.x == figure.place->x && at.z == figure.place->y;
    }

    // Whole numbers from 4 to 28, well inside the walkable square between 1 and 31.
    runtime::Vec2 AnyPlace() { return {static_cast<float>(4 + Below(25)), static_cast<float>(4 + Below(25))}; }
    template <class Fits>
    Figure* Any(Fits fits) {
        std::vector<Figure*> found;
        for (Figure& figure : figures_) {
            if (fits(figure)) {
                found.push_back(&figure);
            }
        }
        // Every fitting figure is equally likely. Below is not called for an empty list, and the
        // pointer holds until Forget removes that figure.
        return found.empty() ? nullptr : found[Below(static_cast<int>(found.size()))];
    }
    Figure* Any() {
        return Any([](const Figure&) { return true; });
    }
    Figure* RiderOf(const Figure& mount) {
        // The first match is the only one, since Mount passes over figures that already have a
        // rider.
        for (Figure& figure : figures_) {
            if (figure.mount == &mount) {
                return &figure;
            }
        }
        return nullptr;
    }
    static bool Carries(const Figure& mount, const Figure* other) {
        // Follows the mounts downwards from the other figure, and is also true if both are the
        // same.
        return other != nullptr && (other == &mount || Carries(mount, other->mount));
    }
    /// The figure that carries this one and all those between them.
    static const Figure& Carrier(const Figure& figure) {
        return figure.mount != nullptr ? Carrier(*figure.mount) : figure;
    }
    /// Whether nobody below the figure is about to mount.
    static bool IsSettled(const Figure& figure) {
        return figure.mount == nullptr || (figure.isSeated && IsSettled(*figure.mount));
    }

    void SetWorld(Figure& figure, int world, bool isCertain = true) {
        figure.world.Set(world, isCertain);
        for (const Skill& skill : skills_) {
            if (world != 0 && skill.target == figure.number) {
                Excuse("hit", skill.number);  // What flies towards the figure may not reach it on a photo stage.
            }
        }
    }
    void SetPlace(Figure& figure, runtime::Vec2 place) const {
        // What a skill or a cut scene moves may end elsewhere, so its place stays open.
        figure.place = IsFree(figure) ? std::optional(place) : std::nullopt;
    }
    /// Everybody above the figure is shown or hidden with it, also at the end of a skill that has hidden the figure.
    void SetShown(Figure& figure, bool show, bool isCertain = true) {
        // A mount that is not reached yet, or that is busy, may still show or hide its rider after
        // this request. Then the new value is only one of several.
        isCertain = isCertain && IsSettled(figure) && (figure.mount == nullptr || IsFree(*figure.mount));
        for (Figure* rider = &figure; rider != nullptr; rider = RiderOf(*rider)) {
            rider->isShown.Set(show, isCertain);
        }
    }
    /// The figure's rider takes the pose too, but not his own rider.
    void SetPose(Figure& figure, const std::string& pose) {
        Interrupt(figure, pose, true);
        if (Figure* rider = RiderOf(figure)) {
            // A rider who may not sit yet might miss the event, so his former pose stays possible.
            Interrupt(*rider, pose, rider->isSeated);
        }
    }
    /// A skill or a cut scene may leave the figure standing, and its rider too.
    void LetStand(Figure& figure) {
        Interrupt(figure, "stand", false);
        if (Figure* rider = RiderOf(figure)) {
            Interrupt(*rider, "stand", false);
        }
    }
    void Interrupt(Figure& figure, const std::string& pose, bool isCertain) {
        const int frame = runtime::Time::FrameNumber();
        // The former frame is compared while this one is stored, so this is true from the second
        // request in a frame on.
        const bool isSecond = std::exchange(figure.eventFrame, frame) == frame;
        // An event that is passed again goes on, and leaves an animation that was requested in the meantime.
        const bool mayGoOn = pose != "stand" && figure.isPosed;
        const bool isKnown = figure.body != kBeast || pose == "stand" || pose == "run";  // It has no others.
        const bool isReplaced = isCertain && isKnown && !mayGoOn && IsFree(figure);
        figure.pose.Set(isKnown ? pose : "stand", isReplaced);
        if (isSecond && !isReplaced) {  // The first event of this frame no longer takes effect, and this one may not.
            // If "ride" was seen, then "run" and an uncertain "stand" in one frame first leave
            // {run, stand}. Since the run may have been dropped, "ride" is added again from
            // recent.
            figure.pose.possible = figure.pose.recent;
        }
        figure.isPosed = figure.isPosed && !isReplaced;
        // Only another event that certainly takes effect ends the lying.
        figure.mayLie = pose == "die" || (figure.mayLie && !(isCertain && IsFree(figure)));
        Excuse("ended", figure.number);
        // A caster whose pose changes may be interrupted before his cast ends.
        for (const Skill& skill : skills_) {
            if (skill.caster == figure.number) {
                Excuse("cast", skill.number);
            }
        }
    }
    /// False while a skill or a cut scene may refuse or replace what the scripts let the figure or its mount do.
    bool IsFree(const Figure& figure) const {
        // skills_ keeps skills that are already over until the next comparison, so a figure counts
        // as busy longer than it may be. That only makes the model less strict.
        const auto moves = [&figure](const Skill& skill) {
            return skill.caster == figure.number || (skill.movesTarget && skill.target == figure.number);
        };
        return !figure.isBusy && std::ranges::none_of(skills_, moves) &&
               (figure.mount == nullptr || IsFree(*figure.mount));
    }

    // The inner parentheses make a std::string first; two plain character pointers cannot be
    // added.
    static std::string Name(const char* kind, int number) { return kind + (" " + std::to_string(number)); }
    void Expect(const char* kind, int number) { due_.insert(Name(kind, number)); }
    /// The callbacks of this kind may never come.
    void Excuse(const char* kind, int number) {
        // All copies of the name move, and their number is kept, so that each of them may still
        // come once.
        while (TakeOne(due_, Name(kind, number))) {
            allowed_.insert(Name(kind, number));
        }
    }
    void Excuse(const Skill& skill) {
        for (const char* kind : {"cast", "hit", "over"}) {
            Excuse(kind, skill.number);
        }
    }
    static bool TakeOne(std::multiset<std::string>& names, const std::string& name) {
        const auto found = names.find(name);
        const bool exists = found != names.end();
        if (exists) {
            // Erases by iterator, since erasing by name would remove all equal entries at once.
            names.erase(found);
        }
        return exists;
    }
    /// The figure has been deleted, and with it those that it carries.
    void Forget(Figure& figure) {
        // Those above go first, as they hold pointers to this entry and the recursion finds them
        // through these.
        if (Figure* rider = RiderOf(figure)) {
            Forget(*rider);
        }
        for (const char* kind : {"ready", "arrived", "ended"}) {
            Excuse(kind, figure.number);
        }
        for (const Skill& skill : skills_) {
            if (skill.caster == figure.number || skill.target == figure.number) {
                Excuse(skill);
            }
        }
        for (auto reaction = reactions_.begin(); reaction != reactions_.end();) {  // The next figure gets the handle.
            if (reaction->second.figure == figure.number) {
                // Removed on both sides, or the Lua code would act on whoever gets the handle
                // while the model changes nothing.
                RunLua("reactions['" + reaction->first + "'] = nil");
                reaction = reactions_.erase(reaction);
            } else {
                ++reaction;
            }
        }
        // Compared by address, so exactly this entry goes. The reference is invalid afterwards,
        // and callers must not use the figure any more.
        figures_.remove_if([&figure](const Figure& f) { return &f == &figure; });
    }

    struct Reaction {
        // The number and not a pointer, as the figure may be deleted before the callback comes.
        int figure = 0;
        std::function<void(Figure&)> change;
    };

    // A list, because mounts and local references point to entries while others are added or
    // removed.
    std::list<Figure> figures_;
    // Since everything was at rest.
    std::vector<Skill> skills_;
    std::vector<int> cuts_;
    // The callbacks that have to come before everything is at rest, and those that may.
    std::multiset<std::string> due_, allowed_;
    std::map<std::string, Reaction> reactions_;  // by the callback that causes them
    std::multiset<std::string> emptyWorld_;      // the root nodes without any figures
    // One counter for all three, incremented before use. So no two of them share a callback name,
    // and 0 is free to mean nobody.
    int created_ = 0;                            // figures, skills and cut scenes
    float ground_ = 0;
    int hero_ = 0;           // the number of the player's figure
    std::size_t crowd_ = 0;  // the most figures at a time since there were none
};

TEST_F(FiguresPlayer, SeesWhatTheModelSays) {
    Play();
}

}  // namespace
