/*
 * Synthesises short tones and packs them, as WAV files, into sound banks, so that tests need no
 * recorded audio.
 */
#pragma once

#include <cmath>
#include <map>
#include <numbers>
#include <string>
#include <vector>

#include "tests/support/BundleWriter.h"

/// A mono sine.
inline std::vector<float> ToneSamples(double frequency, double seconds, int rate, float amplitude = 0.5f) {
    // Rounds to the nearest count, so 0.1 s at a rate of 16000 gives 1600 samples.
    std::vector<float> samples(static_cast<std::size_t>(std::lround(seconds * rate)));
    for (std::size_t i = 0; i < samples.size(); ++i) {
        samples[i] = amplitude * static_cast<float>(std::sin(2 * std::numbers::pi * frequency * double(i) / rate));
    }
    return samples;
}

/// The same as a 16-bit WAV file.
inline std::vector<uint8_t> ToneFile(double frequency, double seconds) {
    constexpr int kRate = 16000;
    const std::vector<float> samples = ToneSamples(frequency, seconds, kRate);
    std::vector<uint8_t> file;
    const auto text = [&file](std::string_view value) { file.insert(file.end(), value.begin(), value.end()); };
    const auto number = [&file](std::size_t value, int size) {
        for (int i = 0; i < size; ++i) {
            // The lowest byte goes first, as WAV requires.
            file.push_back(static_cast<uint8_t>(value >> 8 * i));
        }
    };
    text("RIFF");
    // The size excludes the first 8 bytes of the file: one second has 32000 bytes of samples and
    // gives 32036.
    number(36 + 2 * samples.size(), 4);
    text("WAVEfmt ");
    // Each 32-bit field is written as a low and a high half. The high halves are 0, so `2 * kRate`
    // must stay below 65536.
    for (const int value : {16, 0, 1, 1, kRate, 0, 2 * kRate, 0, 2, 16}) {
        number(value, 2);
    }
    text("data");
    number(2 * samples.size(), 4);
    for (const float sample : samples) {
        // The cast keeps the two's complement bits of negative samples: -0.25 becomes -8192,
        // stored as 00 E0.
        number(static_cast<uint16_t>(std::lround(sample * 32767)), 2);
    }
    return file;
}

/// A bank with this JSON and these clip files by name.
inline std::vector<uint8_t> BankFile(std::string_view json,
                                     const std::map<std::string, std::vector<uint8_t>>& clips = {}) {
    BundleWriter bank;
    bank.Add("index", runtime::AssetKind::Bytes, json);
    for (const auto& [name, file] : clips) {
        bank.Add(name, runtime::AssetKind::Audio, file);
    }
    return bank.Bytes();
}
