/*
 * Turns a node's settings into one light record and keeps it registered while the light may shine.
 * `Start`, `OnEnable` and each frame all go through `Update`, which refreshes `m_ldata` and
 * registers it if needed. Disabling, destruction and an invisible carrier all go through
 * `Unregister`. `m_bUsed` is the state that both share, and it keeps registrations and removals in
 * pairs.
 */
#include "render/effects/lights/SceneLightInfo.h"

#include <utility>

#include "components/option/SceneNodeOption.h"
#include "kernel/config/GlobalConfig.h"
#include "render/effects/lights/SceneLightChecker.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

static const runtime::Described<SceneLightInfo> describedSceneLightInfo;

void SceneLightInfo::Describe(runtime::TypeInfo<SceneLightInfo>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.SceneLightInfo")
        .Base<RuvoBehaviour>()
        .Field("UseTransformPosition", &SceneLightInfo::UseTransformPosition)
        .Field("WorldPosition", &SceneLightInfo::WorldPosition)
        .Field("UseMaterialColor", &SceneLightInfo::UseMaterialColor)
        .Field("LightColor", &SceneLightInfo::LightColor)
        .Field("LightRange", &SceneLightInfo::LightRange)
        .Field("LightIntensity", &SceneLightInfo::LightIntensity);
}

void SceneLightInfo::Start() {
    if (!GlobalConfig::s_EngineInited) {
        for (runtime::Node* node : runtime::Loaded<runtime::Node>()) {
            if (node->ActiveInTree() && node->Name().find(s_tag) != std::string::npos) {
                // Several lights may scan the same nodes, and `GetOrAdd` keeps a node from getting
                // a second checker.
                node->GetOrAdd<SceneLightChecker>();
            }
        }
    }
    const auto* renderer = GetNode().Get<runtime::Renderer>();
    runtime::Material* material = renderer != nullptr ? renderer->SharedMaterial() : nullptr;
    // Without a "_Color" property the reference stays empty, and `Update` keeps the configured
    // `LightColor`.
    m_selfMat = material != nullptr && material->Has(runtime::Shader::Id("_Color")) ? material : nullptr;
    Update();
}

void SceneLightInfo::Update() {
    if (LightRange < MinRange) {
        return;
    }
    const auto* carrier = GetNode().GetAbove<SceneNodeOption>();
    if (carrier != nullptr && !carrier->visible()) {
        Unregister();
        return;
    }
    if (m_selfMat && UseMaterialColor) {
        LightColor = m_selfMat->Color();
    }
    if (UseTransformPosition) {
        WorldPosition = Transform().Position();
    }
    m_ldata._worldPos = WorldPosition;
    m_ldata._pos = {WorldPosition.x, WorldPosition.y, WorldPosition.z, LightRange};
    // Intensity scales only the alpha: an alpha of 0.5 with an intensity of 2 is stored as 1,
    // while red, green and blue stay unchanged.
    m_ldata._color = {LightColor.r, LightColor.g, LightColor.b, LightColor.a * LightIntensity};
    // `SetData` runs only on the change from unregistered to registered. Later frames just rewrite
    // the fields of `m_ldata`.
    if (!std::exchange(m_bUsed, true)) {
        SCENE_LIGHT_GLOBAL_DATA::SetData(m_ldata);
    }
}

void SceneLightInfo::Unregister() {
    // The flag makes repeated calls harmless, as when a light is disabled and then destroyed.
    if (std::exchange(m_bUsed, false)) {
        m_ldata = {};
        SCENE_LIGHT_GLOBAL_DATA::RemoveData(m_ldata);
    }
}

}  // namespace LightQz
