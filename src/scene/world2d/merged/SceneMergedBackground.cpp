/*
 * Packs many sprites of one texture into a single mesh, drawn by one renderer with one material.
 * Each quad writes its corners into its own stretch of the background's vertex arrays, and
 * `Update` passes these arrays to the mesh. Free quads wait as indices in a queue: creating takes
 * from the front, destroying appends to the back, and an empty queue makes the mesh grow. Quads in
 * use keep their index and address throughout, so a lent reference survives growth.
 */
#include "scene/world2d/merged/SceneMergedBackground.h"

#include <algorithm>
#include <utility>

#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "runtime/graphics/Texture.h"
#include "scene/core/BlockLists.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;

// Quads ---------------------------------------------------------------------------------------------------------------

void SceneMergedObject2D::Active(Vec2 position, Vec2 scale, runtime::Quat rotation, runtime::Rect source, float alpha) {
    // These are plain stores, because `SetSourceRect` below ends by computing the corners from
    // them.
    m_position = position;
    m_scale = scale;
    m_rotation = rotation;
    m_enable = true;
    SetAlpha(alpha);
    SetSourceRect(source);
}

// A quad that is not in use keeps its triangles in the mesh. With a scale of zero all four corners
// fall on the origin, so the triangles have no area and draw nothing.
void SceneMergedObject2D::Clear() {
    m_position = m_scale = {};
    m_enable = false;
    SetAlpha(0);
    ApplyTransform();
}

// The background both clears the quad and queues its index. `Clear` alone would not make the quad
// available again.
void SceneMergedObject2D::Destroy() {
    m_parent.DestroyObject(m_index);
}

// The rectangle decides the quad's size as well as its texture coordinates, so the corners are
// recomputed too. With a texture of 200 by 100 and a source of x 50, y 0, width 100 and height 50,
// u runs from 0.25 to 0.75 and v from 0 to 0.5.
void SceneMergedObject2D::SetSourceRect(runtime::Rect source) {
    m_quad.source = source;
    for (uint32_t corner = 0; corner < SpriteQuad::kVertices; ++corner) {
        m_parent.m_merged_uv[Vertex(corner)] = m_quad.Uv(corner, m_parent.m_textureSize);
    }
    ApplyTransform();
}

void SceneMergedObject2D::SetPosition(Vec2 position) {
    m_position = position;
    ApplyTransform();
}

void SceneMergedObject2D::SetScale(Vec2 scale) {
    m_scale = scale;
    ApplyTransform();
}

void SceneMergedObject2D::SetRotation(runtime::Quat rotation) {
    m_rotation = rotation;
    ApplyTransform();
}

// Opacity is stored per vertex because all quads share one material. Values outside 0 to 1 are
// clamped, so 1.5 is stored as 1.
void SceneMergedObject2D::SetAlpha(float alpha) {
    for (uint32_t corner = 0; corner < SpriteQuad::kVertices; ++corner) {
        m_parent.m_merged_uv2[Vertex(corner)].x = std::clamp(alpha, 0.0f, 1.0f);
    }
}

// Corner 2 of quad 3 is written to entry 4 * 3 + 2 = 14. The corners have z = 0, so the zero z
// scale loses nothing.
void SceneMergedObject2D::ApplyTransform() {
    const runtime::Mat4 matrix = runtime::Trs({m_position.x, m_position.y, 0}, m_rotation, {m_scale.x, m_scale.y, 0});
    for (uint32_t corner = 0; corner < SpriteQuad::kVertices; ++corner) {
        m_parent.m_merged_vertices[Vertex(corner)] = matrix.AffinePoint(m_quad.Position(corner));
    }
}

// A quad of 2 by 1 world units with a scale of (3, 1) has extents of (3, 0.5).
runtime::Bounds SceneMergedObject2D::GetBounds() const {
    const Vec2 half = m_quad.Size() * 0.5f;
    return {.center = {m_position.x, m_position.y, 0}, .extents = {half.x * m_scale.x, half.y * m_scale.y, 0}};
}

std::unique_ptr<SceneMergedObject2D> SceneMergedObjectFactory::CreateObject(int32_t index,
                                                                            SceneMergedBackground& background) const {
    return std::make_unique<SceneMergedObject2D>(index, background);
}

// `SceneSinglePool` calls this on a default factory too, once for each texture it meets.
runtime::Material* SceneMergedObjectFactory::CreateBaseMaterial() const {
    return runtime::Make<runtime::Material>(ShaderManager::Inst->GetShader(ShaderIds::SHADER_BOLOBO_MERGED));
}

// The background ------------------------------------------------------------------------------------------------------

SceneMergedBackground::SceneMergedBackground(int32_t width, int32_t height,
                                             std::unique_ptr<SceneMergedObjectFactory> factory)
    : m_merged_object_factory(factory != nullptr ? std::move(factory) : std::make_unique<SceneMergedObjectFactory>()),
      m_innerMaterial(m_merged_object_factory->CreateBaseMaterial()),
      m_mergedMesh(runtime::Make<runtime::Mesh>()) {
    // Centre and extents are both half the size, so the bounds reach from the origin to the full
    // size: 100 by 40 gives 0 to 100 and 0 to 40.
    constexpr std::size_t kFirstCapacity = 256;
    const Vec3 half{static_cast<float>(width) / 2, static_cast<float>(height) / 2, 0};
    m_mergedMesh->SetBounds({.center = half, .extents = half});
    Grow(kFirstCapacity);

    m_scenenode = runtime::Node::Create("MergedBackground");
    m_scenenode->Add<runtime::MeshFilter>()->SetSharedMesh(m_mergedMesh.Get());
    m_scenenode->Add<runtime::MeshRenderer>()->SetSharedMaterial(m_innerMaterial.Get());
}

SceneMergedBackground::~SceneMergedBackground() {
    runtime::Destroy(m_scenenode.Get());
    runtime::Destroy(m_mergedMesh.Get());
    runtime::Destroy(m_innerMaterial.Get());
}

// Existing entries keep their place, since the arrays are only extended at the end. The triangles
// are built anew for all quads.
void SceneMergedBackground::Grow(std::size_t capacity) {
    const std::size_t vertexCount = capacity * SpriteQuad::kVertices;
    m_merged_vertices.resize(vertexCount);
    m_merged_uv.resize(vertexCount);
    m_merged_uv2.resize(vertexCount, {1, 0, 0, 0});
    // The triangles refer to vertices up to `vertexCount - 1`, so the longer position array must
    // reach the mesh before them.
    Update();
    m_mergedMesh->SetNormals(std::vector<Vec3>(vertexCount, SpriteQuad::kNormal));
    std::vector<uint32_t> triangles;
    // The second quad starts at vertex 4 and gets the triangles 4, 5, 6 and 5, 4, 7.
    for (uint32_t first = 0; first < vertexCount; first += SpriteQuad::kVertices) {
        for (const uint32_t corner : SpriteQuad::kTriangles) {
            triangles.push_back(first + corner);
        }
    }
    m_mergedMesh->SetTriangles(std::move(triangles));

    // Only the added quads are created and queued. Going from 256 to 512 appends the indices 256
    // to 511.
    while (m_merged_object.size() < capacity) {
        const auto index = static_cast<int32_t>(m_merged_object.size());
        m_merged_object.push_back(m_merged_object_factory->CreateObject(index, *this));
        m_useableIndecies.push_back(index);
    }
}

void SceneMergedBackground::SetParent(runtime::Node* parent) {
    if (m_scenenode) {
        m_scenenode->SetParent(parent, runtime::Keep::World);
    }
}

void SceneMergedBackground::SetMergedTexture(runtime::Texture& texture) {
    m_innerMaterial->SetMainTexture(&texture);
    m_textureSize = {static_cast<float>(texture.Width()), static_cast<float>(texture.Height())};
}

SceneMergedObject2D& SceneMergedBackground::CreateObject(runtime::Rect source) {
    if (m_useableIndecies.empty()) {
        // Growth happens only when every quad is lent out, and it leaves as many free quads as
        // there were in use.
        Grow(2 * m_merged_object.size());
    }
    SceneMergedObject2D& quad = *m_merged_object[m_useableIndecies.front()];
    m_useableIndecies.pop_front();
    quad.Active({0, 0}, {1, 1}, runtime::kNoRotation, source, 1);
    return quad;
}

void SceneMergedBackground::DestroyObject(int32_t index) {
    const auto* quad = ElementOrNull(m_merged_object, index);
    // Without the check of `Enable`, destroying a quad twice would queue its index twice, and two
    // users would later share the quad.
    if (quad != nullptr && (*quad)->Enable()) {
        (*quad)->Clear();
        m_useableIndecies.push_back(index);
    }
}

// Quads that are not in use are skipped by `DestroyObject`, so they are not queued a second time.
void SceneMergedBackground::Clear() {
    for (const std::unique_ptr<SceneMergedObject2D>& quad : m_merged_object) {
        DestroyObject(quad->Index());
    }
}

// The arrays are passed whole, so one call after a batch of changes is enough.
void SceneMergedBackground::Update() {
    m_mergedMesh->SetPositions(m_merged_vertices);
    m_mergedMesh->SetUvs(0, m_merged_uv, 3);
    m_mergedMesh->SetUvs(1, m_merged_uv2, 2);
}

}  // namespace LightQz
