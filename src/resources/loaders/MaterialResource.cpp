/*
 * Loads a material through a split loader, which is kept after parsing because it owns the result.
 * The resource holds only a reference, so both are released together in `_DestoryRes`.
 */
#include "resources/loaders/MaterialResource.h"

#include <utility>

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/EnginePlatform.h"

namespace LightQz {

bool MaterialResource::Compress() const {
    const eEnginePlatform platform = PlatformDefine::EngineRuntimePlatform();
    return platform == eEnginePlatform::eFlash || platform == eEnginePlatform::eWindows ||
           platform >= eEnginePlatform::eErrorPlatform;
}

void MaterialResource::SetStream(std::shared_ptr<RuvoStream> stream) {
    Resource::SetStream(std::move(stream));
    if (m_Streamdata != nullptr && !HasData()) {
        LDebug::Error("资源不存在 资源" + GetOrgName());
    }
}

bool MaterialResource::LoadCustom() {
    if (!HasData()) {
        return true;  // `OnLoaded` finds no material and ends the load as `eNoFile`.
    }
    _DestoryRes();  // An earlier attempt may have left a loader.
    m_loader = std::make_unique<SplitMaterialLoader>(GetOrgName(), m_Streamdata.get());
    // The dependencies are handed over before parsing, because texture references are resolved
    // while the properties are read.
    for (const int32_t id : GetNeedResources()) {
        m_loader->SetRelatedResource(GetNeedResource(id));
    }
    m_loader->ProceedParsing(0, 0);
    // On failure `m_material` stays null, so `IsLoaded` stays false, and the loader remains until
    // the next `_DestoryRes`.
    if (!m_loader->IsVaild()) {
        return false;
    }
    m_material = m_loader->GetResult();
    return true;
}

runtime::Object* MaterialResource::InstantiateSceneNode(eCullLayerDefine layer) {
    Resource::InstantiateSceneNode(layer);
    return m_material.Get();
}

void MaterialResource::_DestoryRes() {
    // The reference goes first, because the loader destroys the material. Moving the loader into a
    // local empties the member, so a repeated call finds nothing to destroy.
    m_material = nullptr;
    if (const auto loader = std::move(m_loader)) {
        loader->Destroy();
    }
}

MaterialResourceManager::MaterialResourceManager()
    : ResourceManagerOf(eResType::eMaterial, "material", AutoUnload::Yes,
                        GlobalConfig::s_CacheMaterial ? kDefaultCacheTime : 0) {}

}  // namespace LightQz
