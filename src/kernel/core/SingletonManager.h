#pragma once

#include <memory>

#include "kernel/containers/BetterList.h"
#include "kernel/core/Singleton.h"

namespace LightQz {

class BitFactory;
class PoolManager;

/// Registry and per-frame driver of the engine services. The client's `Engine` owns the one instance and calls
/// `OnFrame`, `LateUpdate` and `OnEndFrame` once a frame each, in this order. It refers to the services but does not
/// own them, except for the pool manager and the bit factory, which it makes itself.
class SingletonManager {
public:
    SingletonManager();
    virtual ~SingletonManager();

    /// By identity, the same downwards, and by update order.
    virtual int Comp(Singleton* const& a, Singleton* const& b);
    virtual int RevComp(Singleton* const& a, Singleton* const& b);
    virtual int CompUpdate(Singleton* const& a, Singleton* const& b);

    /// One frame: clock, screen size, then the phases from QuestIOData to UpdateForDestroy with the Lua hooks between.
    virtual void OnFrame();
    virtual void OnFrameTimeOut();
    virtual void OnReSize(float w, float h);
    virtual void OnEngineInitedAndProLoadResLoaded();
    virtual void OnEngineQualityLevelChange(int qlevel);
    /// False for null and for an identity that is taken.
    virtual bool RegSingleton(Singleton* sing);
    /// Starts all services, from the highest identity down. A later call starts them again but keeps the pools.
    virtual void InitSingleton();
    virtual void PauseSingleton(bool pauseStatus);
    virtual void FocusSingleton(bool hasFocus);
    /// Ends all services, from the highest identity down and the pool manager last. The manager is not used again.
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
    /// Hands out what is left of the frame's time, in update order, until nothing is left.
    void OnEndFrame();
    void UnRegSingleton(Singleton* s);

    const BetterList<Singleton*>& Singletons() const { return s_Singletons; }

    // Installed by those who provide them.
    /// Registers the shader table with the table service.
    static inline runtime::Delegate<void()> OnCreateCSV;
    /// The scripts' part of each frame, before and after the update phase: the real time at which the frame began,
    /// game time and its step.
    static inline runtime::Delegate<void(float, float, float)> LuaCustomUpdatePre;
    static inline runtime::Delegate<void(float, float, float)> LuaCustomUpdate;
    /// The application is quitting: services that need no cleanup are left as they are.
    static inline bool s_IsQuitGame = false;

protected:
    /// Takes a service out of the lists without ending it.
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
    float m_fLogicFrameTime = 0;  // until the next logic frame
    bool m_bLogicUpdate = false;  // this frame is one
};

}  // namespace LightQz
