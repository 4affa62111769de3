#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "runtime/core/Delegate.h"

namespace runtime {
struct Wait;
}

namespace ZUroz {

class InitCommandQueue;

/// The stages of the start-up. Each is named after the step that completes it.
enum class eInitStep : int32_t {
    NONE,
    CenterDataStep,
    InitGameStep,
    InitBuildConfigStep,
    LuaFirstUnPackStep,
    VerConfigStep,
    StartConfigStep,
    DllHotLoaderStep,
    NlibDiffHotLoaderStep,
    LuaDiffHotLoaderStep,
    InitEngineStep,
    InitLuaStep,
    ResHotLoaderStep,
    CheckExtraPackageStep,
    InitShaderStep,
    InitLazyCSVStep,
    LuaIntegralityCheckStep,
    LoadLuaByZipMemoryStep,
    ReloadInitLuaStep,
    ClearAllPanelStep,
    ReloadInitLazyCSVStep,
    CsvAndResCheckStep,
};

/// Base of the steps that `InitCommandQueue` runs. A step does its work in `Start` and ends with `Finish`. To work in
/// the background while later steps run, it calls `Pass` and ends with `PassFinish`. All three may start the following
/// steps before they return. Create steps with `std::make_shared`.
class InitProcessStep : public std::enable_shared_from_this<InitProcessStep> {
public:
    /// The click-stream code of a step that reports neither its start nor its finish.
    static constexpr int32_t kUnreported = 100000;

    explicit InitProcessStep(eInitStep stage = eInitStep::NONE, std::vector<eInitStep> prestage = {})
        : stage(stage), prestage(std::move(prestage)) {}
    virtual ~InitProcessStep() = default;

    /// Logs and reports the start, then calls `Start`. The queue calls it.
    void DoCommand();

    virtual void Pass();
    virtual void PassFinish();
    /// The step's work. A retry calls it again.
    virtual void Start() {}
    /// Describes why the step cannot end, if it is stuck without a dialog. By default that is an exception that left
    /// `Start` or one of its callbacks.
    virtual std::optional<std::string> FindFailure() const { return m_error; }

    /// The description that opens the step's log lines, and its click-stream code. The queue sets both.
    std::string desc;
    int32_t type = 0;
    eInitStep stage;
    /// The stages that must have finished before this step starts. They count only while some step is passing.
    std::vector<eInitStep> prestage;

protected:
    /// What the update steps add to their click-stream code.
    static constexpr int32_t kUpdateNeededCode = 100, kFirstDownloadCode = 200, kRestartCode = 300;

    virtual void Finish();
    /// Restarts the application after one second, even if Lua unloads the loading screen meanwhile.
    void ReAcvity();

    /// Returns a callback to a method of this step, for a dialog, a download or a task: `Callback<&MyStep::OnDone>()`.
    /// It keeps the step alive, so the step must not store it. During a call it also keeps the queue alive, because Lua
    /// may unload the loading screen, which owns the queue.
    template <auto Method>
    auto Callback() {
        using Step = typename runtime::detail::MethodOf<Method>::Target;
        return [self = shared_from_this()](auto&&... arguments) {
            self->Run([&] { (static_cast<Step&>(*self).*Method)(std::forward<decltype(arguments)>(arguments)...); });
        };
    }

    /// Calls `callback` when the wait is over. The routine runs on the main node, so it outlives the loading screen.
    static void CallAfter(const runtime::Wait& wait, runtime::Delegate<void()> callback);

    /// The whole milliseconds since `realTime`, which is a value of `Time::Real`.
    static int32_t MillisecondsSince(double realTime);

private:
    friend class InitCommandQueue;

    /// Makes the step's remaining callbacks and reports do nothing, because another run has replaced its own.
    void Abandon() {
        m_isAbandoned = true;
        m_queue.reset();
    }
    /// Does nothing once the step has failed, so that its remaining tasks do not build on what is missing.
    template <class Work>
    void Run(const Work& work) {
        if (m_error || m_isAbandoned) {
            return;
        }
        const std::shared_ptr<InitCommandQueue> queue = m_queue.lock();
        try {
            work();
        } catch (...) {
            RecordError();
            throw;
        }
    }
    void RecordError();
    void LogStage(const char* event) const;

    std::weak_ptr<InitCommandQueue> m_queue;
    std::optional<std::string> m_error;
    bool m_isAbandoned = false;
};

}  // namespace ZUroz
