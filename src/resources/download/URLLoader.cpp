/*
 * Wraps one background bundle request and tracks who has to unload its result. `AsyncLoad` starts
 * the request, `assetBundle` passes the finished bundle on, and `Reset` unloads it if nobody took
 * it.
 */
#include "resources/download/URLLoader.h"

#include "resources/download/ABFileStream.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/platform/Files.h"

namespace LightQz {

void URLLoader::AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) {
    URLLoaderBase::AsyncLoad(strUrl, res, uri);
    // The bundle keeps the stream open until it is unloaded.
    m_req = ABFileStream::IsNeeded() && runtime::Files::Exists(strUrl)
                ? runtime::Bundle::FromStreamAsync(std::make_shared<ABFileStream>(strUrl))
                : runtime::Bundle::FromFileAsync(strUrl);
}

float URLLoader::progress() const {
    return m_req != nullptr ? m_req->Progress() : 0;
}

bool URLLoader::isDone() const {
    return m_req != nullptr && m_req->Done();
}

runtime::Bundle* URLLoader::assetBundle() {
    // Asking too early gives null and leaves the ownership here.
    m_bHandedOver = isDone();
    return m_bHandedOver ? m_req->GetBundle() : nullptr;
}

void URLLoader::Reset() {
    URLLoaderBase::Reset();
    // A bundle that was handed over belongs to the caller and must survive this reset.
    if (m_req != nullptr && !m_bHandedOver && m_req->GetBundle() != nullptr) {
        m_req->GetBundle()->Unload(true);
    }
    m_req.reset();
    m_bHandedOver = false;
}

}  // namespace LightQz
