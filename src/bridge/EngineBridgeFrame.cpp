/*
 * Drives the engine systems through each frame, passes application events on to them, and takes
 * everything down at exit. OnFrame recovers the graphics device before it updates anything else.
 * The event handlers test m_EngineSystems, which ShutDown sets to null, so late events are
 * ignored. OnExit ends the script first and then calls ShutDown, which runs its work once.
 */
#include <utility>

#include "bridge/EngineBridge.h"
#include "components/effects/Stage3DProxy.h"
#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonManager.h"
#include "kernel/data/GF.h"
#include "resources/core/LoadProcess.h"
#include "runtime/core/Numbers.h"
#include "runtime/frame/FrameLoop.h"
#include "script/state/LuaSingleton.h"
#include "ui/facade/UIShowFacade.h"

namespace LightQz {

void EngineBridge::OnFrame() {
    ++frame;
    SingletonManager& systems = Systems();
    // Until the device has recovered, the rest of the frame is skipped, including the preload poll
    // and the quality check. The frame counter has still advanced.
    if (!Stage3DProxy::s_GlobleStage3D->RecoverFromDisposal()) {
        return;
    }
    _UpdateGameState();
    systems.OnFrame();
    // Polled after the systems have run, so load progress made in this frame can complete a
    // preload in the same frame.
    _UpdateTryLoadResourcesState();
    // CheckEngineState is evaluated only while automatic quality is on.
    if (GlobalConfig::s_AutoUpdateQuality && m_engineLimit->CheckEngineState(GlobalConfig::DTime())) {
        OnQLevelChange(EngineQualitySet::QLevel());
    }
}

void EngineBridge::OnLateFrame() {
    Systems().LateUpdate();
}

void EngineBridge::EndFrameCall() {
    if (m_EngineSystems != nullptr) {
        m_EngineSystems->OnEndFrame();
    }
}

void EngineBridge::OnPause(bool paused) {
    if (m_EngineSystems != nullptr) {
        m_EngineSystems->PauseSingleton(paused);
    }
}

void EngineBridge::OnFocus(bool hasFocus) {
    if (m_EngineSystems != nullptr) {
        m_EngineSystems->FocusSingleton(hasFocus);
    }
}

void EngineBridge::OnDeviceReCreate(Stage3DProxy* stage3d) {
    if (m_EngineSystems != nullptr) {
        const double start = GF::RealTimer();
        m_EngineSystems->OnDeviceReCreate(stage3d);
        LDebug::Log("设备重置耗时：", runtime::ToText(static_cast<float>(GF::RealTimer() - start)), {}, 2);
    }
}

void EngineBridge::OnLowMemoryCallback() {
    LDebug::Warning("OnLowMemory callback", {}, {}, 2);
    if (m_EngineSystems != nullptr) {
        m_EngineSystems->OnLowMemoryCallback();
    }
}

void EngineBridge::OnExit() {
    GlobalConfig::s_EngineInited = GlobalConfig::s_EngineIsRuning = false;
    try {
        // The script must end while the services it may call still exist, hence before ShutDown.
        if (GlobalConfig::s_UseLuaScript && LuaSingleton::Inst != nullptr && m_EngineSystems != nullptr) {
            LuaSingleton::Inst->LuaCustomEnd();
        }
    } catch (...) {
        // A failing script must not prevent the teardown; the exception still reaches the caller
        // afterwards.
        ShutDown();
        throw;
    }
    ShutDown();
}

void EngineBridge::ShutDown() {
    // The flag is set before the work starts, so a repeated or nested call returns at once.
    if (std::exchange(m_bShutDown, true)) {
        return;
    }
    GlobalConfig::s_EngineInited = GlobalConfig::s_EngineIsRuning = false;
    luaBridge::UIShowFacade::onWorldCovered = nullptr;  // Views may still be destroyed after the main camera.
    // The creator may keep the load processes, and their resources must not outlive the services.
    m_InitLoadProcess->Clear();
    m_mapLoadProcess->Clear();
    m_newPreLoadProcess = m_tryPreLoadProcess = nullptr;
    // Cleared together with m_tryPreLoadProcess, because _UpdateTryLoadResourcesState uses that
    // pointer without a check whenever this flag is set.
    m_PreLoadProcessLoading = false;
    try {
        m_EngineSystems->UnInitSingleton();
        m_EngineSystems = nullptr;
    } catch (...) {
        // The application is closing, and a service that fails must not keep it from doing so.
    }
    CsvWrapperManager::Inst = nullptr;
    // The callback is bound to this object and must not stay registered after it is gone.
    runtime::FrameLoop::LowMemory().Remove(runtime::Bind<&EngineBridge::OnLowMemoryCallback>(this));
}

}  // namespace LightQz
