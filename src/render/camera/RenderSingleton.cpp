#include "render/camera/RenderSingleton.h"

#include <string>

#include "data/csv/CsvWrapperManager.h"
#include "data/primitive/PrimitiveFactory.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/RenderConfig.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "render/camera/CameraFrustum.h"
#include "resources/core/ErrorTextures.h"
#include "runtime/core/Required.h"
#include "runtime/graphics/Graphics.h"
#include "runtime/scene/Node.h"

// The camera worlds and the textures. RenderSingletonCamera.cpp has the placement and the moves of the main camera.

namespace LightQz {

using runtime::Camera;
using runtime::RenderTexture;

namespace {

std::size_t CameraSlot(eWorldType world) {
    if (static_cast<uint32_t>(world) >= static_cast<uint32_t>(eWorldType::eMaxWorld)) {
        throw OutOfRanceError();
    }
    return static_cast<std::size_t>(world);
}

/// Copies what the game and a cut scene set on the main camera.
void CopyView(const Camera& from, Camera& to) {
    to.orthographic = from.orthographic;
    to.orthographicSize = from.orthographicSize;
    to.fieldOfView = from.fieldOfView;
    to.nearClip = from.nearClip;
    to.farClip = from.farClip;
    to.background = from.background;
    to.hdr = from.hdr;
    to.multisampling = from.multisampling;
    to.Transform().SetPosition(from.Transform().Position());
    to.Transform().SetRotation(from.Transform().Rotation());
}

}  // namespace

RenderSingleton::RenderSingleton()
    : Singleton(true, eSingletonInitDeclare::eRenderSingleton, eSingletonDeclare::eRenderSingleton) {
    RenderConfig::s_vConstVary = {1, 0, 0.5f, 2};
}

RenderSingleton::~RenderSingleton() = default;

void RenderSingleton::InitSingleton() {
    auto world = std::make_shared<MainCameraWorld>();
    world->Init();
    CameraFrustumCuller::Initialization(world->GetCamera());
    world->GetCamera()->orthographic = RenderConfig::UseOrtho;
    AddCameraWorld(std::move(world));
    RenderConfig::ValildVisibleHeightScale = 1;
    RenderConfig::ValildVisibleWidthtScale = 1;
    PrimitiveFactory::InitPrimitiveMesh();
}

void RenderSingleton::UnInitSingleton() {
    ErrorTextures::Reset();
    if (CsvWrapperManager::Inst != nullptr) {
        CsvWrapperManager::Inst->RemoveCSV(eAllCSV::eShaderIndex);
    }
    if (m_standIn) {
        runtime::Destroy(&m_standIn->GetNode());
    }
    for (std::shared_ptr<CameraWorld>& world : m_vCameras) {
        if (world != nullptr) {
            world->Destroy();
            world = nullptr;
        }
    }
}

void RenderSingleton::SingletonUpdate(double /*fTime*/, float fDTime) {
    UpdateCameraMoves(fDTime);
    CameraFrustumCuller::Update();
}

void RenderSingleton::PrepareRender() {
    ++RenderConfig::RenderFrame;
    if (!m_bStage3DOK || !m_bRender3D) {
        return;
    }
    for (const std::shared_ptr<CameraWorld>& world : m_vCameras) {
        if (world != nullptr) {
            world->Render();
        }
    }
}

void RenderSingleton::AddCameraWorld(std::shared_ptr<CameraWorld> world) {
    const std::size_t slot = CameraSlot(runtime::Required(world.get()).World());
    m_vCameras[slot] = std::move(world);
}

const std::shared_ptr<CameraWorld>& RenderSingleton::GetCameraWorld(eWorldType world) const {
    return m_vCameras[CameraSlot(world)];
}

Camera* RenderSingleton::GetCamera(eWorldType world) const {
    const CameraWorld* found = GetCameraWorld(world).get();
    return found != nullptr ? found->GetCamera() : nullptr;
}

Camera& RenderSingleton::MainCamera() const {
    return runtime::Required(GetMainCamera());
}

Camera* RenderSingleton::GetGameCamera() const {
    return m_standIn ? m_standIn.Get() : GetMainCamera();
}

Camera& RenderSingleton::GameCamera() const {
    return runtime::Required(GetGameCamera());
}

void RenderSingleton::LendMainCamera() {
    if (!m_standIn) {
        runtime::Node* node = runtime::Node::Create("MainCameraStandIn");
        node->SetActive(false);
        m_standIn = node->Add<Camera>();
        CopyView(MainCamera(), *m_standIn);
    }
}

void RenderSingleton::ReturnMainCamera() {
    if (m_standIn) {
        CopyView(*m_standIn, MainCamera());
        runtime::Destroy(&m_standIn->GetNode());
    }
}

Camera* RenderSingleton::GetCurActiveSceneCamera() {
    if (!m_curActiveSceneCam) {
        m_curActiveSceneCam = GetMainCamera();
    }
    return m_curActiveSceneCam.Get();
}

void RenderSingleton::SetCurActiveSceneCamera(Camera* camera) {
    m_curActiveSceneCam = camera;
    CameraFrustumCuller::SetCamera(camera);
}

runtime::Mat4 RenderSingleton::_GetCameraWorldMatByWorldType(eWorldType world) const {
    return runtime::Required(GetCamera(world)).CameraToWorld();
}

runtime::Vec3 RenderSingleton::GetCameraRotationByType(eWorldType world) const {
    if (const Camera* camera = GetCamera(world)) {
        return camera->Transform().LocalEuler();
    }
    if (GetCameraWorld(world) == nullptr) {
        LDebug::Error("找不到该类型相机", WorldType::TypeToString(world));
    } else {
        LDebug::Error("相机为空");
    }
    return {};
}

void RenderSingleton::AddScene(bool active, runtime::Node& node, eWorldType /*world*/) {
    node.SetActive(active);
}

runtime::Node* RenderSingleton::GetMainWorldScene() const {
    return runtime::Required(GetCameraWorld(eWorldType::eTrueWorld).get()).GetRoot();
}

runtime::Vec3 RenderSingleton::GetRayOrg(eWorldType world) {
    if (const runtime::Camera* camera = GetCamera(world)) {
        m_vRayOrg = camera->Transform().LocalPosition();
    }
    return m_vRayOrg;
}

bool RenderSingleton::InsertRenderObject(runtime::Node* node, eWorldType world, eLayerDefine layer) {
    CameraWorld* target = GetCameraWorld(world).get();
    if (target != nullptr) {
        target->InsertOutterRenderObject(layer, node);
    }
    return target != nullptr;
}

bool RenderSingleton::AppendRenderObject(runtime::Node* node, eWorldType world, eLayerDefine layer) {
    CameraWorld* found = GetCameraWorld(world).get();
    if (found != nullptr) {
        found->AddOutterRenderObject(layer, node);
    }
    return found != nullptr;
}

void RenderSingleton::OpenRender() {
    m_bRender3D = true;
    MainCamera().cullingMask = static_cast<uint32_t>(WorldMask::GetWorldCullMask(eWorldType::eTrueWorld));
}

void RenderSingleton::CloseRender() {
    m_bRender3D = false;
    MainCamera().cullingMask = eWorldMask::eIgonreRayCast;
}

void RenderSingleton::OnlyRenderScene() {
    MainCamera().cullingMask = eWorldMask::eWater | eWorldMask::eSceneModel;
}

void RenderSingleton::UpdateConfig() {
    Camera& camera = GameCamera();
    if (RenderConfig::UseOrtho) {
        camera.orthographicSize = RenderConfig::ValildVisibleHeight;
        camera.SetViewport({0, 0, 1, 1});
    } else {
        camera.fieldOfView = RenderConfig::FOV;
    }
    camera.farClip = RenderConfig::Far;
    camera.nearClip = RenderConfig::Near;
}

RenderTexture* RenderSingleton::GetRenderTexture(eWorldType world) {
    if (GetCameraWorld(world) == nullptr) {
        LDebug::Warning("找不到目标cameraWorld", {}, {}, 2);
        return nullptr;
    }
    return CameraWorld::GetRenderTexture(runtime::Required(GetCamera(world)));
}

void RenderSingleton::BlurTexture(RenderTexture& texture, int32_t times) {
    if (times < 1) {
        return;
    }
    if (times > 5) {
        LDebug::Warning("模糊次数上限为5次", {}, {}, 2);
        times = 1;
    }
    runtime::Shader* shader = runtime::Required(ShaderManager::Inst).GetShader(ShaderIds::SHADER_DOF_GUSSIAN);
    auto* material = runtime::Make<runtime::Material>(&runtime::Required(shader));
    RenderTexture* half =
        RenderTexture::GetTemporary(texture.Width() / 2, texture.Height() / 2, false, texture.Format());
    const int32_t offsets = runtime::Shader::Id("_Offsets");
    for (int32_t i = 0; i < times; ++i) {
        material->Values().SetVector(offsets, {1, 0, 0, 0});
        runtime::Blit(&texture, half, material);
        material->Values().SetVector(offsets, {0, 1, 0, 0});
        runtime::Blit(half, &texture, material);
    }
    RenderTexture::ReleaseTemporary(half);
    runtime::Destroy(material);
}

void RenderSingleton::SetShadowSize(eWorldType /*world*/, float /*size*/) {
    LDebug::Error("SetShadowSize is not supported");
}

}  // namespace LightQz
