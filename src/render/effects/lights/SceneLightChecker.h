#pragma once

#include <string_view>
#include <vector>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
class Renderer;
}  // namespace runtime

namespace LightQz {

/// Lets the scene lights (`SceneLightInfo`) light a static object. It gives the renderers on and below its node copies
/// of their materials with scene-light shaders, and writes the lights into them every frame: all four if one of them
/// is a ground, otherwise the one that reaches the object's centre. The original materials return when it is destroyed.
class SceneLightChecker : public RuvoBehaviour {
public:
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<SceneLightChecker>& type);

    /// Half the horizontal diagonal of the object's bounds.
    float Radius() const { return m_radius; }

    // The name prefixes of the shaders that take scene lights as they are.
    static constexpr std::string_view s_strSceneLightSign = "Hidden/scene_light";
    static constexpr std::string_view s_strMergeSceneLightSign = "Hidden/merge/scene_light";

protected:
    void OnNodeDestroyed() override;

private:
    struct LitRenderer {
        runtime::Ref<runtime::Renderer> renderer;
        runtime::Ref<runtime::Material> original;
        runtime::Ref<runtime::Material> lit;
    };

    void SwitchMaterial(runtime::Renderer& renderer);

    std::vector<LitRenderer> m_lit;
    runtime::Vec3 m_pos;  // the centre of the bounds
    float m_radius = 0;
    bool m_bUseAll = false;
    bool m_bNoLight = false;  // whether the materials already hold the state without lights
};

}  // namespace LightQz
