/*
 * Creates the services that the engine runs on and sets up the parts that build on them.
 * _OnAddEngineSingleton runs three steps in turn, and a platform class such as EngineBridge_mobile
 * supplies the input and extended steps that the base leaves open. Create stores a service, sets
 * its static Inst and registers it with the manager, while Keep leaves out the registration.
 * RegisterFolders is a separate, later step, because it needs a service from these lists.
 */
#include "bridge/EngineBridge.h"
#include "bridge/SceneSingletonLoader.h"
#include "bridge/ServiceSet.h"
#include "components/option/ComponentFunc.h"
#include "cutscenes/player/CutScenesSingleton.h"
#include "data/csv/CsvWrapperManager.h"
#include "data/files/DataBlockFactoryManager.h"
#include "data/light/LightSingleton.h"
#include "data/render/TextureManager.h"
#include "data/shader/ShaderManager.h"
#include "elements/ElementCombineSingleton.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/data/EnginePlatform.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "kernel/pool/VectorCacheManager.h"
#include "objects/equipment/EquipmentCombineManager.h"
#include "objects/overlays/floating/FloatStringEffectManager.h"
#include "objects/overlays/quads/UIObjectFactory.h"
#include "objects/photo/PhotoSingleton.h"
#include "objects/registry/ObjectSingleton.h"
#include "objects/sound/SoundSingleton.h"
#include "objects/sound/video/VideoSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "render/post/PostEffectSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/DownLoadHelperManager.h"
#include "resources/download/PackageManager.h"
#include "resources/update/VersionManager.h"
#include "scene/core/SceneSingleton.h"
#include "script/state/LuaSingleton.h"
#include "ui/core/panel/UIMergerDrawCall.h"
#include "ui/input/touch/TouchManager.h"
#include "ui/language/CustomFontManager.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/resources/UIAssetManagers.h"
#include "ui/resources/UIObjectSingleton.h"

// The list of everything that the engine consists of. The order of creation does not decide the order in which the
// services are initialised and updated; their identities and update orders do (SingletonDeclare.h).

namespace LightQz {

void EngineBridge::_OnAddEngineSingleton() {
    _AddCommonSingleton();
    _AddInputSingleton();
    _AddExtendSingleton();
}

void EngineBridge::_AddCommonSingleton() {
    m_services->Create<TextureManager>();
    m_services->Create<RenderSingleton>();
    m_services->Create<DownLoadHelperManager>();
    m_services->Create<DataBlockFactoryManager>();
    m_services->Create<CsvWrapperManager>();
    m_services->Create<PackageManager>();
    // Keep sets Inst without registering the object. Its place before ResourceSingleton matters:
    // destruction runs backwards, so the resources, fonts included, are gone before this object
    // is.
    m_services->Keep(std::make_unique<CustomFontManager>());  // Font resources call it when they are destroyed.
    m_services->Create<ResourceSingleton>();
    m_services->Create<ShaderManager>();
    m_services->Create<VersionManager>();
    m_services->Create<VectorCacheManager>();
    m_services->Create<EquipmentCombineManager>();
    m_services->Create<VideoSingleton>();
}

// A platform class has to replace this step. Otherwise _OnAddEngineSingleton ends here with the
// exception, after the common services have already been created.
void EngineBridge::_AddInputSingleton() {
    throw AbstractMethodError();
}

void EngineBridge::_AddExtendSingleton() {
    throw AbstractMethodError();
}

void EngineBridge_mobile::_AddCommonSingleton() {
    // The platform is set first, so that it is already known while the common services are
    // constructed.
    PlatformDefine::SetEngineRuntimePlatform(eEnginePlatform::eAndroid);
    EngineBridge::_AddCommonSingleton();
}

void EngineBridge_mobile::_AddInputSingleton() {
    m_services->Create<TouchManager>();
}

void EngineBridge_mobile::_AddExtendSingleton() {
    if (GlobalConfig::Is3DGame()) {
        m_services->Create<LightSingleton>();
    }
    m_services->Create<ObjectSingleton>();
    // The loader picks the concrete class at run time, which Create cannot do, so keeping and
    // registering are separate calls here. Keep sees the type SceneSingleton and therefore sets
    // SceneSingleton::Inst for a 2D and a 3D scene alike.
    m_EngineSystems->RegSingleton(&m_services->Keep(SceneSingletonLoader::CreateSceneSingleton()));
    m_services->Create<ThreadPoolSingleton>();
    m_services->Create<ElementCombineSingleton>();
    m_services->Create<PostEffectSingleton>();
    m_services->Create<PhotoSingleton>();
    m_services->Create<LanguageSingleton>();
    m_services->Create<UIObjectFactory>();
    m_services->Create<UIObjectSingleton>();
    m_services->Create<FloatStringEffectManager>();
    m_services->Create<CutScenesSingleton>();
    m_services->Create<SoundSingleton>();
    // It is created last and so destroyed first: closing the Lua state runs finalizers that may use the others.
    if (GlobalConfig::s_UseLuaScript) {
        m_services->Create<LuaSingleton>();
    }
}

// InitEngine calls this once InitSingleton has returned true. The resource service is dereferenced
// here, so _AddCommonSingleton must have run before.
void EngineBridge::RegisterFolders() {
    ComponentFunc::Install();
    RegisterUIAssetManagers(*ResourceSingleton::Inst);
    UIMergerDrawNode::RegisterPool();
}

}  // namespace LightQz
