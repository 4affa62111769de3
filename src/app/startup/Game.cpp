#include "app/startup/Game.h"

#include "app/startup/CPUUseManager.h"
#include "app/startup/GameImpl.h"
#include "app/util/LogCatch.h"
#include "runtime/scene/Node.h"

namespace ZUroz {

static const runtime::Described<Game> describedGame;

void Game::Wake() {
    UseLuaScript = true;
    Instance = this;
    GetNode().Add<CPUUseManager>();  // first, because GameImpl starts the queue as soon as it is added
    GetNode().Add<GameImpl>();
    GetNode().Add<LogCatch>();
}

void Game::OnNodeDestroyed() {
    if (Instance == this) {
        Instance = nullptr;
        EngineStart = false;
    }
}

void Game::Describe(runtime::TypeInfo<Game>& type) {
    type.Name("ZUroz.Main.Game")
        .Base<runtime::Behaviour>()
        .Field("UseLuaScript", &Game::UseLuaScript)
        .Field("UseCenterData", &Game::UseCenterData);
}

}  // namespace ZUroz
