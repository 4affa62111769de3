/*
 * Turns the command line into an Options value in one pass from left to right, and holds the help
 * text. An option with a value also consumes the argument after it. The order matters, because
 * `--frames` and `--click` note how many `--after` texts stood before them. The first mistake ends
 * the reading with an ArgumentError.
 */
#include "client/Options.h"

#include <string_view>

#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Image.h"
#include "tools/scenes/EngineTestScene.h"

const char* Options::Help() {
    // The defaults and limits in this text are written by hand and must be changed together with
    // the code.
    return "Usage: client [options]\n"
           "  --content DIR      the installed package (default: \"content\" beside the program)\n"
           "  --data DIR         the writable folder for settings, logs and downloads\n"
           "                     (default: ~/.local/share/client)\n"
           "  --size WxH         the size of the window (default: 1280x720)\n"
           "  --scene NAME       start a test scene in place of the game: Release, demo or\n"
           "                     EffectElementRunInGameMode\n"
           "  --headless         draw without a window; a start-up error or dialog ends the client\n"
           "  --frames N         quit N frames after the loading screen; fail if it lasts more than 60 s\n"
           "  --click X,Y@FRAME  click there, in pixels from the top left, so many frames after the\n"
           "                     loading screen; may be repeated\n"
           "  --after TEXT       wait for a log line with this text, and count the frames of the following\n"
           "                     options from there; fail if it takes more than 60 s; may be repeated\n"
           "  --shot FILE.png    store the last frame\n"
           "  --check FILE.png   only test whether a stored frame shows a whole scene\n"
           "  --help             show this text\n"
           "Exit status: 0 finished, 1 failed, 2 bad options, 3 the client asks to be started again.\n";
}

Options Options::Read(std::span<const char* const> arguments) {
    using runtime::ArgumentError;
    using runtime::kMaxImageSize;
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string name = arguments[i];
        const auto value = [&]() -> std::string {
            // An empty argument counts as a missing value.
            if (i + 1 >= arguments.size() || *arguments[i + 1] == '\0') {
                throw ArgumentError("The option " + name + " needs a value; see --help.");
            }
            // Moves the loop's own index on, so that the value is not read as the next option.
            return arguments[++i];
        };
        const auto number = [&name](std::string_view text, int32_t least, int32_t most) {
            const auto parsed = runtime::ParseInt(text);
            // Text that is not a number and a number out of range get the same message, which
            // names the range.
            if (!parsed || *parsed < least || *parsed > most) {
                throw ArgumentError("The option " + name + " takes numbers from " + std::to_string(least) + " to " +
                                    std::to_string(most) + ".");
            }
            return *parsed;
        };
        if (name == "--help") {
            // Reading goes on, so a mistake in a later option still throws.
            options.help = true;
        } else if (name == "--headless") {
            options.headless = true;
        } else if (name == "--frames") {
            options.frames = number(value(), 1, INT32_MAX);
            // The position among the texts decides where counting begins: after `--after A
            // --frames 5` this is 1, so the frames count from A, while a `--frames` that comes
            // first stores 0 and counts from the loading screen. If the option is repeated, the
            // last one holds.
            options.framesAfter = options.awaited.size();
        } else if (name == "--after") {
            options.awaited.push_back(value());
        } else if (name == "--size") {
            const std::string size = value();
            const std::size_t middle = size.find('x');
            if (middle == std::string::npos) {
                throw ArgumentError("The option --size takes a width and a height, such as 1280x720.");
            }
            options.width = number(size.substr(0, middle), 1, kMaxImageSize);
            options.height = number(size.substr(middle + 1), 1, kMaxImageSize);
        } else if (name == "--click") {
            const std::string click = value();
            const std::size_t comma = click.find(','), at = click.find('@');
            // A missing comma is npos, the largest value, and so also lies behind the `@`. This
            // one test covers both a missing comma and one in the wrong place.
            if (at == std::string::npos || comma > at) {
                throw ArgumentError("The option --click takes a position and a frame, such as 640,360@10.");
            }
            // In 640,360@10 the comma is at 3 and the `@` at 7, so the middle part has 7 - 3 - 1 =
            // 3 characters. The position is not compared with the window's size, which a later
            // `--size` may still change.
            options.clicks.push_back({number(click.substr(0, comma), 0, kMaxImageSize),
                                      number(click.substr(comma + 1, at - comma - 1), 0, kMaxImageSize),
                                      number(click.substr(at + 1), 1, INT32_MAX), options.awaited.size()});
        } else if (name == "--data") {
            options.data = value();
        } else if (name == "--scene") {
            options.scene = value();
            // Looked up at once, so that an unknown name is reported as a bad option and not when
            // the scene starts.
            if (LightQz::EngineTestScene::FindScene(options.scene) == nullptr) {
                throw ArgumentError("There is no test scene " + options.scene + "; see --help.");
            }
        } else if (name == "--shot") {
            options.shot = value();
        } else if (name == "--content") {
            options.content = value();
        } else if (name == "--check") {
            options.check = value();
        } else {
            throw ArgumentError("There is no option " + name + "; see --help.");
        }
    }
    // Options that were not given keep the values with which the structure was created.
    return options;
}
