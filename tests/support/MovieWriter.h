#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

#include <algorithm>
#include <string>
#include <vector>

#include "runtime/platform/Files.h"
#include "tests/support/SoundWriter.h"

/// Encodes a movie at 25 frames a second. The upper half of a frame has the grey `Grey(index)`, and the lower half is
/// black. Its sound is a tone of 500 Hz.
struct MovieWriter {
    static constexpr int kFrameRate = 25, kSampleRate = 8000;

    int frames = 10;
    int width = 32, height = 32;
    bool withSound = true;

    static float Grey(int index) { return 0.1f + 0.08f * static_cast<float>(index % 10); }

    /// Also returns the bytes.
    std::vector<uint8_t> Write(const std::string& path) const {
        runtime::Files::Write(path, std::vector<uint8_t>());  // This creates the folder.
        av_log_set_level(AV_LOG_QUIET);
        AVFormatContext* file = nullptr;
        avformat_alloc_output_context2(&file, nullptr, "mov", nullptr);
        AVCodecContext* encoder = avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_MPEG4));
        encoder->width = width;
        encoder->height = height;
        encoder->pix_fmt = AV_PIX_FMT_YUV420P;
        encoder->time_base = {1, kFrameRate};
        encoder->max_b_frames = 2;  // The decoder then holds frames back, which the player must drain.
        encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        avcodec_open2(encoder, nullptr, nullptr);
        avcodec_parameters_from_context(avformat_new_stream(file, nullptr)->codecpar, encoder);
        if (withSound) {
            AVCodecParameters& sound = *avformat_new_stream(file, nullptr)->codecpar;
            sound.codec_type = AVMEDIA_TYPE_AUDIO;
            sound.codec_id = AV_CODEC_ID_PCM_F32LE;
            sound.sample_rate = kSampleRate;
            av_channel_layout_default(&sound.ch_layout, 1);
        }
        avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE);
        if (avformat_write_header(file, nullptr) < 0) {
            throw runtime::IoError("The movie cannot be written.");
        }

        AVPacket* packet = av_packet_alloc();
        for (int index = 0; index <= frames; ++index) {
            AVFrame* frame = index < frames ? Paint(index) : nullptr;
            avcodec_send_frame(encoder, frame);
            av_frame_free(&frame);
            while (avcodec_receive_packet(encoder, packet) == 0) {
                packet->duration = 1;
                WritePacket(*file, *packet, 0);
            }
            if (withSound && index < frames) {
                const std::vector<float> tone = ToneSamples(500, 1.0 / kFrameRate, kSampleRate);
                av_new_packet(packet, static_cast<int>(tone.size() * sizeof(float)));
                std::copy_n(reinterpret_cast<const uint8_t*>(tone.data()), packet->size, packet->data);
                packet->pts = packet->dts = index;
                packet->duration = 1;
                WritePacket(*file, *packet, 1);
            }
        }
        av_write_trailer(file);
        av_packet_free(&packet);
        avcodec_free_context(&encoder);
        avio_closep(&file->pb);
        avformat_free_context(file);
        return runtime::Files::Read(path);
    }

private:
    AVFrame* Paint(int index) const {
        AVFrame* frame = av_frame_alloc();
        frame->width = width;
        frame->height = height;
        frame->format = AV_PIX_FMT_YUV420P;
        frame->pts = index;
        av_frame_get_buffer(frame, 0);
        for (int y = 0; y < height; ++y) {
            const auto luma = static_cast<uint8_t>(16 + (y < height / 2 ? 219 * Grey(index) : 0));
            std::fill_n(frame->data[0] + y * frame->linesize[0], width, luma);
            for (const int plane : {1, 2}) {
                std::fill_n(frame->data[plane] + y / 2 * frame->linesize[plane], width / 2, uint8_t{128});
            }
        }
        return frame;
    }

    static void WritePacket(AVFormatContext& file, AVPacket& packet, int track) {
        packet.stream_index = track;
        av_packet_rescale_ts(&packet, {1, kFrameRate}, file.streams[track]->time_base);
        av_interleaved_write_frame(&file, &packet);
    }
};
