#pragma once

#include <cstdint>
#include <initializer_list>
#include <map>
#include <string>
#include <vector>

#include "resources/core/ResourceManager.h"

namespace LightQz {

/// The file "animevent", which holds all animation-event trees, their nodes and the fade tables. The engine loads it
/// once at start-up. Its content goes into the static tables of those classes.
class AnimationEventResouce final : public Resource {
public:
    static constexpr int32_t s_Version = 4;
    /// The bytes of a leaf without children in the oldest version.
    static constexpr uint32_t kMinLeafSize = 8;

    using Resource::Resource;

    std::string GetFullUrl() override;
    /// Whether there is at least one tree.
    bool IsLoaded() const override;
    bool IsLoadBytes() const override { return true; }
    /// Logs the error of a damaged file, keeps none of its trees and returns false.
    bool LoadCustom() override;

    /// Reads a whole file. It replaces all trees, and those nodes and fades that the file has. Throws OutOfRanceError
    /// if the file is damaged.
    static bool LoadFromStream(RuvoStream& lf);
    /// Drops all trees and nodes.
    static void Clear();
    /// Reads the animations of a node or leaf: one id, or a negative marker that a counted list follows. The id 0 gives
    /// `forZero`.
    static std::vector<int32_t> ReadAnimations(RuvoStream& lf, std::initializer_list<int32_t> forZero);

    /// The names of the game states in the file's header, by state id.
    static std::map<int32_t, std::string>& s_mapState();
    /// The version of the file that is being read.
    static inline int32_t CurVersion = 0;

protected:
    void _DestoryRes() override;

private:
    static void LoadTreesWithHeader(RuvoStream& lf);
};

class AnimationEventResourceManager final : public ResourceManagerOf<AnimationEventResouce> {
public:
    AnimationEventResourceManager()
        : ResourceManagerOf(eResType::eAnimEvent, "animevent", AutoUnload::No, kCacheForever) {}
};

}  // namespace LightQz
