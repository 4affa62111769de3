#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>

#include "runtime/video/TrackDecoder.h"

namespace runtime {

/// Decodes one track of a movie on its own thread, a few blocks ahead of the `VideoPlayer` that takes them. No call
/// waits for the decoder, except the destructor.
class TrackReader {
public:
    TrackReader(MediaSource source, TrackKind kind);
    ~TrackReader();

    /// Whether a block is waiting or the track has ended.
    bool Ready() const;
    /// Whether all blocks have been taken. A track that failed has none.
    bool AtEnd() const;
    /// Why the track cannot be decoded, if so.
    std::optional<std::string> Failure() const;
    /// Takes the next block if it starts no later than `time`. The old memory of `block` is reused for a later one.
    bool Take(double time, MediaBlock& block);
    /// Drops the waiting blocks and starts again from the beginning.
    void Rewind();

private:
    void Run(MediaSource source, TrackKind kind);
    void DecodeUntilAborted(TrackDecoder& decoder, std::size_t maxBlocks);

    mutable std::mutex lock_;
    std::condition_variable changed_;
    std::deque<MediaBlock> blocks_;
    std::vector<MediaBlock> spareBlocks_;
    std::optional<std::string> failure_;
    bool ended_ = false;
    bool rewind_ = false;
    std::atomic<bool> abort_ = false;
    std::thread thread_;
};

}  // namespace runtime
