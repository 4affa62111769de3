#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "runtime/math/Vectors.h"

namespace runtime {
class Node;
}

namespace LightQz {

class SceneCfgBase;
struct MAPCSV_STRUCT;

/// A row of the map table, which the table shares with the map.
using MapRow = std::shared_ptr<const MAPCSV_STRUCT>;

/// Base of the workers that build a map's scene from its configuration and stream its objects. Each `Map` owns one.
class MapStrategy {
public:
    explicit MapStrategy(MapRow row) : m_mapcsv(std::move(row)) {}
    virtual ~MapStrategy() = default;
    MapStrategy(const MapStrategy&) = delete;
    MapStrategy& operator=(const MapStrategy&) = delete;

    virtual void OnHalfWHChange() {}
    virtual bool Update(runtime::Vec3 /*focus*/, float /*fDTime*/) { return true; }
    virtual bool LateUpdate() { return true; }
    /// The configuration must outlive the strategy's `Destroy`.
    virtual bool BuildTerrain(SceneCfgBase* config) = 0;
    /// The row's default height.
    virtual float GetHeight(float x, float z) const;
    /// The share of the entities and other steps that have loaded. It is 0 while no entity exists; if that lasts for
    /// 60 calls, the main player's position is checked and logged once.
    virtual float GetLoadPercent();

    virtual int32_t GetActiveObjectCount() const { return 0; }
    virtual bool IsContainsObject() const { return false; }
    virtual std::vector<runtime::Node*> GetAllActiveObj() const { return {}; }
    virtual void Destroy();

protected:
    // The steps of the load other than entities.
    int32_t m_extendLoadedEntity = 0, m_extendTotalEntity = 0;
    // The entities' engine objects that have loaded, and those that exist.
    int32_t m_nLoadedEntity = 0, m_nTotalEntity = 0;
    bool m_initializated = false;
    bool m_released = false;
    MapRow m_mapcsv;  // Null after `Destroy`.

private:
    static constexpr int32_t m_frameWaiting = 60;

    void DiagnoseEmptyMap() const;

    int32_t m_frameCount = 0;
    bool m_errorLoged = false;
};

}  // namespace LightQz
