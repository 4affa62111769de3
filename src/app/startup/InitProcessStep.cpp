#include "app/startup/InitProcessStep.h"

#include "app/startup/Game.h"
#include "app/startup/InitCommandQueue.h"
#include "host/config/ClickStreamMgr.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {
namespace {

// What is added to a step's click-stream code.
constexpr int32_t kStartedCode = 1, kFinishedCode = 9999;

runtime::Steps WaitThenCall(runtime::Wait wait, runtime::Delegate<void()> callback) {
    co_yield wait;
    callback();
}

}  // namespace

void InitProcessStep::DoCommand() {
    Run([this] {
        LogStage("Start");
        if (type != kUnreported) {
            ClickStreamMgr::SendClickData(type + kStartedCode);
        }
        Start();
    });
}

void InitProcessStep::Finish() {
    LogStage("Finish");
    if (type != kUnreported) {
        ClickStreamMgr::SendClickData(type + kFinishedCode);
    }
    if (const auto queue = m_queue.lock()) {
        queue->OnStepFinish(shared_from_this());
    }
}

void InitProcessStep::Pass() {
    if (const auto queue = m_queue.lock()) {
        queue->OnPass(shared_from_this());
    }
}

void InitProcessStep::PassFinish() {
    LogStage("PassFinish");
    if (const auto queue = m_queue.lock()) {
        queue->OnPassFinish(shared_from_this());
    }
}

void InitProcessStep::ReAcvity() {
    CallAfter(runtime::Seconds(1), [code = type + kRestartCode] {
        ClickStreamMgr::SendClickData(code);
        PhoneInterface::RestartApplication();
    });
}

void InitProcessStep::CallAfter(const runtime::Wait& wait, runtime::Delegate<void()> callback) {
    runtime::StartRoutine(Game::Instance, WaitThenCall(wait, std::move(callback)));
}

int32_t InitProcessStep::MillisecondsSince(double realTime) {
    return runtime::ToInt((runtime::Time::Real() - realTime) * 1000);
}

void InitProcessStep::RecordError() {
    const std::string error = runtime::Log::CaughtText();
    m_error = "The step \"" + desc + "\" failed: " + error.substr(0, error.find('\n'));  // without a traceback
}

void InitProcessStep::LogStage(const char* event) const {
    CLog::Info(desc + " —— 阶段" + event + runtime::ToText(static_cast<float>(runtime::Time::Real())));
}

}  // namespace ZUroz
