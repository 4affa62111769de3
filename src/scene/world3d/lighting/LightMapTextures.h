#pragma once

#include <cstdint>

#include "runtime/core/Delegate.h"

namespace runtime {
class Material;
class Texture2D;
}  // namespace runtime

namespace LightQz {

class LightMapDataBlock;

/// Loads and holds the light maps of the current 3D map.
class LightMapTextures {
public:
    /// Releases the previous light maps and requests those of the block. `loaded` is called once, from this call or
    /// from `Update`, when all of them have loaded or failed.
    static void Initialization(const LightMapDataBlock& block, runtime::Delegate<void()> loaded);
    /// The map calls it each frame.
    static void Update();
    static void Release();

    /// Null for an index outside the list and for a light map that has not loaded.
    static runtime::Texture2D* Get(int32_t index);
    /// Makes the material use a light map, or none if `Get` has none for the index.
    static void Bind(runtime::Material& material, int32_t index);

private:
    struct State;
    static State& Current();
};

}  // namespace LightQz
