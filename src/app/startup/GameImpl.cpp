#include "app/startup/GameImpl.h"

#include <utility>

#include "app/net/ByteSocketManager.h"
#include "app/net/TestUtilManager.h"
#include "app/startup/FirstMeet.h"
#include "app/startup/Game.h"
#include "app/startup/luapack/LuaDiffHelper.h"
#include "app/startup/screen/FirstLoadingView.h"
#include "bridge/EngineBridge.h"
#include "host/config/BuildConfig.h"
#include "host/platform/PhoneInterface.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "kernel/app/EventMgr.h"
#include "kernel/app/IntervalTimer.h"
#include "lua_api/app/CommonBridge.h"
#include "lua_api/app/SystemTimerBridge.h"
#include "runtime/core/Clock.h"
#include "runtime/core/DateText.h"
#include "runtime/core/Log.h"
#include "runtime/core/Scope.h"
#include "runtime/input/Input.h"
#include "runtime/platform/Device.h"
#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Node.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "script/state/LuaSingleton.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/input/UIGlobaleEventManager.h"

namespace ZUroz {

using LightQz::LuaSingleton;
using runtime::Input;
using runtime::LifeCycle;
using runtime::Time;

static const runtime::Described<GameImpl> describedGameImpl;

namespace {

constexpr double kBackKeyRepeatSeconds = 1, kAnchorRetrySeconds = 1;
constexpr double kIdleSecondsBeforeDimming = 300;

runtime::Vec2 CurrentScreenSize() {
    return {static_cast<float>(runtime::Screen::Width()), static_cast<float>(runtime::Screen::Height())};
}

void LogShutDownError() {
    runtime::Log::Information("----catch----");
    runtime::Log::Caught();
}

}  // namespace

void Global::Init() {
    GameImpl::Instance().AddApplicationServices();
    stopWatch = Time::Real();
}

GameImpl::GameImpl() = default;
GameImpl::~GameImpl() = default;

GameImpl& GameImpl::Instance() {
    GameImpl* found = Game::Instance != nullptr ? Game::Instance->GetNode().Get<GameImpl>() : nullptr;
    if (found == nullptr) {
        throw runtime::NullReferenceError("The application is not running.");
    }
    return *found;
}

// Start and end --------------------------------------------------------------------------------------------------

void GameImpl::Wake() {
    if (BuildConfig::Pid.empty()) {
        BuildConfig::Pid = PhoneInterface::GetPid();
    }
    if (BuildConfig::Gid.empty()) {
        BuildConfig::Gid = PhoneInterface::GetGid();
    }
    try {
        CLog::InfoU("The client starts at " + runtime::FormatLocalTime("yyyyMMdd_HHmmss"));
    } catch (...) {
        runtime::Log::Error(runtime::Log::CaughtText());
    }
    BuildConfig::ShowLoading = [](std::string_view text, bool rateFull, float fakeTime) {
        FirstMeet::Instance().ShowLoading(text, rateFull, fakeTime);
    };
    SafeAreaUtils::OnNotchChanged = [this] { needMoveAnchor = true; };

    FirstMeet& firstMeet = FirstMeet::Instance();
    firstMeet.ShowLoading("The Talo continent is waiting to be explored by you.", false, 1);
    firstMeet.loadingview->ShowStartUp();
    Global::originalScreenSize = CurrentScreenSize();
    firstMeet.DoFirstMeet();
}

void GameImpl::SetEngine(std::unique_ptr<LightQz::EngineBridge> engine) {
    m_engine = std::move(engine);
    Global::m_Engine = m_engine.get();
}

void GameImpl::AddApplicationServices() {
    m_timer = std::make_unique<SystemTimerBridge>();
    Global::timerBridge = m_timer.get();
    m_engine->AddSingleton(m_timer.get());
    m_engine->AddSingleton(IntervalTimer::Inst());
    m_eventBus = std::make_unique<EventMgr>();
    EventMgr::Inst = m_eventBus.get();
    m_engine->AddSingleton(ByteSocketManager::Inst());
}

void GameImpl::OnQuit() {
    Global::isQuitGame = true;
}

void GameImpl::OnNodeDestroyed() {
    if (LuaSingleton::CurrentState() != nullptr) {
        try {
            ShutDown();
        } catch (...) {
            LogShutDownError();
        }
    }
    LuaDiffHelper::Reset();
    TestUtilManager::Instance().Stop();
    // The engine goes first and stays reachable meanwhile: closing the Lua state runs the scripts' finalizers.
    m_engine.reset();
    Global::m_Engine = nullptr;
    ByteSocketManager::Inst()->UnInitSingleton();  // also after a start-up that never registered it
    EventMgr::Inst = nullptr;
    m_eventBus.reset();
    Global::timerBridge = nullptr;
    m_timer.reset();
    LightQz::UIGlobaleEventManager::s_onButtonPress.Clear();  // The handlers for click sounds call the scripts.
    SafeAreaUtils::OnNotchChanged = nullptr;
    BuildConfig::ShowLoading = nullptr;
    BuildConfig::OnLoadComplete = nullptr;
}

void GameImpl::ShutDown() {
    CLog::Dispose();
    RecoverBrightness();
    try {
        CsCallLuaMgr::InstF_CloseSocketCon();
    } catch (...) {
        LogShutDownError();
    }
    if (Global::m_Engine != nullptr) {
        Global::m_Engine->OnExit();
    }
    Global::Exit();
}

// The frame ------------------------------------------------------------------------------------------------------

// A request to the scripts also ends if they raise an error. Otherwise they would raise it again in every frame.

void GameImpl::Update() {
    if (Global::m_Engine != nullptr) {
        Global::m_Engine->OnFrame();
    }
    ForwardBackKey();
    DimWhenIdle();
    WatchScreen();
    AdaptAnchors();
}

void GameImpl::LateUpdate() {
    if (Global::m_Engine != nullptr) {
        Global::m_Engine->OnLateFrame();
    }
}

void GameImpl::ForwardBackKey() {
    if (Input::Held(runtime::Key::Escape) && Time::Real() - lastEscapeTick > kBackKeyRepeatSeconds &&
        LuaSingleton::CurrentState() != nullptr) {
        LifeCycle::Guard(*this, &luaBridge::CallBackManager::CallOnBackButtonClick);
        lastEscapeTick = Time::Real();
    }
}

void GameImpl::DimWhenIdle() {
    if (Input::AnyDown()) {
        LastTouchScreen = Time::Real();
        if (IsScrrenHide) {
            RecoverBrightness();
            IsScrrenHide = false;
        }
    }
    if (!IsScrrenHide && Global::isEnterGame && Global::isLowBrightness &&
        Time::Real() - LastTouchScreen > kIdleSecondsBeforeDimming) {
        LowBrightness();
        IsScrrenHide = true;
    }
}

void GameImpl::WatchScreen() {
    const runtime::ScreenOrientation orientation = runtime::Device::Current().orientation;
    const runtime::Vec2 size = CurrentScreenSize();
    if (orientation != _lastOri || size != lastScreenSize) {
        _lastOri = orientation;
        lastScreenSize = size;
        needMoveAnchor = true;
    }
}

void GameImpl::AdaptAnchors() {
    needMoveAnchor |= Time::Real() > retryAnchorsAt;  // The view may be open now whose anchors the scripts move.
    if (!needMoveAnchor && !needUpdateAnchors) {
        return;
    }
    luaBridge::UIShowFacade& ui = *luaBridge::UIShowFacade::inst();
    if (!ui.CanOpAnchors()) {
        return;  // The requests wait for a later frame.
    }
    retryAnchorsAt = Time::Real() + kAnchorRetrySeconds;
    try {
        if (needMoveAnchor) {
            // The scripts may set the notch's height in this call, which would request the next one.
            const runtime::ScopeExit done([this] { needMoveAnchor = false; });
            ui.MoveAnchors();
        }
        if (std::exchange(needUpdateAnchors, false)) {
            ui.UpdateAnchorsWhenFocus();
            CsCallLuaMgr::UpdateAnchors();
        }
        retryAnchorsAt = std::numeric_limits<double>::infinity();
        anchorError.clear();
    } catch (...) {
        if (const std::string error = runtime::Log::CaughtText(); std::exchange(anchorError, error) != error) {
            LifeCycle::LogCaught(*this);
        }
    }
}

void GameImpl::LowBrightness() {
    Global::savedBrightness = PhoneInterface::getScreenBrightness();
    PhoneInterface::LowBrightness();
}

void GameImpl::RecoverBrightness() {
    PhoneInterface::setBrightness(PhoneInterface::getScreenBrightness());
}

// Notifications --------------------------------------------------------------------------------------------------

void GameImpl::OnFocus(bool focus) {
    needUpdateAnchors |= focus;
    if (Global::m_Engine != nullptr) {
        Global::m_Engine->OnFocus(focus);
    }
    if (EventMgr::Inst == nullptr || !Game::EngineStart) {
        return;
    }
    EventMgr::Inst->RaiseEventBool(eGlobalEvent::ApplicationFocus, focus);
    CsCallLuaMgr::LuaOffLineReconnectSetFocus(focus);
    if (focus) {
        CsCallLuaMgr::JudgeTimePaddingVal();
    } else {
        CsCallLuaMgr::SetPreFocusTimeVal();
    }
    RecoverBrightness();
}

void GameImpl::OnPause(bool pauseStatus) {
    if (Global::m_Engine != nullptr) {
        Global::m_Engine->OnPause(pauseStatus);
    }
    if (EventMgr::Inst != nullptr) {
        EventMgr::Inst->RaiseEventBool(eGlobalEvent::ApplicationPause, pauseStatus);
    }
}

void GameImpl::LuaDynamicMagic() {
    luaBridge::CommonBridge::LuaDoFile("DynamicMagic.lua");
}

void GameImpl::Describe(runtime::TypeInfo<GameImpl>& type) {
    type.Name("ZUroz.Main.GameImpl").Base<RuvoBehaviour>();
}

}  // namespace ZUroz
