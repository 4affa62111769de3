#include "app/startup/update/CheckSteps.h"

#include "app/startup/FirstMeet.h"
#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/StartConfig.h"
#include "runtime/core/Log.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {

void DllHotCheckStep::Start() {
    if (!BuildConfig::hotload || (BuildConfig::codeVersion() >= StartConfig::codeVersion &&
                                  BuildConfig::nlibVersion() >= StartConfig::nlibVersion)) {
        Finish();
        return;
    }
    ClickStreamMgr::SendClickData(type + kUpdateNeededCode);
    FirstMeet::AlertNeedHotFix(Callback<&DllHotCheckStep::ReAcvity>());
}

void CsvAndResCheckStep::Start() {
    if (BuildConfig::resVersion() >= StartConfig::resVersion) {
        Finish();
        return;
    }
    ClickStreamMgr::SendClickData(1150100);
    FirstAlert::Show(
        "Game resource<color=#5bba5b>update</color> detected.\n"
        "You need to <color=#5bba5b>restart</color> the game to load.\n"
        "Your client will be <color=#5bba5b>closed</color> soon.",
        Callback<&CsvAndResCheckStep::OnOk>(), {}, "Notice", "Confirm", "Cancel", 10);
}

void CsvAndResCheckStep::OnOk() {
    ClickStreamMgr::SendClickData(1150200);
    CallAfter(runtime::Seconds(1), Callback<&CsvAndResCheckStep::Restart>());
}

void CsvAndResCheckStep::Restart() {
    if (isReload && BuildConfig::IsIos()) {
        runtime::Log::Information("CsvAndResCheckStep, Ios Abort");
        PhoneInterface::Abort();  // It does nothing. The restart below quits the application on this platform.
    }
    PhoneInterface::RestartApplication();
}

void LuaHotCheckStep::Start() {
    if (BuildConfig::luaVersion() >= StartConfig::luaVersion) {
        Finish();
        return;
    }
    ClickStreamMgr::SendClickData(1160100);
    FirstMeet::AlertNeedHotFix(Callback<&LuaHotCheckStep::OnOk>());
}

void LuaHotCheckStep::OnOk() {
    ClickStreamMgr::SendClickData(1160200);
    CallAfter(runtime::Seconds(1), &PhoneInterface::RestartApplication);
}

}  // namespace ZUroz
