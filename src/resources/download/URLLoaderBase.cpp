/*
 * Holds what the loaders have in common: the URL, the size class and two process-wide pools of
 * receive buffers. AsyncLoad picks the size class from the catalogue size, and a derived loader
 * passes that same flag to AttainStream and later to ReleaseStream, so that a buffer goes back to
 * the pool it was taken from. The pools have no lock.
 */
#include "resources/download/URLLoaderBase.h"

#include "host/config/BuildConfig.h"
#include "resources/core/ResInfo.h"
#include "resources/core/ResType.h"
#include "resources/core/Resource.h"

namespace LightQz {
namespace {

struct StreamPool {
    std::size_t capacity;
    std::size_t maxCount;
    std::vector<std::vector<uint8_t>> idle;

    static StreamPool& Of(bool large) {
        static StreamPool s_normalStreamCache{URLLoaderBase::NORMAL_STREAM_CAPACITY, URLLoaderBase::NORMAL_MAX_NUM, {}};
        static StreamPool s_largeStreamCache{URLLoaderBase::LARGE_STREAM_CAPACITY, URLLoaderBase::LARGE_MAX_NUM, {}};
        return large ? s_largeStreamCache : s_normalStreamCache;
    }
};

}  // namespace

void URLLoaderBase::AsyncLoad(const std::string& strUrl, const Resource& res, const std::string& /*uri*/) {
    Reset();
    m_strUrl = strUrl;
    // The limit itself still counts as normal: 819200 bytes use the normal pool, 819201 the large
    // one.
    m_bLargeSize = res.GetResInfo()->m_Size > static_cast<int32_t>(NORMAL_STREAM_CAPACITY);
}

std::vector<uint8_t> URLLoaderBase::AttainStream(bool bLargeSize) {
    StreamPool& pool = StreamPool::Of(bLargeSize);
    std::vector<uint8_t> stream;
    if (pool.idle.empty()) {
        // Reserving the full capacity up front lets a file of this size class fill the new buffer
        // without reallocating.
        stream.reserve(pool.capacity);
    } else {
        stream = std::move(pool.idle.back());
        pool.idle.pop_back();
    }
    return stream;
}

void URLLoaderBase::ReleaseStream(bool bLargeSize, std::vector<uint8_t> stream) {
    StreamPool& pool = StreamPool::Of(bLargeSize);
    // A buffer that fails this test is freed when the parameter goes out of scope, so one
    // oversized file does not pin its memory.
    if (stream.capacity() <= pool.capacity && pool.idle.size() < pool.maxCount) {
        stream.clear();
        pool.idle.push_back(std::move(stream));
    }
}

void URLLoaderBase::ClearStreams() {
    StreamPool::Of(false).idle.clear();
    StreamPool::Of(true).idle.clear();
}

std::string URLLoaderBase::SplitPackKeyFor(const std::string& url, const Resource& res) {
    const bool ownFormat = ResType::Type2ExtString(res.GetResInfo()->m_Type, false) == ".Qz" ||
                           (res.IsDynamicRes() && url.ends_with(".Qz"));
    return ownFormat ? ZUroz::BuildConfig::splite_packreskey.value_or("") : std::string();
}

}  // namespace LightQz
