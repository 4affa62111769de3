#include "app/startup/InitCommandQueue.h"

#include <gmock/gmock.h>

#include "tests/support/HostFixture.h"

namespace ZUroz {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Optional;

class ScriptedStep : public InitProcessStep {
public:
    using InitProcessStep::Finish;
    using InitProcessStep::InitProcessStep;

    void Start() override { work(*this); }
    runtime::Delegate<void()> Later() { return Callback<&ScriptedStep::Start>(); }

    std::function<void(ScriptedStep&)> work;
};

class InitCommandQueueTest : public HostFixture {
protected:
    enum Behaviour { kFinishes, kPasses, kWaits };

    InitCommandQueueTest() {
        queue->OnComplete = [this] { events.push_back("complete"); };
    }

    std::shared_ptr<ScriptedStep> Add(std::string name, Behaviour behaviour, eInitStep stage = eInitStep::NONE,
                                      std::vector<eInitStep> prestage = {}) {
        auto step = std::make_shared<ScriptedStep>(stage, std::move(prestage));
        step->work = [this, behaviour](ScriptedStep& self) {
            events.push_back(self.desc);
            if (behaviour == kFinishes) {
                self.Finish();
            } else if (behaviour == kPasses) {
                self.Pass();
            }
        };
        queue->AddCommand(std::move(name), step, 110000);
        return step;
    }

    std::shared_ptr<InitCommandQueue> queue = std::make_shared<InitCommandQueue>();
    std::vector<std::string> events;
};

TEST_F(InitCommandQueueTest, PrerequisitesAreNotTestedWhileNoStepPasses) {
    Add("a", kFinishes, eInitStep::InitLuaStep, {eInitStep::InitEngineStep});
    Add("b", kFinishes);
    queue->DoCommand();
    EXPECT_THAT(events, ElementsAre("a", "b", "complete"));
    EXPECT_THAT(Global::ClientLog, HasSubstr("a —— 阶段Start0"));
    EXPECT_THAT(Global::ClientLog, HasSubstr("b —— 阶段Finish0"));
}

TEST_F(InitCommandQueueTest, AStepIsHeldUntilAllItsPrerequisitesHaveFinished) {
    const auto engine = Add("engine", kPasses, eInitStep::InitEngineStep);
    const auto package = Add("package", kPasses, eInitStep::LoadLuaByZipMemoryStep);
    const auto lua =
        Add("lua", kPasses, eInitStep::InitLuaStep, {eInitStep::InitEngineStep, eInitStep::LoadLuaByZipMemoryStep});
    queue->DoCommand();
    engine->PassFinish();
    EXPECT_THAT(events, ElementsAre("engine", "package"));
    package->PassFinish();
    EXPECT_THAT(events, ElementsAre("engine", "package", "lua"));
    lua->PassFinish();
    EXPECT_EQ(events.back(), "complete");
}

TEST_F(InitCommandQueueTest, APrerequisiteThatNeverRanHoldsOnlyWhileAStepPasses) {
    const auto engine = Add("engine", kPasses, eInitStep::InitEngineStep);
    Add("check", kFinishes, eInitStep::LuaIntegralityCheckStep, {eInitStep::LuaDiffHotLoaderStep});
    queue->DoCommand();
    EXPECT_THAT(events, ElementsAre("engine"));
    engine->PassFinish();
    EXPECT_THAT(events, ElementsAre("engine", "check", "complete"));
}

TEST_F(InitCommandQueueTest, OnlyTheCurrentStepMovesTheQueueOn) {
    const auto background = Add("background", kPasses, eInitStep::InitEngineStep);
    const auto current = Add("current", kWaits, eInitStep::StartConfigStep);
    Add("last", kFinishes);
    queue->DoCommand();
    background->PassFinish();
    EXPECT_THAT(events, ElementsAre("background", "current"));
    current->PassFinish();  // without having passed
    EXPECT_THAT(events, ElementsAre("background", "current", "last", "complete"));
}

TEST_F(InitCommandQueueTest, TheRunCompletesWhenAStepDropsTheQueue) {
    runtime::Delegate<void()> later;
    Add("waits", kWaits)->work = [&](ScriptedStep& self) {
        if (!later) {
            later = self.Later();
            return;
        }
        queue = nullptr;
        self.Finish();
    };
    Add("last", kFinishes);
    queue->DoCommand();
    later();
    EXPECT_THAT(events, ElementsAre("last", "complete"));
    later();  // The queue is gone now.
}

TEST_F(InitCommandQueueTest, AStepOfAnEarlierRunHasNoEffectOnTheNext) {
    const auto passing = Add("passing", kPasses);
    const auto current = Add("current", kWaits);
    queue->DoCommand();
    queue->Clear();
    events.clear();
    Add("next", kWaits);
    Add("last", kFinishes);
    queue->DoCommand();
    current->Later()();
    current->Finish();
    passing->PassFinish();
    EXPECT_THAT(events, ElementsAre("next"));
}

TEST_F(InitCommandQueueTest, AnExceptionNamesTheStepThatThrew) {
    Add("outer", kPasses, eInitStep::InitLuaStep);
    Add("inner", kWaits)->work = [](ScriptedStep&) { throw runtime::IoError("no space\ntraceback"); };
    EXPECT_EQ(queue->FindFailure(), std::nullopt);
    EXPECT_THROW(queue->DoCommand(), runtime::IoError);
    EXPECT_THAT(queue->FindFailure(), Optional(std::string("The step \"inner\" failed: no space")));
}

}  // namespace
}  // namespace ZUroz
