/*
 * Sends every supported stored version of a block through one `Read`, and records the outcome in
 * `m_wasRead`. By default, reading and writing share `Fields`, which keeps the two layouts in
 * step.
 */
#include "scene/core/VersionedSceneBlock.h"

#include <utility>

#include "data/stream/RecordArchive.h"

namespace LightQz {

VersionedSceneBlock::VersionedSceneBlock(DBType type, Versions versions, std::string blockName)
    : SceneDataBlock(versions.written, std::move(type)), m_versions(versions) {
    m_abandantLowerVersion = versions.rejected;
    m_blockName = std::move(blockName);
}

void VersionedSceneBlock::_VersionInitialization() {
    for (int32_t version = m_versions.oldest; version <= m_versions.written; ++version) {
        // The version is captured by value because the loop variable changes: with `oldest` 2 and
        // `written` 4, the readers get 2, 3 and 4.
        _AssginReader(version, [this, version](RuvoStream& stream) { return ReadVersion(stream, version); });
    }
}

void VersionedSceneBlock::Read(RuvoStream& stream, int32_t version) {
    RecordArchive archive(stream, RecordArchive::Read, version);
    Fields(archive);
}

bool VersionedSceneBlock::WriteBlockData(RuvoStream& stream) {
    RecordArchive archive(stream, RecordArchive::Write);
    Fields(archive);
    return true;
}

bool VersionedSceneBlock::ReadVersion(RuvoStream& stream, int32_t version) {
    m_wasRead = TryRead(stream, [&] { Read(stream, version); });
    return m_wasRead;
}

bool VersionedSceneBlock::_ReadBlockOldVersion(RuvoStream& stream) {
    // Without a fallback this reports success but reads nothing, so `m_wasRead` is not set.
    return m_versions.fallback == 0 || ReadVersion(stream, m_versions.fallback);
}

}  // namespace LightQz
