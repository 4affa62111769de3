#pragma once

#include "resources/download/URLLoaderBase.h"

namespace runtime {
struct HttpRequest;
class WebRequest;
}  // namespace runtime

namespace LightQz {

/// Base of the transports that receive a file into memory through a web request. A status of 400 or above and a body
/// that is shorter than announced are errors.
class URLLoaderWeb : public URLLoaderBase {
public:
    using URLLoaderBase::URLLoaderBase;
    ~URLLoaderWeb() override;

    float progress() const override;
    bool isDone() const override;
    std::span<const uint8_t> bytes() const override;
    /// Opens a new bundle from the received bytes, which the caller must unload. Null if they are not a bundle.
    runtime::Bundle* assetBundle() override;
    std::string error() const override;
    void Reset() override;

protected:
    void Send(runtime::HttpRequest request);
    /// Called on the main thread when the request has ended, unless the loader was reset before.
    virtual void OnAnswer(runtime::WebRequest& request);

    std::shared_ptr<std::vector<uint8_t>> m_stream;  // shared with the receiving thread until the request has ended
    std::string m_error;
    bool m_bIsDone = false;

private:
    std::shared_ptr<runtime::WebRequest> m_webReq;
};

/// The transport for bytes from an HTTP server, with time limits.
class URLLoaderEx final : public URLLoaderWeb {
public:
    // In milliseconds: until the response, then until the first bytes of the body, then between two blocks.
    static inline int32_t m_nTimeOutWait = 5000, m_nReadWriteTimeout = 3000, m_nSilenceTimeout = 10000;

    URLLoaderEx() : URLLoaderWeb("URLLoaderEx") {}

    /// Fails at once when `uri` is empty.
    void AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) override;
    std::span<const uint8_t> bytes() const override;
    runtime::Bundle* assetBundle() override;

private:
    void OnAnswer(runtime::WebRequest& request) override;
};

/// The transport for bytes from any URL, among them the "jar" URLs that lead into the installed package, and for remote
/// asset bundles. It undoes the split-pack scrambling.
class URLLoaderWebRequest final : public URLLoaderWeb {
public:
    URLLoaderWebRequest() : URLLoaderWeb("URLLoaderWebRequest") {}

    void AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) override;

private:
    void OnAnswer(runtime::WebRequest& request) override;

    std::string m_splitPackKey;
};

/// The same transport for files that are never scrambled. A download helper does not choose it by itself.
class URLLoader3W final : public URLLoaderWeb {
public:
    URLLoader3W() : URLLoaderWeb("URLLoader3W") {}

    void AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) override;
};

}  // namespace LightQz
