/*
 * Draws a sprite through a node and a four-vertex mesh of its own, with a material shared by all
 * single sprites of the same texture. The constructor fills the mesh, attaches it to a new node on
 * the manager's layer and then registers the sprite under the node's id. `Destroy` takes the
 * sprite off the register and destroys node and mesh, but leaves the material to the pool. Changes
 * to the rectangle or the opacity go straight into the mesh, with no separate update step.
 */
#include "scene/world2d/merged/SceneSingleObject.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "runtime/core/Required.h"
#include "scene/world2d/SceneLayer2D.h"
#include "scene/world2d/SortingLayer2D.h"
#include "scene/world2d/merged/SceneMergedManager.h"

namespace LightQz {

runtime::Material* SceneSinglePool::GetMaterial(runtime::Texture& texture) {
    // A new texture id adds an empty entry here, which is filled below through the reference.
    // Later sprites of that texture get the same material, so a change to it shows on all of them.
    runtime::Ref<runtime::Material>& material = m_map[texture.Id()];
    if (!material) {
        material = SceneMergedObjectFactory().CreateBaseMaterial();
        material->SetMainTexture(&texture);
        material->SetName(texture.Name());
    }
    return material.Get();
}

void SceneSinglePool::Destroy() {
    // The map is left empty, so a second call does nothing and a later `GetMaterial` starts
    // afresh.
    for (const auto& [id, material] : std::exchange(m_map, {})) {
        runtime::Destroy(material.Get());
    }
}

SceneSingleObject::SceneSingleObject(runtime::Texture& texture, runtime::Rect source)
    : m_manager(&runtime::Required(s_root)),
      m_mergedMesh(runtime::Make<runtime::Mesh>()),
      m_textureSize{static_cast<float>(texture.Width()), static_cast<float>(texture.Height())} {
    // The positions come first, because the normals and triangles set below belong to these four
    // vertices.
    SetUVRect(source);
    SetAlpha(m_alpha);
    m_mergedMesh->SetNormals(std::vector<runtime::Vec3>(SpriteQuad::kVertices, SpriteQuad::kNormal));
    m_mergedMesh->SetTriangles(std::vector<uint32_t>(SpriteQuad::kTriangles.begin(), SpriteQuad::kTriangles.end()));
    m_mergedMesh->SetBounds({.center = {}, .extents = {source.width / 2, source.height / 2, 0}});

    m_innerObject = runtime::Node::Create();
    // The id is copied because `Destroy` needs it to unregister, even if unloading the map has
    // already destroyed the node.
    m_instanceId = m_innerObject->Id();
    m_innerObject->Add<runtime::MeshFilter>()->SetSharedMesh(m_mergedMesh.Get());
    m_innerObject->Add<runtime::MeshRenderer>()->SetSharedMaterial(m_manager->SinglePool().GetMaterial(texture));
    m_group = m_innerObject->Add<runtime::SortingGroup>();
    m_manager->Layer().SetOther(*m_innerObject);
    // The manager uses the id as its key, so the sprite can register only after the id has been
    // stored.
    m_manager->__Internal_AddSingleObject(*this);
    SetLayer(m_layer);
}

void SceneSingleObject::Destroy() {
    // The pointer is cleared before the call, so a later `Destroy`, such as the destructor's, does
    // not reach for a manager that may be gone.
    if (SceneMergedManager* manager = std::exchange(m_manager, nullptr)) {
        manager->__Internal_RemoveSingleObject(*this);
    }
    runtime::Destroy(m_innerObject.Get());
    runtime::Destroy(m_mergedMesh.Get());
}

void SceneSingleObject::Setname(std::optional<std::string> value) {
    if (m_innerObject) {
        m_innerObject->SetName(value.value_or(""));
    }
}

void SceneSingleObject::SetLayer(eSortingLayer layer) {
    m_layer = layer;
    if (m_group) {
        SortingLayer2D::GetSortingLayer(layer).SetSortingGroup(*m_group);
    }
}

void SceneSingleObject::SetOrder(int32_t order) {
    m_order = order;
    if (m_group) {
        m_group->sortingOrder = order;
    }
}

// The rectangle sets both the size and the texture coordinates. With a texture of 256 by 128 and a
// source of x 64, y 32, width 128 and height 64, both u and v run from 0.25 to 0.75.
void SceneSingleObject::SetUVRect(runtime::Rect source) {
    m_quad.source = source;
    if (!m_mergedMesh) {
        return;
    }
    const std::span<runtime::Vec3> positions = m_mergedMesh->EditPositions(SpriteQuad::kVertices);
    for (uint32_t corner = 0; corner < SpriteQuad::kVertices; ++corner) {
        positions[corner] = m_quad.Position(corner);
    }
    const std::span<runtime::Vec4> uvs = m_mergedMesh->EditUvs(0, SpriteQuad::kVertices, 3);
    for (uint32_t corner = 0; corner < SpriteQuad::kVertices; ++corner) {
        uvs[corner] = m_quad.Uv(corner, m_textureSize);
    }
}

// The opacity goes into the sprite's own vertices, because the material is shared with other
// sprites. A value of -0.2 is stored as 0.
void SceneSingleObject::SetAlpha(float alpha) {
    m_alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (m_mergedMesh) {
        std::ranges::fill(m_mergedMesh->EditUvs(1, SpriteQuad::kVertices, 2), runtime::Vec4{m_alpha, 0, 0, 0});
    }
}

runtime::Bounds SceneSingleObject::GetBounds() const {
    // Unlike the setters, this needs the node and throws without it.
    const runtime::Transform& placement = runtime::Required(transform());
    const runtime::Vec2 half = m_quad.Size() * 0.5f;
    return {.center = placement.LocalPosition(),
            .extents = runtime::Scale(runtime::Vec3{half.x, half.y, 0}, placement.LocalScale())};
}

}  // namespace LightQz
