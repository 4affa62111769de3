/*
 * Runs the passes down to the smallest level and up again, handing each result to the next pass
 * through `current`.
 */
#include "render/post/image/BloomPyramid.h"

#include <algorithm>
#include <array>

#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/TemporaryTexture.h"

namespace LightQz {

void BloomPyramid::Draw(runtime::Texture& image, runtime::Texture& base, runtime::RenderTexture* destination) const {
    constexpr int32_t kMaxHalvings = 15;  // This reduces the largest image to one pixel.
    // At least 2, so that the way up has a level to draw.
    const int32_t last = std::clamp(halvings, 2, kMaxHalvings);
    const auto draw = [](const Pass& pass, runtime::Texture* from, runtime::RenderTexture* to) {
        runtime::Blit(from, to, pass.material, pass.index);
    };

    // All levels stay allocated until the end, because the way up reads those of the way down.
    std::array<runtime::TemporaryTexture, kMaxHalvings + 1> down, up;
    runtime::Texture* current = &image;
    for (int32_t i = 0; i <= last; ++i) {
        down[i] = {width >> i, height >> i, format};
        draw(i == 0 ? prefilter : i == 1 ? firstDownsample : downsample, current, down[i].Get());
        current = down[i].Get();
    }
    // With `last` = 2 this draws only `up[1]`, from `down[2]` and `down[1]`.
    for (int32_t i = last - 1; i >= 1; --i) {
        up[i] = {width >> i, height >> i, format};
        upsample.material->Values().SetTexture(baseProperty, down[i].Get());
        draw(upsample, current, up[i].Get());
        current = up[i].Get();
    }
    combine.material->Values().SetTexture(baseProperty, &base);
    draw(combine, current, destination);
}

}  // namespace LightQz
