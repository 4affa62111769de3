// The sample's program, which ./run starts: it bakes the sample, runs its servers and starts the client on it. All
// options but its own two go to the client.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <stdexcept>

#include "runtime/platform/Files.h"
#include "runtime/platform/Process.h"
#include "sample/program/Sample.h"

int main(int count, char** arguments) {
    constexpr int kRestartStatus = 3;
    constexpr const char* kHelp =
        "Options of the sample:\n"
        "  --2d               play the 2D game\n"
        "  --update           install version 1 afresh, which then updates itself to version 2\n"
        "All other options go to the client:\n";
    try {
        // SAMPLE_FOLDER lets several samples run at the same time.
        const char* folder = std::getenv("SAMPLE_FOLDER");
        const bool isSet = folder != nullptr && *folder != '\0';
        const std::string root = isSet ? folder : sample::ProgramFolder() + "/sample-files";
        std::vector<std::string> options(arguments + 1, arguments + count);
        const bool update = std::erase(options, "--update") > 0;
        const bool is2D = std::erase(options, "--2d") > 0;
        if (std::ranges::count(options, "--help") > 0) {
            std::puts(kHelp);
            std::fflush(stdout);  // The client's help must follow it.
            return runtime::Process({sample::ProgramFolder() + "/client", "--help"}).Wait();
        }
        if (update && is2D) {
            throw std::invalid_argument("The options --update and --2d cannot be combined.");
        }

        // All variants share one key, because players who installed the package of one may get the updates of another.
        const sample::Sample sample(root + (update ? "/update" : is2D ? "/2d" : ""), root + "/code_key.pem");
        sample.Bake(update ? "include 'update.lua'" : is2D ? "include 'world2d/content.lua'" : "");
        if (update) {
            runtime::Files::DeleteFolder(sample.DataFolder());
        } else {
            sample.ForgetInstalledVersions();
        }
        int status = kRestartStatus;
        while (status == kRestartStatus) {
            status = runtime::Process(sample.ClientCommand(options)).Wait();
        }
        return status;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return EXIT_FAILURE;
    }
}
