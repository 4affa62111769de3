#pragma once

#include <optional>
#include <vector>

#include "resources/core/ResourceManager.h"
#include "ui/language/FontData.h"

namespace LightQz {

/// The characters that the engine facade renders in advance into the font whose id is 100 lower.
class FontConfigResource : public Resource {
public:
    using Resource::Resource;

    bool IsLoadBytes() const override { return true; }
    bool IsLoaded() const override { return m_vConfig.has_value(); }
    bool LoadCustom() override;
    /// The content. It is empty until the resource is loaded.
    std::span<const FontConfigData> Entries() const;
    void ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) override {}
    void UnComBinScenenode1(runtime::Object* /*obj*/) override {}

protected:
    void _DestoryRes() override { m_vConfig.reset(); }

private:
    std::optional<std::vector<FontConfigData>> m_vConfig;
};

/// The manager of font configurations. The engine does not register it; a host that ships such files does.
class FontConfigResourceManager : public ResourceManagerOf<FontConfigResource> {
public:
    FontConfigResourceManager() : ResourceManagerOf(eResType::eFontConfig, "fontconfig", AutoUnload::Yes, 100) {}
};

}  // namespace LightQz
