#pragma once

#include "resources/download/URLLoaderBase.h"

namespace LightQz {

class DynamicResource;

/// The transport that downloads an HTTP dynamic resource into the file that its source names, on an IO worker. The file
/// and its digest are the result; no bytes stay in memory. `HttpDownLoadHelper` owns the only one.
class URLLoaderHttp final : public URLLoaderBase {
public:
    URLLoaderHttp() : URLLoaderBase("URLLoaderBase") {}
    ~URLLoaderHttp() override;

    /// Starts with the server in use.
    void Load(DynamicResource& res);
    float progress() const override;
    bool isDone() const override;
    std::span<const uint8_t> bytes() const override;
    int32_t validByteLen() const override;
    std::string error() const override;
    /// Aborts a running download. The partial file stays.
    void Reset() override;

    /// The size of the file on the server; below 1 while it is unknown.
    int64_t totalSize() const;
    /// The MD5 of the finished file; empty until the download has succeeded.
    std::string digest() const;
    /// Why the file could not be stored, if that has ended the download.
    std::string storageError() const;

private:
    struct Job;

    std::shared_ptr<Job> m_job;
};

}  // namespace LightQz
