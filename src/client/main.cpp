/*
 * Reads the options, does one of three things, and turns the outcome into the exit status. Help
 * goes before a check, and a check before running the client. Errors from all three end up in the
 * handlers of `main`, which print the message to stderr.
 */
#include <algorithm>
#include <cstdio>
#include <string>

#include "client/Client.h"
#include "runtime/core/Errors.h"
#include "runtime/graphics/Image.h"
#include "runtime/platform/Files.h"
#include "runtime/plugin/DesktopPlugin.h"

using namespace runtime;

namespace {

// The order fixes the process's exit codes, 0 to 3.
enum ExitStatus { kFinished, kFailed, kBadOptions, kRestart };

/// Throws ApplicationError if the image is blank or shows the magenta of a missing shader.
void Check(const std::string& file) {
    const Image image = DecodeImage(Files::Read(file));
    const uint8_t* first = image.At(0, 0);
    std::size_t different = 0, missing = 0;
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
        const uint8_t* pixel = &image.pixels[i];
        // The largest difference in red, green or blue from the top left pixel; alpha does not
        // count.
        int distance = 0;
        for (int part = 0; part < 3; ++part) {
            distance = std::max(distance, std::abs(pixel[part] - first[part]));
        }
        different += distance > 24;
        missing += pixel[0] > 250 && pixel[1] < 5 && pixel[2] > 250;
    }
    // Four bytes make a pixel, so this is a tenth of the pixels: 92160 for 1280 by 720. The limit
    // for magenta below is then 921.
    const std::size_t tenth = image.pixels.size() / 40;
    if (different < tenth) {
        throw ApplicationError(file + " shows next to nothing.");
    }
    if (missing > tenth / 100) {
        throw ApplicationError(file + " shows something without its shader.");
    }
}

}  // namespace

int main(int count, char** arguments) {
    try {
        const Options options = Options::Read({arguments + 1, arguments + count});
        if (options.help) {
            std::fputs(Options::Help(), stdout);
        } else if (!options.check.empty()) {
            Check(options.check);
        } else {
            Client(options).Run();
        }
        return DesktopPlugin::restartRequested ? kRestart : kFinished;
    } catch (const ArgumentError& error) {
        // Handlers are tried in order, so this one has to stay before the general one for bad
        // options to keep their own status.
        std::fprintf(stderr, "%s\n", error.what());
        return kBadOptions;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return kFailed;
    }
}
