/*
 * Turns the bytes of a font configuration into a list of entries that it keeps; an absent
 * optional, not an empty list, marks it as not loaded.
 */
#include "ui/resources/FontConfigResource.h"

#include "ui/resources/CustomFontLoader.h"

namespace LightQz {

bool FontConfigResource::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    FontConfigLoader loader(GetOrgName(), m_Streamdata.get());
    loader.ProceedParsing(0, 0);
    m_vConfig = std::move(loader.GetConfigDatas());
    return true;
}

std::span<const FontConfigData> FontConfigResource::Entries() const {
    return m_vConfig ? *m_vConfig : std::span<const FontConfigData>();
}

}  // namespace LightQz
