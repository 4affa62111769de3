#pragma once

#include <memory>
#include <vector>

#include "runtime/core/Types.h"

namespace runtime {

/// A movie file in memory, which a `VideoPlayer` plays.
class VideoClip final : public Object {
public:
    using File = std::shared_ptr<const std::vector<uint8_t>>;

    explicit VideoClip(File file = nullptr) : file_(std::move(file)) {}
    /// Throws ParseError unless the bytes start like a file of a supported container format.
    static VideoClip* FromFile(std::vector<uint8_t> file);
    /// Returns a clip of the same name that shares the bytes.
    VideoClip* Copy() const;

    /// Null for an empty clip.
    const File& GetFile() const { return file_; }

    static void Describe(TypeInfo<VideoClip>& type);

private:
    void OnDestroyed() override { file_ = nullptr; }

    File file_;
};

extern template const Type& TypeOf<VideoClip>();

}  // namespace runtime
