/*
 * Prepares the process for the downloads: it turns the data centre off, sets up the screen and the
 * device, and loads the build configuration. `InitGameStep` holds back `InitBuildConfigStep` until
 * the service area is known, because that step names it as its prerequisite. Both may finish in a
 * later callback, so the end of `Start` does not mean that the step is done.
 */
#include "app/startup/steps/PreparationSteps.h"

#include "app/platform/PhoneMsgReceiver.h"
#include "app/startup/Game.h"
#include "host/config/BuildConfig.h"
#include "host/config/ClickStreamMgr.h"
#include "host/config/ClickStreamType.h"
#include "host/platform/PhoneInterface.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/platform/SefraSDKInterface.h"
#include "host/util/CLog.h"
#include "host/util/CLogger.h"
#include "host/util/Global.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"

namespace ZUroz {

using LightQz::GlobalConfig;
using LightQz::LDebug;
using runtime::Screen;
using runtime::ToText;

void CenterDataStep::Start() {
    Game::Instance->UseCenterData = false;
    Finish();
}

void InitGameStep::Start() {
    InitResolution();
    ClickStreamMgr::SendClickData(ClickStreamType::Step_110100);
    LDebug::Log("play mp4");
    ClickStreamMgr::SendClickData(ClickStreamType::Step_110200);
    SafeAreaUtils::Get();  // The first call reads the notch height.
    CLogConfig::LOG_OUTPUT_PATH = runtime::Files::PersistentFolder();

    GlobalConfig::SetTargetFPS(45);
    GlobalConfig::s_fMinFrameTime = 0.033f;
    GlobalConfig::s_bUseHalfLogicFrame = true;
    runtime::Device::Current().sleepTimeout = -1;
    GlobalConfig::s_CsvDataLoadAndInit = false;
    Game::Instance->GetNode().Add<PhoneMsgReceiver>();

    // Area type 0 means that the area is not known yet.
    const auto areaKnown = [] { return BuildConfig::GetAreaType() != 0; };
    // Both branches end in `OnAreaKnown`, so the step finishes once, either right away or after
    // the wait.
    if (areaKnown()) {
        OnAreaKnown();
    } else {
        CallAfter(runtime::UntilTrue(areaKnown), Callback<&InitGameStep::OnAreaKnown>());
    }
}

// Scales a screen higher than 720 down to that height and keeps the proportions of the usable
// width. At 2400 x 1080 with an adaptation height of 90, the usable width is 2310 and the factor
// 1.5, which gives 1540 x 720. A screen of 720 or less keeps its size.
void InitGameStep::InitResolution() {
    Screen::SetResolution(Screen::Width(), Screen::Height(), true);
    const auto height = static_cast<float>(Screen::Height());
    if (height <= DESIGNAME_RESOLUTION_HEIGHT) {
        return;
    }
    const auto usableWidth = static_cast<float>(Screen::Width() - PhoneInterface::GetScreenAdapationHeight());
    // This keeps the width before scaling, in the example 2310 and not 1540.
    Global::originalScreenSize.x = usableWidth;
    const int32_t newWidth = runtime::ToInt(usableWidth / (height / DESIGNAME_RESOLUTION_HEIGHT));
    const int32_t newHeight = runtime::ToInt(DESIGNAME_RESOLUTION_HEIGHT);
    Screen::SetResolution(newWidth, newHeight, true);
    LDebug::Log("SetResolution w = " + ToText(newWidth) + "  h = " + ToText(newHeight));
    LDebug::Log("Screen w = " + ToText(Screen::Width()) + "  h = " + ToText(Screen::Height()));
}

void InitGameStep::OnAreaKnown() {
    CLog::InfoU("InitGameStep AreaType:" + ToText(BuildConfig::GetAreaType()));
    Finish();
}

void InitBuildConfigStep::Start() {
    ClickStreamMgr::SendClickData(ClickStreamType::Step_120100);
    BuildConfig::LoadConfig(Callback<&InitBuildConfigStep::OnLoaded>());
}

void InitBuildConfigStep::OnLoaded() {
    // The step finishes first, so the queue does not depend on the tracking event below.
    Finish();
    if (PhoneInterface::isIos() && SefraSDKInterface::IsKorea()) {
        LDebug::Log("ios adjust app 打开");
        // The package name decides which of the two opening events is sent.
        const bool isPartner = BuildConfig::hw_packageName == BuildConfig::partnerPackageName;
        SefraSDKInterface::SendAdjustEvent(isPartner ? BuildConfig::partnerOpenEvent : BuildConfig::appOpenEvent);
    }
}

}  // namespace ZUroz
