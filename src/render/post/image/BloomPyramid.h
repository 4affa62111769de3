#pragma once

#include <cstdint>

#include "runtime/graphics/Material.h"

namespace LightQz {

/// The passes that all bloom effects share. The bright parts of an image are halved in size several times, enlarged
/// again while each level is combined with the next, and added to a base image.
struct BloomPyramid {
    struct Pass {
        runtime::Material* material = nullptr;
        int32_t index = 0;
    };
    Pass prefilter, firstDownsample, downsample, upsample, combine;
    /// The texture property through which `upsample` and `combine` receive the image that they add to.
    int32_t baseProperty = 0;
    /// The size of the prefiltered image, and the format of all levels.
    int32_t width = 1, height = 1;
    runtime::PixelFormat format = runtime::PixelFormat::Rgba32;
    /// How often the image is halved. It counts as at least 2.
    int32_t halvings = 2;

    void Draw(runtime::Texture& image, runtime::Texture& base, runtime::RenderTexture* destination) const;
};

}  // namespace LightQz
