#pragma once

#include "runtime/graphics/Light.h"
#include "runtime/graphics/Material.h"

namespace OriginLoad {

/// The render settings of a login scene, on the root of the template in its data bundle. `OriginLoader` applies them.
class SceneData final : public runtime::Behaviour {
public:
    /// Writes the fields to the current render settings.
    void ApplyData() const;
    /// Reads the current render settings into the fields, for authoring the template.
    void SerilizeData();

    runtime::Ref<runtime::Material> _skybox;
    runtime::Ref<runtime::Texture> _cubeMap;
    bool _fog = false;
    runtime::Color _ambientColor, _ambientEquatorColor, _ambientGroundColor;
    float _ambientIntensity = 0;
    runtime::Color _fogColor;
    float _fogDensity = 0, _fogEndDistance = 0, _fogStartDistance = 0;
    runtime::FogMode _fogMode = runtime::FogMode::Linear;
    runtime::AmbientMode _ambientMode = runtime::AmbientMode::SkyBox;

    static void Describe(runtime::TypeInfo<SceneData>& type);
};

}  // namespace OriginLoad
