/*
 * Builds the engine's global state and service registry, and tears both down again. `Make` runs
 * `Init` right after construction, which fills the shared configuration and then creates the
 * services. The application may then add its own services through the same registry, until
 * `OnAddStage` settles the resource server and calls `Start`. The configuration lives in statics,
 * so it is shared by the whole process rather than kept per facade.
 */
#include "bridge/EngineBridge.h"

#include "bridge/ServiceSet.h"
#include "components/collision/physics2d/UPhysics2D.h"
#include "components/effects/Stage3DProxy.h"
#include "data/shader/ShaderindexCsv.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/GlobalConfigIP.h"
#include "kernel/core/LDebug.h"
#include "resources/core/LoadProcess.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/platform/Device.h"
#include "runtime/platform/Files.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIShowFacade.h"

namespace LightQz {

EngineBridge::EngineBridge(bool bNeedRuntime, bool bResParallelDownLoad,
                           std::shared_ptr<LoadProcess> engineStartLoadProcess, std::shared_ptr<LoadProcess> mapLoad,
                           LightQz::OnEngineInited engineOK)
    : m_bNeedRuntime(bNeedRuntime),
      m_bResParallelDownLoad(bResParallelDownLoad),
      m_EngineStarted(std::move(engineOK)),
      m_InitLoadProcess(std::move(engineStartLoadProcess)),
      m_mapLoadProcess(std::move(mapLoad)),
      m_engineLimit(std::make_unique<EngineQualitySet>()) {}

void EngineBridge::Init() {
    // This test comes before any global is changed, so a failed creation leaves the configuration
    // as it was.
    if (m_InitLoadProcess == nullptr || m_mapLoadProcess == nullptr) {
        throw runtime::NullReferenceError("The engine needs both load processes!");
    }
    GlobalConfig::s_MainThreadID = runtime::ThreadId();
    GlobalConfig::s_ResParallelDownLoad = m_bResParallelDownLoad;
    Stage3DProxy::s_GlobleStage3D = std::make_unique<Stage3DProxy>();
    runtime::Device::Current().developerConsoleVisible = GlobalConfig::UseDebug();
    ResInfo::s_writablePath = runtime::Files::PersistentFolder() + "/";
    ResInfo::s_readonlyPath = runtime::Files::StreamingFolder() + "/";
    UPhysics2D::Setgravity({GlobalConfig::v_gravity.x, GlobalConfig::v_gravity.y});
    // Until a caller sets a smaller area, the whole screen counts as safe: a 1920 by 1080 screen
    // gives (0, 0, 1920, 1080).
    SetPhoneSafeArea(0, 0, static_cast<float>(runtime::Screen::Width()), static_cast<float>(runtime::Screen::Height()));

    SingletonManager::OnCreateCSV = &ShaderindexCsv::RegisterCSV;
    m_EngineSystems = std::make_unique<SingletonManager>();
    m_services = std::make_unique<ServiceSet>(*m_EngineSystems);
    // This call is virtual, so it must wait until `Make` has constructed the whole object. From
    // the constructor, overrides in a derived class would not be reached.
    _OnAddEngineSingleton();
}

EngineBridge::~EngineBridge() {
    // Null means that `Init` threw before it created the services, so there is nothing to shut
    // down.
    if (m_services == nullptr) {
        return;
    }
    ShutDown();
    m_services.reset();
    luaBridge::UIShowFacade::Reset();
    luaBridge::UIResFacade::Reset();
    SingletonManager::OnCreateCSV = nullptr;
}

// Adding or removing a service goes through this check, so both throw once the manager is gone.
SingletonManager& EngineBridge::Systems() const {
    if (m_EngineSystems == nullptr) {
        throw runtime::NullReferenceError("The engine has been shut down!");
    }
    return *m_EngineSystems;
}

void EngineBridge::BeginAddSingleton() {
    LDebug::Log("Engine AddSingleton...");
}

bool EngineBridge::AddSingleton(Singleton* service) {
    return Systems().RegSingleton(service);
}

bool EngineBridge::RemoveSingleton(Singleton* service) {
    Systems().UnRegSingleton(service);
    return true;
}

void EngineBridge::OnAddStage() {
    // The lists take precedence over the single address. With an empty list, the single pair is
    // appended to both; otherwise the first entries overwrite it, so the lists {a, b} and {1, 2}
    // select a and 1.
    if (GlobalConfigIP::s_vIPAddress.empty() || GlobalConfigIP::s_vIPPort.empty()) {
        GlobalConfigIP::s_vIPAddress.push_back(GlobalConfigIP::s_IPAddress);
        GlobalConfigIP::s_vIPPort.push_back(GlobalConfigIP::s_IPPort);
    } else {
        GlobalConfigIP::s_IPAddress = GlobalConfigIP::s_vIPAddress.front();
        GlobalConfigIP::s_IPPort = GlobalConfigIP::s_vIPPort.front();
    }
    Start(GlobalConfigIP::s_IPAddress);
    LDebug::Warning(GlobalConfigIP::s_IPAddress, GlobalConfigIP::s_IPPort, {}, 2);
}

// Call this before `OnAddStage`, which passes the address to `Start`. The value lasts only if one
// of the server lists is still empty then.
void EngineBridge::SetFileServerIP(std::string address) {
    GlobalConfigIP::s_IPAddress = std::move(address);
}

void EngineBridge::SetPhoneSafeArea(float x, float y, float width, float height) {
    GlobalConfig::SetPhoneSafeArea({x, y, width, height});
}

}  // namespace LightQz
