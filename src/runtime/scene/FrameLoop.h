#pragma once

#include <cstdint>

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
    /// 11. cameras draw, then start-up screens over them;
    /// 12. waits for the end of the frame;
    /// 13. the memory of the destroyed is freed, the picture is shown, the target rate is kept.
    static void Frame();

    /// False once every component has heard that the client ends.
    static bool Running();
    /// The window was closed, or the client ends itself: the components hear it in step 3.
    static void Quit();

    /// Frames per second to keep; 0 goes as fast as it can.
    static int32_t TargetRate();
    static void SetTargetRate(int32_t framesPerSecond);

    /// Raised in step 3.
    static DelegateList<void()>& LowMemory();
    static void ReportLowMemory();

    /// Ends scenes, routines and queues, and with them every node and every asset that nothing else holds. For tests
    /// and at exit.
    static void Reset();

private:
    static void RunFixedSteps();
    static void FreeEnded();
};

}  // namespace runtime
