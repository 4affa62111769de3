// Texture sections. A texture that is accepted must hold every byte that a device reads when it uploads the levels.

#include "fuzz/resources/SectionFuzzing.h"
#include "resources/loaders/TextureLoader.h"

static const FuzzTarget kTextureSectionsTarget("TextureSections", [](std::span<const uint8_t> bytes) {
    FuzzedSection input(bytes);
    LightQz::TextureLoader loader("texture", &input.stream, 1);
    input.Read(loader);
    const runtime::Texture2D* texture = loader.GetResult();
    input.Require((texture != nullptr) == loader.IsVaild());
    if (texture != nullptr) {
        std::size_t needed = 0;
        for (int32_t level = 0; level < texture->StoredLevels(); ++level) {
            needed += runtime::MipLevelBytes(texture->Format(), texture->Width(), texture->Height(), level);
        }
        input.Require(needed <= texture->Raw().size());
        if (runtime::IsUncompressed(texture->Format())) {
            texture->ToImage();
        }
    }
    loader.Destroy();
});
