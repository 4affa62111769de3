#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace runtime {

/// Decoded mono or stereo samples. The first voice that plays them moves them to the sound device.
class SoundBuffer {
public:
    /// `samples` are interleaved.
    SoundBuffer(std::vector<int16_t> samples, int32_t channels, int32_t rate);
    ~SoundBuffer();
    SoundBuffer(const SoundBuffer&) = delete;
    SoundBuffer& operator=(const SoundBuffer&) = delete;

    double Length() const { return length_; }  // in seconds
    /// The OpenAL buffer, or 0 if the samples went to a device that has since been closed. Main thread only.
    uint32_t Handle();

private:
    std::vector<int16_t> samples_;
    int32_t channels_;
    int32_t rate_;
    double length_;
    uint32_t handle_ = 0;
    int32_t device_ = 0;  // the `SoundDevice::Generation` that the handle belongs to
};

/// A piece of audio that voices play. It keeps its WAV, Ogg or FLAC file, and decodes it on request.
class Sound : public std::enable_shared_from_this<Sound> {
public:
    enum class State { Unloaded, Loading, Loaded, Failed };

    /// Reads only the header of the file. Throws ParseError if it is damaged or of another format. Any thread.
    static std::shared_ptr<Sound> FromFile(std::vector<uint8_t> file);
    /// Returns a loaded sound with these interleaved samples. Throws ArgumentError for an invalid format.
    static std::shared_ptr<Sound> FromSamples(std::span<const float> samples, int32_t channels, int32_t rate);

    int32_t Channels() const { return channels_; }
    double Length() const { return length_; }  // in seconds
    /// Returns all samples, interleaved. A file is decoded inside the call.
    std::vector<float> ReadSamples() const;

    State LoadState() const { return state_; }
    /// Decodes the file unless that has been done. A failure is logged once. Any thread.
    void Load();
    /// The same on a worker thread.
    void LoadAsync();
    /// Drops the decoded samples of a file. Voices that are playing them continue.
    void Unload();
    /// Null unless the sound is loaded. Main thread only.
    std::shared_ptr<SoundBuffer> Buffer() const { return state_ == State::Loaded ? buffer_ : nullptr; }

private:
    std::vector<uint8_t> file_;
    std::vector<int16_t> samples_;  // of a sound that has no file
    int32_t channels_ = 0;
    int32_t rate_ = 0;
    double length_ = 0;
    std::mutex decoding_;
    std::shared_ptr<SoundBuffer> buffer_;  // Workers write it only while the state is not Loaded.
    std::atomic<State> state_ = State::Unloaded;
};

}  // namespace runtime
