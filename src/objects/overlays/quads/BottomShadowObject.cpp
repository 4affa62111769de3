/*
 * Draws shadows as squares of one mesh, each with its own entry in an offset array. Building waits
 * for a texture and for either the editor display or a loaded scene, so `SetText` and later
 * `Update` calls keep trying `Fresh` until the node is built. From then on `Update` writes the
 * given slots into the array, uploads it whole and sets the node's height.
 */
#include "objects/overlays/quads/BottomShadowObject.h"

#include "components/collision/world/PhysicsWorld.h"
#include "data/shader/ShaderIds.h"
#include "kernel/config/GlobalConfig.h"

namespace LightQz {

void BottomShadowQuad::InitQuad() {
    m_bHasUV = m_bHasColor = false;
    m_vOffset = Array<runtime::Vec4>(m_iRectCount);
    constexpr runtime::Vec2 kCorners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    std::vector<runtime::Vec3> vertices;
    std::vector<runtime::Vec2> uvs;
    std::vector<uint32_t> triangles;
    for (int32_t square = 0; square < m_iRectCount; ++square) {
        const auto first = static_cast<uint32_t>(vertices.size());
        for (const runtime::Vec2 uv : kCorners) {
            // The y is the number of the square and not a height: corner (0, 0) of square 2
            // becomes (-0.5, 2, 0.5).
            vertices.push_back({uv.x - 0.5f, static_cast<float>(square), 0.5f - uv.y});
            uvs.push_back(uv);
        }
        // Square 1 starts at vertex 4 and gives 4, 5, 6 and 4, 6, 7.
        triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    SetVertices(std::move(vertices));
    SetTriangles(std::move(triangles));
    SetUVs(uvs);
}

void BottomShadowObject::SetText(runtime::Texture* texture) {
    m_texture = texture;
    Fresh();
}

void BottomShadowObject::Fresh() {
    if (m_node.IsBuilt() || !m_texture ||
        !(GlobalConfig::s_IsDisplayEditor || PhysicsWorld::IsCurActiveSceneLoaded())) {
        return;
    }
    auto mesh = MakeMeshEx<BottomShadowQuad>(kMaxCount);
    // The pointer is read first because the mesh is then moved into `Build`.
    m_geometry = mesh.get();
    m_node.Build(std::move(mesh), ShaderIds::SHADE_BOTTOM_SHADOW);
    m_node.GetMaterial().SetMainTexture(m_texture.Get());
    UploadPositions();
    constexpr float kSize = 10 * S_BOTTON_SHADOW_BOUND_SIZE;
    m_node.Option().SetVisibleBoundMinMax(std::nullopt, {}, {kSize, kSize, kSize});
}

void BottomShadowObject::UploadPositions() {
    m_node.GetMaterial().Values().SetVectors(OverlayNode::PosOffsetId(), m_geometry->GetQuadOffset());
}

void BottomShadowObject::Update(std::span<CombinePlaneInfo* const> slots) {
    if (!m_visible || !m_texture) {
        return;
    }
    Fresh();
    if (m_node.IsBuilt()) {
        for (const CombinePlaneInfo* slot : slots) {
            // `m_iIndex` must be a valid place in the offset array. Squares without a slot in this
            // call keep their last offset.
            m_geometry->GetQuadOffset()[slot->m_iIndex] = slot->m_vertex;
        }
        UploadPositions();
    }
    // The ground is asked for its height only while a scene is loaded. The editor display can run
    // without one and then uses the configured height.
    const float height = PhysicsWorld::IsCurActiveSceneLoaded()
                             ? PhysicsWorld::TryGetHeight(eWorldType::eTrueWorld, 0, 0)
                             : GlobalConfig::s_DefaultShadowHeight;
    m_node.GetNode().Transform().SetPosition({0, height, 0});
}

}  // namespace LightQz
