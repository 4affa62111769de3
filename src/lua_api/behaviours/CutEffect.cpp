/*
 * Copies the cut position and side into the mesh renderer's own material on each update, so an
 * animation only has to change the two fields.
 */
#include "lua_api/behaviours/CutEffect.h"

#include "runtime/graphics/Renderer.h"

namespace luaBridge {

static const runtime::Described<CutEffect> describedCutEffect;

void CutEffect::Describe(runtime::TypeInfo<CutEffect>& type) {
    type.Name("luaBridge.CutEffect")
        .Base<Behaviour>()
        .Field("a", &CutEffect::a)
        .Field("isReverce", &CutEffect::isReverce);
}

void CutEffect::Start() {
    // Looked up once, so a renderer that is added to the node later is not noticed.
    m_renderer = GetNode().Get<runtime::MeshRenderer>();
}

void CutEffect::Update() {
    static const int32_t cutId = runtime::Shader::Id("_CutX"), reverseId = runtime::Shader::Id("_Rev");
    if (runtime::Material* material = m_renderer ? m_renderer->OwnMaterial() : nullptr) {
        material->Values().SetFloat(cutId, a);
        material->Values().SetFloat(reverseId, isReverce ? 1 : 0);
    }
}

}  // namespace luaBridge
