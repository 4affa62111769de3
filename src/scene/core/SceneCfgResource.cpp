#include "scene/core/SceneCfgResource.h"

#include "data/stream/RuvoStream.h"
#include "scene/core/SceneCfgBase.h"

namespace LightQz {

bool SceneCfgResource::LoadCustom() {
    if (!HasData()) {
        return false;
    }
    m_init = true;
    return true;
}

void SceneCfgResource::OnLoaded(int32_t nUseData) {
    if (HasData()) {
        const std::span<const uint8_t> bytes = m_Streamdata->GetByteBuffer();
        m_buffer.assign(bytes.begin(), bytes.end());
    }
    Resource::OnLoaded(nUseData);
}

void SceneCfgResource::LoadSceneConfig(SceneCfgBase& config) const {
    if (m_buffer.empty()) {
        throw runtime::NullReferenceError("The scene configuration is not loaded.");
    }
    RuvoStream stream(m_buffer, true, RuvoStream::s_littleEndian);
    config.Initialize(stream);
}

void SceneCfgResource::_DestoryRes() {
    m_init = false;
    m_buffer = std::vector<uint8_t>();
}

}  // namespace LightQz
