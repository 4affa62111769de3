/*
 * Creates the six meshes once and then hands out the stored pointers by type. Callers share them,
 * so a change made to one mesh shows wherever it is drawn.
 */
#include "data/primitive/PrimitiveFactory.h"

#include "kernel/core/LDebug.h"

namespace LightQz {

void PrimitiveFactory::InitPrimitiveMesh() {
    s_mCube = CreateCubeMesh();
    s_mSphere = CreateSphere();
    s_mCapsule = CreateCapsuleMesh();
    s_mCylinder = CreateCylinderMesh();
    s_mPlane = CreatePlaneMesh();
    s_mQuad = CreateQuadMesh();
}

runtime::Mesh* PrimitiveFactory::GetPrimitive(eMeshType mesh) {
    switch (mesh) {
        case eMeshType::ePrimitiveCube: return s_mCube.Get();
        case eMeshType::ePrimitiveSphere: return s_mSphere.Get();
        case eMeshType::ePrimitiveCapsule: return s_mCapsule.Get();
        case eMeshType::ePrimitiveCylinder: return s_mCylinder.Get();
        case eMeshType::ePrimitivePlane: return s_mPlane.Get();
        case eMeshType::ePrimitiveQuad: return s_mQuad.Get();
        // `eNormalMesh` and `eUndefine` end here, since neither names a built-in shape. The caller
        // has to handle the null.
        default: LDebug::Error("Normal Mesh should not use Primitive Factory"); return nullptr;
    }
}

}  // namespace LightQz
