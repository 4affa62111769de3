#pragma once

#include <memory>

#include "runtime/scene/Component.h"
#include "runtime/scene/Routine.h"

/// Owns the engine's services and runs them within the runtime's frame. From the moment it is on its node until that
/// node ends, everybody finds them through their `Inst`.
class Engine final : public runtime::Behaviour {
public:
    Engine();
    ~Engine() override;

    void Update() override;
    void LateUpdate() override;
    void OnFocus(bool hasFocus) override;
    void OnPause(bool paused) override;

    static void Describe(runtime::TypeInfo<Engine>& type);

private:
    struct Services;

    void Wake() override;
    void OnNodeDestroyed() override;
    runtime::Steps GiveRestTime();
    void OnLowMemory();

    std::unique_ptr<Services> services_;
};
