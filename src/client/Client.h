#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "client/Options.h"
#include "runtime/core/Object.h"

namespace LightQz {
class EngineTestScene;
}
namespace runtime {
class Node;
struct Image;
struct LogLine;
}  // namespace runtime

/// The running client, from opening its window to shutting down. `main` and the tests of the whole client create it,
/// and only one may exist at a time.
class Client {
public:
    /// Opens the window and loads the first scene, which begins the start-up. Throws ApplicationError if the package's
    /// folder is missing or OpenGL ES is unavailable.
    explicit Client(Options options);
    /// Quits as closing the window does, at whatever stage the client is.
    ~Client();
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;

    /// Runs one frame, with the scripted clicks that are due in it.
    void Frame();
    /// Runs frames until `done` returns true or the client quits. Throws ApplicationError, with a message of one line,
    /// if the start-up fails without a window or takes too long for `--frames`, or if a text of `--after` is not
    /// logged.
    void RunUntil(const std::function<bool()>& done);
    /// Does what the options ask for: runs the frames, then stores the last one, even after a failure.
    void Run();

    /// Draws the current state and returns it.
    static runtime::Image Screenshot();
    /// Clicks in the next two frames, at a position in pixels from the top left.
    static void Click(int32_t x, int32_t y);

private:
    /// Whether the loading screen has ended, or the engine of a test scene has started.
    bool HasLoaded() const;
    std::optional<std::string> FindFailure() const;
    void CheckStartUp();
    void OnLogLine(const runtime::LogLine& line);
    /// The number of frames since the first `count` awaited texts were logged, or 0 if they have not been.
    int64_t FramesAfter(std::size_t count) const;
    void StoreShot() const;

    const Options options_;
    /// When the client started, or logged the latest awaited text.
    double waitingSince_;
    runtime::Ref<runtime::Node> mainNode_;
    runtime::Ref<LightQz::EngineTestScene> testScene_;  // Null in the game.
    int64_t framesAfterLoading_ = 0;
    /// The frame of the loading screen's end, and that of each awaited text that has been logged.
    std::vector<int64_t> marks_{0};
    std::optional<std::string> loggedFailure_;
    /// The first exception or script error that was logged before the loading screen ended.
    std::optional<std::string> startUpError_;
};
