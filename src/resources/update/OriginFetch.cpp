/*
 * Runs one download at a time through the HTTP slot that the resource service shares with others.
 * Start stores the request and tries to claim the slot; if it is taken, Poll tries again on each
 * call. The service's callback merely sets a shared flag, which Poll turns into a digest or an
 * exception. After a damaged file the owner can call FetchNextCopy, which repeats the request with
 * the next server in front.
 */
#include "resources/update/OriginFetch.h"

#include <algorithm>

#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfigIP.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/DynamicResource.h"
#include "runtime/platform/Files.h"

namespace LightQz {

std::vector<std::string> OriginFetch::Urls(std::string_view path, DefaultPort port) {
    using Servers = GlobalConfigIP;
    const std::string folder = Servers::s_ResCatalog.empty() ? "/" : "/" + Servers::s_ResCatalog + "/";
    std::vector<std::string> urls;
    // Addresses and ports are paired by index, so an entry without a partner in the other list is
    // ignored.
    for (std::size_t i = 0; i < std::min(Servers::s_vIPAddress.size(), Servers::s_vIPPort.size()); ++i) {
        const std::string& address = Servers::s_vIPAddress[i];
        std::string url = (Servers::IsIP(address) ? "http" : Servers::s_IPScheme) + "://" + address;
        // Port 80 is written only on request; other ports are always part of the URL.
        if (port == DefaultPort::Write || Servers::s_vIPPort[i] != "80") {
            url += ":" + Servers::s_vIPPort[i];
        }
        urls.push_back(url.append(folder).append(path));
    }
    return urls;
}

bool OriginFetch::Start(std::string savePath, std::vector<std::string> urls, Existing existing, int64_t listedSize) {
    m_listedSize = listedSize;
    m_savePath = std::move(savePath);
    m_vCacheUrls = std::move(urls);
    m_existing = existing;
    m_damagedCopies = 0;
    m_dyRes = nullptr;
    // Each attempt gets its own flag, so a late callback of a forgotten fetch cannot end this one.
    m_ended = std::make_shared<bool>(false);
    return TryStart();
}

bool OriginFetch::FetchNextCopy() {
    // With three servers, two calls move on to another copy and the third returns false.
    if (++m_damagedCopies >= m_vCacheUrls.size()) {
        return false;
    }
    LDebug::Warning("The file is damaged, so the next server is asked: ", m_savePath, {}, 2);
    runtime::Files::Delete(m_savePath);
    // The next server moves to the front, [a, b, c] becoming [b, c, a], to match the URL index
    // that is set to 0 below.
    std::rotate(m_vCacheUrls.begin(), m_vCacheUrls.begin() + 1, m_vCacheUrls.end());
    DataConfig::s_nCurUseHttpUrl = 0;
    m_ended = std::make_shared<bool>(false);
    // The result can be ignored, because Poll repeats the attempt while the service is busy.
    TryStart();
    return true;
}

bool OriginFetch::TryStart() {
    ResourceSingleton& service = *ResourceSingleton::Inst;
    if (service.GetHttpDyRes() != nullptr) {
        return false;  // That fetch may still be writing to the save path.
    }
    if (m_existing == Existing::Discard) {
        try {
            runtime::Files::Delete(m_savePath);
        } catch (const runtime::IoError& failure) {
            LDebug::Error(failure.what());
            // The fetch counts as started and ended at once. As m_dyRes is null, Poll reports it
            // as an incomplete file.
            return *m_ended = true;
        }
    }
    constexpr int32_t kWeight = 5;
    const auto onEnded = [ended = m_ended](const std::shared_ptr<RuvoStream>&) { *ended = true; };
    if (!service.DownHttpDyResource(m_savePath, m_vCacheUrls, false, onEnded, kWeight, false, m_listedSize)) {
        return false;
    }
    m_dyRes = service.GetHttpDyRes();
    return true;
}

std::optional<std::string> OriginFetch::Poll() {
    if (!IsActive()) {
        return std::nullopt;
    }
    if (*m_ended) {
        DataConfig::s_nCurUseHttpUrl = 0;  // The next file may have fewer servers.
        const std::shared_ptr<DynamicResource> file = std::move(m_dyRes);
        // The state is cleared before the throw or return, so the result is delivered once and the
        // owner may start another fetch right away.
        Reset();
        if (file != nullptr && !file->m_strStorageError.empty()) {
            throw runtime::IoError(file->m_strStorageError);
        }
        return file != nullptr ? file->m_strMD5 : "";
    }
    if (!IsDownloading() && TryStart()) {
        LDebug::Log("start download2 ", m_savePath);
    }
    return std::nullopt;
}

void OriginFetch::Reset() {
    m_dyRes = nullptr;
    m_ended = nullptr;
}

float OriginFetch::Progress() const {
    return IsDownloading() ? std::min(m_dyRes->GetDownLoadProcess(), 0.99f) : 0;
}

}  // namespace LightQz
