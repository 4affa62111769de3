#pragma once

#include "data/render/MeshType.h"
#include "runtime/graphics/Mesh.h"

namespace LightQz {

/// The built-in meshes that templates and particles name. Each exists once and is shared by everyone who draws it.
class PrimitiveFactory {
public:
    /// Makes all six; the client's `Engine` calls it once.
    static void InitPrimitiveMesh();
    /// Null before that. An ordinary mesh is none of them: null and an error in the log.
    static runtime::Mesh* GetPrimitive(eMeshType mesh);

    // New meshes of the same forms.
    static runtime::Mesh* CreateCubeMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Cube); }
    static runtime::Mesh* CreateSphere() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Sphere); }
    static runtime::Mesh* CreateCapsuleMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Capsule); }
    static runtime::Mesh* CreateCylinderMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Cylinder); }
    static runtime::Mesh* CreatePlaneMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Plane); }
    static runtime::Mesh* CreateQuadMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Quad); }

    static inline runtime::Ref<runtime::Mesh> s_mCube, s_mSphere, s_mCapsule, s_mCylinder, s_mPlane, s_mQuad;
};

}  // namespace LightQz
