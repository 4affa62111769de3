#include "render/effects/billboard/BillBoardBehaviour.h"

#include "kernel/config/GlobalConfig.h"
#include "kernel/core/CloneTarget.h"
#include "kernel/core/LDebug.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"
#include "runtime/scene/Node.h"

namespace LightQz {

static const runtime::Described<BillBoardBehaviour> describedBillBoardBehaviour;

void Describe(runtime::TypeInfo<eBillBoardAxisType>& type) {
    using enum eBillBoardAxisType;
    type.Name("LightQz.eBillBoardAxisType")
        .Value("eAxisAny", eAxisAny)
        .Value("eAxisX", eAxisX)
        .Value("eAxisY", eAxisY)
        .Value("eAxisZ", eAxisZ);
}

void BillBoardBehaviour::Describe(runtime::TypeInfo<BillBoardBehaviour>& type) {
    type.Name("LightQz.RenderSystem.BillBoardBehaviour")
        .Base<RuvoBehaviour>()
        .Field("m_uRotAxis", &BillBoardBehaviour::m_uRotAxis);
}

void BillBoardBehaviour::CloneTo(RuvoBehaviour* other) const {
    CloneTarget<BillBoardBehaviour>(other).m_uRotAxis = m_uRotAxis;
    RuvoBehaviour::CloneTo(other);
}

RuvoBehaviour* BillBoardBehaviour::NewEmpty() const {
    return runtime::Make<BillBoardBehaviour>();
}

void BillBoardBehaviour::SetRenderCamera(runtime::Camera* camera, bool isFromOutside) {
    m_cameraTf = camera != nullptr ? &camera->Transform() : nullptr;
    m_bIsOutCamera = isFromOutside;
}

void BillBoardBehaviour::ChooseCameraByLayer() {
    SetRenderCamera(nullptr, false);
    if (RenderSingleton::Inst == nullptr) {
        return;
    }
    m_layer = GetNode().Layer();
    const eWorldType world = CullLayerDefine::LayerID2World(m_layer);
    if (const auto& cameraWorld = RenderSingleton::Inst->GetCameraWorld(world)) {
        SetRenderCamera(cameraWorld->GetCamera(), false);
    } else {
        LDebug::Error("公告板脚本异常，请先创建好该世界相机！！", WorldType::TypeToString(world));
    }
}

void BillBoardBehaviour::LateUpdate() {
    if (GetNode().Layer() != m_layer && !m_bIsOutCamera) {
        ChooseCameraByLayer();
    }
    if (!m_cameraTf) {
        return;
    }
    if (GlobalConfig::Is3DGame()) {
        runtime::Vec3 back = -m_cameraTf->Forward();
        switch (m_uRotAxis) {
            case eBillBoardAxisType::eAxisX: back.x = 0; break;
            case eBillBoardAxisType::eAxisY: back.y = 0; break;
            case eBillBoardAxisType::eAxisZ: back.z = 0; break;
            case eBillBoardAxisType::eAxisAny: break;
        }
        m_carmeraBack = Transform().Position() + back;
    }
    Transform().LookAt(m_carmeraBack);
}

}  // namespace LightQz
