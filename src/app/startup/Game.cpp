#include "app/startup/Game.h"

#include "app/startup/CPUUseManager.h"
#include "app/startup/GameImpl.h"
#include "app/util/LogCatch.h"
#include "kernel/core/LDebug.h"
#include "resources/update/VersionManager.h"
#include "runtime/core/Numbers.h"
#include "runtime/scene/Node.h"

namespace ZUroz {
namespace {

void LogRepairSuccess() {
    LightQz::LDebug::Log("修复完成");
}

void LogRepairProgress(int32_t /*type*/, float totalProgress, int32_t curFileNum, int32_t totalFileNum) {
    using runtime::ToText;
    LightQz::LDebug::Log("修复中" + ToText(totalProgress) + "%, " + ToText(curFileNum) + "/" + ToText(totalFileNum));
}

void LogRepairError(const std::string& error) {
    LightQz::LDebug::Error("修复失败：", error);
}

LightQz::VersionManager& RepairService() {
    if (LightQz::VersionManager::Inst == nullptr) {
        throw runtime::NullReferenceError("A repair needs the engine, which has not started.");
    }
    return *LightQz::VersionManager::Inst;
}

}  // namespace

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

void Game::LiteCheck() {
    RepairService().LiteCheck(&LogRepairSuccess, &LogRepairProgress, &LogRepairError);
}

void Game::DeepCheck() {
    RepairService().DeepCheck(&LogRepairSuccess, &LogRepairProgress, &LogRepairError);
}

void Game::Describe(runtime::TypeInfo<Game>& type) {
    type.Name("ZUroz.Main.Game")
        .Base<runtime::Behaviour>()
        .Field("UseLuaScript", &Game::UseLuaScript)
        .Field("UseCenterData", &Game::UseCenterData)
        .Message("LiteCheck", &Game::LiteCheck)
        .Message("DeepCheck", &Game::DeepCheck);
}

}  // namespace ZUroz
