#include "resources/update/VersionManager.h"

#include <algorithm>

#include "data/files/FileHelper.h"
#include "kernel/core/SingletonDeclare.h"
#include "resources/core/ResInfo.h"

namespace LightQz {

VersionManager::VersionManager()
    : Singleton(true, eSingletonInitDeclare::eVersionManager, eSingletonDeclare::eVersionManager) {}

void VersionManager::UnInitSingleton() {
    m_state = eUpdateState::eNone;
    m_preLoadResIds.clear();
    m_lstPreLoadPro.clear();
}

int32_t VersionManager::LoadVersion() {
    return FileHelper::LoadVersion(ResInfo::s_writablePath + "/res_version.Qz");
}

void VersionManager::AddPreLoadResId(int32_t resId) {
    if (std::ranges::find(m_preLoadResIds, resId) == m_preLoadResIds.end()) {
        m_preLoadResIds.push_back(resId);
    }
}

}  // namespace LightQz
