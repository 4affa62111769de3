/*
 * Creates the runtime mesh, lets the subclass fill it and destroys it on request.
 */
#include "data/render/MeshEx.h"

#include "kernel/core/EngineErrors.h"

namespace LightQz {

void MeshEx::Init() {
    m_Mesh = runtime::Make<runtime::Mesh>();
    InitData();
}

void MeshEx::InitData() {
    // Reached from `Init` if a subclass does not override this method.
    throw AbstractMethodError();
}

void MeshEx::DestroyMesh() {
    runtime::Destroy(m_Mesh.Get());
}

std::vector<runtime::Vec2> MeshEx::UvSet(int set) const {
    std::vector<runtime::Vec2> uvs;
    uvs.reserve(m_Mesh->Uvs(set).size());
    // The mesh returns UVs with four components; z and w are dropped.
    for (const runtime::Vec4& uv : m_Mesh->Uvs(set)) {
        uvs.push_back({uv.x, uv.y});
    }
    return uvs;
}

}  // namespace LightQz
