#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>

#include "runtime/graphics/gl/GlDevice.h"
#include "runtime/platform/Files.h"

/// Tests keep their files in a folder of their own, new for each run.
int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    runtime::SetGlErrorHandler([](const char* message) { ADD_FAILURE() << message; });
    const auto folder = std::filesystem::temp_directory_path() / ("client-tests-" + std::to_string(getpid()));
    runtime::Files::SetFolders((folder / "persistent").string(), (folder / "streaming").string());
    const int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
