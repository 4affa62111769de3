#pragma once

#include <cstdint>

#include "runtime/graphics/Renderer.h"

namespace LightQz {

/// The node and the material of one group of dropped items.
struct DPObject {
    runtime::Ref<runtime::Node> m_object;
    runtime::Ref<runtime::Material> m_material;
};

/// The mesh and the material of the drop model, from which the nodes of the groups are made. The mesh holds one copy
/// of the item for each slot of a group.
class DPRefrence {
public:
    /// Hides the model. Throws NullReferenceError if it has no mesh or no material.
    explicit DPRefrence(runtime::Node& model);
    /// Destroys the nodes of the groups.
    ~DPRefrence();
    DPRefrence(const DPRefrence&) = delete;
    DPRefrence& operator=(const DPRefrence&) = delete;

    /// The caller must destroy the material.
    DPObject Create();
    /// The bounds of the mesh as the model brought them.
    const runtime::Bounds& UnitBounds() const { return m_unit; }

private:
    runtime::Ref<runtime::Node> m_root;
    runtime::Ref<runtime::Mesh> m_mesh;
    runtime::Ref<runtime::Material> m_mtrl;
    runtime::Bounds m_unit;
    int32_t m_instanceID = 0;
};

}  // namespace LightQz
