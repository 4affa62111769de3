#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "scene/core/SceneCfgBase.h"

namespace LightQz {

class RecordArchive;

/// Base of the scene blocks that read all their stored versions with one function. Reading fails if that function
/// passes the end of the stream or meets a count that the remaining bytes cannot hold.
///
/// A block whose body is a plain list of fields overrides `Fields`. Others override `Read` and `WriteBlockData`.
class VersionedSceneBlock : public SceneDataBlock {
public:
    /// Whether the file had a body for this block that could be read. Otherwise the block holds its defaults.
    bool WasRead() const { return m_wasRead; }
    bool WriteBlockData(RuvoStream& stream) override;

protected:
    struct Versions {
        int32_t written = 1;
        /// The versions from this one up to `written` have a reader.
        int32_t oldest = 1;
        /// The version as which every other body is read, or 0 to skip such a body.
        int32_t fallback = 0;
        /// A stored version up to this one fails the whole file.
        int32_t rejected = -1;
    };

    VersionedSceneBlock(DBType type, Versions versions, std::string blockName = {});

    virtual void Fields(RecordArchive& /*field*/) {}
    virtual void Read(RuvoStream& stream, int32_t version);
    /// Runs `Read` and reports whether it succeeded.
    bool ReadVersion(RuvoStream& stream, int32_t version);
    bool _ReadBlockOldVersion(RuvoStream& stream) override;

private:
    void _VersionInitialization() final;
    void _DataInitialization() final {}  // The member initialisers hold the defaults.

    Versions m_versions;
    bool m_wasRead = false;
};

}  // namespace LightQz
