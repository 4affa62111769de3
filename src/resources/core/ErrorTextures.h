#pragma once

#include <string_view>

namespace runtime {
class Texture;
}

namespace LightQz {

/// The fallback textures by name: "pink", "white", "block" and "transparent" (see the constants of `GlobalConfig`).
/// The resource service stores them once they are loaded; textures and materials that fail to load use them.
class ErrorTextures {
public:
    static void SetErrorTex(std::string_view name, runtime::Texture* texture);
    /// Null if that texture is not loaded.
    static runtime::Texture* GetErrorTex(std::string_view name);
    static void Reset();
};

}  // namespace LightQz
