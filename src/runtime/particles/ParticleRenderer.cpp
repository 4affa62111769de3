/*
 * Rebuilds the live particles of the system on the same node as one world-space mesh whenever the
 * mesh to draw is asked for. MeshToDraw hands the system's simulation, a Placement for the current
 * camera and a reused mesh to the builder. FillDrawItem then adds the tile counts to the property
 * overrides if custom data is streamed. The Describe functions register the enumerations and
 * settings by name.
 */
#include "runtime/particles/ParticleRenderer.h"

#include "runtime/graphics/Camera.h"
#include "runtime/graphics/DrawItem.h"
#include "runtime/particles/MeshBuilder.h"
#include "runtime/particles/ParticleSystem.h"
#include "runtime/particles/TextureSheet.h"

namespace runtime {

template const Type& TypeOf<ParticleRenderer>();
static const Described<ParticleRenderer> describedParticleRenderer;

ParticleRenderer::ParticleRenderer() : builder_(std::make_unique<particles::MeshBuilder>()) {}

// Defined here, where MeshBuilder is complete: the header only declares it, and the unique_ptr
// needs the full type to delete it.
ParticleRenderer::~ParticleRenderer() = default;

// The lookup is repeated until it finds a system, so one that is added after the renderer is still
// picked up. The cache is mutable so that the const LocalBounds can fill it too.
const ParticleSystem* ParticleRenderer::System() const {
    if (!system_) {
        system_ = GetNode().Get<ParticleSystem>();
    }
    return system_.Get();
}

Mesh* ParticleRenderer::MeshToDraw() {
    const ParticleSystem* system = System();
    if (system == nullptr || system->ParticleCount() == 0 || renderMode == Mode::None) {
        return nullptr;
    }
    const Camera* camera = Camera::Rendering() != nullptr ? Camera::Rendering() : Camera::Main();
    if (camera == nullptr) {
        return nullptr;
    }
    // Created on the first call that has particles and a camera, and refilled by later calls.
    if (!built_) {
        built_ = Make<Mesh>();
        built_->SetName("Particles");
    }
    const particles::Placement placement(*this, system->Settings(), *camera);
    return builder_->Build(*this, *system->simulation_, placement, *built_) ? built_.Get() : nullptr;
}

Bounds ParticleRenderer::LocalBounds() const {
    const ParticleSystem* system = System();
    if (system == nullptr || system->ParticleCount() == 0) {
        return {Transform().Position(), {}};
    }
    const particles::EmitterPose pose(Transform(), system->Settings().main);
    // PositionBounds is in the simulation space, so it goes through the same kind of pose that
    // places the particles.
    return Transformed(pose.toWorld, system->simulation_->PositionBounds());
}

void ParticleRenderer::FillDrawItem(DrawItem& item) {
    Renderer::FillDrawItem(item);
    if (item.mesh == nullptr) {
        return;
    }
    // Dissolving is switched on for this renderer only, because other meshes may share the material.
    static const int32_t dissolveTiles = Shader::Id("_DissolveTiles");
    const PropertyBlock* block = GetPropertyBlock();
    if (streamsCustomData) {
        const Vec2 tiles = particles::TileCounts(System()->Settings().textureSheet);
        Overrides().SetVector(dissolveTiles, {tiles.x, tiles.y, 0, 0});
    } else if (block != nullptr && block->Find(dissolveTiles) != nullptr) {
        // Zero replaces tile counts that were written while streaming was on. It is written only
        // if the block already holds the property, so that a renderer without it gets no needless
        // override.
        Overrides().SetVector(dissolveTiles, {});
    }
    // Read again because the block above was fetched before the overrides were written.
    item.overrides = GetPropertyBlock();
}

void ParticleRenderer::OnNodeDestroyed() {
    // Only the mesh made by this renderer is destroyed. The particle mesh was passed in, and
    // others may use it.
    Destroy(built_.Get());
}

void Describe(TypeInfo<ParticleRenderer::Mode>& type) {
    using enum ParticleRenderer::Mode;
    type.Name("NativeEngine.ParticleRenderMode")
        .Value("Billboard", Billboard)
        .Value("Stretch", Stretch)
        .Value("HorizontalBillboard", HorizontalBillboard)
        .Value("VerticalBillboard", VerticalBillboard)
        .Value("Mesh", Mesh)
        .Value("None", None);
}

void Describe(TypeInfo<ParticleRenderer::Alignment>& type) {
    using enum ParticleRenderer::Alignment;
    type.Name("NativeEngine.ParticleAlignment")
        .Value("View", View)
        .Value("World", World)
        .Value("Local", Local)
        .Value("Facing", Facing)
        .Value("Velocity", Velocity);
}

void Describe(TypeInfo<ParticleRenderer::Sort>& type) {
    using enum ParticleRenderer::Sort;
    type.Name("NativeEngine.ParticleSortMode")
        .Value("None", None)
        .Value("Distance", Distance)
        .Value("OldestInFront", OldestInFront)
        .Value("YoungestInFront", YoungestInFront);
}

void ParticleRenderer::SetParticleMesh(runtime::Mesh* mesh) {
    particleMesh_ = mesh;
    if (mesh != nullptr) {
        mesh->KeepCpuCopy();
    }
}

void ParticleRenderer::Describe(TypeInfo<ParticleRenderer>& type) {
    // The registered names are separate from the C++ names: the class appears as
    // ParticleSystemRenderer, and particleMesh_ as mesh.
    type.Name("NativeEngine.ParticleSystemRenderer")
        .Base<Renderer>()
        .Field("renderMode", &ParticleRenderer::renderMode)
        .Field("alignment", &ParticleRenderer::alignment)
        .Field("mesh", &ParticleRenderer::particleMesh_)
        .Field("normalDirection", &ParticleRenderer::normalDirection)
        .Field("minParticleSize", &ParticleRenderer::minParticleSize)
        .Field("maxParticleSize", &ParticleRenderer::maxParticleSize)
        .Field("cameraVelocityScale", &ParticleRenderer::cameraVelocityScale)
        .Field("lengthScale", &ParticleRenderer::lengthScale)
        .Field("velocityScale", &ParticleRenderer::velocityScale)
        .Field("sortMode", &ParticleRenderer::sortMode)
        .Field("pivot", &ParticleRenderer::pivot)
        .Field("streamsCustomData", &ParticleRenderer::streamsCustomData);
}

}  // namespace runtime
