#pragma once

#include <cstdint>

namespace LightQz {

/// Service identities. Services start in descending order of identity and shut down in the same order.
namespace eSingletonDeclare {
enum : int32_t {
    eMouseManager = 2,
    eKeyManager,
    eTouchManager,
    eParallel,
    eUISingleton,
    eUIObjectSingleton,
    ePackageManager,
    eVersionManager,
    eShaderManager,
    eThreadPool = 12,
    eVectorCacheManager,

    eOutBegine = 50,  // the application's own services, see eGameSingletonDeclare
    eOutEnd = 199,

    eMergeEquipManager = 200,
    eTextureSingleton,
    eResourceSingleton,
    eObjectsSingleton,
    eSceneSingleton,
    eElementSingleton,
    eSoundSinleton,
    eFloatStringEffectManager,
    eUIObjectFactory,
    eCutScenesSingleton,
    ePhotoSingleton,
    eEnvironmentSingleton,
    eMaterialsSingleton,
    eRenderSingleton,
    eCsvSingleton,
    eDataBlockSingleton,
    eDownloadSingleton,
    eProgram,
    eContext3DBuffer,
    ePoolSingleton,
    eXlsxSingleton,
    ePostEffectSingleton,
    eBitFactorySingleton,
    eLightingSingleton,
    eShadowMapManagerSingleton,
    eUIResourceSingleton,
    eLuaSingleton,
    eTerrainElementSingleton,
    eVideoSingleton,
    eCustomFontManager,
    eLanguageSingleton,

    eCustomLateSingletones = 1000,
};
}  // namespace eSingletonDeclare

/// Update orders: a service's position within each frame phase.
namespace eSingletonInitDeclare {
enum : int32_t {
    eMouseManager = 2,
    eKeyManager,
    eTouchManager,
    eParallel,
    eUISingleton,
    eUIObjectSingleton,
    ePackageManager,
    eVersionManager,
    eShaderManager,
    eCustomFontManager,
    eThreadPool,
    eLanguageSingleton,

    eOutBegne = 50,  // the logic band: its services may run at half the frame rate
    eOutEnd = 199,

    eObjectsSingleton = 200,
    eSoundSinleton,
    eElementSingleton,
    eFloatStringEffectManager,
    eUIObjectFactory,
    eCutScenesSingleton,
    ePhotoSingleton,
    eEnvironmentSingleton,
    eSceneSingleton,
    eResourceSingleton,
    eMaterialsSingleton,
    eRenderSingleton,
    eCsvSingleton,
    eDataBlockSingleton,
    eDownloadSingleton,
    eSceneEntityStrategySingleton,
    eTextureSingleton,
    eProgram,
    eContext3DBuffer,
    ePoolSingleton,
    eXlsxSingleton,
    ePostEffectSingleton,
    eBitFactorySingleton,
    eStaticMaterialSingleton,
    eLightingSingleton,
    eShadowMapManagerSingleton,
    eUIResourceSingleton,
    eLuaSingleton,
    eTerrainElementSingleton,
    eMergeEquipManager,
    eVideoSingleton,
    eVectorCacheManager,
    eCustomLateSingletones,
};
}  // namespace eSingletonInitDeclare

/// The application's services: one value is both identity and update order.
namespace eGameSingletonDeclare {
enum : int32_t {
    eByteSocket = 50,
    eSocketManager,
    eCallTimer,
    eCfgManager,
    eCharacterMgr,
    eRoleData,
    eCursor,
    eSceneMgr,
    eLuaCallbackMgr,
    eCallbackMgr,
    eSkillShow,
    eJoystick,
    eDisplayCallTimer,
    eTimerBridge,
    eIntervalTimer,
    eVoice,
};
}  // namespace eGameSingletonDeclare

}  // namespace LightQz
