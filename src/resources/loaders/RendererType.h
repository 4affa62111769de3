#pragma once

#include <cstdint>

namespace LightQz {

/// The kinds of renderer that templates store.
enum class eRendererType : int32_t { eMeshRenderer, eSkinMeshRenderer, eSpriteRenderer };

/// Converts a stored renderer kind for the template loader.
struct RendererType {
    /// An unknown value is logged and gives `eMeshRenderer`.
    static eRendererType Int2Type(int32_t value);
};

}  // namespace LightQz
