#include "resources/download/DynamicResource.h"

#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"

namespace LightQz {

void DynamicResource::Init() {
    Resource::Init();
    m_bUseHttp = m_strFullUrl.starts_with("http://") || m_strFullUrl.starts_with("https://");
}

bool DynamicResource::UseHttp() const {
    return m_bUseHttp && !GlobalConfig::s_PlatformFlash;
}

const DynamicSource& DynamicResource::Source() const {
    static const DynamicSource none;
    const auto* source = Row().m_ResExrobj.If<DynamicSource>();
    return source != nullptr ? *source : none;
}

void DynamicResource::ReCreateFullPath() {
    const DynamicSource& source = Source();
    m_strFullUrl = source.http ? CurrentUrl(source.urls) : source.urls.empty() ? "" : source.urls.front();
}

std::string DynamicResource::GetFullUrl() {
    ReCreateFullPath();
    return m_strFullUrl;
}

std::string DynamicResource::CurrentUrl(std::span<const std::string> urls) {
    const int32_t index = DataConfig::s_nCurUseHttpUrl;
    if (index >= 0 && index < std::ssize(urls)) {
        return urls[static_cast<std::size_t>(index)];
    }
    LDebug::Warning("DataConfig.s_vDynamicResPath array length is smaller than DataConfig.s_nCurUseHttpUrl  ", index,
                    {}, 2);
    return {};
}

void DynamicResource::OnLoaded(int32_t nUseData) {
    Resource::OnLoaded(nUseData);
    m_bIsLoaded = true;
}

void DynamicResource::_DestoryRes() {
    SetStream(nullptr);
    m_bIsLoaded = false;
}

int32_t DynamicResourceManager::GetFreeResId() {
    constexpr int32_t kFirst = DataConfig::s_DynamicRes, kLast = DataConfig::s_DynamicResEnd;
    constexpr int32_t m_nResIdQuota = kLast - kFirst + 1;
    for (int32_t tries = 0; tries < m_nResIdQuota; ++tries) {
        m_nLastResId = m_nLastResId >= kFirst && m_nLastResId < kLast ? m_nLastResId + 1 : kFirst;
        if (CheckIsFree(m_nLastResId)) {
            return m_nLastResId;
        }
    }
    m_nLastResId = 0;
    return 0;
}

bool DynamicResourceManager::CheckIsFree(int32_t id) {
    // A resource that was just released is in neither map yet. A new fetch with its id would revive it and never read
    // its own file.
    _AddToUnLoad();
    return id >= DataConfig::s_DynamicRes && id <= DataConfig::s_DynamicResEnd && !m_mapResource.Contains(id) &&
           !m_mapUnLoad.Contains(id);
}

}  // namespace LightQz
