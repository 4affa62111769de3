#pragma once

#include <vector>

#include "runtime/particles/Placement.h"
#include "runtime/particles/Simulation.h"

namespace runtime::particles {

/// Writes the particles of a simulation into the mesh of a `ParticleRenderer`, which owns the builder.
class MeshBuilder {
public:
    /// Mesh particles are drawn only as long as their vertices and indexes together stay within this number.
    static constexpr std::size_t kMostMeshElements = 1000000;

    /// `target` must be the same mesh in every call. Returns false if there is nothing to draw.
    bool Build(const ParticleRenderer& renderer, const Simulation& simulation, const Placement& placement,
               Mesh& target);

private:
    /// The particle's index with the key by which it is sorted.
    struct Entry {
        float key;
        uint32_t index;
    };

    void Sort(ParticleRenderer::Sort mode, const Simulation& simulation, const Placement& placement);
    /// The index of the particle that is drawn at this position.
    std::size_t IndexAt(std::size_t position) const { return order_.empty() ? position : order_[position].index; }
    void BuildQuads(const ParticleRenderer& renderer, const Simulation& simulation, const Placement& placement,
                    Mesh& target);
    /// Writes the positions and colours.
    template <class FrameOf>
    void WriteQuads(const Simulation& simulation, const FrameOf& frameOf, Mesh& target);
    void WriteQuadUvs(const ParticleRenderer& renderer, const Simulation& simulation, Mesh& target);
    void WriteQuadTriangles(std::size_t count, Mesh& target);
    bool BuildMeshes(const ParticleRenderer& renderer, const Simulation& simulation, const Placement& placement,
                     Mesh& target);

    std::vector<Entry> order_;  // Empty if the particles are drawn in the order of their birth.
    // The numbers of quads whose triangles and whole-texture uvs are already in the mesh and need not be written again.
    std::size_t quadsWithTriangles_ = 0;
    std::size_t quadsWithPlainUvs_ = 0;

    // Each channel is filled here and then swapped with that of the mesh, which uploads it only if it differs.
    std::vector<Vec3> positions_;
    std::vector<Vec3> normals_;
    std::vector<Color> colors_;
    std::vector<Vec4> uvs_;
    std::vector<uint32_t> triangles_;
};

}  // namespace runtime::particles
