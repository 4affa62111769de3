#pragma once

#include <memory>

#include "resources/download/URLLoaderHttp.h"

namespace LightQz {

class DynamicResource;
class Resource;

/// The download service's helper for HTTP dynamic resources. A failed or stopped download ends like a good one, with an
/// empty stream; only the resource's `m_strMD5` tells them apart.
class HttpDownLoadHelper {
public:
    /// Throws ArgumentError unless the resource is a `DynamicResource`.
    void InitNewDownLoad(const std::shared_ptr<Resource>& res);
    /// Called once a frame. True from the frame after the end of the download until the next one starts.
    bool UpdateDownLoad();
    float Process() const { return m_fProcess; }

private:
    URLLoaderHttp m_httpLoader;
    std::shared_ptr<DynamicResource> m_res;  // null while idle
    float m_fProcess = 0;
};

}  // namespace LightQz
