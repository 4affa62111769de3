/*
 * Turns the live particles into vertex channels and triangles, either as one camera-dependent quad
 * per particle or as copies of a source mesh. Sorting comes first and fixes the draw order, which
 * later steps read through `IndexAt`. Both paths fill member buffers and move them into the
 * target. Quads also reuse triangles and plain uvs from earlier calls, tracked by two counters
 * that are valid only while the target stays the same mesh and other writers reset them.
 */
#include "runtime/particles/MeshBuilder.h"

#include <algorithm>
#include <cstring>

#include "runtime/particles/TextureSheet.h"

namespace runtime::particles {
namespace {

/// The texture coordinates of a quad's vertices.
constexpr Vec2 kQuadCorners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
// Both triangles share the diagonal from corner 0 to corner 2. The order of the corners must match
// `kQuadCorners` and the points that `WriteQuads` passes to `WriteCorners`.
constexpr uint32_t kQuadIndexes[] = {0, 1, 2, 0, 2, 3};

/// Maps the texture coordinates of one particle's vertices into its tile. The z of the result is the custom value, and
/// the w selects the dissolve pattern.
class UvMapping {
public:
    UvMapping(const ParticleRenderer& renderer, const Simulation& simulation, std::size_t index) {
        // The remainder lies between 0 and 255, which a float holds exactly. A full 32-bit seed
        // would lose its low bits.
        constexpr uint32_t kDissolvePatterns = 256;
        const uint32_t seed = simulation.Looks()[index].seed;
        if (const TextureSheetModule& sheet = simulation.Settings().textureSheet; sheet.enabled) {
            tile_ = TileOf(sheet, simulation.Motions()[index].Life(), seed);
        }
        if (renderer.streamsCustomData) {
            custom_ = {Bounded(simulation.CustomData()[index].x), static_cast<float>(seed % kDissolvePatterns)};
        }
    }
    Vec4 Map(float u, float v) const {
        return {tile_.x + u * tile_.width, tile_.y + v * tile_.height, custom_.x, custom_.y};
    }

private:
    // Without a texture sheet the tile is the whole texture, so `Map` returns u and v unchanged.
    Rect tile_{0, 0, 1, 1};
    Vec2 custom_;
};

/// Stores the x, y and z of four points. Each of the first three also overwrites a part of the next one, which is
/// faster than leaving out its fourth value.
void WriteCorners(const Float4 (&points)[4], Vec3* corners) {
    // The copies must run in ascending order, since each stray fourth float lands in the x of the
    // next corner and is then replaced. The last corner is written without one, because it would
    // spill into the next quad or past the end of the buffer.
    std::memcpy(static_cast<void*>(corners), &points[0], sizeof(Float4));
    std::memcpy(static_cast<void*>(corners + 1), &points[1], sizeof(Float4));
    std::memcpy(static_cast<void*>(corners + 2), &points[2], sizeof(Float4));
    corners[3] = Xyz(points[3]);
}

// A missing material or shader counts as unlit, and then the quads get no normals.
bool IsLit(const Material* material) {
    return material != nullptr && material->Shader() != nullptr &&
           std::ranges::any_of(material->Shader()->Passes(), &ShaderPass::lit);
}

/// Derives the normals from the positions of the quads.
void WriteQuadNormals(float normalDirection, const std::vector<Vec3>& corners, std::vector<Vec3>& normals) {
    normals.resize(corners.size());
    for (std::size_t first = 0; first < corners.size(); first += 4) {
        const Vec3 center = (corners[first] + corners[first + 2]) / 2;
        // A quad with right along +x and up along +y gives (0, 0, -1), the same as the fallback.
        // The fallback is for quads that have collapsed to a line or point and have no cross
        // product.
        const Vec3 front =
            DirectionOr(Cross(corners[first + 1] - corners[first], corners[first + 3] - corners[first]), {0, 0, -1});
        for (std::size_t i = first; i < first + 4; ++i) {
            // A `normalDirection` of 1 gives flat normals, and 0 makes them point from the centre
            // to the corners. At 0.5, the lower left corner of a square facing -z gets about
            // (-0.5, -0.5, -0.71), which shades the quad as if it were rounded.
            normals[i] = DirectionOr(Lerp(DirectionOr(corners[i] - center, front), front, normalDirection), front);
        }
    }
}

}  // namespace

bool MeshBuilder::Build(const ParticleRenderer& renderer, const Simulation& simulation, const Placement& placement,
                        Mesh& target) {
    // Both paths look up particles through `order_`, so it must match the current particles before
    // either one runs.
    Sort(renderer.sortMode, simulation, placement);
    if (renderer.renderMode == ParticleRenderer::Mode::Mesh) {
        return BuildMeshes(renderer, simulation, placement, target);
    }
    BuildQuads(renderer, simulation, placement, target);
    return true;
}

void MeshBuilder::Sort(ParticleRenderer::Sort mode, const Simulation& simulation, const Placement& placement) {
    using enum ParticleRenderer::Sort;
    // An empty order makes `IndexAt` return the position itself. Leaving old entries here would
    // keep an outdated order after the mode changes to an unsorted one.
    order_.clear();
    if (mode != Distance && mode != OldestInFront && mode != YoungestInFront) {
        return;
    }
    uint32_t index = 0;
    for (const Simulation::Motion& motion : simulation.Motions()) {
        const float age = motion.Life() * simulation.Looks()[index].lifetime;
        // Small keys are drawn first and end up behind. Depths of 5 and 2 give keys of -5 and -2,
        // so the farther particle comes first. With `OldestInFront` the greatest age comes last.
        const float key = mode == Distance ? -placement.DepthOf(motion.position) : mode == OldestInFront ? age : -age;
        order_.push_back({key, index++});
    }
    // `std::ranges::sort` is not stable, so the index breaks ties. Otherwise particles with equal
    // keys could swap places between frames and flicker.
    std::ranges::sort(order_, [](Entry a, Entry b) { return a.key != b.key ? a.key < b.key : a.index < b.index; });
}

// `frameOf` returns the centre and the full-length axes of one quad. It is a template parameter so
// that the call can be inlined into the loop over all particles.
template <class FrameOf>
[[gnu::flatten]] void MeshBuilder::WriteQuads(const Simulation& simulation, const FrameOf& frameOf, Mesh& target) {
    const std::span<const Simulation::Motion> motions = simulation.Motions();
    const std::span<const Simulation::Look> looks = simulation.Looks();
    positions_.resize(motions.size() * 4);
    colors_.resize(motions.size() * 4);
    Vec3* positions = positions_.data();
    Color* colors = colors_.data();
    for (std::size_t i = 0; i < motions.size(); ++i, positions += 4, colors += 4) {
        const Simulation::Motion motion = motions[IndexAt(i)];
        const Simulation::Look& look = looks[IndexAt(i)];
        const Color color = simulation.ColorOf(motion, look);
        const auto [center, axes] = frameOf(motion, look, simulation.SizeOf(motion, look));
        // These are the half diagonals. A right axis of (2, 0) and an up axis of (0, 4) give (1,
        // 2) and (1, -2), hence the corners (-1, -2), (-1, 2), (1, 2) and (1, -2) around the
        // centre.
        const Float4 rising = (axes.right + axes.up) * 0.5f;
        const Float4 falling = (axes.right - axes.up) * 0.5f;
        WriteCorners({center - rising, center - falling, center + rising, center + falling}, positions);
        colors[0] = colors[1] = colors[2] = colors[3] = color;
    }
    target.SetPositions(std::move(positions_));
    target.SetColors(std::move(colors_));
}

void MeshBuilder::BuildQuads(const ParticleRenderer& renderer, const Simulation& simulation, const Placement& placement,
                             Mesh& target) {
    const auto plainFrame = [&](const Simulation::Motion& motion, const Simulation::Look& look, Float4 size) {
        return placement.OfPlainQuad(motion.position, size, look.rotation.z);
    };
    const auto anyFrame = [&](const Simulation::Motion& motion, const Simulation::Look& look, Float4 size) {
        return placement.OfQuad(motion.position, simulation.VelocityOf(motion, look), size, look.rotation);
    };
    // The choice is made once per build. The plain frame needs neither the velocity nor the
    // rotations about x and y.
    if (placement.IsPlain()) {
        WriteQuads(simulation, plainFrame, target);
    } else {
        WriteQuads(simulation, anyFrame, target);
    }
    WriteQuadUvs(renderer, simulation, target);
    WriteQuadTriangles(simulation.Motions().size(), target);
    if (IsLit(renderer.SharedMaterial())) {
        // The positions are read back from the target, because `WriteQuads` has already moved them
        // out of `positions_`.
        WriteQuadNormals(Within(renderer.normalDirection, 0, 1), target.Positions(), normals_);
        target.SetNormals(std::move(normals_));
    } else {
        target.SetNormals({});
    }
}

void MeshBuilder::WriteQuadUvs(const ParticleRenderer& renderer, const Simulation& simulation, Mesh& target) {
    const std::size_t count = simulation.Motions().size();
    // Plain uvs are the same for every quad, so they depend only on the number of quads and not on
    // the draw order.
    const bool plain = !simulation.Settings().textureSheet.enabled && !renderer.streamsCustomData;
    if (plain && quadsWithPlainUvs_ == count) {
        return;
    }
    const int width = renderer.streamsCustomData ? 4 : 2;
    std::span<Vec4> uvs;
    if (plain) {  // The mesh keeps the uvs of the earlier quads.
        uvs = target.EditUvs(0, count * 4, width);
    } else {
        uvs_.resize(count * 4);
        uvs = uvs_;
    }
    // Growing from 10 to 15 plain quads writes only the last 5. After shrinking to 10 the loop
    // writes nothing, and the counter drops to 10 so that later growth fills the rest again.
    for (std::size_t i = plain ? quadsWithPlainUvs_ : 0; i < count; ++i) {
        const UvMapping mapping(renderer, simulation, IndexAt(i));
        std::ranges::transform(kQuadCorners, &uvs[i * 4], [&mapping](Vec2 uv) { return mapping.Map(uv.x, uv.y); });
    }
    if (!plain) {
        target.SetUvs(0, std::move(uvs_), width);
    }
    // Other uvs have replaced the plain ones, so 0 forces the next plain build to write them all.
    quadsWithPlainUvs_ = plain ? count : 0;
}

void MeshBuilder::WriteQuadTriangles(std::size_t count, Mesh& target) {
    if (quadsWithTriangles_ == count) {
        return;
    }
    const std::span<uint32_t> indexes = target.EditTriangles(count * 6);
    for (std::size_t i = quadsWithTriangles_; i < count; ++i) {
        // Quad 2 starts at vertex 8 and gets the indexes 8, 9, 10, 8, 10, 11. These depend only on
        // its position, so sorting never invalidates them.
        const auto first = static_cast<uint32_t>(i * 4);
        std::ranges::transform(kQuadIndexes, &indexes[i * 6], [first](uint32_t index) { return first + index; });
    }
    quadsWithTriangles_ = count;
}

bool MeshBuilder::BuildMeshes(const ParticleRenderer& renderer, const Simulation& simulation,
                              const Placement& placement, Mesh& target) {
    Mesh* source = renderer.ParticleMesh();
    // The check for triangles also keeps the divisor of `count` below from being zero.
    if (source == nullptr || source->TrianglesToDraw().empty()) {
        return false;
    }
    // The target is about to lose its quad triangles and uvs, so a later quad build must start
    // from nothing. The early return above leaves the target untouched, and the counters stay
    // valid.
    quadsWithTriangles_ = quadsWithPlainUvs_ = 0;
    const std::vector<uint32_t>& triangles = source->TrianglesToDraw();
    const std::size_t vertices = source->Positions().size();
    // A mesh of 24 vertices and 36 indexes allows 1000000 / 60 = 16666 particles. Beyond that, the
    // particles that come last in the draw order are left out.
    const std::size_t count = std::min(simulation.Motions().size(), kMostMeshElements / (vertices + triangles.size()));
    // A source channel is used only if it covers every vertex, since the loop below reads it by
    // vertex index.
    const bool hasNormals = source->Normals().size() >= vertices;
    const bool hasColors = source->Colors().size() >= vertices;
    const bool hasUvs = source->Uvs().size() >= vertices;

    positions_.resize(count * vertices);
    normals_.resize(hasNormals ? count * vertices : 0);
    colors_.resize(count * vertices);
    uvs_.resize(count * vertices);
    triangles_.resize(count * triangles.size());
    Vec3* position = positions_.data();
    Vec3* normal = normals_.data();
    Color* color = colors_.data();
    Vec4* uv = uvs_.data();
    uint32_t* index = triangles_.data();
    for (std::size_t i = 0; i < count; ++i) {
        const Simulation::Motion& motion = simulation.Motions()[IndexAt(i)];
        const Simulation::Look& look = simulation.Looks()[IndexAt(i)];
        const auto [center, axes] = placement.OfMesh(motion.position, simulation.VelocityOf(motion, look),
                                                     simulation.SizeOf(motion, look), look.rotation);
        // These axes keep normals perpendicular under an uneven scale. They point inwards if the particle is mirrored.
        const Vec3 right = Xyz(axes.right), up = Xyz(axes.up), forward = Xyz(axes.forward);
        // With a right axis of length 2 and the others of length 1, the normal axes have lengths
        // 1, 2 and 2. Normals therefore lean away from the stretched direction, and `DirectionOr`
        // restores their length.
        const Placement::Axes normalAxes{Wide(Cross(up, forward)), Wide(Cross(forward, right)), Wide(Cross(right, up))};
        const bool mirrored = Dot(Cross(right, up), forward) < 0;
        const Color tint = simulation.ColorOf(motion, look);
        const UvMapping mapping(renderer, simulation, IndexAt(i));
        for (std::size_t v = 0; v < vertices; ++v) {
            *position++ = Xyz(center + axes.Apply(Wide(source->Positions()[v])));
            *color++ = hasColors ? tint * source->Colors()[v] : tint;
            *uv++ = hasUvs ? mapping.Map(source->Uvs()[v].x, source->Uvs()[v].y) : mapping.Map(0, 0);
            // Mirroring along x leaves the normal axis of x at +x although that side now faces -x.
            // The factor of -1 corrects this for all three axes.
            if (hasNormals) {
                *normal++ = DirectionOr(Xyz(normalAxes.Apply(Wide(source->Normals()[v]))), {0, 1, 0}) *
                            (mirrored ? -1.0f : 1.0f);
            }
        }
        const auto first = static_cast<uint32_t>(i * vertices);
        // Mirroring reverses the winding, so the first two indexes of each triangle are swapped to
        // keep its front side. The number of source indexes must be a multiple of 3.
        for (std::size_t t = 0; t < triangles.size(); t += 3) {
            *index++ = first + triangles[mirrored ? t + 1 : t];
            *index++ = first + triangles[mirrored ? t : t + 1];
            *index++ = first + triangles[t + 2];
        }
    }
    target.SetPositions(std::move(positions_));
    target.SetNormals(std::move(normals_));
    target.SetColors(std::move(colors_));
    target.SetUvs(0, std::move(uvs_), renderer.streamsCustomData ? 4 : 2);
    target.SetTriangles(std::move(triangles_));
    // No particles, or a single mesh above `kMostMeshElements`, gives a count of 0. The target has
    // then been emptied.
    return count > 0;
}

}  // namespace runtime::particles
