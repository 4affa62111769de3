#pragma once

#include <deque>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "app/startup/InitProcessStep.h"

namespace ZUroz {

/// Runs start-up steps in the order in which they were added. `FirstMeet` owns it through a shared pointer and reuses
/// it for every run. While a step is passing, a step whose prerequisite stages have not all finished holds the queue.
/// There is no time limit: a step that never ends stops the run.
class InitCommandQueue : public std::enable_shared_from_this<InitCommandQueue> {
public:
    /// Appends the step. `type` is its click-stream code.
    void AddCommand(std::string desc, std::shared_ptr<InitProcessStep> step, int32_t type);
    /// Starts the run. Steps that end synchronously run inside this call.
    void DoCommand() { OnNext(); }
    /// Abandons all steps and forgets the stages, but not `OnComplete`. Whatever an abandoned step still waits for has
    /// no effect any more.
    void Clear();
    /// Describes why the current step or a passing one cannot end, if that is known.
    std::optional<std::string> FindFailure() const;

    /// Called when no step is queued and none is passing.
    runtime::Delegate<void()> OnComplete;

private:
    friend class InitProcessStep;

    void OnNext();
    void OnPass(const std::shared_ptr<InitProcessStep>& step);
    void OnPassFinish(const std::shared_ptr<InitProcessStep>& step);
    void OnStepFinish(const std::shared_ptr<InitProcessStep>& step);
    /// Whether a step with these prerequisites must wait.
    bool CheckPrestage(const std::vector<eInitStep>& prestage) const;

    std::deque<std::shared_ptr<InitProcessStep>> StepQueue;  // not started yet
    std::vector<std::shared_ptr<InitProcessStep>> waitList;  // passed and still working
    std::set<eInitStep> WaitStage, FinishStage;
    std::shared_ptr<InitProcessStep> curProcess;   // null while the queue holds or is empty
    std::shared_ptr<InitProcessStep> lastProcess;  // ended last; an exception of `OnComplete` is recorded in it
};

}  // namespace ZUroz
