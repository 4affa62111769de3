// The whole client, driven by the sample's scripts, on a map of 5,000 entities: 500 characters that the server moves,
// the name plates of those shown, 50 skills in flight, 100 floating texts and the HUD. The time is the main thread's
// CPU time without a graphics device. With CROWD_SHOT set to a path, the bench stores a screenshot there.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <random>

#include "bench/CountedNew.h"
#include "bench/LitPixels.h"
#include "bench/TemporaryFolder.h"
#include "bench/ThreadTime.h"
#include "objects/overlays/floating/FloatStringEffectManager.h"
#include "runtime/gl/GlDevice.h"
#include "tests/support/ClientFixture.h"

using namespace LightQz;
using runtime::GraphicsDevice;

namespace {

constexpr int kFramesPerSecond = 45, kCharacters = 500, kSkills = 50, kTexts = 100;
constexpr double kBudget = 2.2;      // milliseconds: a tenth of a frame
constexpr int kMostDrawCalls = 400;  // More than that slow a phone down.
constexpr std::size_t kMostStillBytes = 64 << 10;
constexpr int kFramesBetweenWalks = 3 * kFramesPerSecond;

/// A forest of 200 x 200 m. The crowd is in a clearing with a few rocks, which the camera sees whole.
constexpr std::string_view kMap = R"(
    local kinds, placed = {props.pines[1], props.pines[2], props.rocks[1], props.rocks[2], props.bush}, {}
    while #placed < 5000 do
        local x, z = random(2, 198), random(2, 198)
        local inClearing = math.abs(x - 100) < 22 and math.abs(z - 102) < 16
        if not inClearing or random(0, 1) < 0.08 then
            table.insert(placed, {inClearing and props.rocks[2] or kinds[#placed % #kinds + 1], x, z})
        end
    end
    local ground = model{name = "meadow", material = "scenery",
                         polygon{color = rgb(0x55a068), {0, 0, 0}, {0, 0, 200}, {200, 0, 200}, {200, 0, 0}}}
    placed[1] = {ground, 0, 0}
    map{id = 2, name = "forest", size = 200, entrance = {100, 100}, props = placed, horizon = {}, grass = {distance = 45},
        camera = {fieldOfView = 50, pitch = 40, distance = 28, near = 1, far = 80}, sky = image.solid(0.4, 0.4, 0.6),
        fog = {color = rgb(0x6f6390), from = 30, to = 120}, walkable = function() return true end,
        ambient = {above = rgb(0xfff8f4), around = rgb(0xf4e4e4), below = rgb(0xa898b8)},
        light = {sky = {0.8, 0.8, 0.8}, lamp = {1, 1, 1}, direction = {0.35, -1, -0.55}, shadowStrength = 0.38}})";

/// The players that are shown fight each other.
constexpr std::string_view kScript = R"(
    local Combine = require("Sample.Combine")
    local enter, names = World.Enter, {"ember", "frost", "thunder"}
    function World.Enter(place) enter{map = 2, display = place.display, x = 100, z = 100} end
    function World.LookAround() end

    Crowd = {shown = {}, skills = 0}
    local function Fighter() return Crowd.shown[math.random(#Crowd.shown)] end
    local function OnEnd() Crowd.skills = Crowd.skills - 1 end
    function CrowdCast(name, caster, target)
        Crowd.skills = Crowd.skills + 1
        Combine.Play(name, {caster = caster, target = target, onEnd = OnEnd})
    end
    function CrowdRefill(skills, missingTexts)
        if Crowd.skills < skills then
            CrowdCast(names[math.random(#names)], Fighter(), Fighter())
        end
        for _ = 1, math.min(missingTexts, 3) do
            LostHpManager.Show(Fighter(), math.random(100000, 999999), "damage")
        end
    end
    function CrowdCastAtOncomingPlayers(count)
        local sides = {{}, {}}
        for _, player in ipairs(Crowd.shown) do
            table.insert(sides[player:Position().x < 100 and 1 or 2], player)
        end
        for i = 1, count do
            CrowdCast("ember", sides[1][i % #sides[1] + 1], sides[2][i % #sides[2] + 1])
        end
    end
    function CrowdIsReady(count)
        Crowd.shown = {}
        for id = 1, count do
            local player = World.players[id]
            if not (player and player.ready) then
                return false
            elseif luaBridge.EngineBridge.EngineBridgeManager.IsDisplayReallyShow(player.handle, false) then
                table.insert(Crowd.shown, player)
            end
        end
        return true
    end)";

/// A loop of dependent multiplications, whose time shows how fast the machine is.
double FixedLoopMilliseconds() {
    const double start = ThreadMilliseconds();
    uint64_t value = 1;
    for (int i = 0; i < 1'000'000; ++i) {
        value = value * 6364136223846793005 + 1;
        benchmark::DoNotOptimize(value);
    }
    return ThreadMilliseconds() - start;
}

class Crowd : public ClientFixture {
protected:
    struct Times {
        double median, slow;  // 99 in 100 frames take at most `slow`.
    };

    void EnterTheForest() {
        Bake(kMap);
        PlayToLoginScreen();
        RunLua(kScript);
        RunLua("Opening.seen = true");
        ClickPart("LoginView.view", "enter");
        RunUntilLua("HudView.view");
        refill_ = LuaSingleton::RequireState().Global("CrowdRefill");
    }

    void GrowTo(int count) {
        while (players_ < count) {
            ++players_;
            sample.gameServer.ShowPlayer(players_, 2 + players_ % 3, "Player " + std::to_string(players_),
                                         RandomPlace());
        }
        RunUntilLua("CrowdIsReady(" + std::to_string(count) + ")");
        Fight(10 * kFramesPerSecond);
    }

    /// Returns the frame's time. Skills are cast until `skills` are in flight, and texts shown until there are `texts`.
    double Frame(int skills, int texts) {
        // The socket's thread gets the time to receive, as it does while a real client waits for the next frame.
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        runtime::Time::Advance(1.0 / kFramesPerSecond);
        runtime::FrameLoop::SetTargetRate(0);
        const double start = ThreadMilliseconds();
        refill_.Call(skills, texts - Texts());
        client->Frame();
        return ThreadMilliseconds() - start;
    }

    /// The server sends each player to a new place every three seconds.
    Times Fight(int frames) {
        std::vector<double> times;
        for (int frame = 0; frame < frames; ++frame) {
            for (int id = 1 + frame % kFramesBetweenWalks; id <= players_; id += kFramesBetweenWalks) {
                sample.gameServer.MovePlayer(id, RandomPlace());
            }
            times.push_back(Frame(kSkills, kTexts));
        }
        std::ranges::sort(times);
        return {times[times.size() / 2], times[times.size() * 99 / 100]};
    }

    /// The best of several fights, because a busy neighbour of the core slows a whole fight down.
    Times Measure() {
        Times best{1e9, 1e9};
        double loop = 1e9;
        for (int round = 0; round < 5; ++round) {
            const Times times = Fight(10 * kFramesPerSecond);
            best = times.median < best.median ? times : best;
            loop = std::min(loop, FixedLoopMilliseconds());
        }
        std::printf("%d characters (%d shown), %d skills, %d texts: median %.2f ms, 99 in 100 within %.2f ms\n",
                    players_, Eval<int>("#Crowd.shown"), Eval<int>("Crowd.skills"), Texts(), best.median, best.slow);
        std::printf("  the fixed loop takes %.2f ms\n", loop);
        return best;
    }

    /// Counts in ten frames in which everybody walks, fireballs fly and texts rise, but nothing starts or arrives. For
    /// that, the players gather at both ends of the clearing, then change sides and shoot at those who come towards
    /// them.
    int AllocationsInFlight(int fireballs) {
        const auto walkToTheEnds = [this](int side) {
            for (int id = 1; id <= players_; ++id) {
                sample.gameServer.MovePlayer(id, {id % 2 == side ? 79.0f : 121.0f, RandomPlace().z});
            }
        };
        const auto wait = [this](int frames, int texts) {
            for (int frame = 0; frame < frames; ++frame) {
                Frame(0, texts);
            }
        };
        RunLua(
            "for _, monster in ipairs(require('Sample.Monsters').alive) do monster.alerted = true end");  // no strolls
        walkToTheEnds(0);
        wait(16 * kFramesPerSecond, 0);
        walkToTheEnds(1);
        wait(10, 0);
        RunLua("CrowdCastAtOncomingPlayers(" + std::to_string(fireballs) + ")");
        wait(40, 0);
        wait(34, kTexts);
        const int allocations = AllocationsOf([&] { wait(10, 0); });
        std::printf("10 frames with %d skills and %d texts allocate %d times\n", Eval<int>("Crowd.skills"), Texts(),
                    allocations);
        return allocations;
    }

    /// Draws the frame again with one call for each mesh and counts the values that differ. Where two surfaces cross, a
    /// few pixels have the same depth on both, and the order of the draw calls decides which one is seen.
    static int DifferencesWithoutBatching() {
        const runtime::Image merged = Client::Screenshot();
        GraphicsDevice::Current().batching = false;
        const runtime::Image single = Client::Screenshot();
        GraphicsDevice::Current().batching = true;
        int different = 0;
        for (std::size_t i = 0; i < merged.pixels.size(); ++i) {
            different += std::abs(merged.pixels[i] - single.pixels[i]) > 1;
        }
        std::printf("%d of %zu values differ from the image of single draw calls\n", different, merged.pixels.size());
        return different;
    }

    static int Texts() { return FloatStringEffectManager::Inst->GetFloatStringCount(); }

    sample::GameServer::Place RandomPlace() {
        std::uniform_real_distribution<float> x(82, 118), z(90, 114);
        return {x(random_), z(random_)};
    }

    int players_ = 0;
    std::mt19937 random_;
    runtime::lua::Reference refill_;
};

TEST_F(Crowd, AFrameTakesATenthOfItsTime) {
    EnterTheForest();
    GrowTo(kCharacters / 2);
    const Times half = Measure();
    GrowTo(kCharacters);
    const Times whole = Measure();
    EXPECT_LE(whole.median, kBudget);
    EXPECT_LE(whole.slow, 3 * whole.median);
    EXPECT_LE(whole.median, 2 * half.median);

    GraphicsDevice::Install(runtime::MakeGlDevice({1280, 720, "Crowd", false}));
    Fight(10);
    const runtime::FrameStats drawn = GraphicsDevice::Current().LastFrame();
    std::printf("a frame has %d draw calls and uploads %zu bytes\n", drawn.drawCalls, drawn.uploadedBytes);
    EXPECT_LE(drawn.drawCalls, kMostDrawCalls);
    client->Frame();
    client->Frame();  // No time has passed since the last frame.
    const std::size_t still = GraphicsDevice::Current().LastFrame().uploadedBytes;
    std::printf("a still frame uploads %zu bytes\n", still);
    EXPECT_LE(still, kMostStillBytes);
    EXPECT_TRUE(PixelsAreLit("the crowd", 1280, 720));
    EXPECT_LT(DifferencesWithoutBatching(), 100);
    if (const char* path = std::getenv("CROWD_SHOT")) {
        runtime::Files::Write(path, EncodePng(Client::Screenshot()));
    }
    GraphicsDevice::Install(nullptr);

    EXPECT_EQ(AllocationsInFlight(0), 0);
    // Fireballs create particles, and an emitter enlarges its buffers when it has more of them than ever before.
    EXPECT_LT(AllocationsInFlight(kSkills), kSkills);
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const TemporaryFolder folder;
    return RUN_ALL_TESTS();
}
