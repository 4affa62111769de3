#include "kernel/core/SingletonManager.h"

#include <algorithm>

#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/ContainerDebug.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/BitFactory.h"
#include "kernel/data/GF.h"
#include "kernel/pool/PoolManager.h"
#include "runtime/platform/Device.h"

namespace LightQz {
namespace {

/// Calls the services in list order. Services that are registered during these calls are not called.
template <class Operation>
void NotifyAll(const BetterList<Singleton*>& services, Operation operation) {
    const int32_t count = services.Count;
    for (int32_t i = 0; i < std::min(count, services.Count); ++i) {
        operation(*services[i]);
    }
}

void RunScripts(const runtime::Delegate<void(double, double, float)>& hook) {
    if (GlobalConfig::s_UseLuaScript && hook) {
        hook(GF::Timer(), GlobalConfig::Time(), GlobalConfig::DTime());
    }
}

}  // namespace

SingletonManager::SingletonManager() = default;

SingletonManager::~SingletonManager() {
    // Only if UnInitSingleton was not called.
    if (m_pools != nullptr) {
        BitFactory::Inst = nullptr;
        PoolManager::Inst = nullptr;
    }
}

int SingletonManager::Comp(Singleton* const& a, Singleton* const& b) {
    return (a->SingletonType() > b->SingletonType()) - (a->SingletonType() < b->SingletonType());
}

int SingletonManager::RevComp(Singleton* const& a, Singleton* const& b) {
    return -Comp(a, b);
}

int SingletonManager::CompUpdate(Singleton* const& a, Singleton* const& b) {
    return (a->SingletonUpdateType() > b->SingletonUpdateType()) -
           (a->SingletonUpdateType() < b->SingletonUpdateType());
}

bool SingletonManager::RegSingleton(Singleton* sing) {
    if (sing == nullptr) {
        return false;
    }
    for (const Singleton* other : s_Singletons) {
        if (other->SingletonType() == sing->SingletonType()) {
            return false;
        }
    }
    s_Singletons.Add(sing);
    s_Singletons.Sort(runtime::Bind<&SingletonManager::Comp>(this));
    s_UpdateSingletons.Add(sing);
    s_UpdateSingletons.Sort(runtime::Bind<&SingletonManager::CompUpdate>(this));
    return true;
}

void SingletonManager::_UnRegSingleton(Singleton* sing) {
    s_Singletons.Remove(sing);
    s_UpdateSingletons.Remove(sing);
}

void SingletonManager::UnRegSingleton(Singleton* s) {
    if (s != nullptr) {
        s->UnInitSingleton();
        _UnRegSingleton(s);
    }
}

template <class Operation>
void SingletonManager::NotifyAllDescending(Operation operation) {
    // Iterates over a copy, because services may register and unregister others while they start or shut down.
    BetterList<Singleton*> services;
    services.AddRange(s_Singletons);
    services.Sort(runtime::Bind<&SingletonManager::RevComp>(this));
    for (Singleton* service : services) {
        if (s_Singletons.Contains(service)) {
            operation(*service);
        }
    }
}

bool SingletonManager::InitSingleton() {
    if (m_pools != nullptr) {
        return false;
    }
    m_pools = std::make_unique<PoolManager>();
    PoolManager::Inst = m_pools.get();
    RegSingleton(m_pools.get());
    NotifyAllDescending([](Singleton& service) { service.InitSingleton(); });
    if (GlobalConfig::s_EngineMode == 0 && OnCreateCSV) {
        OnCreateCSV();
    }
    m_bits = std::make_unique<BitFactory>();
    BitFactory::Inst = m_bits.get();
    RegSingleton(m_bits.get());
    return true;
}

void SingletonManager::UnInitSingleton() {
    ContainerDebug::Inst().Destroy();
    s_UpdateSingletons.Release();
    // Services return records while they shut down, so the pools shut down last.
    _UnRegSingleton(m_pools.get());
    NotifyAllDescending([](Singleton& service) {
        if (!s_IsQuitGame || service.IsNeedCleanup()) {
            service.UnInitSingleton();
        }
    });
    if (m_pools != nullptr) {
        m_pools->UnInitSingleton();
        PoolManager::Inst = nullptr;
        m_pools.reset();
    }
    BitFactory::Inst = nullptr;
    m_bits.reset();
    s_Singletons.Release();
}

template <class Phase>
void SingletonManager::RunPhase(Phase phase) {
    const double time = GlobalConfig::Time();
    const float step = GlobalConfig::DTime();
    // Services may be registered or removed during a phase; the iterator re-reads the list at each step.
    for (Singleton* service : s_UpdateSingletons) {
        if (service->IsAutoUpdate(m_bLogicUpdate)) {
            phase(*service, time, step);
        }
    }
}

void SingletonManager::OnFrame() {
    GlobalConfig::_UpdateTime();
    if (RenderConfig::IsSizeChanged()) {
        OnReSize(static_cast<float>(runtime::Screen::Width()), static_cast<float>(runtime::Screen::Height()));
    }

    m_fLogicFrameTime -= GlobalConfig::DTime();
    m_bLogicUpdate = !GlobalConfig::s_bUseHalfLogicFrame;
    if (m_fLogicFrameTime < 0) {
        m_fLogicFrameTime = std::max(GlobalConfig::m_OneFrameTime * 1.9f, GlobalConfig::s_fMinFrameTime);
        m_bLogicUpdate = true;
    }

    QuestIOData();
    UpdateForCreate();
    RunScripts(LuaCustomUpdatePre);
    SingletonUpdate();
    RunScripts(LuaCustomUpdate);
    UpdateForDestroy();
}

void SingletonManager::QuestIOData() {
    RunPhase([](Singleton& service, double time, float step) { service.QuestIOData(time, step); });
}

void SingletonManager::UpdateForCreate() {
    Singleton::s_CurFrameState = 0;
    RunPhase([](Singleton& service, double time, float step) { service.UpdateForCreate(time, step); });
}

void SingletonManager::SingletonUpdate() {
    Singleton::s_CurFrameState = 1;
    RunPhase([](Singleton& service, double time, float step) { service.SingletonUpdate(time, step); });
}

void SingletonManager::UpdateForDestroy() {
    RunPhase([](Singleton& service, double time, float step) { service.UpdateForDestroy(time, step); });
}

void SingletonManager::LateUpdate() {
    Singleton::s_CurFrameState = 2;
    WaitForSync();
    PrepareRender();
}

void SingletonManager::WaitForSync() {
    RunPhase([](Singleton& service, double time, float step) { service.WaitForSync(time, step); });
}

void SingletonManager::PrepareRender() {
    RunPhase([](Singleton& service, double, float) { service.PrepareRender(); });
}

void SingletonManager::OnEndFrame() {
    for (int32_t i = 0; i < s_UpdateSingletons.Count; ++i) {
        const float rest = GlobalConfig::OneFrameRestTime();
        if (rest <= 0) {
            return;
        }
        s_UpdateSingletons[i]->OnRestTime(rest);
    }
}

void SingletonManager::OnFrameTimeOut() {
    NotifyAll(s_UpdateSingletons, [](Singleton& service) { service.OnFrameTimeOut(); });
}

void SingletonManager::OnReSize(float w, float h) {
    RenderConfig::OnSize(w, h);
    NotifyAll(s_Singletons, [=](Singleton& service) { service.OnReSize(w, h); });
}

void SingletonManager::OnEngineInitedAndProLoadResLoaded() {
    NotifyAll(s_Singletons, [](Singleton& service) { service.OnEngineInitedAndProLoadResLoaded(); });
}

void SingletonManager::OnEngineQualityLevelChange(int qlevel) {
    NotifyAll(s_Singletons, [=](Singleton& service) { service.OnEngineQualityLevelChange(qlevel); });
}

void SingletonManager::PauseSingleton(bool pauseStatus) {
    NotifyAll(s_Singletons, [=](Singleton& service) { service.PauseSingleton(pauseStatus); });
}

void SingletonManager::FocusSingleton(bool hasFocus) {
    NotifyAll(s_Singletons, [=](Singleton& service) { service.FocusSingleton(hasFocus); });
}

void SingletonManager::OnDeviceReCreate(Stage3DProxy* stage3d) {
    NotifyAll(s_Singletons, [=](Singleton& service) { service.OnDeviceReCreate(stage3d); });
}

void SingletonManager::OnLowMemoryCallback() {
    LDebug::Log("OnLowMemoryCallback", {}, {}, 2);
    NotifyAll(s_Singletons, [](Singleton& service) { service.OnLowMemoryCallback(); });
}

}  // namespace LightQz
