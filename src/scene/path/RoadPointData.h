#pragma once

#include <memory>
#include <string>
#include <vector>

#include "runtime/math/Vectors.h"
#include "scene/core/SceneCfgBase.h"

namespace LightQz {

/// A link from one road point to another.
struct PathNodeChild {
    std::string m_key;  // Only 3D versions 1 and 2 set it.
    int32_t m_index = 0, m_value = 0;
    float m_x = 0, m_y = 0;  // The position of the target.
    int32_t m_w = 0;         // The weight.
    int32_t m_mapIndex = 0;  // The index of the target. Damaged data may leave it outside the list.
    /// The intermediate points of a short cut, or null for a plain link. They are walked backwards unless `m_ordered`.
    std::shared_ptr<const std::vector<runtime::Vec2>> m_path;
    bool m_ordered = true;
};

/// A road point with the links that leave it.
struct PathNode {
    std::string m_key;  // Only 3D versions 1 and 2 set it.
    int32_t m_index = 0, m_value = 0;
    float m_x = 0, m_y = 0;
    float m_w = 0;           // The distance that the last nearest-point search computed.
    int32_t m_mapIndex = 0;  // Its own index in the list.
    std::vector<PathNodeChild> m_child;
};

/// A weighted way through intermediate points.
struct ShortCutData {
    PathNodeChild BuildChild(bool ordered, const PathNode& end) const;

    float m_weight = 0;
    std::shared_ptr<const std::vector<runtime::Vec2>> m_data = std::make_shared<std::vector<runtime::Vec2>>();
};

/// The indexes of the two road points that the short cut with the same index joins.
struct ShortCutPairData {
    int32_t m_src = 0, m_dest = 0;
};

/// Base of the blocks "RoadPoint", which hold a map's road network. Reading adds a link in each direction for every
/// short cut.
class RoadNetwork : public SceneDataBlock {
public:
    /// What the stored forms differ in.
    struct Format {
        bool hasNumbers;        // Points and links begin with `m_index`.
        bool linksNameTargets;  // A link stores its target's index instead of its position.
        bool hasShortCuts;
    };

    /// Returns null for an index outside the list.
    PathNode* PointAt(int32_t index);
    /// Also writes the links that were added for the short cuts.
    bool WriteBlockData(RuvoStream& stream) override;

    std::vector<PathNode> m_roadPoint;
    std::vector<ShortCutData> m_shortCutData;
    std::vector<ShortCutPairData> m_shortCutPair;

protected:
    RoadNetwork(int32_t writeVersion, DBType type, Format writeFormat);
    /// Returns false for damaged data, and leaves the network empty.
    bool Read(RuvoStream& stream, Format format);

private:
    void _DataInitialization() override;
    /// Gives each link the position of its target.
    void Match();
    /// Adds the links of the short cuts. Returns false if a pair lacks one of its points or its short cut.
    bool MatchNodes();

    Format m_writeFormat;
};

/// The road network of a 3D map, in world x and z. Only version 3 can be searched.
class RoadPointData final : public RoadNetwork {
public:
    RoadPointData();
    /// A deep copy takes the points and the short cuts, but not the pairs, whose links the points already have.
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

private:
    void _VersionInitialization() override;
    bool _ReadBlockOldVersion(RuvoStream& stream) override;
};

/// The road network of a 2D map.
class PathPointData2D final : public RoadNetwork {
public:
    PathPointData2D();

private:
    void _VersionInitialization() override;
    bool _ReadBlockOldVersion(RuvoStream& stream) override;
};

}  // namespace LightQz
