#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

/// Measures the time between the milestones of start-up and writes it to "runtime_record_STAMP.txt" in the writable
/// folder. The shipped start-up calls none of the hooks; a QA build adds the calls. Main thread only.
class RuntimeRecorder {
public:
    static void OnGameStart();
    static void OnBeforeCreateEngine() { AddEvent("准备创建EngineBridge对象"); }
    static void OnAfterEngineInitOK() { AddEvent("EngineBridge对象初始化完成"); }
    static void OnBeforeCreateAccountUI() { AddEvent("准备创建登陆界面"); }
    static void OnAfterCreateAccountUI() { AddEvent("登陆界面创建完成"); }
    static void OnBeforeCreateChoosePlayerUI() { AddEvent("准备创建选角界面"); }
    static void OnAfterCreateChoosePlayerUI() { AddEvent("选角界面创建完成"); }
    static void OnBeforeFirstEnterScene() { AddEvent("准备第一次进入场景"); }
    /// Also saves the record.
    static void OnAfterFirstEnterScene();

    static void Record(std::string_view msg);
    /// Saves the lines since the last save. If that throws IoError, the next save has them again.
    static void FlushRecord();

    /// Forgets the lines and stops the stopwatch. For tests.
    static void Reset();

private:
    static void AddEvent(std::string_view evtMsg);
    static void Log(const std::string& msg);

    static inline std::optional<double> m_watch;  // the real time of the last event
    static inline std::string m_logStrBuilder;
};

}  // namespace LightQz
