#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct AVCodecContext;
struct AVFormatContext;
struct AVFrame;
struct AVIOContext;
struct AVPacket;
struct SwrContext;
struct SwsContext;

namespace runtime {

/// Where a movie is read from: the bytes if they are set, and otherwise the path or HTTP URL.
struct MediaSource {
    std::shared_ptr<const std::vector<uint8_t>> file;
    std::string url;
};

enum class TrackKind { Video, Audio };

/// A decoded picture, as RGBA rows from the bottom up, or a block of interleaved 16-bit stereo samples.
struct MediaBlock {
    static constexpr int32_t kAudioRate = 48000;

    double start = 0;  // in seconds from the start of the movie
    double end = 0;
    int32_t width = 0;
    int32_t height = 0;
    std::vector<uint8_t> bytes;
};

/// Decodes the main video or audio track of a movie with FFmpeg's libraries. All calls block; `TrackReader` makes them
/// on a thread of its own.
class TrackDecoder {
public:
    /// Setting `abort` from another thread ends a call that waits for the network.
    explicit TrackDecoder(const std::atomic<bool>& abort) : abort_(abort) {}
    ~TrackDecoder();
    TrackDecoder(const TrackDecoder&) = delete;
    TrackDecoder& operator=(const TrackDecoder&) = delete;

    /// Whether the bytes start like an MP4, Matroska, WebM, Ogg, AVI or MPEG file.
    static bool IsSupportedContainer(std::span<const uint8_t> file);

    /// Call it once. Throws IoError if the movie cannot be read or has no such track.
    void Open(MediaSource source, TrackKind kind);
    /// Decodes the next block, reusing the memory of `block`. Damaged packets are skipped. Returns false at the end.
    bool Next(MediaBlock& block);
    void Rewind();

private:
    void OpenContainer();
    bool ConvertPicture(MediaBlock& block);
    bool ConvertSamples(MediaBlock& block);
    static int ReadMemory(void* self, uint8_t* to, int count);
    static int64_t SeekMemory(void* self, int64_t offset, int origin);

    const std::atomic<bool>& abort_;
    MediaSource source_;
    TrackKind kind_ = TrackKind::Video;
    int64_t position_ = 0;  // in `source_.file`
    int track_ = -1;
    double end_ = 0;  // of the previous block
    AVIOContext* io_ = nullptr;
    AVFormatContext* container_ = nullptr;
    AVCodecContext* codec_ = nullptr;
    AVPacket* packet_ = nullptr;
    AVFrame* frame_ = nullptr;
    SwsContext* scaler_ = nullptr;
    SwrContext* resampler_ = nullptr;
};

}  // namespace runtime
