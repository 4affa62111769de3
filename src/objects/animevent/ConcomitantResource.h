#pragma once

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// The file "ccevent", which says what accompanies each animation of a model. Its content goes into the tables of
/// `ConcomitantEffectData`. The engine loads it only if `DataConfig::s_bStopPreLoadCCEventRes` is cleared.
class ConcomitantResource final : public Resource {
public:
    using Resource::Resource;

    bool IsLoaded() const override { return m_bLoaded; }
    bool IsLoadBytes() const override { return true; }
    /// Logs the error of a damaged file, keeps nothing of it and returns false.
    bool LoadCustom() override;

    /// Adds the file's models and records to the tables. Throws OutOfRanceError if the file is damaged.
    static bool _LoadStream(RuvoStream& lf);
    /// Empties the tables. Running effects keep their records.
    static void Clear();

protected:
    void _DestoryRes() override { Clear(); }

private:
    bool m_bLoaded = false;
};

class ConcomitantResourceManager final : public ResourceManagerOf<ConcomitantResource> {
public:
    ConcomitantResourceManager()
        : ResourceManagerOf(eResType::eConcomitant, "ccevent", AutoUnload::No, kCacheForever) {}
};

}  // namespace LightQz
