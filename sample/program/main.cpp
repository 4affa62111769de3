// The sample's program, which ./run starts: it bakes the sample, runs its servers and starts the client on it. All
// options go to the client.

#include <cstdio>
#include <cstdlib>
#include <exception>

#include "sample/program/Process.h"
#include "sample/program/Sample.h"

int main(int count, char** arguments) {
    constexpr int kRestartStatus = 3;
    try {
        // SAMPLE_FOLDER lets several samples run at the same time.
        const char* folder = std::getenv("SAMPLE_FOLDER");
        const sample::Sample sample(folder != nullptr ? folder : sample::ProgramFolder() + "/sample-files");
        sample.Bake();
        int status = kRestartStatus;
        while (status == kRestartStatus) {
            status = sample::Process(sample.ClientCommand({arguments + 1, arguments + count})).Wait();
        }
        return status;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return EXIT_FAILURE;
    }
}
