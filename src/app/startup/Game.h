#pragma once

#include "runtime/scene/Component.h"

namespace ZUroz {

/// The entry point of the client: the root behaviour of the first scene. It adds the behaviours that run the
/// application. Its node is the main node, on which the start-up steps add behaviours and run their routines.
class Game : public runtime::Behaviour {
public:
    /// Null once the behaviour is destroyed.
    static inline Game* Instance = nullptr;
    /// True once the start-up has handed over to Lua.
    static inline bool EngineStart = false;

    bool UseLuaScript = true;
    bool UseCenterData = false;

    // The light and the deep repair of the resource cache, for manual use. Progress and result go to the engine log.
    void LiteCheck();
    void DeepCheck();

    static void Describe(runtime::TypeInfo<Game>& type);

private:
    void Wake() override;
    void OnNodeDestroyed() override;
};

}  // namespace ZUroz
