#pragma once

#include <vector>

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/math/Matrix.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Keeps the upright billboards of one merged mesh facing the main camera. Whenever the camera has turned, it gives the
/// shared material of its node's renderer a rotation and a pivot for each billboard, and the shader turns them.
class CombinedBillBoard : public RuvoBehaviour {
public:
    void Start() override;
    /// An update of the material leaves the node at the world's origin, without a local rotation.
    void Update() override;
    static void Describe(runtime::TypeInfo<CombinedBillBoard>& type);

    /// The world position of each billboard.
    std::vector<runtime::Vec3> m_arrPos;

private:
    runtime::Ref<runtime::Material> m_material;
    // The camera's directions at the last update of the material.
    runtime::Vec3 m_carmeraBackOld;
    runtime::Vec3 m_cameraUpOld;
    // The arrays for the material, kept so that an update allocates nothing.
    std::vector<runtime::Vec4> m_arrPosSet;
    std::vector<runtime::Mat4> m_arrMat;
};

}  // namespace LightQz
