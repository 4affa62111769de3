#include "app/util/LogCatch.h"

#include <random>

#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "host/util/Secrets.h"
#include "lua_api/app/CommonBridge.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Random.h"
#include "runtime/input/Input.h"
#include "runtime/net/WebRequest.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Routine.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {
namespace {

const runtime::Described<LogCatch> describedLogCatch;

constexpr int64_t kReportedErrors = 3;

runtime::Steps OnHttpBack(std::shared_ptr<runtime::WebRequest> request) {
    request->Send();
    co_yield runtime::UntilDone(request);
    runtime::Log::Error(HideSecrets(request->Text()));
}

bool AllCornersTouched() {
    const auto width = static_cast<float>(runtime::Screen::Width());
    const auto height = static_cast<float>(runtime::Screen::Height());
    unsigned corners = 0;  // one bit for each
    for (const runtime::Touch& touch : runtime::Input::Touches()) {
        const bool left = touch.position.x < 0.2f * width;
        const bool right = touch.position.x > 0.8f * width;
        const bool bottom = touch.position.y < 0.2f * height;
        const bool top = touch.position.y > 0.8f * height;
        if ((left || right) && (bottom || top)) {
            corners |= 1u << ((right ? 2 : 0) + (top ? 1 : 0));
        }
    }
    return corners == 0b1111;
}

}  // namespace

void LogCatch::Describe(runtime::TypeInfo<LogCatch>& type) {
    type.Name("ZUroz.Log.LogCatch").Base<runtime::Behaviour>();
}

void LogCatch::Wake() {
    Instance = this;
    runtime::Log::Listeners().Add(runtime::Bind<&LogCatch::HandlerLog>(this));
    randomID = runtime::ToText(static_cast<uint32_t>(std::random_device()()));
}

void LogCatch::OnNodeDestroyed() {
    runtime::Log::Listeners().Remove(runtime::Bind<&LogCatch::HandlerLog>(this));
    if (Instance == this) {
        Instance = nullptr;
    }
}

void LogCatch::HandlerLog(const runtime::LogLine& line) {
    if (line.level != runtime::LogLevel::Error && line.level != runtime::LogLevel::Exception) {
        return;
    }
    // Only Lua errors have a stack trace, at the end of their message. They can also quote an SDK result.
    const std::string text = HideSecrets(line.text);
    const std::size_t traceStart = text.find("\nstack traceback:");
    const std::string message = text.substr(0, traceStart);
    const std::string stackTrace = traceStart != std::string::npos ? text.substr(traceStart + 1) : "";
    CLog::Info(message);
    CLog::Info(stackTrace);

    const std::string report = message + "strackTrace:" + stackTrace;
    ClickStreamMgr::AppedClickStream(report);
    if (++ErrorNum <= kReportedErrors) {
        luaBridge::CommonBridge::ReportFirstErrorTesmor(report, static_cast<int32_t>(ErrorNum));
    }
}

void LogCatch::Update() {
    const std::size_t fingers = runtime::Input::Touches().size();
    if (fingers >= 4 && touchPress && IsUpLoad()) {
        const CLog::Closed closed;
        CsCallLuaMgr::OpenUpLoadLogView(CLog::GetLogFiles());
    }
    if (fingers == 0) {
        touchPress = true;
    }
}

bool LogCatch::IsUpLoad() {
    if (!AllCornersTouched()) {
        return false;
    }
    touchPress = false;
    const double now = runtime::Time::Now();
    if (touchNum == 0) {
        lastTouchTime = now;
    }
    const bool inTime = now - lastTouchTime < 2;
    touchNum = inTime ? (touchNum + 1) % 3 : 0;
    return inTime && touchNum == 0;
}

void LogCatch::SendLog(std::string_view logData) {
    RequestHttpLog(playerID.empty() ? randomID : playerID, logData);
}

void LogCatch::RequestHttpLog(std::string_view gid, std::string_view data) {
    Upload(gid, "key2", std::string(data));
}

void LogCatch::SendPlayerLog(std::string_view fullName) {
    const std::string deviceId = PhoneInterface::GetIMEI();
    const std::string_view fileName = fullName.substr(fullName.find_last_of("/\\") + 1);
    const std::string gid = (deviceId.empty() ? "rvm_p" + playerID : "rvm_" + deviceId) + "_" +
                            std::string(fileName.substr(0, fileName.find('.'))) + "_" +
                            runtime::ToText(runtime::Random::Range(0, 100));
    const CLog::Closed closed;
    Upload(gid, "Log", runtime::Files::ReadText(fullName));
}

void LogCatch::Upload(std::string_view gid, std::string_view field, std::string text) {
    if (BuildConfig::uploadLogUrl.empty()) {
        return;
    }
    const std::vector<runtime::WebRequest::FormField> form = {{"gid", std::string(gid)},
                                                              {std::string(field), std::move(text)}};
    runtime::StartRoutine(this, OnHttpBack(runtime::WebRequest::PostFields(BuildConfig::uploadLogUrl, form)));
}

}  // namespace ZUroz
