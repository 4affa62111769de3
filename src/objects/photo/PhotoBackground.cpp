#include "objects/photo/PhotoBackground.h"

#include <utility>

#include "data/render/ScreenQuad.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

constexpr float kBackgroundDepth = 9;
constexpr int32_t kBackgroundLoadWeight = 1;

void WarnOfBackground(const std::string& text) {
    LDebug::Warning("拍照背景 ", text);
}

}  // namespace

PhotoBackground::PhotoBackground(const PhotoStageData& stage)
    : m_stage(stage), m_vBackgroundResource(stage.backgrounds.size()) {}

PhotoBackground::~PhotoBackground() {
    Release();
}

runtime::Node* PhotoBackground::GetNode() const {
    return m_backgroundNode.Get();
}

void PhotoBackground::Use(int32_t index, eWorldType world) {
    if (index < -1 || std::cmp_greater_equal(index, m_stage.backgrounds.size())) {
        return;
    }
    m_uActiveBackground = index;
    m_world = world;
    if (world == eWorldType::eMaxWorld) {
        return;  // An inactive stage has no layer, so its background would appear in the main world.
    }
    if (index == -1) {
        SetBackTex(nullptr);
        return;
    }
    std::shared_ptr<Resource>& resource = m_vBackgroundResource[index];
    if (resource == nullptr) {
        resource = ResourceSingleton::Inst->LoadResourceByID(m_stage.backgrounds[index].resID,
                                                             runtime::Bind<&PhotoBackground::BackgroundLoaded>(this),
                                                             kBackgroundLoadWeight);
    }
    if (resource == nullptr) {
        WarnOfBackground("没有找到纹理资源,可能会在加载回调中实例" + DescribeActive());
    } else if (resource->IsLoaded()) {
        ShowImage(*resource);
    }
}

void PhotoBackground::BackgroundLoaded(Resource& resource) {
    if (m_uActiveBackground == -1) {
        return;
    }
    if (m_stage.backgrounds[m_uActiveBackground].resID == resource.ResID()) {
        WarnOfBackground("资源下载回调成功,开始设置背景 " + resource.GetOrgName());
        ShowImage(resource);
    } else {
        WarnOfBackground("资源下载回调因资源回调id和期待id不同而放弃" + DescribeActive() + "resId回调id为" +
                         std::to_string(resource.ResID()) + " name = " + resource.GetOrgName());
    }
}

std::string PhotoBackground::DescribeActive() const {
    const std::string name = std::cmp_less(m_uActiveBackground, m_stage.backgroundNames.size())
                                 ? m_stage.backgroundNames[m_uActiveBackground]
                                 : std::string();
    return name + "(" + std::to_string(m_stage.backgrounds[m_uActiveBackground].resID) + ")";
}

void PhotoBackground::ShowImage(Resource& resource) {
    runtime::Object* content = resource.InstantiateSceneNode(eCullLayerDefine::eCL_Default);
    SetBackTex(dynamic_cast<runtime::Texture*>(content));
    // All users share a texture, and the reference to its resource keeps it loaded.
    resource.DestroySceneNode(content);
}

void PhotoBackground::SetBackTex(runtime::Texture* texture) {
    if (!m_backgroundNode && !CreateNode()) {
        return;
    }
    m_mBGMaterial->SetMainTexture(texture);
    m_backgroundNode->SetActive(texture != nullptr);
    if (texture == nullptr) {
        WarnOfBackground("m_tBackTex 为空,这次背景放弃设置");
        return;
    }
    m_backgroundNode->Transform().SetLocalPosition(
        {m_stage.cameraPosition.x, m_stage.cameraPosition.y, kBackgroundDepth});
    ApplySettings();
}

bool PhotoBackground::CreateNode() {
    runtime::Shader* shader = ShaderManager::Inst->GetShader(ShaderIds::SHADER_PHOTO_BACKGROUND);
    if (shader == nullptr) {
        WarnOfBackground("shader 为空,这次背景放弃设置 " + std::to_string(ShaderIds::SHADER_PHOTO_BACKGROUND));
        return false;
    }
    m_quad = MakeMeshEx<ScreenQuad>();
    m_mBGMaterial = runtime::Make<runtime::Material>(shader);
    m_backgroundNode = runtime::Node::Create("StageBackground" + std::to_string(m_stage.id));
    m_backgroundNode->SetLayer(static_cast<int32_t>(CullLayerDefine::World2Layer(m_world)));
    m_backgroundNode->Add<runtime::MeshFilter>()->SetSharedMesh(m_quad->Mesh().Get());
    m_backgroundNode->Add<runtime::MeshRenderer>()->SetSharedMaterial(m_mBGMaterial.Get());
    return true;
}

void PhotoBackground::SetScreenRectangle(runtime::Vec4 rectangle) {
    m_screenRectangle = rectangle;
    ApplySettings();
}

void PhotoBackground::SetSortingOrder(int32_t order) {
    m_sortingOrder = order;
    ApplySettings();
}

void PhotoBackground::ApplySettings() const {
    if (!m_backgroundNode) {
        return;
    }
    m_backgroundNode->Get<runtime::Renderer>()->SetSortingOrder(m_sortingOrder);
    if (m_screenRectangle) {
        m_mBGMaterial->Values().SetVector(runtime::Shader::Id("_PosOffset"), *m_screenRectangle);
    } else if (m_uActiveBackground >= 0) {
        m_mBGMaterial->Values().SetVector(runtime::Shader::Id("_posoffset"),
                                          m_stage.backgrounds[m_uActiveBackground].rectangle);
    }
}

void PhotoBackground::Release() {
    runtime::Destroy(m_backgroundNode.Get());
    runtime::Destroy(m_mBGMaterial.Get());
    if (const auto quad = std::exchange(m_quad, nullptr)) {
        quad->DestroyMesh();
    }
    for (std::shared_ptr<Resource>& resource : m_vBackgroundResource) {
        if (resource != nullptr && ResourceSingleton::Inst != nullptr) {
            ResourceSingleton::Inst->UnLoadResource(resource, runtime::Bind<&PhotoBackground::BackgroundLoaded>(this));
        }
        resource = nullptr;
    }
}

}  // namespace LightQz
