/*
 * Advances a scenery object by one loading step per update: it finishes a revival, requests the
 * resource or resumes a failed load, then updates download progress and delay.
 */
#include "objects/engine/StaticObject.h"

#include "kernel/core/LDebug.h"

namespace LightQz {

bool StaticObject::Update(double /*fTime*/, float /*fDTime*/) {
    if (m_nObjectState == eObjectState::eRevived) {
        FinishRevival();
    } else if (m_load == eLoadStep::eWaiting) {
        // Until the object may be initialised, nothing is requested and the progress and delay
        // steps are skipped.
        if (!CanInited()) {
            return IsSleep();
        }
        RequestResource(true);
        if (!m_res) {
            LDebug::Error("can\"t find res " + std::to_string(m_nResID));
        }
    } else if (m_load == eLoadStep::eFailed && m_res.IsLoaded()) {
        m_load = eLoadStep::eRequested;
        ResourceLoaded(*m_res.Get());
    }
    UpdateDownloadProgress();
    UpdateDelay();
    return IsSleep();
}

}  // namespace LightQz
