#pragma once

#include <cstdint>
#include <string_view>

#include "kernel/config/GlobalConfig.h"

namespace LightQz {

// Types of the window and its rendering that some engine signatures mention. The engine draws through the runtime, so
// these types ignore their arguments.

class Context3D;

/// It only reports the frame rate.
class Stage {
public:
    static int32_t frameRate() { return GlobalConfig::TargetFPS(); }
};

class Stage3D {
public:
    void requestContext3D(auto&&...) {}
    void requestContext3DmatchingProfiles(auto&&...) {}

    Context3D* context3D = nullptr;
    bool visible = false;
    float x = 0, y = 0;
};

class Sprite {
public:
    static Stage* stage() { return nullptr; }
    static void Setstage(Stage* /*value*/) {}
};

class BitmapData {
public:
    BitmapData(int32_t /*width*/, int32_t /*height*/, bool /*transparent*/, uint32_t /*fillColor*/) {}
};

struct BlendMode {
    static constexpr std::string_view ADD = "add", ALPHA = "alpha", DARKEN = "darken", DIFFERENCE = "difference",
                                      ERASE = "erase", HARDLIGHT = "hardlight", INVERT = "invert", LAYER = "layer",
                                      LIGHTEN = "lighten", MULTIPLY = "multiply", NORMAL = "normal",
                                      OVERLAY = "overlay", SCREEN = "screen", SHADER = "shader", SUBTRACT = "subtract";
};

struct StageAlign {
    static constexpr std::string_view BOTTOM = "BOTTOM", BOTTOM_LEFT = "BOTTOM_LEFT", BOTTOM_RIGHT = "BOTTOM_RIGHT",
                                      LEFT = "LEFT", RIGHT = "RIGHT", TOP = "TOP", TOP_LEFT = "TOP_LEFT",
                                      TOP_RIGHT = "TOP_RIGHT";
};

struct StageScaleMode {
    static constexpr std::string_view EXACT_FIT = "exactFit", NO_BORDER = "noBorder", NO_SCALE = "noScale",
                                      SHOW_ALL = "showAll";
};

}  // namespace LightQz
