/*
 * Keeps a bounded queue of decoded blocks filled from a background thread. The queue and the flags
 * are shared under lock_, and changed_ wakes the thread when Take makes room, when Rewind asks for
 * a new pass or when the destructor aborts. Decoding runs without the lock.
 */
#include "runtime/video/TrackReader.h"

#include <utility>

#include "runtime/core/Errors.h"

namespace runtime {
namespace {

constexpr std::size_t kPicturesAhead = 6;
// With 1024 samples in each block, this is about 1.4 seconds of sound.
constexpr std::size_t kAudioBlocksAhead = 64;

}  // namespace

// The thread is the last member, so the others are already constructed when Run starts to use
// them.
TrackReader::TrackReader(MediaSource source, TrackKind kind)
    : thread_(&TrackReader::Run, this, std::move(source), kind) {}

TrackReader::~TrackReader() {
    {
        // Without the lock, the thread could test the flag just before it is set, then sleep and
        // miss the notification.
        const std::lock_guard lock(lock_);
        abort_ = true;
    }
    changed_.notify_one();
    thread_.join();
}

bool TrackReader::Ready() const {
    const std::lock_guard lock(lock_);
    return !blocks_.empty() || ended_ || failure_;
}

bool TrackReader::AtEnd() const {
    const std::lock_guard lock(lock_);
    return blocks_.empty() && (ended_ || failure_);
}

std::optional<std::string> TrackReader::Failure() const {
    const std::lock_guard lock(lock_);
    return failure_;
}

bool TrackReader::Take(double time, MediaBlock& block) {
    const std::lock_guard lock(lock_);
    if (blocks_.empty() || blocks_.front().start > time) {
        return false;
    }
    spareBlocks_.push_back(std::exchange(block, std::move(blocks_.front())));
    blocks_.pop_front();
    changed_.notify_one();
    return true;
}

void TrackReader::Rewind() {
    const std::lock_guard lock(lock_);
    blocks_.clear();
    ended_ = false;
    rewind_ = true;
    changed_.notify_one();
}

void TrackReader::Run(MediaSource source, TrackKind kind) {
    try {
        TrackDecoder decoder(abort_);
        decoder.Open(std::move(source), kind);
        DecodeUntilAborted(decoder, kind == TrackKind::Video ? kPicturesAhead : kAudioBlocksAhead);
    } catch (const std::exception& error) {
        // An exception that left the thread's function would terminate the program, so its message
        // is stored.
        const std::lock_guard lock(lock_);
        failure_ = error.what();
    }
}

void TrackReader::DecodeUntilAborted(TrackDecoder& decoder, std::size_t maxBlocks) {
    bool atStart = true;
    std::unique_lock lock(lock_);
    while (true) {
        // At the end of the track the thread waits here instead of returning, so that Rewind can
        // start another pass.
        changed_.wait(lock, [&] { return abort_ || rewind_ || (!ended_ && blocks_.size() < maxBlocks); });
        if (abort_) {
            return;
        }
        const bool rewind = std::exchange(rewind_, false);
        MediaBlock block;
        if (!spareBlocks_.empty()) {
            block = std::move(spareBlocks_.back());
            spareBlocks_.pop_back();
        }

        lock.unlock();
        if (rewind && !atStart) {
            decoder.Rewind();
            atStart = true;
        }
        const bool decoded = decoder.Next(block);
        // A pass that yields no block at all counts as a failure and ends the thread.
        if (!decoded && atStart) {
            throw IoError("Nothing in the track can be decoded");
        }
        atStart = false;
        lock.lock();

        if (rewind_) {
            continue;  // The block belongs to the previous pass.
        }
        if (decoded) {
            blocks_.push_back(std::move(block));
        } else {
            ended_ = true;
        }
    }
}

}  // namespace runtime
