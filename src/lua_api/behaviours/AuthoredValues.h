#pragma once

#include <cstdint>
#include <string>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/graphics/Texture.h"

// Components that only carry the values which an author has set for the tools that export maps and effects.

namespace luaBridge {

/// Marks a node as a trigger area of a map.
class TriggerMessager final : public runtime::Behaviour {
public:
    std::string Key() const { return m_triggerAreaName + "_" + std::to_string(m_triggerAreaIndex); }

    int32_t m_triggerAreaIndex = 0;
    std::string m_triggerAreaName;

    static void Describe(runtime::TypeInfo<TriggerMessager>& type);
};

/// Marks a node as an interactive item of a map.
class InteractiveMessager final : public runtime::Behaviour {
public:
    int32_t Key() const { return m_infoIndex; }

    int32_t m_infoIndex = 0;

    static void Describe(runtime::TypeInfo<InteractiveMessager>& type);
};

/// The settings of a map's grass.
class GrassData final : public LightQz::RuvoBehaviour {
public:
    runtime::Vec2 Direction() const { return direction; }
    void SetDirection(runtime::Vec2 value) { direction = value; }

    runtime::Ref<runtime::Object> m_dTerrainData;  // The runtime has no terrain asset, so this may be any object.
    int32_t detailObjectDistance = 80;
    float detailObjectDensity = 1, grassLevel = 0;
    int32_t grassBlock = 2;
    bool FixedGrass = false, randomDirection = false;
    runtime::Vec2 direction{0, 0.01f};
    runtime::Ref<runtime::Texture> lightMap;
    runtime::Vec2 lightMapOffset, lightMapTiling{1, 1};

    static void Describe(runtime::TypeInfo<GrassData>& type);
};

/// Names the delay set to which an effect of a map belongs.
class EffectDelayDataHandler final : public runtime::Behaviour {
public:
    int32_t m_belongSet = -1;

    static void Describe(runtime::TypeInfo<EffectDelayDataHandler>& type);
};

}  // namespace luaBridge
