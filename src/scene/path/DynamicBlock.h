#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "scene/core/SceneCfgBase.h"

namespace LightQz {

/// A set of cells that game logic can block at run time.
struct BlockPackage {
    /// Consecutive cell indexes, both ends included. They are not checked against the grid.
    struct Run {
        int32_t m_left = 0, m_right = 0;
    };

    /// Throws OutOfRanceError if the runs exceed the stream.
    void Load(RuvoStream& stream);
    void Save(RuvoStream& stream) const;

    int32_t m_id = -1;
    std::vector<Run> m_runs;
};

/// The block "DynamicBlock" of a 3D map: its packages in stored order.
class DynamicBlock : public SceneDataBlock {
public:
    using Packages = std::vector<BlockPackage>;

    DynamicBlock();

    /// A later package replaces an earlier one with the same id.
    void CreateIndexMap();
    /// Returns the index of the package with this id, or -1.
    int32_t GetIndex(int32_t id) const;

    bool WriteBlockData(RuvoStream& stream) override;
    void Destroy() override;

    bool m_enable = false;  // True once a body has been read.
    /// Never null. It is shared with the searches, which outlive the map.
    std::shared_ptr<const Packages> m_blockPackage = std::make_shared<Packages>();

protected:
    using CountReader = int32_t (*)(RuvoStream&, uint32_t);

    DynamicBlock(DBType type, CountReader readCount);

private:
    void _VersionInitialization() override;
    void _DataInitialization() override;
    bool _ReadVersion_1(RuvoStream& stream);

    CountReader m_readCount;
    std::unordered_map<int32_t, int32_t> m_indexMap;
};

/// The same block of a 2D map. It reads a negative package count as 0 instead of refusing it.
class DynamicBlock2D final : public DynamicBlock {
public:
    DynamicBlock2D();
};

}  // namespace LightQz
