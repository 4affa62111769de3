#pragma once

#include <functional>

#include "runtime/core/Delegate.h"

namespace runtime {

/// Runs the frames: reads the input, steps the clock, drives components and routines, draws. The order of the
/// steps is the one written at `Frame`.
class FrameLoop {
public:
    /// One frame:
    ///  1. events become one snapshot of touches, keys and text;
    ///  2. the clock steps;
    ///  3. notices and answers: focus, pause, quit, low memory, platform messages, finished requests, log lines;
    ///  4. FixedUpdate, 0 to 5 times, 0.02 s each;
    ///  5. Update;
    ///  6. routines and delayed calls that are due;
    ///  7. clips and what else is animated;
    ///  8. LateUpdate;
    ///  9. overfull font sheets are rebuilt;
    /// 10. DestroyLater takes effect;
    /// 11. cameras draw;
    /// 12. waits for the end of the frame;
    /// 13. the memory of the destroyed is freed, the picture is shown, the target rate is kept.
    static void Frame();

    /// False once the window was closed or `Quit` was called.
    static bool Running();
    static void Quit();

    /// Frames per second to keep; 0 goes as fast as it can.
    static int32_t TargetRate();
    static void SetTargetRate(int32_t framesPerSecond);

    /// Raised in step 3.
    static DelegateList<void()>& LowMemory();
    /// Work that other facilities of the layer do in a step of their own: `AtStep(7, &ClipPlayer::StepAll)`. In
    /// the order of the calls.
    static void AtStep(int step, void (*work)());

    /// Ends scenes, routines and queues, and forgets every object. For tests and at exit.
    static void Reset();
};

/// Platform messages: `Post` may be called from any thread; the node of that name gets the message in step 3.
class Platform {
public:
    static void Post(std::string_view nodeName, std::string_view method, std::string_view text);
    static void Post(std::string_view nodeName, std::string_view method);
    static void Deliver();
};

}  // namespace runtime
