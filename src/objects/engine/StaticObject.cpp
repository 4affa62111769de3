#include "objects/engine/StaticObject.h"

#include "kernel/core/LDebug.h"
#include "resources/core/Resource.h"

namespace LightQz {

bool StaticObject::Update(float /*fTime*/, float /*fDTime*/) {
    if (m_nObjectState == eObjectState::eRevived) {
        FinishRevival();
    } else if (m_bNeedLoadResource) {
        if (!CanInited()) {
            return m_bSleep;
        }
        RequestResource(true);
        if (m_res == nullptr) {
            LDebug::Error("can\"t find res " + std::to_string(m_nResID));
        } else if (m_res->IsLoaded() && !IsInited()) {
            ResourceLoaded(*m_res);
        }
    }
    UpdateDownloadProgress();
    UpdateDelay();
    return m_bSleep;
}

}  // namespace LightQz
