/*
 * Turns audio files and float samples into 16-bit mono or stereo buffers for OpenAL. A sound from
 * a file keeps the encoded bytes and at first reads only their header; Load decodes them under a
 * mutex and Unload drops the result again. A sound from samples is loaded from the start. A
 * SoundBuffer holds its samples until Handle uploads them, and then remembers the device
 * generation, so that a handle from a closed device is neither returned nor deleted.
 */
#include "runtime/sound/Sound.h"

#include <AL/al.h>
#include <sndfile.h>

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/ThreadPool.h"
#include "runtime/sound/SoundDevice.h"

namespace runtime {
namespace {

constexpr int32_t kMaxSoundChannels = 32;
constexpr int32_t kMaxSoundRate = 384000;
/// OpenAL takes the size of a buffer as an int. This many stereo frames fill half of that range.
constexpr int64_t kMaxSoundFrames = int64_t{1} << 28;

bool IsValidFormat(int32_t channels, int32_t rate) {
    return channels >= 1 && channels <= kMaxSoundChannels && rate >= 1 && rate <= kMaxSoundRate;
}

/// Converts to 16 bits. More than two channels are mixed down alternately to the left and the right.
void AppendSamples(std::span<const float> samples, int32_t channels, std::vector<int16_t>& out) {
    const int32_t outChannels = std::min(channels, 2);
    // An incomplete frame at the end is dropped.
    for (; std::ssize(samples) >= channels; samples = samples.subspan(channels)) {
        for (int32_t side = 0; side < outChannels; ++side) {
            float sum = 0, count = 0;
            // Each side is the average of every second channel. Of 6 channels, the left gets 0, 2
            // and 4 and the right 1, 3 and 5; of 3 channels, the left gets 0 and 2 and the right
            // only 1.
            for (int32_t channel = side; channel < channels; channel += outChannels, ++count) {
                sum += samples[channel];
            }
            // The clamp is needed at full scale: 1.0 becomes 32768, which does not fit into 16
            // bits, and is stored as 32767.
            out.push_back(static_cast<int16_t>(std::clamp(ToInt(sum / count * 32768), -32768, 32767)));
        }
    }
}

/// An audio file in memory, opened with libsndfile.
class AudioFileReader {
public:
    explicit AudioFileReader(std::span<const uint8_t> bytes) : bytes_(bytes) {
        const std::string_view start(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        // libsndfile would open other formats too, so the first four bytes restrict the input to
        // these three.
        if (!start.starts_with("RIFF") && !start.starts_with("OggS") && !start.starts_with("fLaC")) {
            throw ParseError("The data is not a WAV, Ogg or FLAC file");
        }
        // The callbacks find the reader through `this`, so it must stay at its address while the
        // file is open. There is no write callback, as the file is only read.
        SF_VIRTUAL_IO io{&Size, &Seek, &Read, nullptr, &Tell};
        file_.reset(sf_open_virtual(&io, SFM_READ, &info, this));
        if (file_ == nullptr || !IsValidFormat(info.channels, info.samplerate) || info.frames < 0 ||
            info.frames > kMaxSoundFrames) {
            throw ParseError("The audio file is damaged");
        }
    }

    /// The result grows with the data that is really there, whatever length the header claims.
    std::vector<int16_t> Decode() {
        std::vector<int16_t> samples;
        std::vector<float> block(std::size_t{1024} * info.channels);
        // The block has room for 1024 whole frames, so no frame is split between two blocks. A
        // negative count is treated as the end of the data.
        while (const sf_count_t count =
                   std::max<sf_count_t>(sf_read_float(file_.get(), block.data(), block.size()), 0)) {
            AppendSamples(std::span(block).first(count), info.channels, samples);
        }
        // A file that ends early keeps what was decoded. It counts as damaged only if the header
        // promises frames and none arrive; a file with 0 frames gives an empty result.
        if (samples.empty() && info.frames > 0) {
            throw ParseError("The audio file is damaged");
        }
        return samples;
    }

    SF_INFO info{};

private:
    static AudioFileReader& Self(void* user) { return *static_cast<AudioFileReader*>(user); }
    static sf_count_t Size(void* user) { return std::ssize(Self(user).bytes_); }
    static sf_count_t Tell(void* user) { return Self(user).position_; }
    static sf_count_t Seek(sf_count_t offset, int origin, void* user) {
        const sf_count_t base = origin == SEEK_CUR ? Tell(user) : origin == SEEK_END ? Size(user) : 0;
        // The position stays within the data, which Read relies on. With 100 bytes and a base of
        // 40, the offset is limited to the range from -40 to 60.
        return Self(user).position_ = base + std::clamp(offset, -base, Size(user) - base);
    }
    static sf_count_t Read(void* to, sf_count_t count, void* user) {
        AudioFileReader& self = Self(user);
        count = std::clamp<sf_count_t>(count, 0, Size(user) - self.position_);
        std::copy_n(self.bytes_.begin() + self.position_, count, static_cast<uint8_t*>(to));
        self.position_ += count;
        return count;
    }

    std::span<const uint8_t> bytes_;
    sf_count_t position_ = 0;
    std::unique_ptr<SNDFILE, int (*)(SNDFILE*)> file_{nullptr, &sf_close};
};

}  // namespace

SoundBuffer::SoundBuffer(std::vector<int16_t> samples, int32_t channels, int32_t rate)
    : samples_(std::move(samples)),
      channels_(channels),
      rate_(rate),
      length_(static_cast<double>(samples_.size()) / channels / rate) {}

SoundBuffer::~SoundBuffer() {
    // After the device was closed, the same number may name a buffer of the next device, so an old
    // handle must not be deleted.
    if (handle_ != 0 && device_ == SoundDevice::Generation()) {
        alDeleteBuffers(1, &handle_);
    }
}

uint32_t SoundBuffer::Handle() {
    // Samples are present only until the upload, so clearing them below also keeps this block from
    // running twice. Without a device they stay, and a later call can still upload them.
    if (!samples_.empty() && SoundDevice::IsOpen()) {
        alGenBuffers(1, &handle_);
        alBufferData(handle_, channels_ == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples_.data(),
                     static_cast<ALsizei>(samples_.size() * sizeof(int16_t)), rate_);
        device_ = SoundDevice::Generation();
        samples_ = std::vector<int16_t>();
    }
    return device_ == SoundDevice::Generation() ? handle_ : 0;
}

std::shared_ptr<Sound> Sound::FromFile(std::vector<uint8_t> file) {
    const SF_INFO info = AudioFileReader(file).info;
    auto sound = std::make_shared<Sound>();
    sound->file_ = std::move(file);
    sound->channels_ = std::min(info.channels, 2);
    sound->rate_ = info.samplerate;
    // This length comes from the header, whereas that of the decoded buffer comes from the samples
    // actually found.
    sound->length_ = static_cast<double>(info.frames) / info.samplerate;
    return sound;
}

std::shared_ptr<Sound> Sound::FromSamples(std::span<const float> samples, int32_t channels, int32_t rate) {
    // The format is checked first, so the division never sees a channel count of 0.
    if (!IsValidFormat(channels, rate) || std::ssize(samples) / channels > kMaxSoundFrames) {
        throw ArgumentError("The channel count, sample rate or length of the sound is invalid!");
    }
    auto sound = std::make_shared<Sound>();
    AppendSamples(samples, channels, sound->samples_);
    sound->channels_ = std::min(channels, 2);
    sound->rate_ = rate;
    // The buffer gets a copy, because it gives up its samples on upload while ReadSamples still
    // needs them.
    sound->buffer_ = std::make_shared<SoundBuffer>(sound->samples_, sound->channels_, rate);
    sound->length_ = sound->buffer_->Length();
    sound->state_ = State::Loaded;
    return sound;
}

std::vector<float> Sound::ReadSamples() const {
    const std::vector<int16_t> samples = file_.empty() ? samples_ : AudioFileReader(file_).Decode();
    std::vector<float> result(samples.size());
    std::ranges::transform(samples, result.begin(), [](int16_t sample) { return sample / 32768.0f; });
    return result;
}

void Sound::Load() {
    // A second caller waits here for the first and then finds the work done. Loading does not end
    // the call, because LoadAsync sets that state before its task runs.
    const std::lock_guard lock(decoding_);
    if (state_ == State::Loaded || state_ == State::Failed) {
        return;
    }
    state_ = State::Loading;
    try {
        // The buffer is assigned before the state becomes Loaded, so a thread that sees Loaded
        // also sees the finished buffer.
        buffer_ = std::make_shared<SoundBuffer>(AudioFileReader(file_).Decode(), channels_, rate_);
        state_ = State::Loaded;
    } catch (const std::exception& error) {
        Log::Error(std::string("A sound cannot be decoded: ") + error.what());
        state_ = State::Failed;
    }
}

void Sound::LoadAsync() {
    // Only the call that moves the state away from Unloaded queues a task, so repeated calls do
    // not decode twice.
    if (State expected = State::Unloaded; state_.compare_exchange_strong(expected, State::Loading)) {
        ThreadPool::Queue([self = shared_from_this()]() mutable {
            self->Load();
            // The reference goes back to the main thread, because only that thread may delete a device buffer.
            ThreadPool::QueueMain([kept = std::move(self)] {});
        });
    }
}

void Sound::Unload() {
    // A sound without a file is kept, since nothing could restore its buffer.
    if (state_ == State::Loaded && !file_.empty()) {
        const std::lock_guard lock(decoding_);
        buffer_ = nullptr;
        state_ = State::Unloaded;
    }
}

}  // namespace runtime
