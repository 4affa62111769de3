#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/math/Vectors.h"

namespace LightQz {
class EngineBridge;
}
namespace runtime {
enum class ScreenOrientation : int32_t;
}

namespace ZUroz {

class EventMgr;
class SystemTimerBridge;

/// The application behaviour, which `Game` adds to the main node. It starts the start-up queue, owns the engine and
/// drives it every frame, and passes the back key, focus, pause and shutdown on to the engine and to Lua.
class GameImpl : public LightQz::RuvoBehaviour {
public:
    GameImpl();
    ~GameImpl() override;

    /// The behaviour on the main node. Throws NullReferenceError if there is none.
    static GameImpl& Instance();

    /// Takes over the engine facade and stores it in `Global::m_Engine`.
    void SetEngine(std::unique_ptr<LightQz::EngineBridge> engine);

    /// Whether the UI's anchors have to be moved, because the orientation, the screen size or the notch has changed.
    bool NeedMoveAnchor() const { return needMoveAnchor; }
    void SetNeedMoveAnchor(bool value) { needMoveAnchor = value; }

    /// Runs the Lua file "DynamicMagic.lua". For manual use.
    void LuaDynamicMagic();

    void Update() override;
    void LateUpdate() override;
    void OnFocus(bool focus) override;
    void OnPause(bool pauseStatus) override;
    void OnQuit() override;

    static void Describe(runtime::TypeInfo<GameImpl>& type);

private:
    friend class Global;

    void Wake() override;
    void OnNodeDestroyed() override;

    /// The work of `Global::Init`.
    void AddApplicationServices();
    void ShutDown();

    void ForwardBackKey();
    void DimWhenIdle();
    void WatchScreen();
    void AdaptAnchors();
    static void LowBrightness();
    static void RecoverBrightness();

    std::unique_ptr<LightQz::EngineBridge> m_engine;
    std::unique_ptr<SystemTimerBridge> m_timer;
    std::unique_ptr<EventMgr> m_eventBus;

    double lastEscapeTick = -1;  // real time of the last back action
    double LastTouchScreen = 0;  // real time of the last key or touch
    bool IsScrrenHide = false;   // the screen is dimmed
    runtime::ScreenOrientation _lastOri{};
    runtime::Vec2 lastScreenSize;
    bool needMoveAnchor = false;
    bool needUpdateAnchors = false;  // the application has regained focus
    /// The real time at which scripts that have failed get another try.
    double retryAnchorsAt = std::numeric_limits<double>::infinity();
    std::string anchorError;  // The last one, which is not logged again when the next try fails alike.
};

}  // namespace ZUroz
