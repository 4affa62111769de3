#include "client/Options.h"

#include <string_view>

#include "runtime/core/Errors.h"
#include "runtime/core/Numbers.h"

const char* Options::Help() {
    return "Usage: client [options]\n"
           "  --headless        draw without a window\n"
           "  --frames N        end after N frames; without a window, each of them lasts 1/60 s\n"
           "  --size WxH        size of the picture (1280x720)\n"
           "  --shot FILE.png   store the last frame\n"
           "  --content DIR     play what is in this folder\n"
           "  --check FILE.png  only say whether this stored frame shows a whole scene\n"
           "  --help            this text\n";
}

Options Options::Read(std::span<const char* const> arguments) {
    using runtime::ArgumentError;
    Options options;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string name = arguments[i];
        const auto value = [&]() -> std::string {
            if (i + 1 >= arguments.size() || *arguments[i + 1] == '\0') {
                throw ArgumentError("The option " + name + " needs a value; see --help.");
            }
            return arguments[++i];
        };
        const auto number = [&name](std::string_view text, int32_t most) {
            const auto parsed = runtime::ParseInt(text);
            if (!parsed || *parsed < 1 || *parsed > most) {
                throw ArgumentError("The option " + name + " takes numbers from 1 to " + std::to_string(most) + ".");
            }
            return *parsed;
        };
        if (name == "--help") {
            options.help = true;
        } else if (name == "--headless") {
            options.headless = true;
        } else if (name == "--frames") {
            options.frames = number(value(), INT32_MAX);
        } else if (name == "--size") {
            const std::string size = value();
            const std::size_t middle = size.find('x');
            if (middle == std::string::npos) {
                throw ArgumentError("The option --size takes a width and a height, such as 1280x720.");
            }
            options.width = number(size.substr(0, middle), 16384);
            options.height = number(size.substr(middle + 1), 16384);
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
    return options;
}
