/*
 * Shows textures of a 2D map as scene objects. The common base builds a node from the loaded
 * resource and leaves the renderer to its subclasses: terrain tiles use a sprite, backgrounds a
 * quad with a material. Whatever a subclass creates for its renderer is kept in `m_asset`, so that
 * it can be destroyed along with the node. Tiles are cut by values that all sprites share, so
 * `Initialization` has to run before a map's tiles are made.
 */
#include "scene/world2d/objects/SceneObjects2D.h"

#include <utility>

#include "components/option/SceneNodeOption2D.h"
#include "data/shader/ShaderIds.h"
#include "data/shader/ShaderManager.h"
#include "resources/core/Resource.h"
#include "scene/world2d/blocks/MapBlocks2D.h"

namespace LightQz {

// The cut is a square from the texture's corner: an image size of 512 gives a rectangle of 512 by
// 512. Sprites made earlier keep their old cut.
void SceneSprite2D::Initialization(const SceneCutData2D& cut) {
    const auto side = static_cast<float>(cut.m_imageSize);
    s_rect = {0, 0, side, side};
    s_unitPixel = cut.m_unitPixel;
}

runtime::Sprite* SceneSprite2D::GetSpriteWithPivot(runtime::Object* texture, runtime::Vec2 pivot) {
    // An object that is not a `Texture2D` is passed on as null.
    return runtime::Make<runtime::Sprite>(dynamic_cast<runtime::Texture2D*>(texture), s_rect, pivot, s_unitPixel);
}

void TextureObject2D::_GetSceneNodeByRes(Resource& resource) {
    runtime::Node& node = *runtime::Node::Create(resource.name());
    node.SetLayer(static_cast<int32_t>(m_ObjectInfo->m_eCulllayer));
    auto* option = node.Add<SceneNodeOption2D>();
    option->CatchComponent(node, false);
    option->Optimize();
    AdoptNode(node);
    m_strOrigName = resource.GetOrgName();
    // The subclass must set `m_render` and `m_asset` here, since `_Show` and `_DestroyInnerObject`
    // work on them.
    AddRenderer(node, m_res.Content<runtime::Texture2D>());
}

// The sprite or material is not part of the node, so it is destroyed separately. Both members are
// emptied first, so a repeated call finds nothing left to destroy.
void TextureObject2D::_DestroyInnerObject() {
    runtime::Destroy(std::exchange(m_Object, nullptr).Get());
    runtime::Destroy(std::exchange(m_asset, nullptr).Get());
    StaticObject::_DestroyInnerObject();
}

void TextureObject2D::_Show() {
    if (m_render) {
        // Only the renderer is switched, so the node stays active while the object is hidden or
        // shielded.
        m_render->SetEnabled(IsShow() && !IsShield());
    }
}

void TextureObject2D::_SetActive() {
    if (m_Object) {
        m_Object->SetActive(IsActive());
    }
}

// The node is switched off whatever `IsActive` says; `_SetActive` brings it back in line.
void TextureObject2D::_SetSleep() {
    if (m_Object) {
        m_Object->SetActive(false);
    }
}

void TerrainObject2D::AddRenderer(runtime::Node& node, runtime::Texture2D* texture) {
    // `RealRevive` calls this again for a node that already has its renderer, which is then
    // reused.
    auto* renderer = node.GetOrAdd<runtime::SpriteRenderer>();
    renderer->SetSprite(SceneSprite2D::GetSprite(texture));
    m_render = renderer;
    m_asset = renderer->Sprite();
}

// The tile may have been cached by a map with another cut.
void TerrainObject2D::RealRevive() {
    if (m_Object) {
        // The old sprite has to go first, because `AddRenderer` overwrites `m_asset`, the
        // reference to it.
        runtime::Destroy(m_asset.Get());
        AddRenderer(*m_Object, m_res.Content<runtime::Texture2D>());
    }
}

void SceneBackground2D::AddRenderer(runtime::Node& node, runtime::Texture2D* texture) {
    auto* material =
        runtime::Make<runtime::Material>(ShaderManager::Inst->GetShader(ShaderIds::SHADER_TEXTURE_CULL_OFF));
    material->SetMainTexture(texture);
    material->Values().SetVector(runtime::Shader::Id("_PosOffset"), {0, 0, 2, 2});
    node.Add<runtime::MeshFilter>()->SetSharedMesh(runtime::Mesh::Primitive(runtime::Mesh::Kind::Quad));
    m_render = node.Add<runtime::MeshRenderer>();
    m_render->SetSharedMaterial(material);
    // Only the material belongs to this object. The quad mesh is a built-in primitive, so it is
    // not kept for destruction.
    m_asset = material;
}

// The cache has deactivated the node, and nothing else of the record applies to a background.
void SceneBackground2D::RealRevive() {
    _Show();
    _SetActive();
}

bool SceneObject2D::Update(double fTime, float fDTime) {
    if (m_ObjectInfo->m_bNeedDelay) {
        // A pending delay does not hold back the animation, which is updated in the same call and
        // gives the result.
        UpdateDelay();
    }
    return AnimationObject2D::Update(fTime, fDTime);
}

}  // namespace LightQz
