#pragma once

#include "resources/download/URLLoaderBase.h"

namespace runtime {
class BundleRequest;
}

namespace LightQz {

/// The transport that opens a local asset bundle in the background. It never reports an error: a file that is missing
/// or damaged gives no bundle.
class URLLoader final : public URLLoaderBase {
public:
    URLLoader() : URLLoaderBase("URLLoader") {}

    void AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) override;
    float progress() const override;
    bool isDone() const override;
    /// Hands the bundle over to the caller, who must unload it.
    runtime::Bundle* assetBundle() override;
    void Reset() override;

private:
    std::shared_ptr<runtime::BundleRequest> m_req;
    bool m_bHandedOver = false;
};

}  // namespace LightQz
