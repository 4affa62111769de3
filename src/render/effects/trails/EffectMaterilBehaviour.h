#pragma once

#include "kernel/core/RuvoBehaviour.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

/// Base of the effects that build their own mesh at run time: trails, bolts and beams. The vertex positions only
/// identify the vertices; the device places them as the mesh's `VertexPlacement` says, whatever the material's shader.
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
    /// Puts a new, empty `m_mesh` into the node's mesh filter.
    void CreateMesh(runtime::VertexPlacement placement);
    /// Appends the triangles between `segments` + 1 consecutive vertex pairs.
    static void AddStripTriangles(std::vector<uint32_t>& triangles, std::size_t firstVertex, int32_t segments);
    void OnNodeDestroyed() override;

    runtime::Ref<runtime::MeshRenderer> m_meshRenderer;
    runtime::Ref<runtime::Material> m_meshMateril;
    runtime::Ref<runtime::Mesh> m_mesh;
    runtime::Ref<runtime::Transform> m_cameraTf;
    bool m_inited = false;
};

}  // namespace LightQz
