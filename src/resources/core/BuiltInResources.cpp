/*
 * Takes a reference on each built-in resource and gives them back in `Release`. `Load` requests
 * the first ones, then either requests the rest at once or starts a timer that `Update` advances.
 * Textures reach `ErrorTextures` or `TextureManager` through callbacks, so they can arrive later
 * than the call that requested them.
 */
#include "resources/core/BuiltInResources.h"

#include <utility>

#include "data/render/TextureManager.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/EngineQualitySet.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/data/EnginePlatform.h"
#include "kernel/data/WorldType.h"
#include "resources/core/ErrorTextures.h"
#include "resources/core/ResourceSingleton.h"

namespace LightQz {
namespace {

runtime::Texture* InstantiateTexture(Resource& res) {
    return dynamic_cast<runtime::Texture*>(res.InstantiateSceneNodeAndCombine(eCullLayerDefine::eCL_Default));
}

// The callback copies only the view, so the text behind `key` must outlive the request.
OnResourceLoaded StoreAsErrorTexture(std::string_view key) {
    return [key](Resource& res) { ErrorTextures::SetErrorTex(key, InstantiateTexture(res)); };
}

}  // namespace

void BuiltInResources::Load() {
    // In all other cases `UIData` stays null.
    if (!GlobalConfig::UseDevelop() && PlatformDefine::IsFlashOrWebGL()) {
        m_rUIDataResource = Hold(DataConfig::s_UIDataID, {}, ResInfo::kMostUrgentWeight);
    }
    Hold(DataConfig::s_ErrorTexID, StoreAsErrorTexture(GlobalConfig::s_PINKERROR));
    if (GlobalConfig::s_bDelayLoadErrorTex) {
        m_fCurDelayTime = 0;
    } else {
        _ProLoadResAfterEngineInited();
    }
}

void BuiltInResources::Update(float deltaTime) {
    // Tests whether the timer is set, not its value: a timer that stands at 0 is running.
    if (!m_fCurDelayTime) {
        return;
    }
    *m_fCurDelayTime += deltaTime;
    // The limit must be exceeded: with steps of 0.5 seconds, the ninth reaches 4.5 and the tenth
    // starts the loading. The timer is cleared first, so this happens once.
    if (*m_fCurDelayTime > kDelayNeedTime) {
        m_fCurDelayTime.reset();
        _ProLoadResAfterEngineInited();
    }
}

void BuiltInResources::_ProLoadResAfterEngineInited() {
    Hold(DataConfig::s_TransparentTexID, StoreAsErrorTexture(GlobalConfig::s_TRANSPARENTERROR));
    Hold(DataConfig::s_SceneBlackID, StoreAsErrorTexture(GlobalConfig::s_BLOCKTEX));
    if (GlobalConfig::s_UseErrorResource) {
        Hold(DataConfig::s_FootShadowID);
        Hold(DataConfig::s_DefaultTexID, StoreAsErrorTexture(GlobalConfig::s_DEFAULTWHITE));
    }
    // The id 0 means that no default model is configured.
    if (DataConfig::s_DefaultModelID != 0) {
        m_defaultModel = Hold(DataConfig::s_DefaultModelID);
    }
    if (EngineQualitySet::s_OpenRunTimerDistortion && m_ObjectDistortionTexRes == nullptr) {
        m_ObjectDistortionTexRes = Hold(DataConfig::s_DistortionID, [](Resource& res) {
            TextureManager::Inst->NormalDistortionTexture = InstantiateTexture(res);
        });
        Hold(DataConfig::s_DistortionAID,
             [](Resource& res) { TextureManager::Inst->AlphaDistortionTexture = InstantiateTexture(res); });
    }
}

std::shared_ptr<Resource> BuiltInResources::Hold(int32_t id, const OnResourceLoaded& onLoaded, int32_t weight) {
    std::shared_ptr<Resource> res = m_service.LoadResourceByID(id, onLoaded, weight);
    if (res != nullptr) {
        // Each call adds an entry, even for a resource already in the list, so that `Release`
        // unloads it as often as it was requested.
        m_held.push_back(res);
        // A resource that is already loaded when the request returns gets its callback here, so
        // its texture is stored without waiting.
        if (onLoaded && res->IsLoaded()) {
            onLoaded(*res);
        }
    }
    return res;
}

void BuiltInResources::Release() {
    // The texture instance is handed back before the loop below releases the resource it came
    // from.
    if (const auto distortion = std::exchange(m_ObjectDistortionTexRes, nullptr)) {
        distortion->DestroySceneNode(TextureManager::Inst->NormalDistortionTexture.Get());
        TextureManager::Inst->NormalDistortionTexture = nullptr;
    }
    // The list is emptied before the first unload, so a second `Release` finds nothing to give
    // back twice.
    for (const auto& res : std::exchange(m_held, {})) {
        m_service.UnLoadResource(res);
    }
    m_defaultModel = nullptr;
    m_rUIDataResource = nullptr;
    // Stops a delay that is still running; otherwise a later `Update` would load the remaining
    // resources again.
    m_fCurDelayTime.reset();
    ErrorTextures::Reset();
}

}  // namespace LightQz
