/*
 * Takes the mesh and the material from the hidden model and builds a node for each group from
 * them. The groups share the mesh, while each gets a copy of the material, because the slot arrays
 * are set on it.
 */
#include "objects/overlays/drops/DPRefrence.h"

#include <string>

#include "runtime/core/Required.h"

namespace LightQz {

DPRefrence::DPRefrence(runtime::Node& model) {
    model.SetActive(false);
    m_mtrl = &runtime::Required(runtime::Required(model.GetBelow<runtime::Renderer>(true)).SharedMaterial());
    m_mesh = runtime::Required(model.GetBelow<runtime::MeshFilter>(true)).SharedMesh();
    // Read before the next line replaces the bounds, so that `UnitBounds` still describes the
    // model's own.
    m_unit = m_mesh->Bounds();
    m_mesh->SetBounds({m_unit.center, {1500, 1500, 1500}});  // The items may lie anywhere.
    m_root = runtime::Node::Create("DropMergeObject");
}

DPRefrence::~DPRefrence() {
    runtime::Destroy(m_root.Get());
}

DPObject DPRefrence::Create() {
    runtime::Material* material = m_mtrl->Copy();
    runtime::Node* node = runtime::Node::Create("MergePool" + std::to_string(m_instanceID++), m_root.Get());
    node->Add<runtime::MeshRenderer>()->SetSharedMaterial(material);
    node->Add<runtime::MeshFilter>()->SetSharedMesh(m_mesh.Get());
    return {node, material};
}

}  // namespace LightQz
