#include "kernel/core/SingletonManager.h"

#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <vector>

#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/SingletonDeclare.h"
#include "kernel/data/BitFactory.h"
#include "kernel/pool/PoolManager.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Device.h"
#include "tests/support/Allocations.h"

namespace LightQz {
namespace {

using runtime::Time;
using testing::ElementsAre;

std::vector<std::string> calls;

/// Records the calls that it receives, with its name.
class Recorder : public Singleton {
public:
    Recorder(std::string name, int updateOrder, int identity, bool autoUpdate = true)
        : Singleton(autoUpdate, updateOrder, identity), name_(std::move(name)) {}

    void InitSingleton() override { Note("init"); }
    bool IsNeedCleanup() const override { return needCleanup; }
    void UnInitSingleton() override { Note(PoolManager::Inst != nullptr ? "end" : "end without pools"); }
    void QuestIOData(double, float) override { Note("io"); }
    void UpdateForCreate(double, float) override { Note("create" + std::to_string(s_CurFrameState)); }
    void SingletonUpdate(double, float) override { Note("update" + std::to_string(s_CurFrameState)); }
    void UpdateForDestroy(double, float) override { Note("destroy"); }
    bool WaitForSync(double, float) override {
        Note("sync" + std::to_string(s_CurFrameState));
        return true;
    }
    void PrepareRender() override { Note("render"); }
    void OnRestTime(float) override {
        Note("rest");
        Time::Advance(0.008);
    }
    void OnReSize(float w, float h) override { Note("size " + std::to_string(int(w)) + "x" + std::to_string(int(h))); }
    void PauseSingleton(bool paused) override { Note("pause " + std::to_string(paused)); }
    void FocusSingleton(bool focused) override { Note("focus " + std::to_string(focused)); }
    void OnEngineQualityLevelChange(int level) override { Note("quality " + std::to_string(level)); }
    void OnEngineInitedAndProLoadResLoaded() override { Note("preloaded"); }
    void OnDeviceReCreate(Stage3DProxy*) override { Note("device"); }
    void OnLowMemoryCallback() override { Note("low memory"); }
    void OnFrameTimeOut() override { Note("timeout"); }

    bool needCleanup = true;
    std::function<void()> then;  // called after the next recorded call

private:
    void Note(const std::string& what) {
        calls.push_back(name_ + " " + what);
        if (then) {
            std::exchange(then, nullptr)();
        }
    }
    std::string name_;
};

std::vector<std::string> TakeCalls() {
    return std::exchange(calls, {});
}

class SingletonManagerTest : public testing::Test {
protected:
    SingletonManagerTest() {
        Time::Freeze(Time::Real());
        GlobalConfig::s_bUseHalfLogicFrame = false;
        GlobalConfig::s_fMinFrameTime = 0.033f;
        GlobalConfig::m_OneFrameTime = 1 / 45.f;
        GlobalConfig::ResetClock();
        GlobalConfig::_UpdateTime();
        RenderConfig::OnSize(static_cast<float>(runtime::Screen::Width()),
                             static_cast<float>(runtime::Screen::Height()));
        calls.clear();
    }
    ~SingletonManagerTest() override {
        GlobalConfig::s_bUseHalfLogicFrame = true;
        GlobalConfig::s_fMinFrameTime = 0.066f;
        GlobalConfig::m_OneFrameTime = 0;
        GlobalConfig::s_UseLuaScript = false;
        SingletonManager::LuaCustomUpdatePre = nullptr;
        SingletonManager::LuaCustomUpdate = nullptr;
        SingletonManager::OnCreateCSV = nullptr;
        SingletonManager::s_IsQuitGame = false;
        Time::Thaw();
    }

    void Frame() {
        Time::Advance(1 / 45.);
        manager.OnFrame();
        manager.LateUpdate();
    }

    SingletonManager manager;
};

TEST_F(SingletonManagerTest, StartsAndEndsFromTheHighestIdentityDown) {
    Recorder touch("touch", 4, 4), objects("objects", 200, 203), language("language", 13, 230);
    for (Recorder* service : {&objects, &touch, &language}) {
        EXPECT_TRUE(manager.RegSingleton(service));
    }
    SingletonManager::OnCreateCSV = [] { calls.push_back(BitFactory::Inst != nullptr ? "table late" : "table"); };
    // A service registered while others start is not started with them, and no other service is skipped.
    Recorder late("late", 5, 5);
    language.then = [&] { manager.RegSingleton(&late); };

    manager.InitSingleton();
    EXPECT_THAT(TakeCalls(), ElementsAre("language init", "objects init", "touch init", "table"));
    EXPECT_NE(BitFactory::Inst, nullptr);

    objects.needCleanup = false;
    SingletonManager::s_IsQuitGame = true;
    manager.UnInitSingleton();
    EXPECT_THAT(TakeCalls(), ElementsAre("language end", "late end", "touch end"));
    EXPECT_EQ(PoolManager::Inst, nullptr);
}

TEST_F(SingletonManagerTest, ASecondStartKeepsThePoolsAndTheServicesAsTheyAre) {
    Recorder touch("touch", 4, 4);
    manager.RegSingleton(&touch);
    EXPECT_TRUE(manager.InitSingleton());
    PoolManager* pools = PoolManager::Inst;
    BitFactory* bits = BitFactory::Inst;

    EXPECT_FALSE(manager.InitSingleton());
    EXPECT_EQ(PoolManager::Inst, pools);
    EXPECT_EQ(BitFactory::Inst, bits);
    EXPECT_THAT(TakeCalls(), ElementsAre("touch init"));
}

TEST_F(SingletonManagerTest, RefusesNullAndATakenIdentity) {
    Recorder first("first", 4, 4), second("second", 9, 4);
    EXPECT_FALSE(manager.RegSingleton(nullptr));
    EXPECT_TRUE(manager.RegSingleton(&first));
    EXPECT_FALSE(manager.RegSingleton(&second));

    manager.UnRegSingleton(&first);
    EXPECT_EQ(manager.Singletons().Count, 0);
    manager.QuestIOData();
    EXPECT_THAT(TakeCalls(), ElementsAre("first end without pools"));
    EXPECT_TRUE(manager.RegSingleton(&second));
}

TEST_F(SingletonManagerTest, AFrameGoesThroughItsPhasesInUpdateOrder) {
    Recorder a("a", 10, 300), b("b", 20, 200), silent("silent", 15, 100, false);
    for (Recorder* service : {&b, &silent, &a}) {
        manager.RegSingleton(service);
    }
    GlobalConfig::s_UseLuaScript = true;
    SingletonManager::LuaCustomUpdatePre = [](double, double, float) { calls.push_back("lua before"); };
    SingletonManager::LuaCustomUpdate = [](double real, double, float step) {
        calls.push_back("lua");
        EXPECT_FLOAT_EQ(real, static_cast<float>(Time::Real()));
        EXPECT_NEAR(step, 1 / 45., 1e-4);
    };
    Frame();
    EXPECT_THAT(TakeCalls(),
                ElementsAre("a io", "b io", "a create0", "b create0", "lua before", "a update1", "b update1", "lua",
                            "a destroy", "b destroy", "a sync2", "b sync2", "a render", "b render"));

    // All services are notified of a new size before the frame's phases, in the order of their identities.
    RenderConfig::OnSize(1, 1);
    Frame();
    const std::string size =
        " size " + std::to_string(runtime::Screen::Width()) + "x" + std::to_string(runtime::Screen::Height());
    calls.resize(4);
    EXPECT_THAT(TakeCalls(), ElementsAre("silent" + size, "b" + size, "a" + size, "a io"));
}

TEST_F(SingletonManagerTest, ServicesComeAndGoWithinAPhase) {
    Recorder a("a", 10, 10), b("b", 20, 20), c("c", 30, 30), added("added", 40, 5);
    for (Recorder* service : {&a, &b, &c}) {
        manager.RegSingleton(service);
    }
    a.then = [&] {
        manager.RegSingleton(&added);
        manager.UnRegSingleton(&c);
    };
    manager.QuestIOData();
    EXPECT_THAT(TakeCalls(), ElementsAre("a io", "c end without pools", "b io", "added io"));
}

TEST_F(SingletonManagerTest, AtHalfRateTheLogicBandRestsEveryOtherFrame) {
    GlobalConfig::s_bUseHalfLogicFrame = true;
    Recorder engine("engine", 49, 1), first("first", 50, 2), last("last", 199, 3);
    for (Recorder* service : {&engine, &first, &last}) {
        manager.RegSingleton(service);
    }
    // No time has passed in the first frame.
    manager.OnFrame();
    EXPECT_EQ(TakeCalls().size(), 4);
    for (int frame = 0; frame < 10; ++frame) {
        Frame();
        EXPECT_EQ(TakeCalls().size(), frame % 2 == 0 ? 18 : 6) << frame;
    }
    // After a long pause only one logic frame runs.
    Time::Advance(10);
    Frame();
    EXPECT_EQ(TakeCalls().size(), 18);
    Frame();
    EXPECT_EQ(TakeCalls().size(), 6);
}

TEST_F(SingletonManagerTest, LogicFramesAreSpacedByTheTargetFrameTimeOrTheMinimum) {
    GlobalConfig::s_bUseHalfLogicFrame = true;
    constexpr double kStep = 0.001;
    const struct {
        float oneFrameTime, minFrameTime;
        int framesApart;
    } cases[] = {
        {0.045f, 0.033f, 86},   // 1.9 target frames are 85.5 ms
        {0.015f, 0.0335f, 34},  // the minimum is longer than 1.9 target frames
        {0, 0.0665f, 67},       // no target frame rate is set
    };
    for (const auto& c : cases) {
        GlobalConfig::m_OneFrameTime = c.oneFrameTime;
        GlobalConfig::s_fMinFrameTime = c.minFrameTime;
        Recorder logic("logic", 50, 50);
        SingletonManager driver;
        driver.RegSingleton(&logic);
        std::vector<int> logicFrames;
        for (int frame = 0; frame < 3 * c.framesApart; ++frame) {
            Time::Advance(kStep);
            driver.OnFrame();
            if (!TakeCalls().empty()) {
                logicFrames.push_back(frame);
            }
        }
        EXPECT_THAT(logicFrames, ElementsAre(0, c.framesApart, 2 * c.framesApart));
    }
}

TEST_F(SingletonManagerTest, EachNotificationReachesEveryServiceInItsOrder) {
    const runtime::Log::Capture log;
    Recorder a("a", 20, 1), b("b", 10, 2, false);
    manager.RegSingleton(&b);
    manager.RegSingleton(&a);
    const struct {
        std::function<void()> notify;
        std::vector<std::string> expected;
    } cases[] = {
        {[&] { manager.PauseSingleton(true); }, {"a pause 1", "b pause 1"}},
        {[&] { manager.PauseSingleton(false); }, {"a pause 0", "b pause 0"}},
        {[&] { manager.FocusSingleton(true); }, {"a focus 1", "b focus 1"}},
        {[&] { manager.FocusSingleton(false); }, {"a focus 0", "b focus 0"}},
        {[&] { manager.OnEngineQualityLevelChange(2); }, {"a quality 2", "b quality 2"}},
        {[&] { manager.OnEngineInitedAndProLoadResLoaded(); }, {"a preloaded", "b preloaded"}},
        {[&] { manager.OnDeviceReCreate(nullptr); }, {"a device", "b device"}},
        {[&] { manager.OnLowMemoryCallback(); }, {"a low memory", "b low memory"}},
        {[&] { manager.OnFrameTimeOut(); }, {"b timeout", "a timeout"}},  // by update order
    };
    for (const auto& c : cases) {
        c.notify();
        EXPECT_EQ(TakeCalls(), c.expected);
    }
}

TEST_F(SingletonManagerTest, SpareTimeGoesToTheFirstInLine) {
    Recorder a("a", 10, 30), b("b", 20, 20, false), c("c", 60, 10), d("d", 70, 5);
    for (Recorder* service : {&a, &b, &c, &d}) {
        manager.RegSingleton(service);
    }
    Frame();
    TakeCalls();
    manager.OnEndFrame();  // 22 ms are left, and each service takes 8
    EXPECT_THAT(TakeCalls(), ElementsAre("a rest", "b rest", "c rest"));
    manager.OnEndFrame();
    EXPECT_THAT(TakeCalls(), ElementsAre());
}

TEST_F(SingletonManagerTest, AFrameOver34ServicesAllocatesNothing) {
    struct Quiet : Singleton {
        explicit Quiet(int id) : Singleton(true, id, 300 - id) {}
        void InitSingleton() override {}
        void UnInitSingleton() override {}
    };
    std::vector<std::unique_ptr<Quiet>> services;
    for (int i = 0; i < 34; ++i) {
        services.push_back(std::make_unique<Quiet>(40 + i));
        manager.RegSingleton(services.back().get());
    }
    manager.InitSingleton();
    const auto frame = [&] {
        Frame();
        manager.OnEndFrame();
    };
    for (int i = 0; i < 100; ++i) {
        frame();
    }
    const Allocations allocations;
    for (int i = 0; i < 1000; ++i) {
        frame();
    }
    EXPECT_EQ(allocations.Count(), 0);
    ::operator delete(::operator new(1));  // checks that allocations are counted
    EXPECT_EQ(allocations.Count(), 1);
}

TEST(SingletonTest, EveryServiceMustStartAndEnd) {
    CustomSingleton service(true, 4, 4);
    EXPECT_THROW(service.InitSingleton(), AbstractMethodError);
    EXPECT_THROW(service.UnInitSingleton(), AbstractMethodError);
}

}  // namespace
}  // namespace LightQz
