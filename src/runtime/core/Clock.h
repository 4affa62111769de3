#pragma once

#include <cstdint>
#include <string>

namespace runtime {

/// The runtime's clock. The frame loop advances it once per frame; all other code only reads it.
class Time {
public:
    /// Seconds since the start of the process. Any thread.
    static double Real();

    // Values of the current frame. They do not change until the next frame starts.
    static int32_t FrameNumber();  // from 1
    static double FrameStart();    // real seconds
    static double Now();           // scaled seconds; in a fixed step, that step's own time
    static float Delta();          // scaled seconds since the last frame; in a fixed step, the step
    static double UnscaledNow();
    static float UnscaledDelta();

    /// Wraps a time for shaders, because a float loses the milliseconds of a time within hours. Effects that repeat at
    /// a multiple of a thousandth of a hertz do not jump.
    static float ForShaders(double seconds);

    static float Scale();
    static void SetScale(float scale);

    /// Milliseconds since 1970 in UTC, and the offset of the local time zone in minutes.
    static int64_t UtcMilliseconds();
    static int32_t ZoneMinutes();

    // For tests: between `Freeze` and `Thaw`, real time and the date given to `SetUtc` move only through `Advance`.
    static void Freeze(double real = 0);
    static void Advance(double seconds);
    static void Thaw();
    static void SetUtc(int64_t milliseconds, int32_t zoneMinutes);

private:
    friend class FrameLoop;
    static void StepFrame();
    static void EnterFixedStep(double now, float step);
    static void LeaveFixedStep();
};

}  // namespace runtime
