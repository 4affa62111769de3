#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "runtime/graphics/Mesh.h"

namespace LightQz {

/// Owns one runtime mesh. Subclasses fill it in `InitData` and are created by `MakeMeshEx`. The owner must call
/// `DestroyMesh`; the inherited `Destroy` leaves the mesh alive. A `MeshEx` cannot be cloned.
class MeshEx : public LeakTracker {
public:
    /// Creates the mesh and calls `InitData`. `MakeMeshEx` calls it once.
    void Init();

    /// Reads null after `DestroyMesh`.
    const runtime::Ref<runtime::Mesh>& Mesh() const { return m_Mesh; }
    /// Does not destroy the previous mesh.
    void SetMesh(runtime::Mesh* value) { m_Mesh = value; }

    // The mesh's channels. They may be set in any order, and their lengths are not compared.
    void SetVertices(std::vector<runtime::Vec3> vertices) { m_Mesh->SetPositions(std::move(vertices)); }
    const std::vector<runtime::Vec3>& GetVertices() const { return m_Mesh->Positions(); }
    void SetTriangles(std::vector<uint32_t> triangles) { m_Mesh->SetTriangles(std::move(triangles)); }
    const std::vector<uint32_t>& GetTriangles() const { return m_Mesh->Triangles(); }
    void SetNormals(std::vector<runtime::Vec3> normals) { m_Mesh->SetNormals(std::move(normals)); }
    const std::vector<runtime::Vec3>& GetNormals() const { return m_Mesh->Normals(); }
    void SetTangents(std::vector<runtime::Vec4> tangents) { m_Mesh->SetTangents(std::move(tangents)); }
    const std::vector<runtime::Vec4>& GetTangents() const { return m_Mesh->Tangents(); }
    void SetUVs(const std::vector<runtime::Vec2>& uvs) { m_Mesh->SetUvs(0, uvs); }
    std::vector<runtime::Vec2> GetUVs() const { return UvSet(0); }
    void SetUV2s(const std::vector<runtime::Vec2>& uvs) { m_Mesh->SetUvs(1, uvs); }
    std::vector<runtime::Vec2> GetUV2s() const { return UvSet(1); }
    void SetUV3s(const std::vector<runtime::Vec2>& uvs) { m_Mesh->SetUvs(2, uvs); }
    std::vector<runtime::Vec2> GetUV3() const { return UvSet(2); }

    /// Always misses.
    bool RayTest(runtime::Vec3 /*vPoint*/, runtime::Vec3 /*vDir*/) const { return false; }

    /// Destroys the runtime mesh immediately.
    void DestroyMesh();

protected:
    /// Fills the new mesh. Every concrete kind overrides it.
    virtual void InitData();

private:
    std::vector<runtime::Vec2> UvSet(int set) const;

    runtime::Ref<runtime::Mesh> m_Mesh;
};

template <class Kind, class... Arguments>
std::unique_ptr<Kind> MakeMeshEx(Arguments&&... arguments) {
    auto mesh = std::make_unique<Kind>(std::forward<Arguments>(arguments)...);
    mesh->Init();
    return mesh;
}

}  // namespace LightQz
