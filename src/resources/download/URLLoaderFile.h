#pragma once

#include "resources/download/URLLoaderBase.h"

namespace LightQz {

/// The transport that reads a local file on an IO worker.
class URLLoaderFile final : public URLLoaderBase {
public:
    static constexpr int64_t BUFFER_SIZE = 262144;

    URLLoaderFile() : URLLoaderBase("URLLoaderFile") {}

    void AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) override;
    float progress() const override;
    bool isDone() const override;
    std::span<const uint8_t> bytes() const override;
    runtime::Bundle* assetBundle() override;
    std::string error() const override;
    void Reset() override;

private:
    struct Job;

    std::shared_ptr<Job> m_job;
};

}  // namespace LightQz
