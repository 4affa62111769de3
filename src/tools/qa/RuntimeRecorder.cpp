/*
 * Logs start-up events with the time passed since the previous event, and collects the same lines
 * in memory until a flush appends them to a text file. The stopwatch and the collected text are
 * static, so every caller adds to one shared record.
 */
#include "tools/qa/RuntimeRecorder.h"

#include "kernel/core/LDebug.h"
#include "resources/core/ResInfo.h"
#include "runtime/core/Clock.h"
#include "runtime/core/DateText.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {

using runtime::Time;

namespace {

std::string RecordLine(std::string_view text) {
    return "*time=" + runtime::ToText(static_cast<float>(Time::Now())) + " :" + std::string(text);
}

}  // namespace

void RuntimeRecorder::OnGameStart() {
    // A stopwatch that already runs is kept, so the first line then counts from the earlier event.
    m_watch = m_watch.value_or(Time::Real());
    AddEvent("游戏开始启动");
}

void RuntimeRecorder::OnAfterFirstEnterScene() {
    AddEvent("第一次进入场景完成");
    FlushRecord();
}

void RuntimeRecorder::AddEvent(std::string_view evtMsg) {
    const double now = Time::Real();
    // Without a running stopwatch `now` is subtracted from itself and gives 0. An event at 2.5 s
    // followed by one at 2.75 s gives 250.
    const int64_t milliseconds = runtime::ToInt64((now - m_watch.value_or(now)) * 1000);
    m_watch = now;
    Log("************" + RecordLine(evtMsg) + " elapsedMsec=" + std::to_string(milliseconds));
}

void RuntimeRecorder::Record(std::string_view msg) {
    Log(RecordLine(msg));
}

void RuntimeRecorder::Log(const std::string& msg) {
    LDebug::Warning(msg, {}, {}, 2);
    m_logStrBuilder += msg + "\n";
}

void RuntimeRecorder::FlushRecord() {
    // The engine sets its path when it is created, and a record may be saved before that.
    const std::string& folder =
        ResInfo::s_writablePath.empty() ? runtime::Files::PersistentFolder() : ResInfo::s_writablePath;
    const std::string path = folder + "/runtime_record_" + runtime::FormatLocalTime("yyyyMdHms") + ".txt";
    runtime::Log::Information("runtime log path = " + path);
    runtime::Files::Append(path, m_logStrBuilder);  // Two saves in one second have the same name.
    // Must stay after the append: an exception there skips this line and so keeps the text.
    m_logStrBuilder.clear();
}

void RuntimeRecorder::Reset() {
    m_watch.reset();
    m_logStrBuilder.clear();
}

}  // namespace LightQz
