#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "kernel/core/LeakTracker.h"

namespace runtime {
class Bundle;
}

namespace LightQz {

class Resource;

/// Base of the transports that fetch the bytes or the asset bundle of one resource. A download helper calls
/// `AsyncLoad`, polls `isDone` once a frame, reads `error` and then the result, and calls `Reset` before it uses the
/// loader again. `Reset` also abandons a transfer that is still running. Main thread only.
class URLLoaderBase : public LeakTracker {
public:
    /// The progress of a transfer that has finished.
    static constexpr float kFinished = 1.01f;

    using LeakTracker::LeakTracker;
    void Destroy() override { Reset(); }

    /// `uri` is the parsed form of the URL for the transport that needs one, and empty otherwise.
    virtual void AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& uri);
    virtual float progress() const { return 0; }
    virtual bool isDone() const { return false; }
    /// The payload, valid until `Reset`.
    virtual std::span<const uint8_t> bytes() const { return {}; }
    virtual int32_t validByteLen() const { return static_cast<int32_t>(bytes().size()); }
    virtual runtime::Bundle* assetBundle() { return nullptr; }
    /// Empty unless the transfer failed.
    virtual std::string error() const { return {}; }
    virtual void Reset() { m_strUrl.clear(); }

    const std::string& url() const { return m_strUrl; }

    // Two pools of receive buffers, so that steady loading allocates none. A resource is large when its catalogue size
    // is above the normal capacity.
    static constexpr std::size_t NORMAL_STREAM_CAPACITY = 819200, NORMAL_MAX_NUM = 6;
    static constexpr std::size_t LARGE_STREAM_CAPACITY = 2097152, LARGE_MAX_NUM = 1;
    static std::vector<uint8_t> AttainStream(bool bLargeSize);
    /// Keeps the buffer unless it has grown or its pool is full.
    static void ReleaseStream(bool bLargeSize, std::vector<uint8_t> stream);
    /// Frees the pooled buffers.
    static void ClearStreams();

protected:
    /// The key that undoes the split-pack scrambling of the resource's file; empty when the file is never scrambled.
    static std::string SplitPackKeyFor(const std::string& url, const Resource& res);

    std::string m_strUrl;
    bool m_bLargeSize = false;
};

}  // namespace LightQz
