/*
 * Gives the materials of loaded models the current scene lights and takes them away again.
 * `SceneLightProcess` holds one checker per entity; the caller of `Add` starts it with one of the
 * three `Start` methods, which settle its materials, its position and whether all lights apply.
 * After that `Update` writes the lights, and `Remove` cleans the materials through `Destroy`
 * before the checker goes.
 */
#include "scene/world3d/lighting/SceneLightInnerChecker.h"

#include <optional>
#include <string_view>
#include <utility>

#include "data/light/SCENE_LIGHT_GLOBAL_DATA.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "runtime/graphics/Renderer.h"
#include "scene/world3d/lighting/LightMapInfoCollection.h"
#include "scene/world3d/lighting/LightMapTextures.h"

namespace LightQz {

int32_t SceneLightInnerChecker::SceneLightShaderFor(const std::string& shaderName) {
    static constexpr std::pair<std::string_view, int32_t> s_mapShaders[] = {
        {"Mobile/Diffuse", ShaderIds::SHADER_SL_DIFFUSE},
        {"lightqz/3d/normal/static/diffuse", ShaderIds::SHADER_SL_DIFFUSE},
        {"lightqz/surface/diffuse", ShaderIds::SHADER_SL_DIFFUSE},
        {"Hidden/lightqz/scenelight/diffuse_spark", ShaderIds::SHADER_SL_DIFFUSE},
        {"Legacy Shaders/Transparent/Cutout/Diffuse", ShaderIds::SHADER_SL_CUTOUT},
        {"lightqz/3d/normal/static/cutout", ShaderIds::SHADER_SL_CUTOUT},
        {"lightqz/surface/cutoff", ShaderIds::SHADER_SL_CUTOUT},
        {"lightqz/terrain/anim_leaf", ShaderIds::SHADER_LEAF_RELEASE},
        {"lightqz/terrain/ground_surface", ShaderIds::SHADER_SL_GROUND_SURFACE},
        {"lightqz/terrain/ground_surface_custom_map", ShaderIds::SHADER_SL_GROUND_SURFACE_CUSTOM},
        {"lightqz/water/surface_water_flow", ShaderIds::SHADER_WATER_FLOW},
    };
    // The whole name must match, including case. Several names may lead to the same id.
    for (const auto& [name, id] : s_mapShaders) {
        if (name == shaderName) {
            return id;
        }
    }
    return 0;
}

void SceneLightInnerChecker::StartRelease(const LightInfo& info) {
    m_bUse = info.m_use;
    m_bUseAll = info.m_useAll;
    m_pos = info.m_position;
    m_vMat = info.m_materials;
    m_lightMapped = info.m_lightMapped;
}

void SceneLightInnerChecker::StartWithMerged(runtime::Renderer& renderer) {
    m_bUse = true;
    m_pos = renderer.WorldBounds().center;
    m_vMat = {renderer.SharedMaterial()};  // A merged mesh does not share its material.
}

void SceneLightInnerChecker::StartWithDevelop(runtime::Node& node) {
    std::optional<runtime::Bounds> bounds;
    for (runtime::Renderer* renderer : node.GetAllBelow<runtime::Renderer>()) {
        const runtime::Bounds own = renderer->WorldBounds();
        // The first renderer starts the box, so no default box can shift the centre. Spans of 10
        // to 12 and 16 to 20 in x give 10 to 20, with centre 15. Renderers whose material is
        // passed over below count too.
        bounds = bounds.value_or(own);
        bounds->Include(own);
        if (renderer->SharedMaterial() == nullptr) {
            continue;
        }
        const std::string& name = renderer->SharedMaterial()->Shader()->Name();
        const int32_t variantId = SceneLightShaderFor(name);
        runtime::Shader* variant = variantId != 0 ? ShaderManager::Inst->GetShader(variantId) : nullptr;
        // A material that already has a scene-light shader is taken as it is; one that has neither
        // such a shader nor a variant is left alone.
        if (variant == nullptr && !name.starts_with("Hidden/scene_light") &&
            !name.starts_with("Hidden/merge/scene_light")) {
            continue;
        }
        runtime::Material* material = renderer->OwnMaterial();
        if (variant != nullptr) {
            // The queue is put back after the change of shader, so the material keeps its place in
            // the drawing order.
            const int32_t queue = material->Queue();
            material->SetShader(variant);
            material->SetQueue(queue);
        }
        m_vMat.emplace_back(material);
        m_bUse = true;
        // Checked on the shader now in use. One ground material is enough to set it for the whole
        // model.
        m_bUseAll = m_bUseAll || material->Shader()->Name().find("ground") != std::string::npos;
    }
    m_pos = bounds.value_or(runtime::Bounds()).center;
}

void SceneLightInnerChecker::Update() {
    const bool noLight = !SCENE_LIGHT_GLOBAL_DATA::s_bUse;
    // The exchange remembers the last state. When the lights go out, the old value is still false
    // and the materials are written; on the next call both are true and it returns. A new checker
    // starts with false, so it writes once even without lights.
    if (!m_bUse || (std::exchange(m_bNoLight, noLight) && noLight)) {
        return;
    }
    for (const auto& material : m_vMat) {
        if (material) {
            SCENE_LIGHT_GLOBAL_DATA::SetToMaterial(*material, m_bUseAll, m_pos, 0);
        }
    }
}

void SceneLightInnerChecker::Destroy() {
    // The list is emptied as it is taken, so a second call finds nothing to do.
    for (const auto& material : std::exchange(m_vMat, {})) {
        if (material) {
            SCENE_LIGHT_GLOBAL_DATA::RemoveFromMaterial(*material, m_bUseAll);
        }
    }
    for (const auto& material : std::exchange(m_lightMapped, {})) {
        if (material) {
            // Index -1 also cancels a light map that the material is still waiting for, which
            // could otherwise reach it after reuse.
            LightMapTextures::Bind(*material, -1);
        }
    }
}

SceneLightInnerChecker* SceneLightProcess::Add(int32_t entityIndex) {
    // An existing checker is left untouched. The pointer holds until the entity is removed or the
    // map cleared, because `unordered_map` does not move its elements when it grows.
    const auto slot = m_lightProcess.try_emplace(entityIndex);
    return slot.second ? &slot.first->second : nullptr;
}

void SceneLightProcess::Remove(int32_t entityIndex) {
    // For an unknown entity the extracted handle is empty and nothing happens.
    if (auto slot = m_lightProcess.extract(entityIndex)) {
        slot.mapped().Destroy();
    }
}

void SceneLightProcess::Update() {
    for (auto& [index, checker] : m_lightProcess) {
        checker.Update();
    }
}

}  // namespace LightQz
