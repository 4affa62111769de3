#pragma once

#include "data/render/MeshType.h"
#include "runtime/graphics/Mesh.h"

namespace LightQz {

/// The built-in meshes that templates and particles name. Each exists once and is shared by everyone who draws it.
class PrimitiveFactory {
public:
    /// Creates all six meshes. The render service calls it once at start-up.
    static void InitPrimitiveMesh();
    /// Returns null before `InitPrimitiveMesh`. For a type that is not a primitive, logs an error and returns null.
    static runtime::Mesh* GetPrimitive(eMeshType mesh);

    // These create new, unshared meshes of the same shapes.
    static runtime::Mesh* CreateCubeMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Cube); }
    static runtime::Mesh* CreateSphere() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Sphere); }
    static runtime::Mesh* CreateCapsuleMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Capsule); }
    static runtime::Mesh* CreateCylinderMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Cylinder); }
    static runtime::Mesh* CreatePlaneMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Plane); }
    static runtime::Mesh* CreateQuadMesh() { return runtime::Mesh::NewPrimitive(runtime::Mesh::Kind::Quad); }

    static inline runtime::Ref<runtime::Mesh> s_mCube, s_mSphere, s_mCapsule, s_mCylinder, s_mPlane, s_mQuad;
};

}  // namespace LightQz
