#pragma once

namespace LightQz {

class Stage3DProxy;

/// Base class of every engine service. A service has an identity, which determines the start-up and shutdown order, and
/// an update order, which determines its position in each frame phase. The frame driver, `SingletonManager`, calls the
/// operations below. Each service class keeps its instance in its own static `Inst`.
class Singleton {
public:
    Singleton(bool bAutoUpdate, int eup, int eType);
    virtual ~Singleton() = default;
    Singleton(const Singleton&) = delete;
    Singleton& operator=(const Singleton&) = delete;

    int SingletonType() const { return m_eType; }
    int SingletonUpdateType() const { return m_eUpdateType; }
    float FrameTimeOutTime() const { return m_fFrameTimeOutTime; }

    /// Services in the logic band (update order 50 to 199) are updated on logic frames only.
    virtual bool IsAutoUpdate(bool bLogic) const { return m_bAutoUpdate && (bLogic || !m_bLogicSingleton); }
    virtual void InitSingleton();  // abstract
    /// A service that returns false is not shut down when the application quits.
    virtual bool IsNeedCleanup() const { return true; }
    virtual void UnInitSingleton();  // abstract

    // The phases of a frame, in this order. `fTime` is the game time and `fDTime` the delta time, in seconds.
    virtual void QuestIOData(double /*fTime*/, float /*fDTime*/) {}
    virtual void UpdateForCreate(double /*fTime*/, float /*fDTime*/) {}
    virtual void SingletonUpdate(double /*fTime*/, float /*fDTime*/) {}
    virtual void UpdateForDestroy(double /*fTime*/, float /*fDTime*/) {}
    virtual bool WaitForSync(double /*fTime*/, float /*fDTime*/) { return false; }
    virtual void PrepareRender() {}
    /// Called after drawing with the remaining time budget of the frame.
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
