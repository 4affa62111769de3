#pragma once

#include <memory>

#include "runtime/graphics/Renderer.h"

namespace runtime {

class ParticleSystem;
namespace particles {
class MeshBuilder;
}

/// Draws all particles of the system on its node in one draw call, facing the camera that is rendering.
class ParticleRenderer final : public Renderer {
public:
    /// A stretched particle trails behind its position along its velocity, with the left edge of the texture in front.
    /// Horizontal billboards lie flat, and vertical ones stand upright.
    enum class Mode : int32_t { Billboard, Stretch, HorizontalBillboard, VerticalBillboard, Mesh, None };
    /// The axes of billboards and meshes: those of the camera, the world or the node, or with z pointing away from the
    /// camera's position or along the velocity.
    enum class Alignment : int32_t { View, World, Local, Facing, Velocity };
    enum class Sort : int32_t { None, Distance, OldestInFront, YoungestInFront };

    ParticleRenderer();
    ~ParticleRenderer() override;

    Mode renderMode = Mode::Billboard;
    Alignment alignment = Alignment::View;
    /// The shape of each particle in the mode `Mesh`. Particles are built on the CPU, so the mesh keeps its CPU copy.
    runtime::Mesh* ParticleMesh() const { return particleMesh_.Get(); }
    void SetParticleMesh(runtime::Mesh* mesh);
    /// For lit materials: at 1 the normals of a billboard face the viewer, and at 0 they point to its corners.
    float normalDirection = 1;
    float minParticleSize = 0, maxParticleSize = 0.5f;  // Fractions of the viewport's width. They ignore meshes.
    // A stretched particle is as long as its size x `lengthScale` + its speed x `velocityScale`. The camera's velocity
    // x `cameraVelocityScale` is subtracted from the particle's.
    float cameraVelocityScale = 0, lengthScale = 2, velocityScale = 0;
    Sort sortMode = Sort::None;
    Vec3 pivot;  // Moves each particle away from the point that it turns about, in multiples of its size.
    /// Passes the x of the custom data to the shader, as the z of the first uv set. The particle shader dissolves by
    /// it.
    bool streamsCustomData = false;

    /// The mesh is in world space. Outside a render it is built for the main camera, or is null if there is none.
    runtime::Mesh* MeshToDraw() override;
    Mat4 DrawMatrix() const override { return kIdentity; }
    static void Describe(TypeInfo<ParticleRenderer>& type);

protected:
    /// The box around the centres of the particles.
    Bounds LocalBounds() const override;
    void FillDrawItem(DrawItem& item) override;
    void OnNodeDestroyed() override;

private:
    Ref<runtime::Mesh> particleMesh_;
    const ParticleSystem* System() const;

    mutable Ref<ParticleSystem> system_;
    const std::unique_ptr<particles::MeshBuilder> builder_;
    Ref<runtime::Mesh> built_;
};

void Describe(TypeInfo<ParticleRenderer::Mode>& type);
void Describe(TypeInfo<ParticleRenderer::Alignment>& type);
void Describe(TypeInfo<ParticleRenderer::Sort>& type);
extern template const Type& TypeOf<ParticleRenderer>();

}  // namespace runtime
