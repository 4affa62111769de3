/*
 * Shows one image from a stage's table as its backdrop. `Use` records the choice and then either
 * shows the image or requests it, in which case the load callback continues the work. Both ways
 * end in `SetBackTex`, which builds the node when it is first needed. Rectangle and sorting order
 * can be set at any time, since they are stored and applied again with each image. Every image has
 * its own request, so one that arrives late stays loaded but is shown only if it is still the
 * chosen one.
 */
#include "objects/photo/PhotoBackground.h"

#include <utility>

#include "data/render/ScreenQuad.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/core/LDebug.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

constexpr float kBackgroundDepth = 9;
constexpr int32_t kBackgroundLoadWeight = 1;

void WarnOfBackground(const std::string& text) {
    LDebug::Warning("拍照背景 ", text, {}, 2);
}

}  // namespace

// There is one slot for each table entry, so the same index serves both lists.
PhotoBackground::PhotoBackground(const PhotoStageData& stage) : m_stage(stage), m_images(stage.backgrounds.size()) {}

PhotoBackground::~PhotoBackground() {
    Release();
}

runtime::Node* PhotoBackground::GetNode() const {
    return m_backgroundNode.Get();
}

void PhotoBackground::Use(int32_t index, eWorldType world) {
    // A plain comparison with the unsigned size would turn -1 into a huge number and reject it as
    // too large.
    if (index < -1 || std::cmp_greater_equal(index, m_stage.backgrounds.size())) {
        return;
    }
    // The choice is stored before the early return, so `ActiveIndex` reports it for an inactive
    // stage too.
    m_uActiveBackground = index;
    m_world = world;
    if (world == eWorldType::eMaxWorld) {
        return;  // An inactive stage has no layer, so its background would appear in the main world.
    }
    if (index == -1) {
        SetBackTex(nullptr);
        return;
    }
    ResourceUse& image = m_images[index];
    if (image.IsLoaded()) {
        SetBackTex(image.Content<runtime::Texture>());
    } else if (!image) {
        // A request that is still running is not repeated. Its callback compares the index with
        // the current choice, so choosing image 2, then 3, then 2 again needs no second request
        // for 2.
        image.Request(
            m_stage.backgrounds[index].resID, [this, index](bool loaded) { OnImageEnded(index, loaded); },
            kBackgroundLoadWeight);
    }
}

void PhotoBackground::OnImageEnded(int32_t index, bool loaded) {
    if (!loaded) {
        WarnOfBackground("没有找到纹理资源,可能会在加载回调中实例" + Describe(index));
    } else if (index == m_uActiveBackground) {
        WarnOfBackground("资源下载回调成功,开始设置背景 " + Describe(index));
        SetBackTex(m_images[index].Content<runtime::Texture>());
    } else if (m_uActiveBackground != -1) {
        // With -1 chosen no image is expected, so a late one is dropped without a message.
        WarnOfBackground("资源下载回调因资源回调id和期待id不同而放弃" + Describe(m_uActiveBackground) +
                         "resId回调id为" + Describe(index));
    }
}

std::string PhotoBackground::Describe(int32_t index) const {
    // The list of names may be shorter than the list of images. Image 512 without a name is
    // described as "(512)".
    const std::string name =
        std::cmp_less(index, m_stage.backgroundNames.size()) ? m_stage.backgroundNames[index] : std::string();
    return name + "(" + std::to_string(m_stage.backgrounds[index].resID) + ")";
}

void PhotoBackground::SetBackTex(runtime::Texture* texture) {
    // If the shader is missing no node is made, and the next call tries again.
    if (!m_backgroundNode && !CreateNode()) {
        return;
    }
    m_mBGMaterial->SetMainTexture(texture);
    // The node is hidden, not destroyed, when there is no texture, so the next image can reuse it.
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
    // The quad is kept as a member because `Release` has to destroy its mesh separately from the
    // node.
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

// Without a node the values just stay in the members until `SetBackTex` has made one. A rectangle
// from `SetScreenRectangle` takes the place of the table's for good, since nothing clears it. The
// table is read only for an index of 0 or more, because -1 has no entry.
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
    // The exchange leaves the member null, so the destructor does not destroy the mesh again after
    // an earlier `Release`.
    if (const auto quad = std::exchange(m_quad, nullptr)) {
        quad->DestroyMesh();
    }
    for (ResourceUse& image : m_images) {
        image.Release();
    }
}

}  // namespace LightQz
