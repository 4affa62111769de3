/*
 * Keeps the fallback textures in one map for the whole process. The pink one is also handed to the
 * runtime's `Texture2D`, so setting and resetting must update both places.
 */
#include "resources/core/ErrorTextures.h"

#include <map>
#include <string>

#include "kernel/config/GlobalConfig.h"
#include "runtime/graphics/Texture.h"

namespace LightQz {
namespace {

auto& ErrorTexturesByName() {
    // The transparent comparison lets `find` take a string view without building a string.
    static std::map<std::string, runtime::Ref<runtime::Texture>, std::less<>> textures;
    return textures;
}

}  // namespace

void ErrorTextures::SetErrorTex(std::string_view name, runtime::Texture* texture) {
    ErrorTexturesByName()[std::string(name)] = texture;
    if (name == GlobalConfig::s_PINKERROR) {
        // A texture that is not a `Texture2D` becomes null here, although the map still holds it.
        runtime::Texture2D::SetErrorTexture(dynamic_cast<runtime::Texture2D*>(texture));
    }
}

runtime::Texture* ErrorTextures::GetErrorTex(std::string_view name) {
    const auto found = ErrorTexturesByName().find(name);
    return found != ErrorTexturesByName().end() ? found->second.Get() : nullptr;
}

void ErrorTextures::Reset() {
    ErrorTexturesByName().clear();
    runtime::Texture2D::SetErrorTexture(nullptr);
}

}  // namespace LightQz
