/*
 * Carries one HTTP download at a time from the loader into a `DynamicResource`. Starting keeps a
 * shared reference to the resource, and each frame's poll copies the progress, then at the end the
 * digest, the storage error and an empty stream, and lets the resource go.
 */
#include "resources/download/HttpDownLoadHelper.h"

#include "data/stream/RuvoStream.h"
#include "resources/download/DynamicResource.h"

namespace LightQz {

void HttpDownLoadHelper::InitNewDownLoad(const std::shared_ptr<Resource>& res) {
    m_res = std::dynamic_pointer_cast<DynamicResource>(res);
    if (m_res == nullptr) {
        throw runtime::ArgumentError("Only a dynamic resource can be downloaded into a file.");
    }
    m_fProcess = 0;
    m_httpLoader.Load(*m_res);
}

bool HttpDownLoadHelper::UpdateDownLoad() {
    if (m_res == nullptr) {
        return m_fProcess >= 1;
    }
    // A destroyed resource gets no result, but the helper still becomes idle as after a finished
    // download.
    if (m_res->IsDestroyed()) {
        m_httpLoader.Reset();
    } else {
        m_res->SetDownLoadProcess(m_httpLoader.progress());
        if (!m_httpLoader.isDone()) {
            return false;
        }
        m_res->m_strMD5 = m_httpLoader.digest();
        m_res->m_strStorageError = m_httpLoader.storageError();
        m_res->SetStream(std::make_shared<RuvoStream>(MemoryBuffer(), false));
    }
    m_res.reset();
    m_fProcess = URLLoaderBase::kFinished;
    return false;
}

}  // namespace LightQz
