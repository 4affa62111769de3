#include <gtest/gtest.h>

#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "runtime/core/Log.h"
#include "runtime/gl/GlDevice.h"
#include "runtime/platform/Files.h"

namespace {

/// Log lines reach their listeners one frame later. This keeps the lines of one test from reaching the next test.
class LogDrain : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { runtime::Log::NotifyListeners(); }
};

}  // namespace

/// Tests keep their files in a folder of their own, new for each run.
int main(int argc, char** argv) {
    setenv("ALSOFT_DRIVERS", "null", 1);  // No test connects to the machine's sound server.
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new LogDrain);
    runtime::SetGlErrorHandler([](const char* message) { ADD_FAILURE() << message; });
    const auto folder = std::filesystem::temp_directory_path() / ("client-tests-" + std::to_string(getpid()));
    runtime::Files::SetFolders((folder / "persistent").string(), (folder / "streaming").string());
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
