/*
 * Draws the objects of a flat map as textured quads and converts between screen and map positions.
 * Until an object's own texture arrives, `OnFoucsChange` can show a mask: the matching cutout of
 * the terrain's overview texture, which `TerrainObject` publishes through `SceneObjectMaskBridge`.
 * Mask and final texture both go through `ShowTexture`, which creates the node on first use and
 * returns the previous texture to its resource. The terrain itself only publishes its resource and
 * keeps the visible rectangle.
 */
#include "scene/world3d/objects/SceneObject.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "components/option/SceneNodeOption.h"
#include "data/render/ScreenQuad.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/config/RenderConfig.h"
#include "resources/core/Resource.h"
#include "runtime/graphics/Renderer.h"
#include "scene/core/SceneSingleton.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec3;

SceneObject::SceneObject(uint32_t handle, Pooled<ObjectBaseInfo> info, OnCreated notify)
    : StaticObject(handle, std::move(info), std::move(notify)) {}

SceneObject::~SceneObject() = default;

// The width is in the upper 16 bits and the height in the lower: 0x04000300 is 1024 by 768. The
// cast to unsigned keeps a width of 32768 or more from turning negative in the shift.
Vec2 SceneObject::Size() const {
    const auto packed = static_cast<uint32_t>(m_ObjectInfo->m_uUserData1);
    return {static_cast<float>(packed >> 16), static_cast<float>(packed & 0xFFFF)};
}

void SceneObject::CreateSceneNode() {
    m_mesh = MakeMeshEx<ScreenQuad>();
    m_mesh->SetVertex(-1, -1, 2, 2);
    m_Object = runtime::Node::Create("sceneobject");
    m_Object->Add<runtime::MeshFilter>()->SetSharedMesh(m_mesh->Mesh().Get());
    auto* renderer = m_Object->Add<runtime::MeshRenderer>();
    auto* shared =
        runtime::Make<runtime::Material>(ShaderManager::Inst->GetShader(ShaderIds::SHADER_MAP_TEXUTRE_TRANSPARENT));
    renderer->SetSharedMaterial(shared);
    m_material = renderer->OwnMaterial();  // The option component caches the renderer's own copy.
    // Possible only after `OwnMaterial` has made the renderer's copy. That copy is destroyed in
    // `_DestroyInnerObject`.
    runtime::Destroy(shared);
    m_voz = m_Object->Add<SceneNodeOption>();
    m_voz->CatchComponent(*m_Object, true);
    m_voz->Optimize();
    ++GlobalConfig::s_RenderObjectNums;
    SendQuadOffset();
}

void SceneObject::SendQuadOffset() {
    static const int32_t offset = runtime::Shader::Id(ScreenQuad::s_POSOFFSET);
    m_material->Values().SetVector(offset, m_mesh->GetQuadOffset().val);
}

// Something that is not a texture goes straight back to its resource, and what was shown before
// stays. On success the resource is held until `ReleaseTexture`, because the texture has to be
// returned to the one it came from.
bool SceneObject::ShowTexture(Resource& resource, Vec2 scale, Vec2 offset) {
    runtime::Object* instance = resource.InstantiateSceneNode(eCullLayerDefine::eCL_SceneModel);
    auto* texture = dynamic_cast<runtime::Texture*>(instance);
    if (texture == nullptr) {
        resource.DestroySceneNode(instance);
        return false;
    }
    // Has to come before the assignments below, which overwrite the old resource and texture that
    // it needs.
    ReleaseTexture();
    if (m_mesh == nullptr) {
        CreateSceneNode();
    }
    m_shownResource = resource.shared_from_this();
    const int32_t mainTexture = runtime::Shader::Id(GlobalConfig::s_MAINTEX);
    m_material->SetMainTexture(texture);
    m_material->Values().SetTextureScale(mainTexture, scale);
    m_material->Values().SetTextureOffset(mainTexture, offset);
    return true;
}

// The exchange clears the member first, so a second call does nothing. A resource that is already
// destroyed is not asked to take its texture back.
void SceneObject::ReleaseTexture() {
    const std::shared_ptr<Resource> resource = std::exchange(m_shownResource, nullptr);
    if (resource != nullptr && !resource->IsDestroyed() && m_material) {
        resource->DestroySceneNode(m_material->MainTexture());
        m_material->SetMainTexture(nullptr);
    }
}

void SceneObject::ShowMask() {
    const std::shared_ptr<Resource> overview = SceneObjectMaskBridge::m_terrainRes.lock();
    if (overview == nullptr || overview->IsDestroyed()) {
        return;
    }
    m_totalSize = SceneObjectMaskBridge::m_totalSize;
    // An object of 512 by 256 at (1024, 512) on a map of 4096 by 2048 gets scale (0.125, 0.125)
    // and offset (0.25, 0.25), which is its own part of the overview.
    ShowTexture(*overview, {Size().x / m_totalSize.x, Size().y / m_totalSize.y},
                {GetPos().x / m_totalSize.x, GetPos().z / m_totalSize.y});
}

// Replaces a mask that is still shown, reusing its node with the full texture. If the resource
// yields no texture, the object does not become ready.
void SceneObject::_GetSceneNodeByRes(Resource& resource) {
    if (ShowTexture(resource, {1, 1}, {0, 0})) {
        m_nObjectState = eObjectState::eReady;
    }
}

void SceneObject::_UpdateObjectInfo() {
    m_fObjectInitProcess = 1;
    _Show();
    if (m_Object) {
        m_Object->SetActive(true);
        OnHalfWHChange();
    }
}

void SceneObject::OnHalfWHChange() {
    if (m_mesh != nullptr) {
        m_mesh->SetOffsetScale(Size().x / Map::s_fHalfW, Size().y / Map::s_fHalfH);
    }
}

void SceneObject::OnFoucsChange(float x, float z) {
    const bool showsMask = !IsInited();
    if (showsMask && m_mesh == nullptr) {
        ShowMask();
    }
    if (m_mesh == nullptr) {
        return;
    }
    // Distance from the focus in half views, with z turned over. With a half width of 480, an
    // object at 1200 and the focus at 960 give 0.5.
    const Vec2 offset{(GetPos().x - x) / Map::s_fHalfW, -(GetPos().z - z) / Map::s_fHalfH};
    m_mesh->SetOffset(offset.x, offset.y);
    if (showsMask) {
        // A mask may have been created just above, before `_UpdateObjectInfo` could set its size.
        OnHalfWHChange();
    }
    SendQuadOffset();
    if (m_voz && m_voz->visible()) {
        const Vec2 unit = showsMask ? m_totalSize : Vec2{Map::s_fHalfW, Map::s_fHalfH};
        m_voz->UpdateVisibleBoundFromExtremes(offset.x, offset.y, 0, Size().x / unit.x, Size().y / unit.y, 0, {});
    }
}

void SceneObject::_SetSleep() {
    if (m_Object) {
        m_Object->SetActive(false);
    }
}

void SceneObject::Destroy() {
    _DestroyInnerObject();  // The base skips this before the load has begun, but the mask may be shown by then.
    StaticObject::Destroy();
}

// May run twice, since `Destroy` calls it before the base does. Taking `m_mesh` out makes the
// second run skip the node, so the count of render objects drops only once. The texture goes first
// because it is reached through the material.
void SceneObject::_DestroyInnerObject() {
    m_nObjectState = eObjectState::eReleased;
    ReleaseTexture();
    if (const auto mesh = std::exchange(m_mesh, nullptr)) {
        runtime::Destroy(m_Object.Get());
        runtime::Destroy(m_material.Get());
        mesh->DestroyMesh();
        --GlobalConfig::s_RenderObjectNums;
    }
}

// Creates no node. The bridge refers to the resource weakly, so masks do not keep it loaded, and
// the half view is fixed at this moment for `m_Rect`.
void TerrainObject::_GetSceneNodeByRes(Resource& resource) {
    SceneObjectMaskBridge::m_terrainRes = resource.weak_from_this();
    SceneObjectMaskBridge::m_totalSize = Size();
    m_halfView = {Map::s_fHalfW, Map::s_fHalfH};
    m_nObjectState = eObjectState::eReady;
}

void TerrainObject::_UpdateObjectInfo() {
    SceneObject::_UpdateObjectInfo();
    const Vec3 focus = SceneSingleton::Inst->GetFocus();
    OnFoucsChange(focus.x, focus.z);
}

// Publishes the resource again, as another terrain may have taken its place in the bridge. `m_res`
// must still hold it.
void TerrainObject::RealRevive() {
    _GetSceneNodeByRes(*m_res.Get());
}

void TerrainObject::OnFoucsChange(float x, float z) {
    if (IsInited()) {
        m_Rect.width = 2 * m_halfView.x;
        m_Rect.height = -2 * m_halfView.y;
        // Keeps the view inside the map. On a map 2000 wide with a half view of 480, a focus at
        // 100 gives 0 and one at 1900 gives 1040. The height is negative, so the rectangle runs
        // down from `y`.
        m_Rect.x = std::min(Size().x - m_Rect.width, std::max(0.0f, x - m_halfView.x));
        m_Rect.y = std::min(Size().y, std::max(0.0f, m_halfView.y + z));
    }
}

// Positions on the border count as inside. Outside it the outputs are left untouched.
bool TerrainObject::MouseToWorldPos(float x, float y, Vec3& worldPos, runtime::Rect& window) const {
    if (x < 0 || x > static_cast<float>(RenderConfig::Width) || y < 0 || y > static_cast<float>(RenderConfig::Height)) {
        return false;
    }
    StagePosToWorldPos(x, y, worldPos, window);
    // The conversion puts the vertical map coordinate in y, while world positions have it in z.
    std::swap(worldPos.y, worldPos.z);
    return true;
}

bool TerrainObject::StagePosToWorldPos(float x, float y, Vec3& worldPos, runtime::Rect& window) const {
    const auto width = static_cast<float>(RenderConfig::Width), height = static_cast<float>(RenderConfig::Height);
    // Screen y is turned over. With a view 960 wide that starts at 300 and a screen of 1920, x =
    // 960 gives 780.
    worldPos = {m_Rect.width * x / width + m_Rect.x, std::abs(m_Rect.height) * (height - y) / height + m_Rect.Top(), 0};
    window = m_Rect;
    return true;
}

bool TerrainObject::WorldPosToStagePos(float x, float y, Vec2& stagePos, runtime::Rect& window) const {
    // Measured from the middle of the view in half views, not in pixels, so it does not undo
    // `StagePosToWorldPos`. With a view from 300 to 1260 and a half width of 480, 780 gives 0 and
    // 1260 gives 1.
    stagePos = {(x - m_Rect.x - m_Rect.width * 0.5f) / Map::s_fHalfW,
                (y - m_Rect.Top() - std::abs(m_Rect.height * 0.5f)) / Map::s_fHalfH};
    window = m_Rect;
    return true;
}

}  // namespace LightQz
