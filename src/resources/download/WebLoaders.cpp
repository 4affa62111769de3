/*
 * Receives files through a web request into a pooled memory buffer. The concrete loaders differ in
 * the request they build and in what they add to OnAnswer. Each AsyncLoad first calls the base
 * version, which resets the previous transfer and sets the size class, and then normally hands its
 * request to Send. Blocks are appended on the receiving thread until OnAnswer sets m_bIsDone on
 * the main thread, which opens the buffer to bytes.
 */
#include "resources/download/WebLoaders.h"

#include "data/stream/MemoryBuffer.h"
#include "host/config/BuildConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/download/SplitPack.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/net/WebRequest.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

/// A "jar" URL names the package, then "!/assets" and the path in its asset folder, which is a plain folder here.
runtime::HttpRequest RequestForAnyUrl(const std::string& url) {
    constexpr std::string_view kAssets = "!/assets";
    // For "jar:x.apk!/assets/ui/a.bin" the part kept is "/ui/a.bin", which is appended to the
    // streaming folder. A "jar" URL without the marker is used unchanged, like any other URL.
    const std::size_t assets = url.starts_with("jar") ? url.find(kAssets) : std::string::npos;
    runtime::HttpRequest request;
    request.url =
        assets == std::string::npos ? url : runtime::Files::StreamingFolder() + url.substr(assets + kAssets.size());
    return request;
}

}  // namespace

URLLoaderWeb::~URLLoaderWeb() {
    if (m_webReq != nullptr) {
        // OnAnswer is bound to a raw this, so the request has to be released before the object
        // goes away.
        m_webReq->Release();
    }
}

void URLLoaderWeb::Send(runtime::HttpRequest request) {
    m_stream = std::make_shared<std::vector<uint8_t>>(AttainStream(m_bLargeSize));
    request.keepHttps = true;
    // The callback holds its own reference to the buffer, so a block that arrives during or after
    // a Reset still has valid memory to go to.
    request.onBlock = [stream = m_stream](std::span<const uint8_t> block) {
        if (stream->size() + block.size() > MemoryBuffer::kMaxSize) {
            throw runtime::IoError("The response is too large for a memory stream.");
        }
        stream->insert(stream->end(), block.begin(), block.end());
        return true;
    };
    m_webReq = runtime::WebRequest::Create(std::move(request));
    m_webReq->Send(runtime::Bind<&URLLoaderWeb::OnAnswer>(this));
}

void URLLoaderWeb::OnAnswer(runtime::WebRequest& request) {
    m_error = request.Error();
    m_bIsDone = true;
}

float URLLoaderWeb::progress() const {
    return m_webReq != nullptr ? m_webReq->Progress() : 0;
}

bool URLLoaderWeb::isDone() const {
    return m_bIsDone;
}

std::span<const uint8_t> URLLoaderWeb::bytes() const {
    // The bytes received before a failure are withheld. Testing the error first also avoids the
    // null m_stream of a load that failed before Send.
    return m_bIsDone && m_error.empty() ? *m_stream : std::span<const uint8_t>();
}

runtime::Bundle* URLLoaderWeb::assetBundle() {
    return bytes().empty() ? nullptr : runtime::Bundle::FromBytes(*m_stream);
}

std::string URLLoaderWeb::error() const {
    return m_error;
}

void URLLoaderWeb::Reset() {
    URLLoaderBase::Reset();
    if (m_webReq != nullptr) {
        m_webReq->Release();
        // Until the request has ended, the receiving thread may still append to the buffer, so it
        // is left to that thread's reference and not pooled.
        if (m_bIsDone) {
            ReleaseStream(m_bLargeSize, std::move(*m_stream));
        }
    }
    m_webReq.reset();
    m_stream.reset();
    m_error.clear();
    m_bIsDone = false;
}

void URLLoaderEx::AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) {
    URLLoaderBase::AsyncLoad(strUrl, res, uri);
    if (uri.empty()) {
        m_error = "The URL is not valid.";
        // No request is created here; a caller that polls isDone sees the failure in the usual
        // way.
        m_bIsDone = true;
        return;
    }
    runtime::HttpRequest request;
    request.url = uri;
    request.https10 = true;
    request.responseMilliseconds = m_nTimeOutWait;
    request.firstBlockMilliseconds = m_nReadWriteTimeout;
    request.stallMilliseconds = m_nSilenceTimeout;
    Send(std::move(request));
}

void URLLoaderEx::OnAnswer(runtime::WebRequest& request) {
    URLLoaderWeb::OnAnswer(request);
    if (request.TimedOut()) {
        LDebug::Error("TimeoutCallback ", m_strUrl);
        // This replaces the error text set by the base call. A status of 0 means that no response
        // had arrived, and any other status means that the body stopped coming.
        m_error = request.Status() == 0 ? "resp timeout" : "read timeout";
    }
}

std::span<const uint8_t> URLLoaderEx::bytes() const {
    if (!m_error.empty()) {
        LDebug::Log("wwwex bytes is null ", m_strUrl);
    }
    return URLLoaderWeb::bytes();
}

runtime::Bundle* URLLoaderEx::assetBundle() {
    LDebug::Error("URLLoaderEx not support AssetBundle !");
    return nullptr;
}

void URLLoaderWebRequest::AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) {
    URLLoaderBase::AsyncLoad(strUrl, res, uri);
    // OnAnswer needs the key, so it is stored before the request is sent.
    m_splitPackKey = SplitPackKeyFor(strUrl, res);
    Send(RequestForAnyUrl(strUrl));
}

void URLLoaderWebRequest::OnAnswer(runtime::WebRequest& request) {
    URLLoaderWeb::OnAnswer(request);
    // Decoding happens in the same main-thread call that sets m_bIsDone, so a poller on that
    // thread never sees scrambled bytes.
    SplitPack::DecodeQzFileStream(*m_stream, m_splitPackKey, ZUroz::BuildConfig::splitePackKey);
}

void URLLoader3W::AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri) {
    URLLoaderBase::AsyncLoad(strUrl, res, uri);
    Send(RequestForAnyUrl(strUrl));
}

}  // namespace LightQz
