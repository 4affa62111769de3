#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "resources/core/Resource.h"

namespace LightQz {

class DynamicResource;

/// The part of `ResourceSingleton` that fetches single files outside the catalogue: at most one local and one HTTP
/// fetch at a time. ResourceSingleton.h describes the operations.
class DynamicFetches {
public:
    bool DownDynamicResource(const std::string& strLocalCache, const std::string& strLocalResUrl, bool bCanStop,
                             OnDynamicResourceLoaded notify, int32_t uLoadWeigth, bool bPopStream);
    bool DownHttpDyResource(const std::string& strLocalCache, std::vector<std::string> strHttpUrl, bool bCanStop,
                            OnDynamicResourceLoaded notify, int32_t uLoadWeigth, bool bPopStream, int64_t listedSize);
    const std::shared_ptr<DynamicResource>& GetHttpDyRes() const { return m_http.res; }

    /// At the end of a frame: releases the resources that were delivered.
    void ReleaseResults();
    /// At shutdown: forgets the fetches without calling back.
    void Clear();

private:
    /// The state of one kind of fetch.
    struct Fetch {
        std::shared_ptr<DynamicResource> res;  // in progress
        OnDynamicResourceLoaded notify;
        std::shared_ptr<Resource> toUnload;  // delivered

        /// The id for a new fetch, or 0 if it is refused.
        int32_t ChooseId(const OnDynamicResourceLoaded& callback, std::string_view noCallbackWarning) const;
        bool Start(int32_t id, int32_t kind, const std::string& cacheName, OnDynamicResourceLoaded callback,
                   int32_t weight, bool popStream);
        void Deliver(Resource& loaded);
        void ReleaseResult();
    };

    Fetch m_local, m_http;
};

}  // namespace LightQz
