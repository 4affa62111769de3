#include "render/effects/billboard/CombinedBillBoard.h"

#include "runtime/core/Required.h"
#include "runtime/graphics/Camera.h"

namespace LightQz {

using runtime::Vec3;

static const runtime::Described<CombinedBillBoard> describedCombinedBillBoard;

void CombinedBillBoard::Describe(runtime::TypeInfo<CombinedBillBoard>& type) {
    type.Name("LightQz.CommonSystem.Proxy.Component.CombinedBillBoard")
        .Base<RuvoBehaviour>()
        .Field("m_arrPos", &CombinedBillBoard::m_arrPos);
}

void CombinedBillBoard::Start() {
    m_material = runtime::Required(GetNode().Get<runtime::Renderer>()).SharedMaterial();
}

void CombinedBillBoard::Update() {
    static const int32_t matricesId = runtime::Shader::Id("_TransMatrix");
    static const int32_t positionsId = runtime::Shader::Id("_TransPos");

    const runtime::Camera* camera = runtime::Camera::Main();
    if (camera == nullptr) {
        return;
    }
    const Vec3 forward = camera->Transform().Forward();
    const Vec3 back{-forward.x, 0, -forward.z};
    const Vec3 up = camera->Transform().Up();
    if (Length(back - m_carmeraBackOld) < runtime::kNoLength && Length(up - m_cameraUpOld) < runtime::kNoLength) {
        return;
    }
    m_carmeraBackOld = back;
    m_cameraUpOld = up;

    // All billboards get the same rotation: the local one that makes this node face the camera.
    runtime::Transform& transform = Transform();
    transform.SetPosition({});
    transform.LookAt(back, up);
    m_arrMat.assign(m_arrPos.size(), runtime::Trs({}, transform.LocalRotation(), {1, 1, 1}));
    transform.SetLocalRotation(runtime::kNoRotation);

    m_arrPosSet.clear();
    for (const Vec3& position : m_arrPos) {
        m_arrPosSet.push_back({position.x, position.y, position.z, 0});
    }
    m_material->Values().SetMatrices(matricesId, m_arrMat);
    m_material->Values().SetVectors(positionsId, m_arrPosSet);
}

}  // namespace LightQz
