/*
 * Tests the weather and camera environments of a map by running frames of fixed length and reading
 * the state of the scene. A test may add effects to the environment file, then starts the map,
 * which writes that file, applies environments by name and looks at emission rates, quad alphas,
 * camera settings or the log. Many checks fall in the middle of a blend, so their expected values
 * are points on a straight line between two strengths, with a tolerance of roughly a frame. The
 * last test draws with a GL device and examines pixels.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "kernel/config/DataConfig.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/particles/ParticleSystem.h"
#include "scene/environment/EnvironmentSingleton.h"
#include "tests/support/EnvironmentWriter.h"
#include "tests/support/MapFixture.h"
#include "tests/support/ParticleWriter.h"

namespace {

using namespace LightQz;
using runtime::Vec2;
using runtime::Vec3;
using runtime::Vec4;
using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;
using testing::SizeIs;

/// The engine with the environment service, on a map whose row is named "meadow".
class EnvironmentTest : public MapFixture {
protected:
    static constexpr int kRain = 30000011, kSnow = 30000012, kStreaks = 40000021, kFlake = 40000022, kMist = 40000023;
    static constexpr int kParticleShader = 60003;

    EnvironmentTest() {
        using P = ParticleSection;
        const auto addWeather = [this](int id, const std::string& name, float speed, Vec2 size) {
            // The lifetime is 12 divided by the speed, so particles travel 12 units at either
            // speed: rain lives for 1 second and snow for 4.
            const P particles{.lifetime = P::Constant(12 / speed),
                              .speed = P::Constant(speed),
                              .size = P::PerAxis(P::Constant(size.x), P::Constant(size.y), P::Constant(1)),
                              .shape = P::Box({10, 10, 1}),
                              .shaderId = kParticleShader};
            AddTemplate(id, name, "effect", {.nodes = {{1, name}, {2, "emitter", 1, particles.Component(7)}}});
        };
        addWeather(kRain, "rain", 12, {0.02f, 0.5f});
        addWeather(kSnow, "snow", 3, {0.1f, 0.1f});
        // The top byte is alpha: a white disc of radius 0.4 on white with zero alpha.
        AddTexture(kFlake, "flake",
                   [](float u, float v) { return std::hypot(u - 0.5f, v - 0.5f) < 0.4f ? 0xFFFFFFFF : 0x00FFFFFFu; });
        AddTexture(kStreaks, "streaks",
                   [](float u, float) { return std::fmod(u, 0.25f) < 0.04f ? 0x30FFE0C0 : 0xFFE0C0; });
        AddTexture(kMist, "mist", [](float, float v) { return v > 0.5f ? 0xFF0000FF : 0u; });

        file.World("rain", kRain, 100, -2);
        file.World("drizzle", kRain, 20);
        file.World("snow", kSnow, 60, 0, 3);
        file.Scroll("streaks", kStreaks, {0, -2});
        file.Scroll("mist", kMist, {});
        file.Sheet("sheet", kFlake, 2, 2, 0.1f);
        file.Camera("near", 25, 15, 5);
        for (const char* name : {"rain", "drizzle", "snow", "streaks", "mist", "sheet", "near"}) {
            file.Environment(name, {name});
        }
        file.Environment("clear", {});
        EnvironmentSingleton::Inst = &service;
    }
    ~EnvironmentTest() override {
        // The order matters. The engine may still use the service while it stops, so the static
        // pointer is cleared afterwards, and the graphics device is removed last.
        StopEngine();
        EnvironmentSingleton::Inst = nullptr;
        runtime::GraphicsDevice::Install(nullptr);
    }

    void StartOnTheMap() {
        // The environment file is written here, so effects that a test adds after this call do not
        // reach the engine.
        AddCompressedFile({.id = 70, .name = "environment", .type = "environment", .url = "bytes/"}, file.Write().all);
        AddMap(1, Meadow()).strName = "meadow";
        CreateEngine().AddSingleton(&service);
        Start();
        auto& shaders = ShaderManager::Inst->m_mats;
        shaders[30601] = runtime::Shader::Register("test/screen_weather", *FindShaderLook(30601));
        shaders[kParticleShader] = runtime::Shader::Register("test/flakes", {runtime::ShaderKind::ParticleAlpha});
        Enter(1);
        LookAt(kMiddle);
        log.Clear();
    }
    // A frame lasts 0.02 seconds, so 1.02 seconds are 51 frames. The rounding is needed because
    // 1.02f divided by 0.02 comes out just below 51, and a plain cast would give 50.
    static void Run(float seconds) { Frames(static_cast<int>(std::lround(seconds / 0.02))); }
    /// Chooses an environment and waits for its resources and the end of its blend.
    void Settle(const std::string& name) {
        service.ApplyEnvironment(name);
        // Outlasts the blend of 2 seconds. Loading can take longer, so the loop below waits for it
        // and gives back the reference that GetResource took, or the reference counts checked in a
        // later test would be too high.
        Run(2.1f);
        for (const int id : {kRain, kSnow, kStreaks, kFlake, kMist}) {
            if (const auto resource = Service().GetResource(id)) {
                FramesUntil([&resource] { return resource->IsLoaded(); });
                Service().UnLoadResource(resource);
            }
        }
        Frames(1);
    }

    /// The rates of the visible copies of a template.
    static std::vector<float> Rates(std::string_view name) {
        std::vector<float> rates;
        for (const auto* system : runtime::All<runtime::ParticleSystem>()) {
            // The particle system sits on the emitter node, so the template's name is found on the
            // parent. Comparing just the beginning allows for a suffix.
            if (system->GetNode().Parent()->Name().starts_with(name)) {
                rates.push_back(system->Settings().emission.rateOverTime.constantMax);
            }
        }
        return rates;
    }
    /// The materials of the visible quads of the screen weather.
    static std::vector<runtime::Material*> Quads() {
        std::vector<runtime::Material*> materials;
        for (const auto* renderer : runtime::Node::Find("EnvironmentScreenRoot")->GetAllBelow<runtime::Renderer>()) {
            materials.push_back(renderer->SharedMaterial());
        }
        return materials;
    }
    static std::vector<float> Alphas() {
        std::vector<float> alphas;
        for (const runtime::Material* material : Quads()) {
            alphas.push_back(material->Float(runtime::Shader::Id("_alpha")));
        }
        return alphas;
    }

    EnvironmentFile file;
    EnvironmentSingleton service;
    const runtime::ScopedAssign<bool> preload{DataConfig::s_bStopPreLoadEnv, false};
};

TEST_F(EnvironmentTest, TheFirstAreaThatContainsTheFocusDecides) {
    // An area is given as x, z, width and depth, so snow covers x from 20 to 30 and rain from 25
    // to 45. At 29.9 both match and the first wins. At 30 the far edge no longer belongs to snow,
    // and at 45 neither matches, so the map's own list applies.
    file.Environment("meadow", {"absent", "drizzle"}, {{{20, 20, 10, 20}, {"snow"}}, {{25, 20, 20, 20}, {"rain"}}});
    StartOnTheMap();
    // Both weathers are loaded in advance, so that changing areas does not have to wait for a
    // file. The unknown map 99 further down neither changes the environment nor logs anything.
    Settle("snow");
    Settle("rain");
    service.ApplyEnvironment(1);
    service.ApplyEnvironment(99);
    const auto standAt = [](float x) {
        LookAt({x, 0, 30});
        Run(2.1f);
    };
    standAt(29.9f);
    EXPECT_THAT(Rates("snow"), ElementsAre(60, 60, 60, 60));
    EXPECT_THAT(Rates("rain"), IsEmpty());
    standAt(30);
    EXPECT_THAT(Rates("rain"), ElementsAre(100, 100, 100, 100));
    EXPECT_THAT(Rates("snow"), IsEmpty());
    EXPECT_THAT(log.Lines(), IsEmpty());
    standAt(45);
    EXPECT_THAT(Rates("rain"), ElementsAre(20, 20, 20, 20));
    EXPECT_TRUE(log.Contains("没有找到名为absent环境效果"));
}

TEST_F(EnvironmentTest, TheCameraBlendsForTwoSecondsAndAnUnknownNameFreezesIt) {
    file.Camera("far", 80, 0, 30);
    file.Environment("two", {"near", "far"});
    StartOnTheMap();
    service.ApplyEnvironment("two");
    // After 51 frames about half the blend is done, and the unknown name holds it there for the
    // next 2 seconds. On the way to 25, 15 and 5, one frame at this point is worth 0.2 and 0.6
    // degrees and 0.04 in height, which the tolerances cover.
    Run(1.02f);
    EXPECT_TRUE(log.Contains("摄影机环境效果不能应用超过一份数据"));
    service.ApplyEnvironment("nowhere");
    Run(2);
    EXPECT_NEAR(RenderConfig::CameraLookAngle, 35, 0.3f);
    EXPECT_NEAR(RenderConfig::CameraRotateAngle, -15, 0.7f);
    EXPECT_NEAR(RenderConfig::CameraHeight, 7, 0.1f);
    // This environment has no effects, yet it ends the freeze, and the height goes on from 7 to 5.
    Settle("clear");
    EXPECT_EQ(RenderConfig::CameraHeight, 5);
}

TEST_F(EnvironmentTest, WorldWeatherBlendsFromItsPresentStrength) {
    StartOnTheMap();
    Settle("rain");
    service.ApplyEnvironment("rain");
    Run(0.1f);
    EXPECT_THAT(Rates("rain"), ElementsAre(100, 100, 100, 100));
    service.ApplyEnvironment("drizzle");
    Run(1.02f);
    // Halfway from 100 to 20.
    EXPECT_THAT(Rates("rain"), Each(FloatNear(60, 1)));

    // A weather that has ended is hidden at once, and its copies are used again.
    const std::vector<runtime::ParticleSystem*> copies = runtime::All<runtime::ParticleSystem>();
    service.ApplyEnvironment("clear");
    Run(0.02f);
    EXPECT_THAT(Rates("rain"), IsEmpty());
    Run(2);
    service.ApplyEnvironment("rain");
    Run(1.02f);
    EXPECT_EQ(runtime::All<runtime::ParticleSystem>(), copies);
    // The hidden weather kept its strength of 60, so halfway back to 100 is 80. A start from zero
    // would give about 50.
    EXPECT_THAT(Rates("rain"), Each(FloatNear(80, 1)));
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(EnvironmentTest, TheCopiesFollowTheFocusAtTheHeightOfTheCamera) {
    StartOnTheMap();
    WeatherPositions reported{};
    service.WeatherPosUpdate = [&reported](const WeatherPositions& positions) { reported = positions; };
    Settle("rain");
    LookAt({21, 0, 41});
    Frames(2);
    const float height = engine->GetMainCamera()->Transform().LocalPosition().y;
    // The copies stand on a grid with centres at 15, 25, 35 and so on, 10 apart like the sides of
    // the emitter's box. Around x 21 the nearest centres are 15 and 25, around z 41 they are 35
    // and 45, so the four boxes surround the focus.
    EXPECT_THAT(reported, testing::UnorderedElementsAre(Vec3{15, height, 35}, Vec3{15, height, 45},
                                                        Vec3{25, height, 35}, Vec3{25, height, 45}));
    // Pairs each particle system with the reported position of the same index, so both have to be
    // in the same order.
    const auto offsets = [&reported] {
        std::vector<Vec3> result;
        for (const auto* system : runtime::All<runtime::ParticleSystem>()) {
            result.push_back(system->Transform().Position() - reported.at(result.size()));
        }
        return result;
    };
    ASSERT_THAT(offsets(), SizeIs(4));
    for (const Vec3 offset : offsets()) {
        EXPECT_LT(Length(offset - Vec3{0, -2, 0}), 1e-4f);
    }
    Settle("snow");
    for (const Vec3 offset : offsets()) {
        EXPECT_GT(Length(offset), 0);
        EXPECT_LE(std::max(std::abs(offset.x), std::abs(offset.z)), 2.001f);
    }
}

TEST_F(EnvironmentTest, AWeatherThatEndsWhileItLoadsNeverAppearsAndEverythingIsReleased) {
    file.World("lost", 30000099, 10);
    file.Environment("lost", {"lost"});
    StartOnTheMap();
    service.ApplyEnvironment("snow");
    // One direct update lets the service begin loading without running a whole frame, so the
    // weather is cancelled while its resource is still on the way.
    service.SingletonUpdate(GlobalConfig::Time(), 0);
    Settle("clear");
    EXPECT_THAT(Rates("snow"), IsEmpty());

    Settle("rain");
    Settle("lost");
    EXPECT_TRUE(log.Contains("天气系统加载资源(30000099)失败"));
    // A weather that fails to load does not take the place of the one before it.
    EXPECT_THAT(Rates("rain"), ElementsAre(100, 100, 100, 100));

    Settle("mist");
    // Each call adds a reference held by this test, so a count of 2 after the shutdown means that
    // the service has given back its own.
    const auto rain = Service().GetResource(kRain), mist = Service().GetResource(kMist);
    service.UnInitSingleton();
    Frames(1);
    EXPECT_EQ(rain->GetRef(), 2) << "the manager and this test";
    EXPECT_EQ(mist->GetRef(), 2);
    EXPECT_EQ(runtime::Node::Find("EnvironmentScreenRoot"), nullptr);
}

// Fading in and cross-fading take 2 seconds, so after 0.52 seconds the old quad is near 0.75 and
// the new one near 0.25. Fading out to nothing takes 1 second.
TEST_F(EnvironmentTest, ScreenWeatherFadesInCrossFadesAndFadesOut) {
    StartOnTheMap();
    service.ApplyEnvironment("mist");
    Run(1.02f);
    EXPECT_THAT(Alphas(), ElementsAre(FloatNear(0.5f, 0.02f)));
    Settle("mist");  // A fade that is interrupted by the same weather still ends.
    EXPECT_THAT(Alphas(), ElementsAre(1));
    service.ApplyEnvironment("mist");
    Run(0.1f);
    EXPECT_THAT(Alphas(), ElementsAre(1));

    service.ApplyEnvironment("streaks");
    Run(0.52f);
    EXPECT_THAT(Alphas(), ElementsAre(FloatNear(0.75f, 0.02f), FloatNear(0.25f, 0.02f)));
    Run(1.6f);
    ASSERT_THAT(Alphas(), ElementsAre(1));
    // The texture scrolls at 2 per second and has run for 0.52 plus 1.6 seconds, so an offset of
    // 4.24 wraps to 0.24. One frame moves it by 0.04, which the tolerance covers.
    EXPECT_NEAR(Quads()[0]->TextureOffset(runtime::Shader::Id("_MainTex")).y, std::fmod(2 * 2.12f, 1.0f), 0.05f);

    service.ApplyEnvironment("clear");
    Run(0.5f);
    EXPECT_THAT(Alphas(), ElementsAre(FloatNear(0.5f, 0.03f)));
    Run(0.6f);
    EXPECT_THAT(Alphas(), IsEmpty());
    Settle("mist");
    ASSERT_THAT(Alphas(), ElementsAre(1));
    EXPECT_NE(Quads()[0]->MainTexture(), nullptr);
    EXPECT_THAT(log.Lines(), IsEmpty());
}

TEST_F(EnvironmentTest, ASheetStepsThroughItsCells) {
    file.Sheet("wide", kMist, 4, 2, 1);
    file.Environment("wide", {"wide"});
    StartOnTheMap();
    service.ApplyEnvironment("sheet");
    Run(0.06f);
    const int32_t texture = runtime::Shader::Id("_MainTex");
    // The samples are five frames apart. Where two of them fall into the same step, the cell is
    // listed twice.
    for (const Vec2 cell : {Vec2{0, 0}, {1, 0}, {0, 1}, {0, 1}, {1, 1}, {0, 0}, {0, 0}, {1, 0}}) {
        Run(0.1f);
        // Rows are counted from the top but texture coordinates from the bottom, so cell 1, 0 has
        // the offset 0.5, 0.5 and cell 0, 1 has 0, 0.
        EXPECT_EQ(Quads()[0]->TextureOffset(texture), (Vec2{cell.x / 2, 0.5f - cell.y / 2}));
    }
    Settle("wide");
    EXPECT_EQ(Quads()[0]->TextureScale(texture), (Vec2{0.25f, 0.5f}));
    EXPECT_LT(Length(Quads()[0]->Vector(runtime::Shader::Id("_posoffset")) - Vec4{-1.0f / 3, 1, 2.0f / 3, -2}), 1e-6f);
}

TEST_F(EnvironmentTest, ListsThatAskForTooMuchAreLogged) {
    file.Scroll("typeless", 0, {}, 4);
    file.World("nothing", 0, 10);
    // Holds five screen and five world effects, one more of each than the limit of 4. Of the four
    // screen effects that are kept, "typeless" has no known animation, so three quads remain.
    file.Environment("all",
                     {"mist", "streaks", "sheet", "typeless", "mist", "rain", "snow", "drizzle", "nothing", "rain"});
    StartOnTheMap();
    Settle("all");
    EXPECT_THAT(Alphas(), ElementsAre(1, 1, 1));
    for (const char* error : {"屏幕环境效果不能应用超过4份数据", "世界环境效果不能应用超过4份数据",
                              "未知的动画类型 eNone", "天气系统加载资源(-1)失败"}) {
        EXPECT_TRUE(log.Contains(error)) << error;
    }
}

TEST_F(EnvironmentTest, DamagedDataIsNeverReportedAsRead) {
    const auto load = [this](std::vector<uint8_t> bytes) {
        RuvoStream stream(std::move(bytes), true);
        try {
            return service.Load(stream);
        } catch (const runtime::Error&) {
            return false;
        }
    };
    EXPECT_TRUE(load(Bytes().Int(1, 0, 0).all));
    const std::vector<uint8_t> whole = file.Write().all;
    EXPECT_TRUE(load(whole));
    // Cuts the file off after every possible number of bytes from one up, so that reading ends
    // inside each field in turn. A failure prints the length that was accepted.
    for (auto end = whole.begin() + 1; end != whole.end(); ++end) {
        EXPECT_FALSE(load({whole.begin(), end})) << end - whole.begin();
    }
    file.Effect("fog", 4);
    EXPECT_FALSE(load(file.Write().all));
    EXPECT_TRUE(log.Contains("不支持的环境类型 4"));
    EXPECT_TRUE(log.Contains("不支持的环境类型 eUndefine"));
}

TEST_F(EnvironmentTest, RainSnowAndScreenWeatherAreDrawn) {
    constexpr int kWidth = 640, kHeight = 360;
    runtime::GraphicsDevice::Install(runtime::MakeGlDevice({kWidth, kHeight, "", false}));
    file.Environment("storm", {"rain", "streaks"});
    StartOnTheMap();
    runtime::Camera& camera = *engine->GetMainCamera();
    camera.SetEnabled(false);
    const auto draw = [&](const std::string& environment) {
        Settle(environment);
        // Together with the wait in Settle this makes more than 4 seconds, the life of a
        // snowflake, so particles have had time to spread over their whole path.
        Run(2);
        camera.Render();
        auto image = runtime::GraphicsDevice::Current().Read(nullptr, 0, 0, kWidth, kHeight);
        return image;
    };
    const auto countWhite = [](const runtime::Image& image) {
        int count = 0;
        for (int i = 0; i < kWidth * kHeight; ++i) {
            const uint8_t* pixel = image.At(i % kWidth, i / kWidth);
            count += std::min({pixel[0], pixel[1], pixel[2]}) > 240 ? 1 : 0;
        }
        return count;
    };
    // The map itself may contain white pixels, so the clear picture gives the count that the
    // weather has to exceed.
    const int clear = countWhite(draw("clear"));
    EXPECT_GT(countWhite(draw("storm")), clear + 100);
    EXPECT_GT(countWhite(draw("snow")), clear + 1000);

    // The upper half of this texture is red.
    const runtime::Image mist = draw("mist");
    // Image rows are counted from the bottom, so the row near kHeight lies in the red half, and
    // row 20 in the transparent one, where the green of the scene shows through. Both side edges
    // are checked because the quad has to span the full width.
    for (const int x : {1, kWidth - 2}) {
        EXPECT_THAT(std::vector(mist.At(x, kHeight - 2), mist.At(x, kHeight - 2) + 3), ElementsAre(255, 0, 0));
        EXPECT_GT(mist.At(x, 20)[1], 20);
    }
}

}  // namespace
