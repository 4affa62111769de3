#pragma once

namespace LightQz {

class Stage3DProxy;

/// Base of every engine service: an identity, which orders start and shutdown, and an update order, which orders the
/// phases of a frame. The frame driver, SingletonManager, calls the operations below. Each service class keeps its one
/// instance in a static `Inst` of its own.
class Singleton {
public:
    Singleton(bool bAutoUpdate, int eup, int eType);
    virtual ~Singleton() = default;
    Singleton(const Singleton&) = delete;
    Singleton& operator=(const Singleton&) = delete;

    int SingletonType() const { return m_eType; }
    int SingletonUpdateType() const { return m_eUpdateType; }
    float FrameTimeOutTime() const { return m_fFrameTimeOutTime; }

    /// Services of the logic band (update order 50 to 199) rest on frames that are no logic frames.
    virtual bool IsAutoUpdate(bool bLogic) const { return m_bAutoUpdate && (bLogic || !m_bLogicSingleton); }
    virtual void InitSingleton();  // abstract
    /// False: nothing to clean up when the application quits.
    virtual bool IsNeedCleanup() const { return true; }
    virtual void UnInitSingleton();  // abstract

    // The phases of a frame, in this order. `fTime` is game time, `fDTime` its step, in seconds.
    virtual void QuestIOData(float /*fTime*/, float /*fDTime*/) {}
    virtual void UpdateForCreate(float /*fTime*/, float /*fDTime*/) {}
    virtual void SingletonUpdate(float /*fTime*/, float /*fDTime*/) {}
    virtual void UpdateForDestroy(float /*fTime*/, float /*fDTime*/) {}
    virtual bool WaitForSync(float /*fTime*/, float /*fDTime*/) { return false; }
    virtual void PrepareRender() {}
    /// What is left of the frame's time, after drawing.
    virtual void OnRestTime(float /*fRestTime*/) {}

    virtual void OnFrameTimeOut() {}
    virtual void OnCanStartRender() {}
    virtual void OnEngineQualityLevelChange(int /*uNewLevel*/) {}
    virtual void OnEngineInitedAndProLoadResLoaded() {}
    virtual void OnReSize(float /*w*/, float /*h*/) {}
    virtual void PauseSingleton(bool /*pauseStatus*/) {}
    virtual void FocusSingleton(bool /*hasFocus*/) {}
    virtual void OnDeviceReCreate(Stage3DProxy* /*stage3d*/) {}
    virtual void OnLowMemoryCallback() {}

    /// The phase of the current frame: 0 creation, 1 update, 2 late. Written by the frame driver.
    static inline int s_CurFrameState = 0;

protected:
    bool m_bAutoUpdate;
    bool m_bLogicSingleton;
    int m_eType;
    int m_eUpdateType;
    float m_fFrameTimeOutTime = 4;
};

/// A service without behaviour of its own.
class CustomSingleton : public Singleton {
public:
    CustomSingleton(bool bAutoUpdate, int eUType, int eType) : Singleton(bAutoUpdate, eUType, eType) {}
};

}  // namespace LightQz
