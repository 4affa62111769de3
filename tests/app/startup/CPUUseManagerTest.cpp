#include "app/startup/CPUUseManager.h"

#include "tests/support/SceneFixture.h"

namespace ZUroz {
namespace {

class CPUUseManagerTest : public SceneFixture {
protected:
    CPUTaskWithUpdate Task(char name, double seconds = 0) {
        return [this, name, seconds] {
            ran += name;
            runtime::Time::Advance(seconds);
        };
    }
    std::string RunFrame() {
        Frames();
        return std::exchange(ran, "");
    }

    CPUUseManager& runner = *runtime::Node::Create("Game")->Add<CPUUseManager>();
    std::string ran;
};

TEST_F(CPUUseManagerTest, TasksWaitForTheSwitchAndForTheNextFramesBudget) {
    runner.AddTask(Task('a', 1.2), true);
    runner.AddTask(Task('b', 0.01), true);
    runner.AddTask([this] { runner.AddTask(Task('c'), true); }, true);
    EXPECT_EQ(RunFrame(), "");
    runner.CPUFree();
    EXPECT_EQ(RunFrame(), "a");
    EXPECT_EQ(RunFrame(), "bc");
    EXPECT_EQ(RunFrame(), "");
}

TEST_F(CPUUseManagerTest, ATaskThatIsToRunOnceIsNotRepeatedWhenItFails) {
    runner.AddTask(
        [this] {
            ran += 'a';
            throw runtime::Error("failed");
        },
        true);
    runner.AddTask(Task('b'), true);
    runner.CPUFree();
    Frames(3);
    EXPECT_EQ(ran, "ab");
}

TEST_F(CPUUseManagerTest, RemovingATaskRemovesItsFirstRecord) {
    const CPUTaskWithUpdate task = Task('a');
    runner.CPUFree();
    runner.AddTask(task, false);
    runner.AddTask(Task('b'), false);
    runner.AddTask(task, false);
    EXPECT_EQ(RunFrame(), "aba");
    runner.RemoveTask(task);
    EXPECT_EQ(RunFrame(), "ba");
}

}  // namespace
}  // namespace ZUroz
