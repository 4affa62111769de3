/*
 * Sets up and tears down the scene node through which an overlay draws. The constructor makes a
 * node without a mesh, and `Build` then gives it the geometry and a material of its own.
 * `CopyTextures` writes to that material and so needs `Build` first, whereas visibility and
 * position do not depend on it.
 */
#include "objects/overlays/OverlayNode.h"

#include "data/render/ScreenQuad.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/display/DisplayObjectQz.h"
#include "objects/registry/ObjectSingleton.h"
#include "runtime/core/Required.h"

namespace LightQz {

// `m_object` must stay declared ahead of the two components, since members are initialised in the
// order of declaration and both are added to it.
OverlayNode::OverlayNode(std::string_view name)
    : m_object(runtime::Node::Create(name)),
      m_voz(m_object->Add<SceneNodeOption>()),
      m_renderer(m_object->Add<runtime::MeshRenderer>()) {
    m_object->Add<runtime::MeshFilter>();
}

OverlayNode::~OverlayNode() {
    runtime::Destroy(m_object.Get());
    runtime::Destroy(m_material.Get());
    // Without a call to `Build` there is no mesh to destroy.
    if (m_geometry != nullptr) {
        m_geometry->DestroyMesh();
    }
}

void OverlayNode::Build(std::unique_ptr<MeshEx> mesh, int32_t shaderId) {
    m_geometry = std::move(mesh);
    m_object->Get<runtime::MeshFilter>()->SetSharedMesh(m_geometry->Mesh().Get());
    auto* shared = runtime::Make<runtime::Material>(runtime::Required(ShaderManager::Inst).GetShader(shaderId));
    m_renderer->SetSharedMaterial(shared);
    // The renderer's own material must be taken before the shared one, which serves only to create
    // it, is destroyed.
    m_material = m_renderer->OwnMaterial();
    runtime::Destroy(shared);
    m_voz->CatchComponent(*m_object, true);
    m_voz->Optimize();
}

void OverlayNode::CopyTextures(const runtime::Material& source) {
    m_material->SetMainTexture(source.MainTexture());
    if (GlobalConfig::s_bUIDrawCallUseT2) {
        static const int32_t alphaId = runtime::Shader::Id("_MainTex_Alpha");
        m_material->Values().SetTexture(alphaId, source.GetTexture(alphaId));
    }
}

void OverlayNode::SetVisible(bool visible) {
    m_object->SetActive(visible);
    m_renderer->SetEnabled(visible);
}

void OverlayNode::MoveToMainPlayer() {
    const ObjectSingleton* objects = ObjectSingleton::Inst;
    // A missing registry or player leaves the node where it is.
    if (const DisplayObjectQz* player =
            objects != nullptr ? objects->GetDisplayObject(objects->GetMVPObject()) : nullptr) {
        m_object->Transform().SetPosition(player->GetPosInWorld());
    }
}

int32_t OverlayNode::PosOffsetId() {
    static const int32_t id = runtime::Shader::Id(ScreenQuad::s_POSOFFSET);
    return id;
}

int32_t OverlayNode::UVOffsetId() {
    static const int32_t id = runtime::Shader::Id(ScreenQuad::s_UVOFFSET);
    return id;
}

int32_t OverlayNode::ColorId() {
    static const int32_t id = runtime::Shader::Id(ScreenQuad::S_COLOR);
    return id;
}

}  // namespace LightQz
