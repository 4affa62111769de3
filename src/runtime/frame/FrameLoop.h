#pragma once

#include <cstdint>

#include "runtime/core/Delegate.h"

namespace runtime {

/// The main loop, called by `main` and by tests. Each frame reads the input, advances the clock, updates components and
/// routines, and draws.
class FrameLoop {
public:
    /// Runs one frame, in these steps:
    ///  1. events are read into one snapshot of touches, keys and text;
    ///  2. the clock advances;
    ///  3. notifications: focus, pause, quit, low memory, platform messages, finished requests, log lines;
    ///  4. FixedUpdate, 0 to 5 times, 0.02 s each;
    ///  5. Update;
    ///  6. routines and delayed calls that are due;
    ///  7. clips and other animated components;
    ///  8. LateUpdate, after which voices advance;
    ///  9. full font atlases are rebuilt;
    /// 10. DestroyLater takes effect;
    /// 11. cameras draw, then start-up screens, debug lines and the debug GUI over them; while the window is minimised,
    ///     only cameras that render to a texture draw;
    /// 12. routines that wait for the end of the frame;
    /// 13. destroyed objects are freed, the image is presented, and the frame rate is limited.
    static void Frame();
    /// Draws what step 11 puts over the cameras' output, without running any handler. A screenshot needs it.
    static void DrawOverCameras();

    /// Becomes false once all behaviours have received `OnQuit`.
    static bool Running();
    /// Requests shutdown, for example because the window was closed. Behaviours receive `OnQuit` in step 3.
    static void Quit();

    /// The frame rate limit in frames per second; 0 means unlimited.
    static int32_t TargetRate();
    static void SetTargetRate(int32_t framesPerSecond);

    /// Raised in step 3.
    static DelegateList<void()>& LowMemory();
    static void ReportLowMemory();

    /// Destroys all scenes, routines, queued work and nodes, and every asset that is no longer referenced. Used by
    /// tests and at exit.
    static void Reset();

private:
    static void RunFixedSteps();
    static void FreeDestroyed();
};

}  // namespace runtime
