#include <gmock/gmock.h>

#include <list>
#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <vector>

#include "elements/ElementCombineSingleton.h"
#include "fuzz/players/Player.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/animation/ClipPlayer.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/graphics/Renderer.h"

namespace {

using namespace LightQz;

/// Plays figures by the functions that scripts call.
class FiguresPlayer : public Player {
protected:
    // Each part of a model consists of as many boxes as its mark says, so that the mesh tells whose part is worn. The
    // display with the id kFirstDisplay + mark has that model.
    static constexpr int kPlain = 1, kBlue = 2, kRed = 3, kBeast = 4, kDamaged = 5, kFirstDisplay = 100;
    static constexpr const char* kParts[] = {"mod_chest", "mod_helmet", "mod_glove", "mod_leg", "mod_shoes"};
    static constexpr int kHand = 6, kSaddle = 15, kFirstPart = 17;
    static constexpr const char* kContent = R"lua(
        local function marked(mark)
            return times(mark, function(i) return box{size = {0.3, 0.3, 0.3}, at = {0, i, 0}, color = rgb(0xffffff)} end)
        end
        local function doll(mark, skeleton, names)
            local parts = {}
            for _, name in ipairs(names) do
                parts[name] = assembly{joint = "bip001", marked(mark)}
            end
            local result = figure{id = 20009000 + mark, name = "doll" .. mark, skeleton = skeleton, parts = parts}
            display{id = 100 + mark, figure = result}
            return result
        end
        local parts = {"mod_chest", "mod_helmet", "mod_glove", "mod_leg", "mod_shoes"}
        doll(1, models.guard.skeleton, parts)
        doll(2, models.guard.skeleton, parts)
        doll(3, models.guard.skeleton, parts)
        doll(4, models.stag.skeleton, {"hide"})
        local damaged = doll(5, models.guard.skeleton, parts)
        resource{id = damaged.id, name = damaged.name, type = "model", folder = "model/", extension = ".Qz",
                 plain = true, extra = 1, data = "\1\2\3"}

        local field = model{name = "field", material = "scenery",
                            box{at = {0, -0.5, 0}, size = {32, 1, 32}, color = rgb(0x70b050)}}
        map{id = 3, name = "meadow", size = 32, entrance = {16, 16},
            camera = {fieldOfView = 50, pitch = 25, distance = 10, near = 1, far = 200},
            props = {{field, 16, 16}},
            walkable = function(x, z) return x > 1 and x < 31 and z > 1 and z < 31 end}
    )lua";
    static constexpr const char* kScript = R"lua(
        Display, Engine = luaBridge.manager.DisplayBridgeManager, luaBridge.EngineBridge.EngineBridgeManager
        local told = {}
        -- Returns a callback id. Each call of it is noted under the name.
        function Listen(name)
            return LuaCallBackMgr.Register(function() table.insert(told, name) end)
        end
        function TakeTold()
            local result = told
            told = {}
            return result
        end
        -- The client calls the end of a pose that stays again in every frame, so only the first one is noted.
        function Pass(handle, event, name, stays)
            local register = stays and LuaCallBackMgr.RegisterOnce or LuaCallBackMgr.Register
            local id = register(function() table.insert(told, "ended " .. name) end)
            Display.PassEvent(handle, event, id, -1, 0, 0)
        end
        function Create(display, x, z, shown, name)
            return Display.CreateDisplayObject(display, x, z, 0, 1, true, shown, Listen("ready " .. name), 0,
                                               Listen("arrived " .. name), 1, 0, true)
        end
    )lua";

    /// What must be true of a figure. Where the scripts leave it open, there is no value.
    struct Figure {
        uint32_t handle = 0;
        int number = 0;  // in the names of its callbacks
        int body = kPlain;
        std::optional<bool> isShown;
        std::optional<runtime::Vec2> place;
        Figure* mount = nullptr;
        bool isSeated = false;  // has had the time to mount
        std::map<int, int> clothes = {};
        bool hasSword = false;
        std::optional<std::string> pose = "stand";
    };

    void Begin() override {
        figures_.clear();
        due_.clear();
        allowed_.clear();
        Bake(kContent);
        PlayToLoginScreen();
        RunLua(kScript);
        Do("Engine.GoToMap", 3, 16, 0, 16);
        RunUntilLua("Engine.GetLoadProgress(true) >= 1");
        log.Clear();
    }

    void Act() override {
        using Action = void (FiguresPlayer::*)();
        static constexpr Action kActions[] = {
            &FiguresPlayer::Create, &FiguresPlayer::Create,   &FiguresPlayer::Delete,     &FiguresPlayer::Show,
            &FiguresPlayer::Place,  &FiguresPlayer::Walk,     &FiguresPlayer::Walk,       &FiguresPlayer::Stop,
            &FiguresPlayer::Mount,  &FiguresPlayer::Dismount, &FiguresPlayer::Dress,      &FiguresPlayer::Dress,
            &FiguresPlayer::Arm,    &FiguresPlayer::Move,     &FiguresPlayer::FreeMemory,
        };
        (this->*kActions[Below(std::size(kActions))])();
    }

    void Create() {
        if (figures_.size() >= 8) {
            return;
        }
        static constexpr int kBodies[] = {kPlain, kPlain, kBlue, kBeast, kDamaged};
        Figure& figure = figures_.emplace_back();
        figure.number = ++created_;
        figure.body = kBodies[Below(std::size(kBodies))];
        figure.isShown = Below(4) != 0;
        figure.place = AnyPlace();
        figure.handle = Do<uint32_t>("Create", kFirstDisplay + figure.body, figure.place->x, figure.place->y,
                                     *figure.isShown, figure.number);
        Expect("ready", figure);
    }

    void Delete() {
        if (Figure* figure = Any()) {
            Do("Display.DeleteDisplayObject", figure->handle);
            Forget(*figure);
        }
    }

    void Show() {
        if (Figure* figure = Any()) {
            const bool show = Below(2) == 0;
            Do("Display.SetShow", figure->handle, show);
            SetShown(*figure, show);
            if (!IsSettled(*figure)) {  // A mount shows or hides its rider at the moment in which he sits down.
                SetShown(*figure, std::nullopt);
            }
        }
    }

    void Place() {
        if (Figure* figure = Any([](const Figure& f) { return f.mount == nullptr; })) {
            const runtime::Vec2 place = AnyPlace();
            if (!Ask("Display.IsInPathing", *figure)) {
                figure->place = place;  // One that walks goes on to its target.
            }
            Do("Display.SetPos", figure->handle, place.x, place.y);
        }
    }

    void Walk() {
        Figure* figure = Any([](const Figure& f) { return f.mount == nullptr && IsReady(f); });
        if (figure == nullptr) {
            return;
        }
        const runtime::Vec2 target = AnyPlace();
        const auto path =
            Do<std::vector<runtime::Vec3>>("Engine.Go", figure->handle, target.x, 0, target.y, 2 + Below(8), 0.1f);
        if (!path.empty()) {
            figure->place = {path.back().x, path.back().z};
            Excuse("arrived", *figure);
            Expect("arrived", *figure);
        }
    }

    void Stop() {
        if (Figure* figure = Any([](const Figure& f) { return f.mount == nullptr; })) {
            Do("Display.StopMove", figure->handle);
            figure->place.reset();
            Excuse("arrived", *figure);
        }
    }

    void Mount() {
        Figure* rider = Any();
        Figure* mount = Any([&](const Figure& f) {
            return f.body == kBeast && rider != nullptr && !Carries(*rider, &f) && RiderOf(f) == nullptr;
        });
        if (mount == nullptr) {
            return;
        }
        Do("Display.AddRefObject", mount->handle, rider->handle, kSaddle, Below(2) == 0);
        rider->mount = mount;
        rider->isSeated = false;
        SetShown(*rider, mount->isShown);
        Excuse("arrived", *rider);
    }

    void Dismount() {
        if (Figure* rider = Any([](const Figure& f) { return f.mount != nullptr; })) {
            Do("Display.RemoveRefObject", rider->mount->handle, rider->handle);
            if (!rider->isSeated) {
                SetShown(*rider, std::nullopt);
            }
            rider->place =
                rider->isSeated && rider->mount->mount == nullptr && !due_.contains(Name("arrived", *rider->mount))
                    ? rider->mount->place
                    : std::nullopt;
            rider->mount = nullptr;
        }
    }

    void Dress() {
        Figure* figure = Any([](const Figure& f) { return f.body <= kRed && IsReady(f); });
        if (figure == nullptr) {
            return;
        }
        const int part = Below(std::size(kParts)), suit = Below(4);
        if (suit == 0) {
            Do("Display.RemoveEquipment", figure->handle, kFirstPart + part);
            figure->clothes.erase(part);
        } else {
            Do("Display.ChangeEquipment", figure->handle, Quoted("doll" + std::to_string(suit)), kFirstPart + part,
               Below(2) == 0);
            figure->clothes[part] = suit;
        }
    }

    void Arm() {
        if (Figure* figure = Any([](const Figure& f) { return f.body <= kRed; })) {
            figure->hasSword = !figure->hasSword;
            if (figure->hasSword) {
                Do("Display.AttachByInfo", figure->handle, kHand, "'sword'", false, 1, true, 0, 0, 0, Below(2) == 0);
            } else {
                Do("Display.DetachObject", figure->handle, kHand, "'sword'");
            }
        }
    }
    void Move() {
        struct Event {
            const char* name;
            int id;
            const char* pose;  // that follows
        };
        static constexpr Event kEvents[] = {{"run", 7, "run"}, {"attack", 2, "stand"}, {"hit", 3, "stand"},
                                            {"die", 4, "die"}, {"cast", 5, "stand"},   {"ride", 6, "ride"}};
        Figure* figure = Any([](const Figure& f) { return f.body != kDamaged; });
        if (figure == nullptr) {
            return;
        }
        if (Below(3) == 0) {
            Do("Display.ReSetEvent", figure->handle, -1);
            SetPose(*figure, "stand");
            return;
        }
        const Event& event = kEvents[figure->body == kBeast ? 0 : Below(std::size(kEvents))];
        const bool loops = event.id >= 6, stays = event.id == 4, goesOn = stays && figure->pose == "die";
        Do("Pass", figure->handle, event.id, figure->number, stays);
        SetPose(*figure, event.pose);
        if (!loops && !goesOn) {
            Expect("ended", *figure);
        }
    }

    void FreeMemory() {
        if (Below(4) == 0) {
            Step("low memory");
            runtime::FrameLoop::ReportLowMemory();
        }
    }

    void Compare() override {
        Rest();
        for (const std::string& name : Eval<std::vector<std::string>>("TakeTold()")) {
            EXPECT_TRUE(TakeOne(due_, name) || TakeOne(allowed_, name)) << "unexpected: " << name;
        }
        EXPECT_THAT(due_, testing::IsEmpty()) << "These callbacks have not come.";
        due_.clear();
        allowed_.clear();
        for (Figure& figure : figures_) {
            SCOPED_TRACE("figure " + std::to_string(figure.handle));
            Compare(figure);
            figure.isSeated = figure.mount != nullptr;
        }
        for (const std::string& error : Errors()) {
            EXPECT_TRUE(IsExpected(error)) << error;
        }
        log.Clear();
    }

private:
    static bool IsExpected(const std::string& error) {
        // The first two are about the damaged model. The last one asks to dismount riders before they or their mount
        // are deleted, but deleting them works.
        static constexpr const char* kExpected[] = {"doll5", "20009005", "被挂接的形象不能直接销毁"};
        return std::ranges::any_of(kExpected, [&](const char* text) { return error.find(text) != std::string::npos; });
    }

    void Rest() {
        constexpr int kLongestWalk = 1500;
        const auto walks = [](const Figure& f) { return Ask("Display.IsInPathing", f); };
        for (int frame = 0; frame < kLongestWalk && std::ranges::any_of(figures_, walks); frame += 10) {
            RunFrames(10);
        }
        RunFrames(150);
    }

    static void Compare(Figure& figure) {
        DisplayObjectQz* display = ObjectSingleton::Inst->GetDisplayObject(figure.handle);
        ASSERT_NE(display, nullptr);
        runtime::Node* node = display->GetNode();
        ASSERT_NE(node, nullptr);
        const runtime::Vec3 position = node->Transform().Position();
        if (figure.mount != nullptr) {
            const DisplayObjectQz& mount = *ObjectSingleton::Inst->GetDisplayObject(figure.mount->handle);
            EXPECT_EQ(node->Parent(), mount.GetNode()->Child("bip001/v_ride_link"));
            EXPECT_EQ(node->Transform().LocalPosition(), runtime::Vec3{});
        } else {
            EXPECT_EQ(position.y, 0);
            if (!figure.place) {
                figure.place = {position.x, position.z};  // It must stay there.
            }
            EXPECT_NEAR(position.x, figure.place->x, 0.01f);
            EXPECT_NEAR(position.z, figure.place->y, 0.01f);
        }
        if (figure.body == kDamaged) {
            EXPECT_EQ(node->GetBelow<runtime::Renderer>(true)->MeshToDraw(), nullptr);
            return;
        }
        const runtime::Node& hip = *node->Child("bip001");
        if (figure.pose) {
            EXPECT_EQ(PlayedBy(*node), *figure.pose);
            if (figure.body != kBeast) {
                const float height = *figure.pose == "die" ? 0.18f : *figure.pose == "ride" ? 0.08f : 0.8f;
                EXPECT_NEAR(hip.Transform().LocalPosition().y, height, 0.06f) << *figure.pose;
            }
        }
        if (figure.body == kBeast) {
            CompareRenderer(*node->Child("hide"), kBeast, figure.isShown);
            return;
        }
        for (std::size_t part = 0; part < std::size(kParts); ++part) {
            const auto suit = figure.clothes.find(static_cast<int>(part));
            CompareRenderer(*node->Child(kParts[part]), suit != figure.clothes.end() ? suit->second : figure.body,
                            figure.isShown);
        }
        const runtime::Node& hand = *hip.Child("body/arm_r/forearm_r/v_weapon_r");
        EXPECT_EQ(hand.ChildCount(), figure.hasSword ? 1 : 0);
        if (hand.ChildCount() == 1 && figure.isShown) {
            EXPECT_EQ(IsSeen(*hand.ChildAt(0)->GetBelow<runtime::Renderer>(true)), *figure.isShown) << "the sword";
        }
    }
    static void CompareRenderer(const runtime::Node& part, int mark, std::optional<bool> isShown) {
        constexpr int kVerticesOfABox = 24;
        const auto& renderer = *part.Get<runtime::SkinnedRenderer>();
        EXPECT_EQ(renderer.SharedMesh()->VertexCount() / kVerticesOfABox, mark) << part.Name();
        if (isShown) {
            EXPECT_EQ(IsSeen(renderer), *isShown) << part.Name();
        }
    }
    static bool IsSeen(const runtime::Renderer& renderer) {
        return renderer.Enabled() && renderer.GetNode().ActiveInTree();
    }
    /// The animation that is seen on the node.
    static std::string PlayedBy(const runtime::Node& node) {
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
        call << std::boolalpha << function << "(";
        const char* separator = "";
        ((call << std::exchange(separator, ", ") << arguments), ...);
        call << ")";
        Step(call.str());
        if constexpr (std::is_void_v<Result>) {
            RunLua(call.str());
        } else {
            return Eval<Result>(call.str());
        }
    }
    static std::string Quoted(const std::string& text) { return "\"" + text + "\""; }

    runtime::Vec2 AnyPlace() { return {static_cast<float>(4 + Below(25)), static_cast<float>(4 + Below(25))}; }
    template <class Fits>
    Figure* Any(Fits fits) {
        std::vector<Figure*> found;
        for (Figure& figure : figures_) {
            if (fits(figure)) {
                found.push_back(&figure);
            }
        }
        return found.empty() ? nullptr : found[Below(static_cast<int>(found.size()))];
    }
    Figure* Any() {
        return Any([](const Figure&) { return true; });
    }
    static bool Ask(const std::string& function, const Figure& figure) {
        return Eval<bool>(function + "(" + std::to_string(figure.handle) + ")");
    }
    static bool IsReady(const Figure& figure) { return Ask("Display.IsInited", figure); }
    Figure* RiderOf(const Figure& mount) {
        for (Figure& figure : figures_) {
            if (figure.mount == &mount) {
                return &figure;
            }
        }
        return nullptr;
    }
    static bool Carries(const Figure& mount, const Figure* other) {
        return other != nullptr && (other == &mount || Carries(mount, other->mount));
    }
    /// Whether nobody below the figure is about to mount.
    static bool IsSettled(const Figure& figure) {
        return figure.mount == nullptr || (figure.isSeated && IsSettled(*figure.mount));
    }
    // What a mount does, its rider does too.
    void SetShown(Figure& figure, std::optional<bool> show) {
        for (Figure* rider = &figure; rider != nullptr; rider = RiderOf(*rider)) {
            rider->isShown = show;
        }
    }
    /// A rider does it too, but not his own rider.
    void SetPose(Figure& figure, const std::string& pose) {
        figure.pose = pose;
        Excuse("ended", figure);
        if (Figure* rider = RiderOf(figure)) {
            rider->pose = rider->isSeated ? std::optional(pose) : std::nullopt;
            Excuse("ended", *rider);
        }
    }

    static std::string Name(const char* kind, const Figure& figure) {
        return kind + (" " + std::to_string(figure.number));
    }
    void Expect(const char* kind, const Figure& figure) { due_.insert(Name(kind, figure)); }
    /// The callbacks of this kind may have come already, or never come.
    void Excuse(const char* kind, const Figure& figure) {
        while (TakeOne(due_, Name(kind, figure))) {
            allowed_.insert(Name(kind, figure));
        }
    }
    static bool TakeOne(std::multiset<std::string>& names, const std::string& name) {
        const auto found = names.find(name);
        const bool exists = found != names.end();
        if (exists) {
            names.erase(found);
        }
        return exists;
    }
    void Forget(Figure& figure) {
        if (Figure* rider = RiderOf(figure)) {
            Forget(*rider);
        }
        for (const char* kind : {"ready", "arrived", "ended"}) {
            Excuse(kind, figure);
        }
        figures_.remove_if([&figure](const Figure& f) { return &f == &figure; });
    }

    std::list<Figure> figures_;
    int created_ = 0;
    // The callbacks that have to come before everything is at rest, and those that may.
    std::multiset<std::string> due_, allowed_;
};

TEST_F(FiguresPlayer, SeesWhatTheModelSays) {
    Play();
}

}  // namespace
