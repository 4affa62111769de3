#include "app/platform/PhoneMsgReceiver.h"

#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/config/ClickStreamType.h"
#include "host/platform/PhoneInterface.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "host/util/HttpUtils.h"
#include "resources/update/repair/BackgroundDownloadHelper.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/CrashReport.h"
#include "runtime/scene/Routine.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"

namespace ZUroz {

using runtime::Log;

namespace {

const runtime::Described<PhoneMsgReceiver> describedPhoneMsgReceiver;

constexpr float kSdkRetrySeconds = 1.5f;
constexpr std::size_t kAreaField = 7;  // of the login data

int32_t ParsePluginInt(std::string_view text, const std::string& what) {
    const std::optional<int32_t> number = runtime::ParseInt(text);
    if (!number) {
        throw runtime::ParseError("The phone plugin's " + what + " is not an integer.");
    }
    return *number;
}

}  // namespace

void PhoneMsgReceiver::Describe(runtime::TypeInfo<PhoneMsgReceiver>& type) {
    type.Name("ZUroz.PhoneHelper.PhoneMsgReceiver")
        .Base<runtime::Behaviour>()
        .Message("OnReceiveSdkInitStatus", &PhoneMsgReceiver::OnReceiveSdkInitStatus)
        .Message("OnReceiveLoginData", &PhoneMsgReceiver::OnReceiveLoginData)
        .Message("OnFakeReceiveLoginData", &PhoneMsgReceiver::OnFakeReceiveLoginData)
        .Message("OnReceiveChangeAccount", &PhoneMsgReceiver::OnReceiveChangeAccount)
        .Message("OnReceiveCancelLogin", &PhoneMsgReceiver::OnReceiveCancelLogin)
        .Message("OnReceiveGeTuiCid", &PhoneMsgReceiver::OnReceiveGeTuiCid)
        .Message("OnInputString", &PhoneMsgReceiver::OnInputString)
        .Message("OnReceiveSkusDetail", &PhoneMsgReceiver::OnReceiveSkusDetail)
        .Message("OnReceiveNetState", &PhoneMsgReceiver::OnReceiveNetState)
        .Message("OnReceiveAudioPermission", &PhoneMsgReceiver::OnReceiveAudioPermission)
        .Message("OnReceiveBrightnessPermission", &PhoneMsgReceiver::OnReceiveBrightnessPermission)
        .Message("OnReceiveResumeDownload", &PhoneMsgReceiver::OnReceiveResumeDownload)
        .Message("OnReceiveTracerouteInfo", &PhoneMsgReceiver::OnReceiveTracerouteInfo)
        .Message("InitCrashrep", &PhoneMsgReceiver::InitCrashrep);
}

void PhoneMsgReceiver::DoCallBack(luaBridge::CallbackId callbackId, std::string param) {
    if (callbackId != 0) {
        luaBridge::CallBackManager::CallStringDelegate(callbackId, std::move(param));
    }
}

void PhoneMsgReceiver::OnReceiveSdkInitStatus(const std::string& result) {
    Log::Information("OnReceiveSdkInitStatus result = " + result);
    if (result != "1") {
        PhoneInterface::sdkInitStatus = 0;
        ClickStreamMgr::SendClickData(ClickStreamType::Step_403);
        if (!BuildConfig::isInnerNet) {
            Log::Information("do DelayInitSdk");
            runtime::CallLater(&HttpUtils::Inst(), kSdkRetrySeconds, &PhoneInterface::InitQzSDK);
        }
        return;
    }
    PhoneInterface::sdkInitStatus = 1;
    PhoneInterface::Login();
    PhoneInterface::DotEvent("custom_loss", "sdk_callup", "1");
    ClickStreamMgr::SendClickData(ClickStreamType::Step_200);
    if (PhoneInterface::IsWaitSdkInitSuccLogin) {
        runtime::CallLater(&HttpUtils::Inst(), kSdkRetrySeconds, &PhoneInterface::Login);
    }
    PhoneInterface::DotEvent("custom_loss", "sdk_init_succeed", "1");
}

void PhoneMsgReceiver::OnReceiveLoginData(const std::string& data) {
    // The data holds the player's credentials, so only its length is logged.
    Log::Information("data:" + runtime::ToText(runtime::text::Length(data)) + " characters");
    const std::string firstLoad = "isFirstLoad:" + runtime::ToText(BuildConfig::isFirstLoad);
    Log::Information(firstLoad);
    if (!BuildConfig::isFirstLoad) {
        DoCallBack(cbidReceiveLoginData, data);
        return;
    }
    if (data.empty()) {
        Log::Information("登录失败," + firstLoad);
        PhoneInterface::Login();
        return;
    }
    const std::vector<std::string> fields = runtime::text::Split(data, "_");
    if (fields.size() <= kAreaField) {
        throw runtime::ParseError("The phone plugin's login data has no service area.");
    }
    const int32_t area = ParsePluginInt(fields[kAreaField], "service area");
    CLog::InfoU("AreaType:" + fields[kAreaField]);
    BuildConfig::SetAreaType(area);
    BuildConfig::SetLoginData(data);
    PhoneInterface::DotEvent("custom_loss", "sdk_login_succeed", "1");
}

void PhoneMsgReceiver::OnFakeReceiveLoginData() {
    DoCallBack(cbidReceiveLoginData, BuildConfig::GetLoginData());
}

void PhoneMsgReceiver::OnReceiveChangeAccount(const std::string& text) {
    CsCallLuaMgr::OnReceiveChangeAccount(text);
}

void PhoneMsgReceiver::OnReceiveCancelLogin() {
    Log::Information("OnReceiveCancelLogin");
    CsCallLuaMgr::OnBackToGameLogin();
}

void PhoneMsgReceiver::OnReceiveSkusDetail(const std::string& details) {
    if (std::exchange(PhoneInterface::s_getSkusDetailCallbackId, -1) != -1) {
        DoCallBack(cbidSkusDetail, details);
    }
}

void PhoneMsgReceiver::OnReceiveNetState(const std::string& state) {
    if (state.empty()) {
        return;
    }
    const int32_t number = ParsePluginInt(state, "network state");
    if (Global::isEnterGame) {
        CsCallLuaMgr::OnReceiveNetState(number);
    }
}

void PhoneMsgReceiver::OnReceiveAudioPermission(const std::string& text) {
    Log::Information("动态获取录音权限返回：" + text);
    CsCallLuaMgr::OnReceiveAudioState(text);
}

void PhoneMsgReceiver::OnReceiveBrightnessPermission(const std::string& text) {
    Log::Information("动态获取调整亮度权限返回：" + text);
    if (ParsePluginInt(text, "brightness permission") == 1) {
        Global::isLowBrightness = true;
    }
}

void PhoneMsgReceiver::OnReceiveResumeDownload() {
    Log::Information("OnReceiveResumeDownload");
    LightQz::BackgroundDownloadHelper::GetInstance().ResumeDownload();
}

void PhoneMsgReceiver::OnReceiveTracerouteInfo(const std::string& result) {
    Log::Information("OnReceiveTracerouteInfo result:\n" + result);
}

void PhoneMsgReceiver::InitCrashrep() {
    runtime::CrashReport::Start(BuildConfig::crashReportAppId);
}

}  // namespace ZUroz
