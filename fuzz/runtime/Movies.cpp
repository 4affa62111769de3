// Movies: both tracks are decoded and rewound once, as a looping player does.

#include <atomic>
#include <memory>

#include "fuzz/Driver.h"
#include "runtime/video/TrackDecoder.h"

// Opens the video and the audio of one file in turn, each with a decoder of its own over the same
// shared bytes. An unsupported container ends the run early.
static const FuzzTarget moviesTarget("Movies", [](std::span<const uint8_t> bytes) {
    using namespace runtime;
    constexpr int kMaxBlocks = 50;
    const auto file = std::make_shared<std::vector<uint8_t>>(bytes.begin(), bytes.end());
    if (!TrackDecoder::IsSupportedContainer(*file)) {
        return;
    }
    for (const TrackKind kind : {TrackKind::Video, TrackKind::Audio}) {
        const std::atomic<bool> abort = false;
        TrackDecoder decoder(abort);
        try {
            decoder.Open({file, ""}, kind);
        } catch (const IoError&) {
            // One track that fails to open does not keep the other from being decoded.
            continue;
        }
        MediaBlock block;
        for (int pass = 0; pass < 2; ++pass) {
            // The limit holds for each pass, so a track yields at most 100 blocks however long it
            // is.
            for (int i = 0; i < kMaxBlocks && decoder.Next(block); ++i) {
            }
            decoder.Rewind();
        }
    }
});
