#include "scene/core/MapStrategy.h"

#include "runtime/core/Required.h"
#include "scene/core/MapCsv.h"

namespace LightQz {

float MapStrategy::GetHeight(float /*x*/, float /*z*/) const {
    return runtime::Required(m_mapcsv.get()).fDefaultLevelHeight;
}

float MapStrategy::GetLoadPercent() {
    if (m_nTotalEntity > 0) {
        return static_cast<float>(m_extendLoadedEntity + m_nLoadedEntity) /
               static_cast<float>(m_nTotalEntity + m_extendTotalEntity);
    }
    if (!m_errorLoged && m_frameCount++ >= m_frameWaiting) {
        m_errorLoged = true;
        DiagnoseEmptyMap();
    }
    return 0;
}

void MapStrategy::Destroy() {
    m_released = true;
    m_mapcsv = nullptr;
    m_nLoadedEntity = m_nTotalEntity = 0;
}

}  // namespace LightQz
