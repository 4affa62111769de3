#pragma once

#include <optional>
#include <string>

#include "runtime/particles/ParticleSystem.h"

// The three consecutive parts of a stored particle system: the modules, the renderer and the material. Both
// `ParticleSystemData` and `ParticleLoader` read the record through them. A count that exceeds the remaining bytes
// throws OutOfRanceError.

namespace LightQz {

class RelatedResources;
class RuvoStream;

/// An emitter shape that the runtime does not have. The layout of its fields is unknown, so it ends the record.
struct UnsupportedEmitShape {
    static constexpr int32_t kDonut = 17;

    /// Whether particles would be emitted from a mesh.
    bool IsMesh() const { return type == 6 || type == 13 || type == 14; }
    /// Whether it is one of the shell and edge variants that the radius thickness has replaced.
    bool IsDeprecated() const { return type == 1 || type == 3 || type == 7 || type == 9 || type == 11; }
    /// The name of a deprecated shape or the donut, or else the number.
    std::string Name() const;

    int32_t type = 0;
};

/// Overwrites the settings that the record stores. Returns the shape if reading had to stop at it.
std::optional<UnsupportedEmitShape> ReadParticleModules(RuvoStream& stream, runtime::ParticleSettings& settings);

/// The settings of a particle system's renderer. Values that the render mode does not store keep their defaults.
struct ParticleRendererRecord {
    using Renderer = runtime::ParticleRenderer;

    void Read(RuvoStream& stream);
    /// Applies everything but the mesh.
    void Apply(Renderer& renderer) const;
    bool NeedsMesh() const { return rendererEnable && renderMode == Renderer::Mode::Mesh; }
    /// The built-in mesh called `meshName`. Logs and returns null if there is none.
    runtime::Mesh* FindPrimitive(const runtime::ParticleSystem& system) const;
    /// Logs that `shootModelResID` names no mesh.
    void LogMissingMesh(const runtime::ParticleSystem& system) const;

    bool rendererEnable = false;
    Renderer::Mode renderMode{};
    std::string meshName;
    int32_t shootModelResID = 0;
    Renderer::Alignment renderAlignment{};
    float normalDirection = 1, minParticleSize = 0, maxParticleSize = 0.5f;
    float cameraVelocityScale = 0, lengthScale = 2, velocityScale = 0;
    Renderer::Sort sortMode{};
    float sortingFudge = 0;
    runtime::Vec3 pivot;
};

/// The material of a particle system.
struct ParticleMaterialRecord {
    void Read(RuvoStream& stream);
    /// Logs and returns null if the shader table does not have `shaderid`.
    runtime::Shader* FindShader() const;
    /// Creates a material with the name and the shader. The caller must destroy it.
    runtime::Material* NewMaterial() const;
    /// Sets the texture, the tint and the multiplier. A missing texture is logged and left out.
    void Apply(runtime::Material& material, const RelatedResources* resources) const;

    std::string matName, shaderName;
    int32_t shaderid = 0;
    bool bUseTexture = false;
    std::string texName;
    int32_t texResID = 0;
    runtime::Vec2 mainTextureOffset, mainTextureScale;
    runtime::Vec4 matBaseColor;
    float matMutiplier = 0;
};

/// The names of the system's node and its ancestors, from the root down and joined by "/". It is used in messages.
std::string GetPSPath(const runtime::ParticleSystem& system);

}  // namespace LightQz
