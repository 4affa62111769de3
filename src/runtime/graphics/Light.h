#pragma once

#include "runtime/scene/Node.h"

namespace runtime {

class Material;
class Texture2D;

/// Shines on what cameras draw with lit shaders, from its node's place and along the node's z.
class Light final : public Switchable {
public:
    enum class Kind { Spot = 0, Directional = 1, Point = 2 };

    Kind kind = Kind::Point;
    Color color = kWhite;
    float intensity = 1;
    float range = 10;
    float spotAngle = 30;               // degrees
    uint32_t cullingMask = 0xFFFFFFFF;  // 0 lights nothing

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
/// Where ambient light comes from: `ambientLight` on every side, or a gradient from above to below. The sky box itself
/// sheds none: that mode and Custom are as Flat.
enum class AmbientMode { SkyBox = 0, Gradient = 1, Flat = 3, Custom = 4 };

/// What holds for the whole picture: fog, ambient light, sky box, light maps.
struct RenderSettings {
    bool fog = false;
    FogMode fogMode = FogMode::ExponentialSquared;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    float fogDensity = 0.01f;
    float fogStart = 0;
    float fogEnd = 300;
    AmbientMode ambientMode = AmbientMode::Flat;
    Color ambientLight{0.2f, 0.2f, 0.2f, 1};  // in a gradient, from above
    Color ambientEquator{0.2f, 0.2f, 0.2f, 1};
    Color ambientGround{0.2f, 0.2f, 0.2f, 1};
    float ambientIntensity = 1;
    Ref<Material> skyBox;
    std::vector<Ref<Texture2D>> lightMaps;

    static RenderSettings& Current();
};

}  // namespace runtime
