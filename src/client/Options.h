#pragma once

#include <cstdint>
#include <span>
#include <string>

/// What the command line asks of the client.
struct Options {
    bool help = false;
    bool headless = false;
    int32_t frames = 0;  // 0: until the window is closed
    int32_t width = 1280;
    int32_t height = 720;
    std::string shot;
    std::string content;
    std::string check;

    static const char* Help();
    /// Throws ArgumentError, saying what is wrong, for options that there are not.
    static Options Read(std::span<const char* const> arguments);
};
