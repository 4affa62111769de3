/*
 * Swaps the materials of a static object for lit copies, then feeds the scene lights into those
 * copies. `Start` switches every renderer through `SwitchMaterial`, which records the renderer,
 * its original and its copy in `m_lit`, and then measures the object. `Update` walks that list to
 * write the lights, and `OnNodeDestroyed` walks it to undo the switch. The shader is chosen by
 * exact name from a table, or kept if its prefix shows that it already takes lights.
 */
#include "render/effects/lights/SceneLightChecker.h"

#include <span>
#include <utility>

#include "data/light/SCENE_LIGHT_GLOBAL_DATA.h"
#include "data/shader/StaticMeshShaderConfig.h"
#include "render/effects/lights/SceneCombinedObjectColorSet.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

using runtime::Material;
using runtime::Renderer;
using runtime::Shader;

namespace {

constexpr std::string_view kSceneLightDiffuse = "Hidden/scene_light/sl_diffuse";
constexpr std::string_view kSceneLightCutout = "Hidden/scene_light/sl_cutout";

/// The scene shaders, each with the scene-light shader that replaces it.
constexpr std::pair<std::string_view, std::string_view> kSceneLightShaders[] = {
    {StaticMeshShaderConfig::strDiffuseShader, kSceneLightDiffuse},
    {"lightqz/3d/normal/static/diffuse", kSceneLightDiffuse},
    {"lightqz/surface/diffuse", kSceneLightDiffuse},
    {"Hidden/lightqz/scenelight/diffuse_spark", kSceneLightDiffuse},
    {StaticMeshShaderConfig::strOldCutoff, kSceneLightCutout},
    {"lightqz/3d/normal/static/cutout", kSceneLightCutout},
    {"lightqz/surface/cutoff", kSceneLightCutout},
    {"lightqz/terrain/ground_surface", "Hidden/scene_light/sl_ground_surface"},
    {"lightqz/terrain/ground_surface_custom_map", "Hidden/scene_light/sl_ground_surface_custom_map"},
    {"lightqz/water/surface_water_flow", "lightqz/water/water_flow"},
};

/// Returns the shader itself if it takes scene lights, otherwise its replacement, otherwise null.
Shader* FindSceneLightShader(Shader& shader) {
    const std::string& name = shader.Name();
    for (const auto& [plain, lit] : kSceneLightShaders) {
        // The whole name must match. If `Shader::Find` gives null for the replacement,
        // `SwitchMaterial` leaves the renderer untouched.
        if (name == plain) {
            return Shader::Find(lit);
        }
    }
    const bool takesLights = name.starts_with(SceneLightChecker::s_strSceneLightSign) ||
                             name.starts_with(SceneLightChecker::s_strMergeSceneLightSign);
    return takesLights ? &shader : nullptr;
}

/// The bounds of the node's own renderer, or else of all the renderers below it.
runtime::Bounds VisibleBounds(const runtime::Node& node, std::span<Renderer* const> below) {
    if (const auto* own = node.Get<Renderer>()) {
        return own->WorldBounds();
    }
    if (below.empty()) {
        // Without a renderer the box is inverted in x, with its minimum at 1 and its maximum at
        // -1, which centres it on the origin.
        return runtime::Bounds::FromMinMax({1, 0, 0}, {-1, 0, 0});
    }
    // Starting from the first renderer's box, not from a default one, keeps the origin out of the
    // result when the object lies far from it.
    runtime::Bounds bounds = below.front()->WorldBounds();
    for (const Renderer* renderer : below.subspan(1)) {
        bounds.Include(renderer->WorldBounds());
    }
    return bounds;
}

const runtime::Described<SceneLightChecker> describedSceneLightChecker;

}  // namespace

void SceneLightChecker::Describe(runtime::TypeInfo<SceneLightChecker>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.SceneLightChecker").Base<RuvoBehaviour>();
}

void SceneLightChecker::Start() {
    SCENE_LIGHT_GLOBAL_DATA::Init();
    const std::vector<Renderer*> renderers = GetNode().GetAllBelow<Renderer>();
    m_lit.clear();
    for (Renderer* renderer : renderers) {
        SwitchMaterial(*renderer);
    }
    // `Apply` looks the material up anew, so after the loop it writes into the copy, if the node's
    // own renderer was given one.
    if (auto* colors = GetNode().Get<SceneCombinedObjectColorSet>()) {
        colors->Apply();
    }
    const runtime::Bounds bounds = VisibleBounds(GetNode(), renderers);
    // Height is ignored: extents of 3 in x and 4 in z give a radius of 5.
    m_radius = Length(runtime::Vec2{bounds.extents.x, bounds.extents.z});
    m_pos = bounds.center;
}

void SceneLightChecker::SwitchMaterial(Renderer& renderer) {
    // This has to be read before `OwnMaterial`, which can put a copy in the shared material's
    // place.
    Material* original = renderer.SharedMaterial();
    Shader* shader =
        original != nullptr && original->Shader() != nullptr ? FindSceneLightShader(*original->Shader()) : nullptr;
    if (shader == nullptr) {
        return;
    }
    Material* lit = renderer.OwnMaterial();
    if (lit == original) {  // It was the renderer's own copy already, and must survive to be put back.
        lit = original->Copy();
        renderer.SetSharedMaterial(lit);
    }
    // A shader that already takes lights is returned as itself, so its copy needs no change here.
    if (lit->Shader() != shader) {
        lit->SetShader(shader);
    }
    m_lit.push_back({&renderer, original, lit});
    // One ground shader sets the flag for the whole object, and later renderers cannot clear it.
    m_bUseAll = m_bUseAll || shader->Name().find("ground") != std::string::npos;
}

void SceneLightChecker::Update() {
    // When the last light goes, `m_bNoLight` is still false, so one more pass writes the unlit
    // state. The following frames stop here until `s_bUse` is true again.
    if (m_bNoLight && !SCENE_LIGHT_GLOBAL_DATA::s_bUse) {
        return;
    }
    for (const LitRenderer& entry : m_lit) {
        if (entry.lit) {
            SCENE_LIGHT_GLOBAL_DATA::SetToMaterial(*entry.lit, m_bUseAll, m_pos, 0);
        }
    }
    m_bNoLight = !SCENE_LIGHT_GLOBAL_DATA::s_bUse;
}

void SceneLightChecker::OnNodeDestroyed() {
    // The list is emptied before the loop, so a second call would find nothing to destroy or
    // restore.
    for (const LitRenderer& entry : std::exchange(m_lit, {})) {
        runtime::Destroy(entry.lit.Get());
        if (entry.renderer) {
            entry.renderer->SetSharedMaterial(entry.original.Get());
        }
    }
}

}  // namespace LightQz
