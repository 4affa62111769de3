#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "runtime/core/Delegate.h"

namespace LightQz {

class RuvoStream;

/// Unpacks one pack at a time for `PackageManager`: loads it as a dynamic resource and writes its files into the
/// writable folder on an IO worker. If the channel is destroyed meanwhile, the work ends without a report.
class UnpackChannel : public std::enable_shared_from_this<UnpackChannel> {
public:
    static constexpr int32_t UNPACK_DOWN_WEIGHT = 5;

    /// Returns a stream over a descrambled copy, or `binStream` itself if it has no scrambling mark.
    static std::shared_ptr<RuvoStream> DecodeSplitPakcageStream(std::shared_ptr<RuvoStream> binStream,
                                                                std::string_view key);
    using OnEnded = runtime::Delegate<void(const std::string& zipPath)>;

    /// `onEnded` is called after every accepted pack, failed or not, and never inside `StartUnpack`.
    UnpackChannel(int32_t number, OnEnded onEnded);

    /// False when the channel is busy or the resource service is fetching another file.
    bool StartUnpack(const std::string& zipPath);
    bool IsFree() const { return m_job == nullptr; }

private:
    struct Job;

    void OnPackLoaded(std::shared_ptr<RuvoStream> stream);
    void OnUnpackEnd();

    int32_t m_number;
    OnEnded m_onEnded;
    std::shared_ptr<Job> m_job;  // shared with the worker
};

}  // namespace LightQz
