#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "data/stream/MemoryBuffer.h"
#include "kernel/core/LeakTracker.h"
#include "runtime/graphics/Texture.h"

namespace LightQz {

// Legacy texture formats. The runtime's textures replace them, so these types hold no data.

class BitmapData;
class RuvoStream;

/// A compressed texture whose colour and alpha are separate textures.
class TextureETC1 : public LeakTracker {
public:
    TextureETC1() : LeakTracker("etc tex") {}

    runtime::Ref<runtime::Texture> m_texRGB, m_texAlpha;
};

class ATFData : public LeakTracker {
public:
    ATFData(RuvoStream* /*data*/, std::string_view /*strName*/) {}

    int32_t m_type = 0;
    std::string m_format;
    int32_t m_width = 0, m_height = 0, m_numTextures = 0;
    MemoryBuffer m_data;
};

struct MipmapGenerator {
    static void GenerateMipMaps(BitmapData* /*source*/, runtime::Texture* /*target*/, BitmapData* /*mipmap*/ = nullptr,
                                bool /*alpha*/ = false, int32_t /*side*/ = -1) {}
};

}  // namespace LightQz
