#pragma once

#include <memory>

#include "kernel/containers/BetterList.h"
#include "kernel/core/Singleton.h"

namespace LightQz {

class BitFactory;
class PoolManager;

/// Registry and per-frame driver of the engine services. The application owns the instance and calls `OnFrame`,
/// `LateUpdate` and `OnEndFrame` once per frame, in this order. It does not own the services, except for the pool
/// manager and the bit factory, which it creates itself.
class SingletonManager {
public:
    SingletonManager();
    virtual ~SingletonManager();

    /// Comparers: by ascending identity, by descending identity, and by update order.
    virtual int Comp(Singleton* const& a, Singleton* const& b);
    virtual int RevComp(Singleton* const& a, Singleton* const& b);
    virtual int CompUpdate(Singleton* const& a, Singleton* const& b);

    /// Runs one frame: updates the clock, checks the screen size, then runs the phases from QuestIOData to
    /// UpdateForDestroy, with the Lua hooks around the update phase.
    virtual void OnFrame();
    virtual void OnFrameTimeOut();
    virtual void OnReSize(float w, float h);
    virtual void OnEngineInitedAndProLoadResLoaded();
    virtual void OnEngineQualityLevelChange(int qlevel);
    /// Returns false for null and for an identity that is already registered.
    virtual bool RegSingleton(Singleton* sing);
    /// Initialises all services in descending order of identity. Later calls do nothing and return false. A reboot of
    /// the scripts makes one, while the services are in use.
    virtual bool InitSingleton();
    virtual void PauseSingleton(bool pauseStatus);
    virtual void FocusSingleton(bool hasFocus);
    /// Shuts down all services in descending order of identity, the pool manager last. The manager must not be used
    /// afterwards.
    virtual void UnInitSingleton();
    virtual void OnDeviceReCreate(Stage3DProxy* stage3d);
    virtual void OnLowMemoryCallback();

    void QuestIOData();
    void UpdateForCreate();
    void SingletonUpdate();
    void UpdateForDestroy();
    void LateUpdate();
    void WaitForSync();
    void PrepareRender();
    /// Offers the frame's remaining time to the services, in update order, until it is used up.
    void OnEndFrame();
    void UnRegSingleton(Singleton* s);

    const BetterList<Singleton*>& Singletons() const { return s_Singletons; }

    // Hooks that higher layers install.
    /// Registers the shader table with the table service.
    static inline runtime::Delegate<void()> OnCreateCSV;
    /// Lua hooks that run before and after the update phase. They receive the real time at the start of the frame, the
    /// game time and the delta time.
    static inline runtime::Delegate<void(double, double, float)> LuaCustomUpdatePre;
    static inline runtime::Delegate<void(double, double, float)> LuaCustomUpdate;
    /// Set while the application quits; services that need no cleanup are then not shut down.
    static inline bool s_IsQuitGame = false;

protected:
    /// Removes a service from the lists without shutting it down.
    virtual void _UnRegSingleton(Singleton* sing);

private:
    template <class Phase>
    void RunPhase(Phase phase);
    template <class Operation>
    void NotifyAllDescending(Operation operation);

    BetterList<Singleton*> s_Singletons;        // by identity
    BetterList<Singleton*> s_UpdateSingletons;  // by update order
    std::unique_ptr<PoolManager> m_pools;
    std::unique_ptr<BitFactory> m_bits;
    float m_fLogicFrameTime = 0;  // seconds until the next logic frame
    bool m_bLogicUpdate = false;  // whether the current frame is a logic frame
};

}  // namespace LightQz
