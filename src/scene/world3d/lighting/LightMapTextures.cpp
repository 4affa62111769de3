#include "scene/world3d/lighting/LightMapTextures.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "runtime/graphics/Light.h"
#include "runtime/graphics/Material.h"
#include "scene/core/BlockLists.h"
#include "resources/core/ResourceUse.h"
#include "scene/world3d/blocks/LightBlocks.h"

namespace LightQz {

struct LightMapTextures::State {
    std::vector<ResourceUse> m_lightmapResources;
    runtime::Delegate<void()> m_lightmapLoaded;
    bool m_loading = false;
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
    state.m_loading = true;
    Update();
}

void LightMapTextures::Update() {
    State& state = Current();
    if (!state.m_loading || !std::ranges::all_of(state.m_lightmapResources, &ResourceUse::HasEnded)) {
        return;
    }
    state.m_loading = false;
    auto& lightMaps = runtime::RenderSettings::Current().lightMaps;
    lightMaps.clear();
    for (ResourceUse& resource : state.m_lightmapResources) {
        lightMaps.emplace_back(resource.Content<runtime::Texture2D>());
    }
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
    material.Values().SetTexture(lightMap, Get(index));
    material.Values().SetFloat(decode, 2);  // A texel of one half leaves the surface's colour as it is.
}

}  // namespace LightQz
