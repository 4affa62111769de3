#pragma once

#include <string_view>

#include "data/light/SCENE_LIGHT_GLOBAL_DATA.h"
#include "kernel/core/RuvoBehaviour.h"

namespace LightQz {

/// A point light of the static scene, such as the light above a character's head. While it is enabled and the engine
/// object that carries it is visible, it is registered with `SCENE_LIGHT_GLOBAL_DATA`, and `SceneLightChecker` passes
/// it on to the materials that it reaches.
class SceneLightInfo : public RuvoBehaviour {
public:
    /// In a scene that runs without the engine, it also adds a checker to every node with `s_tag` in its name.
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<SceneLightInfo>& type);

    /// If set, `WorldPosition` follows the node.
    bool UseTransformPosition = true;
    runtime::Vec3 WorldPosition;
    /// If set, `LightColor` follows the "_Color" of the node's material, if there is one.
    bool UseMaterialColor = true;
    runtime::Color LightColor = runtime::kWhite;
    /// Below `MinRange` the light is not updated: it stays unregistered, or else keeps its last values.
    float LightRange = 0;
    float LightIntensity = 1;

    static constexpr std::string_view s_tag = "_sm";
    static constexpr float MinRange = 0.01f;

protected:
    void OnEnable() override { Update(); }
    void OnDisable() override { Unregister(); }
    void OnNodeDestroyed() override { Unregister(); }

private:
    void Unregister();

    SCENE_LIGHT_DATA m_ldata;
    bool m_bUsed = false;  // whether `m_ldata` is registered
    runtime::Ref<runtime::Material> m_selfMat;
};

}  // namespace LightQz
