/*
 * Keeps the list of enabled lights and the one set of render settings, and describes the light,
 * fog and ambient types by name. A light adds itself to the list when it is enabled and removes
 * itself when it is disabled, so the list holds plain pointers without owning them.
 */
#include "runtime/graphics/Light.h"

#include "runtime/graphics/Material.h"

namespace runtime {

static const Described<Light> describedLight;

// The vector is never destroyed, so lights that are disabled while the program exits still find
// it. It is in the order of enabling.
std::vector<Light*>& Light::AllEnabled() {
    static std::vector<Light*>& lights = *new std::vector<Light*>;
    return lights;
}

void Light::OnEnable() {
    AllEnabled().push_back(this);
}

void Light::OnDisable() {
    std::erase(AllEnabled(), this);
}

void Describe(TypeInfo<Light::Kind>& type) {
    type.Name("NativeEngine.LightType")
        .Value("Point", Light::Kind::Point)
        .Value("Spot", Light::Kind::Spot)
        .Value("Directional", Light::Kind::Directional);
}

void Light::Describe(TypeInfo<Light>& type) {
    type.Name("NativeEngine.Light")
        .Base<Switchable>()
        .Field("type", &Light::kind)
        .Field("color", &Light::color)
        .Field("intensity", &Light::intensity)
        .Field("range", &Light::range)
        .Field("spotAngle", &Light::spotAngle)
        .Field("cullingMask", &Light::cullingMask)
        .Field("castsShadows", &Light::castsShadows);
}

void Describe(TypeInfo<FogMode>& type) {
    type.Name("NativeEngine.FogMode")
        .Value("Linear", FogMode::Linear)
        .Value("Exponential", FogMode::Exponential)
        .Value("ExponentialSquared", FogMode::ExponentialSquared);
}

void Describe(TypeInfo<AmbientMode>& type) {
    type.Name("NativeEngine.AmbientMode")
        .Value("SkyBox", AmbientMode::SkyBox)
        .Value("Gradient", AmbientMode::Gradient)
        .Value("Flat", AmbientMode::Flat)
        .Value("Custom", AmbientMode::Custom);
}

// Created with the defaults on first use and, like the list of lights, never destroyed.
RenderSettings& RenderSettings::Current() {
    static RenderSettings& settings = *new RenderSettings;
    return settings;
}

}  // namespace runtime
