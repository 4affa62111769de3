#include "app/startup/InitCommandQueue.h"

#include <algorithm>

namespace ZUroz {

void InitCommandQueue::AddCommand(std::string desc, std::shared_ptr<InitProcessStep> step, int32_t type) {
    step->desc = std::move(desc);
    step->type = type;
    step->m_queue = shared_from_this();
    StepQueue.push_back(std::move(step));
}

void InitCommandQueue::Clear() {
    if (curProcess != nullptr) {
        curProcess->Abandon();
    }
    for (const std::shared_ptr<InitProcessStep>& step : waitList) {
        step->Abandon();
    }
    FinishStage.clear();
    StepQueue.clear();
    waitList.clear();
    WaitStage.clear();
    curProcess = nullptr;
    lastProcess = nullptr;
}

std::optional<std::string> InitCommandQueue::FindFailure() const {
    // An exception also unwinds the steps that started the failing one, so the latest step knows the cause.
    std::optional<std::string> failure = curProcess != nullptr ? curProcess->FindFailure() : std::nullopt;
    for (auto step = waitList.rbegin(); !failure && step != waitList.rend(); ++step) {
        failure = (*step)->FindFailure();
    }
    if (curProcess == nullptr && waitList.empty() && StepQueue.empty() && lastProcess != nullptr) {
        failure = lastProcess->FindFailure();
    }
    return failure;
}

void InitCommandQueue::OnNext() {
    curProcess = nullptr;
    if (StepQueue.empty()) {
        if (const auto onComplete = OnComplete; onComplete && waitList.empty()) {  // a copy: it may start a new run
            onComplete();
        }
    } else if (WaitStage.empty() || !CheckPrestage(StepQueue.front()->prestage)) {
        const std::shared_ptr<InitProcessStep> step = std::move(StepQueue.front());
        StepQueue.pop_front();
        curProcess = step;
        step->DoCommand();
    }
}

void InitCommandQueue::OnPass(const std::shared_ptr<InitProcessStep>& step) {
    waitList.push_back(step);
    WaitStage.insert(step->stage);
    OnNext();
}

void InitCommandQueue::OnPassFinish(const std::shared_ptr<InitProcessStep>& step) {
    std::erase(waitList, step);
    WaitStage.erase(step->stage);
    FinishStage.insert(step->stage);
    lastProcess = step;
    if (curProcess == nullptr || curProcess == step) {
        OnNext();
    }
}

void InitCommandQueue::OnStepFinish(const std::shared_ptr<InitProcessStep>& step) {
    FinishStage.insert(step->stage);
    lastProcess = step;
    OnNext();
}

bool InitCommandQueue::CheckPrestage(const std::vector<eInitStep>& prestage) const {
    return std::ranges::any_of(
        prestage, [this](eInitStep stage) { return WaitStage.contains(stage) || !FinishStage.contains(stage); });
}

}  // namespace ZUroz
