#pragma once

#include <string>

#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/graphics/Image.h"
#include "runtime/input/Input.h"
#include "tests/support/ClientFixture.h"

/// The whole client on the sample's map. `actor` is a Lua expression for an actor of Sample.Actor.
class WorldFixture : public ClientFixture {
protected:
    static LightQz::DisplayObjectQz& Display(const std::string& actor) {
        return *LightQz::ObjectSingleton::Inst->GetDisplayObject(Eval<uint32_t>(actor + ".handle"));
    }
    static runtime::Vec3 PositionOf(const std::string& actor) { return Eval<runtime::Vec3>(actor + ":Position()"); }

    /// Where a point of the world is on the screen, in pixels from the top left.
    static runtime::Vec2 WorldPoint(runtime::Vec3 point) {
        const runtime::Vec3 screen = runtime::Camera::Main()->WorldToScreen(point);
        return {screen.x, static_cast<float>(runtime::Screen::Height()) - screen.y};
    }
    void TapGround(float x, float z) {
        const runtime::Vec2 point = WorldPoint({x, 0, z});
        Click(static_cast<int32_t>(point.x), static_cast<int32_t>(point.y));
    }
    void Touch(runtime::TouchPhase phase, runtime::Vec2 point) {
        runtime::Input::ReportTouch(0, phase, {point.x, static_cast<float>(runtime::Screen::Height()) - point.y});
        RunFrames(6);
    }

    /// The number of pixels in a square of the screen for which `matches(red, green, blue)` holds.
    template <class Predicate>
    int CountPixels(runtime::Vec2 center, int radius, Predicate matches) {
        const runtime::Image image = client->Screenshot();
        const int centerX = static_cast<int>(center.x), centerY = image.height - 1 - static_cast<int>(center.y);
        int count = 0;
        for (int y = std::max(0, centerY - radius); y <= std::min(image.height - 1, centerY + radius); ++y) {
            for (int x = std::max(0, centerX - radius); x <= std::min(image.width - 1, centerX + radius); ++x) {
                count += matches(image.At(x, y)[0], image.At(x, y)[1], image.At(x, y)[2]);
            }
        }
        return count;
    }
    /// The colour of the wanderer's coat.
    static bool IsCoatBlue(int red, int green, int blue) { return blue > 150 && green > red + 30 && blue > green + 40; }
};
