/*
 * Supplies the base behaviour of a map strategy: a flat height from the table row, the load
 * progress, and the release of the row. While no entity exists, GetLoadPercent also counts its
 * calls and at last has DiagnoseEmptyMap check whether the player stands outside the map.
 */
#include "scene/core/MapStrategy.h"

#include <string>

#include "kernel/core/LDebug.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Required.h"
#include "scene/core/MapCsv.h"

namespace LightQz {

float MapStrategy::GetHeight(float /*x*/, float /*z*/) const {
    return runtime::Required(m_mapcsv.get()).fDefaultLevelHeight;
}

float MapStrategy::GetLoadPercent() {
    if (m_nTotalEntity > 0) {
        // With 30 of 90 entities and 5 of 10 other steps done, this gives 35 / 100 = 0.35.
        return static_cast<float>(m_extendLoadedEntity + m_nLoadedEntity) /
               static_cast<float>(m_nTotalEntity + m_extendTotalEntity);
    }
    // The count starts at 0, so calls 1 to 60 only raise it and call 61 runs the check.
    if (!m_errorLoged && m_frameCount++ >= m_frameWaiting) {
        m_errorLoged = true;
        DiagnoseEmptyMap();
    }
    return 0;
}

void MapStrategy::DiagnoseEmptyMap() const {
    const ObjectSingleton& objects = *ObjectSingleton::Inst;
    DisplayObjectQz* player = objects.GetDisplayObject(objects.GetMVPObject());
    if (player == nullptr) {
        LDebug::Error("尝试获取MVP失败");
        return;
    }
    const runtime::Vec3 at = player->GetPosInWorld();
    const MAPCSV_STRUCT& row = runtime::Required(m_mapcsv.get());
    // The ground plane is x and z; the height y is not tested. The borders count as inside: on a
    // 512 wide map, x = 512 passes.
    if (at.x < 0 || at.x > static_cast<float>(row.iSize_W) || at.z < 0 || at.z > static_cast<float>(row.iSize_H)) {
        LDebug::Error("现在坐标什么都看不到 请客户端检查当前地图" + std::to_string(row.nMapID) + "的出生坐标");
        LDebug::Error("大佬 当前MVP坐标为:(" + runtime::ToFixed(at.x, 1) + ", " + runtime::ToFixed(at.y, 1) + ", " +
                      runtime::ToFixed(at.z, 1) + ") 地图范围在 w:" + std::to_string(row.iSize_W) +
                      " h:" + std::to_string(row.iSize_H));
    }
}

void MapStrategy::Destroy() {
    m_released = true;
    m_mapcsv = nullptr;
    m_nLoadedEntity = m_nTotalEntity = 0;
}

}  // namespace LightQz
