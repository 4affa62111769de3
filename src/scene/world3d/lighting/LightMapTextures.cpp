/*
 * Keeps the light maps of the map in one shared state and hands them to materials.
 * `Initialization` requests them, and `Update` publishes them to the render settings once every
 * request has ended. `Bind` may come before that: it notes the material, and `Update` binds it
 * again when more light maps have arrived.
 */
#include "scene/world3d/lighting/LightMapTextures.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "resources/core/ResourceUse.h"
#include "runtime/graphics/Light.h"
#include "runtime/graphics/Material.h"
#include "scene/core/BlockLists.h"
#include "scene/world3d/blocks/LightBlocks.h"

namespace LightQz {

struct LightMapTextures::State {
    std::vector<ResourceUse> m_lightmapResources;
    runtime::Delegate<void()> m_lightmapLoaded;
    std::optional<int64_t> m_arrived;  // How many had loaded at the last update, once all had loaded or failed.
    /// The materials whose light map had not loaded when they were bound, each with its index.
    std::vector<std::pair<runtime::Ref<runtime::Material>, int32_t>> m_unlit;
};

LightMapTextures::State& LightMapTextures::Current() {
    static State state;
    return state;
}

void LightMapTextures::Initialization(const LightMapDataBlock& block, runtime::Delegate<void()> loaded) {
    Release();
    State& state = Current();
    for (const int32_t id : block.m_vTexIndecies) {
        state.m_lightmapResources.emplace_back().Request(id, {}, 1);
    }
    state.m_lightmapLoaded = std::move(loaded);
    // With an empty list, or if all requests have ended already, this calls `loaded` at once, so
    // the callback has to be stored before it.
    Update();
}

void LightMapTextures::Update() {
    State& state = Current();
    std::vector<ResourceUse>& resources = state.m_lightmapResources;
    if (!std::ranges::all_of(resources, &ResourceUse::HasEnded)) {
        return;
    }
    // The extra pack may bring more of them later.
    const int64_t arrived = std::ranges::count_if(resources, &ResourceUse::IsLoaded);
    // The empty optional differs from every count, so the first pass goes on even if nothing
    // loaded. Later passes go on only after a change, such as from 3 loaded to 4.
    if (std::exchange(state.m_arrived, arrived) == arrived) {
        return;
    }
    auto& lightMaps = runtime::RenderSettings::Current().lightMaps;
    lightMaps.clear();
    // A light map that failed still takes up an entry, so the indexes of the others stay right.
    for (ResourceUse& resource : resources) {
        lightMaps.emplace_back(resource.Content<runtime::Texture2D>());
    }
    // `Bind` changes `m_unlit`, so the loop runs over a detached list. Materials whose light map
    // is still absent are entered again.
    for (const auto& [material, index] : std::exchange(state.m_unlit, {})) {
        if (material) {
            Bind(*material, index);
        }
    }
    // The callback is taken out before the call, so later updates cannot repeat it.
    if (const auto loaded = std::exchange(state.m_lightmapLoaded, nullptr)) {
        loaded();
    }
}

void LightMapTextures::Release() {
    if (!Current().m_lightmapResources.empty()) {
        runtime::RenderSettings::Current().lightMaps.clear();
    }
    Current() = State();
}

runtime::Texture2D* LightMapTextures::Get(int32_t index) {
    ResourceUse* resource = ElementOrNull(Current().m_lightmapResources, index);
    return resource != nullptr ? resource->Content<runtime::Texture2D>() : nullptr;
}

void LightMapTextures::Bind(runtime::Material& material, int32_t index) {
    static const int32_t lightMap = runtime::Shader::Id("_LightMap"), decode = runtime::Shader::Id("_DecodeConst");
    State& state = Current();
    // Drops dead materials and this material's earlier request. Binding 2 and then -1 thus leaves
    // nothing that could bring light map 2 back later.
    std::erase_if(state.m_unlit, [&material](const auto& unlit) { return !unlit.first || unlit.first == &material; });
    runtime::Texture2D* texture = Get(index);
    if (texture == nullptr && index >= 0) {
        state.m_unlit.emplace_back(&material, index);
    }
    material.Values().SetTexture(lightMap, texture);
    material.Values().SetFloat(decode, 2);  // A texel of one half leaves the surface's colour as it is.
}

}  // namespace LightQz
