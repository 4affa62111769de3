/*
 * Opens a movie from memory, a local file or a URL, selects one stream and converts its frames to
 * RGBA pictures or 48 kHz stereo samples. Open must succeed first, because Next and Rewind use the
 * container and codec that it creates. Next alternates between fetching frames from the codec and
 * feeding it packets. For a movie in memory, FFmpeg calls ReadMemory and SeekMemory, which share
 * position_. The abort flag is tested both in the loop of Next and by FFmpeg while it blocks.
 */
#include "runtime/video/TrackDecoder.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/avstring.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <cstdio>
#include <mutex>

#include "runtime/core/Errors.h"
#include "runtime/graphics/Image.h"

namespace runtime {
namespace {

/// Playlists are not among them, because they could make the decoder read other files.
constexpr const char* kMovieContainers = "mov,matroska,ogg,avi,mpeg,mpegts";
constexpr int kMovieReadSize = 32 * 1024;
/// The scaler may write this many bytes past the end of a row.
constexpr std::size_t kRowOverrun = 64;
/// In seconds. A damaged time stamp can make the frame rate so low that the movie would not end for hours.
constexpr double kLongestPicture = 10;

// The log level is global to the library, so one call serves all decoders, whichever thread comes
// first.
void SilenceLibraryLog() {
    static std::once_flag once;
    std::call_once(once, [] { av_log_set_level(AV_LOG_QUIET); });
}

// Results that are not negative pass through, so a call that returns an index can be wrapped
// directly.
int CheckMediaCall(int result) {
    if (result < 0) {
        char text[AV_ERROR_MAX_STRING_SIZE] = {};
        av_strerror(result, text, sizeof text);
        throw IoError(text);
    }
    return result;
}

template <class T>
T* CheckAllocation(T* pointer) {
    CheckMediaCall(pointer != nullptr ? 0 : AVERROR(ENOMEM));
    return pointer;
}

}  // namespace

// The free functions accept null, so this also cleans up after an Open that threw halfway.
TrackDecoder::~TrackDecoder() {
    swr_free(&resampler_);
    sws_freeContext(scaler_);
    av_frame_free(&frame_);
    av_packet_free(&packet_);
    avcodec_free_context(&codec_);
    avformat_close_input(&container_);
    // FFmpeg does not close an I/O context that the caller supplied, so it is freed here, after
    // the container that reads through it. The buffer is taken from the context because the
    // library may have replaced the one it was given.
    if (io_ != nullptr) {
        av_freep(&io_->buffer);
        avio_context_free(&io_);
    }
}

bool TrackDecoder::IsSupportedContainer(std::span<const uint8_t> file) {
    SilenceLibraryLog();
    const std::size_t size = std::min<std::size_t>(file.size(), kMovieReadSize);
    // The probing functions may read beyond the given size, and they require the padding there to
    // be zero.
    std::vector<uint8_t> start(size + AVPROBE_PADDING_SIZE);
    std::copy_n(file.begin(), size, start.begin());
    AVProbeData probe{"", start.data(), static_cast<int>(size), nullptr};
    const AVInputFormat* format = av_probe_input_format(&probe, 1);
    // A format can have several names, such as "matroska,webm". One name in common with the list
    // is enough.
    return format != nullptr && av_match_list(format->name, kMovieContainers, ',') > 0;
}

int TrackDecoder::ReadMemory(void* self, uint8_t* to, int count) {
    auto& decoder = *static_cast<TrackDecoder*>(self);
    const std::vector<uint8_t>& file = *decoder.source_.file;
    // A damaged movie may have made the library seek far beyond the end.
    const int64_t available = std::min<int64_t>(count, std::ssize(file) - decoder.position_);
    // The difference is negative when the position lies beyond the end, and this is reported as
    // the end of the file too.
    if (available <= 0) {
        return AVERROR_EOF;
    }
    std::copy_n(file.begin() + decoder.position_, available, to);
    decoder.position_ += available;
    return static_cast<int>(available);
}

int64_t TrackDecoder::SeekMemory(void* self, int64_t offset, int origin) {
    auto& decoder = *static_cast<TrackDecoder*>(self);
    // With this flag the library asks for the total size, and the position must not move.
    if (origin == AVSEEK_SIZE) {
        return std::ssize(*decoder.source_.file);
    }
    // An offset past the end is accepted here, and the next read then reports the end.
    return (origin & ~AVSEEK_FORCE) == SEEK_SET && offset >= 0 ? decoder.position_ = offset : AVERROR(EINVAL);
}

void TrackDecoder::OpenContainer() {
    container_ = CheckAllocation(avformat_alloc_context());
    // FFmpeg polls this callback during blocking operations and gives up once it returns a value
    // other than zero.
    container_->interrupt_callback = {[](void* self) -> int { return static_cast<TrackDecoder*>(self)->abort_; }, this};
    const bool remote = source_.url.starts_with("http://") || source_.url.starts_with("https://");
    std::string url;
    if (source_.file != nullptr) {
        auto* buffer = static_cast<uint8_t*>(CheckAllocation(av_malloc(kMovieReadSize)));
        io_ = CheckAllocation(avio_alloc_context(buffer, kMovieReadSize, 0, this, &ReadMemory, nullptr, &SeekMemory));
        container_->pb = io_;
    } else {
        // The prefix keeps a path with a colon, such as "clip:1.mp4", from being parsed as a
        // protocol name.
        url = remote || source_.url.starts_with("file://") ? source_.url : "file:" + source_.url;
    }
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", kMovieContainers, 0);
    av_dict_set(&options, "protocol_whitelist", remote ? "http,https,tcp,tls" : "file", 0);
    av_dict_set(&options, "tls_verify", "1", 0);
    const int result = avformat_open_input(&container_, url.c_str(), nullptr, &options);
    // The dictionary is freed before the result is checked, because the check can throw.
    av_dict_free(&options);
    CheckMediaCall(result);
    CheckMediaCall(avformat_find_stream_info(container_, nullptr));
}

void TrackDecoder::Open(MediaSource source, TrackKind kind) {
    SilenceLibraryLog();
    // The source must be stored before the container is opened, since ReadMemory already reads
    // from it then.
    source_ = std::move(source);
    kind_ = kind;
    OpenContainer();
    const AVCodec* codec = nullptr;
    const AVMediaType type = kind == TrackKind::Video ? AVMEDIA_TYPE_VIDEO : AVMEDIA_TYPE_AUDIO;
    track_ = CheckMediaCall(av_find_best_stream(container_, type, -1, -1, &codec, 0));
    // The demuxer may drop packets of discarded streams early. Next still compares the stream
    // index.
    for (int i = 0; i < static_cast<int>(container_->nb_streams); ++i) {
        container_->streams[i]->discard = i == track_ ? AVDISCARD_DEFAULT : AVDISCARD_ALL;
    }
    codec_ = CheckAllocation(avcodec_alloc_context3(codec));
    CheckMediaCall(avcodec_parameters_to_context(codec_, container_->streams[track_]->codecpar));
    codec_->pkt_timebase = container_->streams[track_]->time_base;
    CheckMediaCall(avcodec_open2(codec_, codec, nullptr));
    packet_ = CheckAllocation(av_packet_alloc());
    frame_ = CheckAllocation(av_frame_alloc());
}

bool TrackDecoder::Next(MediaBlock& block) {
    bool draining = false;
    while (!abort_) {
        // One packet can yield several frames or none, so the codec is asked for frames before it
        // gets more input.
        const int result = avcodec_receive_frame(codec_, frame_);
        if (result >= 0) {
            block.start = end_;
            if (frame_->best_effort_timestamp != AV_NOPTS_VALUE) {
                // With a time base of 1/90000, time stamp 180000 is 2 seconds. If the container
                // starts at 1400000 microseconds, the block starts at 0.6 seconds. A frame without
                // a time stamp starts where the previous block ended.
                const double origin = container_->start_time != AV_NOPTS_VALUE ? double(container_->start_time) : 0;
                block.start =
                    double(frame_->best_effort_timestamp) * av_q2d(codec_->pkt_timebase) - origin / AV_TIME_BASE;
            }
            if (kind_ == TrackKind::Video ? ConvertPicture(block) : ConvertSamples(block)) {
                end_ = block.end;
                return true;
            }
        } else if (result == AVERROR_EOF || draining) {
            break;
        } else if (av_read_frame(container_, packet_) < 0) {
            // A null packet tells the codec that no more input follows, so that it releases the
            // frames it still holds. A read error is treated like the end of the movie.
            avcodec_send_packet(codec_, nullptr);
            draining = true;
        } else {
            if (packet_->stream_index == track_) {
                // The result is ignored: if the codec rejects a packet, the loop simply goes on to
                // the next one.
                avcodec_send_packet(codec_, packet_);
            }
            av_packet_unref(packet_);
        }
    }
    return false;
}

bool TrackDecoder::ConvertPicture(MediaBlock& block) {
    const int width = frame_->width, height = frame_->height;
    if (width < 1 || height < 1 || width > kMaxImageSize || height > kMaxImageSize) {
        return false;
    }
    // The context is reused as long as the size and pixel format stay the same.
    scaler_ = sws_getCachedContext(scaler_, width, height, static_cast<AVPixelFormat>(frame_->format), width, height,
                                   AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (scaler_ == nullptr) {
        return false;
    }
    if (frame_->colorspace != AVCOL_SPC_UNSPECIFIED && frame_->colorspace != AVCOL_SPC_RGB) {
        const int* matrix = sws_getCoefficients(frame_->colorspace);
        // Contrast and saturation are 16.16 fixed-point numbers, so 1 << 16 is 1.0 and leaves them
        // unchanged.
        sws_setColorspaceDetails(scaler_, matrix, frame_->color_range == AVCOL_RANGE_JPEG, matrix, 1, 0, 1 << 16,
                                 1 << 16);
    }
    const std::size_t rowSize = std::size_t{4} * width;
    block.bytes.resize(rowSize * height + kRowOverrun);
    uint8_t* const planes[4] = {block.bytes.data()};
    const int strides[4] = {static_cast<int>(rowSize)};
    sws_scale(scaler_, frame_->data, frame_->linesize, 0, height, planes, strides);
    block.bytes.resize(rowSize * height);
    // FFmpeg writes the top row first, so the rows are swapped in pairs. With a height of 5, rows
    // 0 and 4 and rows 1 and 3 change places, and row 2 stays.
    for (int top = 0, bottom = height - 1; top < bottom; ++top, --bottom) {
        const auto row = block.bytes.begin() + top * rowSize;
        std::swap_ranges(row, row + rowSize, block.bytes.begin() + bottom * rowSize);
    }

    const AVRational rate = av_guess_frame_rate(container_, container_->streams[track_], frame_);
    // At 25 frames per second the picture lasts 0.04 seconds. A rate of 1/60 would give 60 seconds
    // and is cut to 10. With an unknown rate the block ends when it starts.
    block.end = block.start + (rate.num > 0 && rate.den > 0 ? std::min(av_q2d(av_inv_q(rate)), kLongestPicture) : 0);
    block.width = width;
    block.height = height;
    return true;
}

bool TrackDecoder::ConvertSamples(MediaBlock& block) {
    if (resampler_ == nullptr) {
        resampler_ = CheckAllocation(swr_alloc());
    }
    // Some streams state only the number of channels. The default layout for that number tells the
    // resampler how to mix them to stereo.
    if (frame_->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC) {
        av_channel_layout_default(&frame_->ch_layout, frame_->ch_layout.nb_channels);
    }
    const std::unique_ptr<AVFrame, void (*)(AVFrame*)> stereo(CheckAllocation(av_frame_alloc()),
                                                              [](AVFrame* frame) { av_frame_free(&frame); });
    av_channel_layout_default(&stereo->ch_layout, 2);
    stereo->format = AV_SAMPLE_FMT_S16;
    stereo->sample_rate = MediaBlock::kAudioRate;
    // The first call configures the resampler from the two frames, and each call allocates the
    // output samples.
    if (swr_convert_frame(resampler_, stereo.get(), frame_) < 0) {
        swr_close(resampler_);  // The format has changed. The next frame configures the resampler again.
        return false;
    }
    if (stereo->nb_samples <= 0) {
        return false;
    }
    // Interleaved samples are all in the first plane. 1024 of them take 2 * 2 * 1024 = 4096 bytes
    // and last about 0.021 seconds.
    block.bytes.assign(stereo->data[0], stereo->data[0] + 2 * sizeof(int16_t) * stereo->nb_samples);
    block.end = block.start + static_cast<double>(stereo->nb_samples) / MediaBlock::kAudioRate;
    return true;
}

void TrackDecoder::Rewind() {
    const int64_t start = container_->start_time != AV_NOPTS_VALUE ? container_->start_time : 0;
    avformat_seek_file(container_, -1, INT64_MIN, start, INT64_MAX, 0);
    // This drops frames from before the seek. It also lets a codec that was drained at the end of
    // the movie accept packets again.
    avcodec_flush_buffers(codec_);
    end_ = 0;
}

}  // namespace runtime
