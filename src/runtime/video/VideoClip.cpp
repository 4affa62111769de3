/*
 * Checks movie bytes once when a clip is made and then keeps them in shared immutable storage, so
 * that a copy costs no second buffer and a player can hold the same bytes while it decodes.
 */
#include "runtime/video/VideoClip.h"

#include "runtime/core/TypeInfo.h"
#include "runtime/video/TrackDecoder.h"

namespace runtime {

template const Type& TypeOf<VideoClip>();
static const Described<VideoClip> describedVideoClip;

VideoClip* VideoClip::FromFile(std::vector<uint8_t> file) {
    if (!TrackDecoder::IsSupportedContainer(file)) {
        throw ParseError("The data is not a movie of a supported format");
    }
    return Make<VideoClip>(std::make_shared<const std::vector<uint8_t>>(std::move(file)));
}

VideoClip* VideoClip::Copy() const {
    auto* copy = Make<VideoClip>(file_);
    copy->SetName(Name());
    return copy;
}

void VideoClip::Describe(TypeInfo<VideoClip>& type) {
    type.Name("NativeEngine.VideoClip").Property("name", &VideoClip::Name, &VideoClip::SetName);
}

}  // namespace runtime
