/*
 * Keeps the bytes of a loaded scene configuration, so that `LoadSceneConfig` can parse them
 * repeatedly until `_DestoryRes` drops them.
 */
#include "scene/core/SceneCfgResource.h"

#include "data/stream/RuvoStream.h"
#include "runtime/core/Scope.h"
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
        m_buffer = m_Streamdata->PopBuffer();
    }
    Resource::OnLoaded(nUseData);
}

void SceneCfgResource::LoadSceneConfig(SceneCfgBase& config) {
    if (m_buffer.Length() == 0) {
        throw runtime::NullReferenceError("The scene configuration is not loaded.");
    }
    // The stream borrows the bytes, because a large map has tens of megabytes.
    m_buffer.SetPosition(0);
    // Moving the buffer empties `m_buffer` while the stream reads. `giveBack` is declared after
    // the stream, so it runs before the stream is destroyed, and it returns the bytes even if
    // `Initialize` throws.
    RuvoStream stream(std::move(m_buffer), true, RuvoStream::s_littleEndian);
    const runtime::ScopeExit giveBack([&] { m_buffer = stream.PopBuffer(); });
    config.Initialize(stream);
}

void SceneCfgResource::_DestoryRes() {
    m_init = false;
    m_buffer = {};
}

}  // namespace LightQz
