#pragma once

#include "runtime/scene/Node.h"

namespace runtime {

class Material;
class Texture;
class Texture2D;

/// A light at its node's position, pointing along the node's z axis. Cameras apply it to meshes with lit shaders.
class Light final : public Switchable {
public:
    enum class Kind { Spot = 0, Directional = 1, Point = 2 };

    Kind kind = Kind::Point;
    Color color = kWhite;
    float intensity = 1;
    float range = 10;
    float spotAngle = 30;               // In degrees.
    uint32_t cullingMask = 0xFFFFFFFF;  // One bit for each layer that it lights.
    bool castsShadows = true;  // Only stored. Shadows are drawn by the "SHADOW" pass of a material that has one.

    static void Describe(TypeInfo<Light>& type);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Camera;
    static std::vector<Light*>& AllEnabled();
};
void Describe(TypeInfo<Light::Kind>& type);

enum class FogMode { Linear = 1, Exponential = 2, ExponentialSquared = 3 };
/// Flat applies `ambientLight` from all sides, and Gradient blends three colours from above to below. SkyBox and Custom
/// behave like Flat.
enum class AmbientMode { SkyBox = 0, Gradient = 1, Flat = 3, Custom = 4 };
void Describe(TypeInfo<FogMode>& type);
void Describe(TypeInfo<AmbientMode>& type);

/// The settings that apply to all cameras: fog, ambient light, sky box and light maps. Scenes set them.
struct RenderSettings {
    bool fog = false;
    FogMode fogMode = FogMode::ExponentialSquared;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    float fogDensity = 0.01f;
    float fogStart = 0;
    float fogEnd = 300;
    AmbientMode ambientMode = AmbientMode::Flat;
    Color ambientLight{0.2f, 0.2f, 0.2f, 1};  // In a gradient, this is the light from above.
    Color ambientEquator{0.2f, 0.2f, 0.2f, 1};
    Color ambientGround{0.2f, 0.2f, 0.2f, 1};
    float ambientIntensity = 1;
    Ref<Material> skyBox;
    Ref<Texture> reflection;  // Only stored; no built-in program reflects its surroundings.
    std::vector<Ref<Texture2D>> lightMaps;

    static RenderSettings& Current();
};

}  // namespace runtime
