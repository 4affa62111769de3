/*
 * Connects the engine's callbacks to the `Image3DManager` operations and keeps `Image3DConst` at
 * the current screen size. The size is stored at start-up, ahead of `InitManager`, and again on
 * each resize.
 */
#include "objects/overlays/floating/FloatStringEffectManager.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/SingletonDeclare.h"
#include "runtime/platform/Device.h"

namespace LightQz {
namespace {

void StoreOverlayScreenSize() {
    Image3DConst::ScreenWidth = runtime::Screen::Width();
    Image3DConst::ScreenHeight = runtime::Screen::Height();
}

}  // namespace

FloatStringEffectManager::FloatStringEffectManager()
    : Singleton(true, eSingletonInitDeclare::eFloatStringEffectManager, eSingletonDeclare::eFloatStringEffectManager) {}

FloatStringEffectManager::~FloatStringEffectManager() {
    Atlas::GetInst().Reset();
}

void FloatStringEffectManager::InitSingleton() {
    StoreOverlayScreenSize();
    InitManager();
}

void FloatStringEffectManager::PrepareRender() {
    Update(GlobalConfig::Time(), GlobalConfig::DTime());
}

void FloatStringEffectManager::OnReSize(float /*w*/, float /*h*/) {
    // Both arguments are ignored; the size is read from the screen, as at start-up.
    StoreOverlayScreenSize();
}

}  // namespace LightQz
