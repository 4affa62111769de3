#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace LightQz {

class Resource;

/// Inflates a zlib payload on a logic worker and hands the result to its resource. Download helpers use it for all but
/// the smallest compressed payloads.
class StreamProcessor {
public:
    /// Works on a copy of the bytes. If they cannot be inflated, the resource is left without a stream.
    void Start(const std::shared_ptr<Resource>& res, std::span<const uint8_t> bytes);
    /// True once the resource has received the stream.
    bool isDone() const;
    /// Once it is done: empty, or why the bytes could not be inflated.
    const std::string& error() const;

private:
    struct Job;

    std::shared_ptr<Job> m_job;
};

}  // namespace LightQz
