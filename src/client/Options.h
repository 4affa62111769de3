#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

/// The client's command-line options; `Help` describes them.
struct Options {
    /// A scripted click, in pixels from the top left.
    struct Click {
        int32_t x = 0, y = 0;
        int32_t frame = 0;
        std::size_t after = 0;  // how many of the awaited texts come before the count of frames begins
    };

    bool help = false;
    bool headless = false;
    int32_t frames = 0;  // 0 runs until the window is closed
    std::size_t framesAfter = 0;
    int32_t width = 1280;
    int32_t height = 720;
    std::string content;
    std::string data;
    std::string scene;  // Empty starts the game.
    std::string shot;
    std::string check;
    std::vector<Click> clicks;
    /// Texts that the log must show, in this order.
    std::vector<std::string> awaited;
    /// Tests that need no image clear it. The client then draws to whichever graphics device is installed.
    bool openGl = true;

    static const char* Help();
    /// Throws ArgumentError, with a message for the user, for an unknown option or a bad value.
    static Options Read(std::span<const char* const> arguments);
};
