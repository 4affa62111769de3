#pragma once

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

/// Base of the effects that build their own mesh at run time: trails, bolts and beams. The vertex positions only
/// identify the vertices; the shader places them.
class EffectMaterilBehaviour : public RuvoBehaviour {
public:
    /// Finds the camera that billboard effects face, and returns whether there is one.
    virtual bool GetCamera();
    static void Describe(runtime::TypeInfo<EffectMaterilBehaviour>& type);

    /// The template's material. The effect draws with a copy of it.
    runtime::Ref<runtime::Material> material;

protected:
    /// Gives the node a mesh renderer with the copy of `material`.
    void InitRenderer();

    runtime::Ref<runtime::MeshRenderer> m_meshRenderer;
    runtime::Ref<runtime::Material> m_meshMateril;
    runtime::Ref<runtime::Mesh> m_mesh;
    runtime::Ref<runtime::Transform> m_cameraTf;
    bool m_drawEnable = true;  // False while the limit of its class refuses it.
};

}  // namespace LightQz
