#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "resources/core/Resource.h"
#include "resources/core/ResourceUse.h"

namespace LightQz {

class DynamicResource;
struct DynamicSource;

/// The part of `ResourceSingleton` that fetches single files outside the catalogue: at most one local and one HTTP
/// fetch at a time. ResourceSingleton.h describes the operations.
class DynamicFetches {
public:
    bool DownDynamicResource(const std::string& strLocalCache, const std::string& strLocalResUrl, bool bCanStop,
                             OnDynamicResourceLoaded notify, int32_t uLoadWeigth, bool bPopStream);
    bool DownHttpDyResource(const std::string& strLocalCache, std::vector<std::string> strHttpUrl, bool bCanStop,
                            OnDynamicResourceLoaded notify, int32_t uLoadWeigth, bool bPopStream, int64_t listedSize);
    std::shared_ptr<DynamicResource> GetHttpDyRes() const;

    /// At shutdown: forgets the fetches without calling back.
    void Clear();

private:
    /// The state of one kind of fetch.
    struct Fetch {
        ResourceUse use;  // None is held between two fetches.
        OnDynamicResourceLoaded notify;
        bool popStream = false;
        bool isStarting = false;  // True until `Start` has made the request.

        /// The id for a new fetch, or 0 if it is refused.
        int32_t ChooseId(const OnDynamicResourceLoaded& callback, std::string_view noCallbackWarning) const;
        bool Start(int32_t id, DynamicSource source, OnDynamicResourceLoaded callback, int32_t weight, bool pop);
        void Deliver(bool loaded);
    };

    Fetch m_local, m_http;
};

}  // namespace LightQz
