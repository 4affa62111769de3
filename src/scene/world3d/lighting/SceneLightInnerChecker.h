#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "runtime/core/Object.h"
#include "runtime/math/Vectors.h"

namespace runtime {
class Material;
class Node;
class Renderer;
}  // namespace runtime

namespace LightQz {

struct LightInfo;

/// Keeps the materials of one model that react to the scene's point lights, and writes the lights into them.
class SceneLightInnerChecker {
public:
    /// The id of the shader that replaces a shader of this name to make it react to scene lights, or 0.
    static int32_t SceneLightShaderFor(const std::string& shaderName);

    /// Takes the materials that the exporter has marked.
    void StartRelease(const LightInfo& info);
    void StartWithMerged(runtime::Renderer& renderer);
    /// For development: finds the materials by their shaders, and switches those that have a scene-light variant.
    void StartWithDevelop(runtime::Node& node);
    /// Once the last scene light is gone, it writes the materials one more time.
    void Update();
    /// Takes the scene lights and the light maps off the materials, since the model may be reused for another entity.
    void Destroy();

private:
    std::vector<runtime::Ref<runtime::Material>> m_vMat, m_lightMapped;
    runtime::Vec3 m_pos;
    bool m_bUse = false;
    bool m_bUseAll = false;
    bool m_bNoLight = false;  // The materials have been written since the last light went.
};

/// The checkers of a map's loaded near entities, by entity index.
class SceneLightProcess {
public:
    /// Returns the entity's new checker, which the caller starts, or null if the entity has one already.
    SceneLightInnerChecker* Add(int32_t entityIndex);
    void Remove(int32_t entityIndex);
    void Update();
    void Clear() { m_lightProcess.clear(); }

private:
    std::unordered_map<int32_t, SceneLightInnerChecker> m_lightProcess;
};

}  // namespace LightQz
