#pragma once

#include <cstdio>

#include "runtime/graphics/Graphics.h"
#include "runtime/graphics/Image.h"

/// Whether at least one in a hundred pixels of the screen differs from the bottom left one. A bench that draws asks
/// this once for its work and once for its floor, because a frame that draws nothing is very fast.
inline bool PixelsAreLit(const char* what, int width, int height) {
    const runtime::Image image = runtime::GraphicsDevice::Current().Read(nullptr, 0, 0, width, height);
    int lit = 0;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            lit += image.At(x, y)[0] != image.At(0, 0)[0] || image.At(x, y)[1] != image.At(0, 0)[1];
        }
    }
    if (lit * 100 < width * height) {
        std::printf("%s: only %d pixels are lit.\n", what, lit);
    }
    return lit * 100 >= width * height;
}
