#pragma once

#include <string>
#include <vector>

#include "runtime/graphics/Renderer.h"

namespace LightQz {

/// Base of the behaviours that draw a marker while an authoring host has set `DebugDraw::showGizmos`.
class GizmoBehaviour : public runtime::Behaviour {
public:
    virtual void OnDrawGizmos() = 0;

    static void Describe(runtime::TypeInfo<GizmoBehaviour>& type);

private:
    void OnEnable() override;
    void OnDisable() override;
};

/// Lets a tool that is no component draw gizmos.
class GizmoHandler final : public GizmoBehaviour {
public:
    using Internal_Draw = runtime::Delegate<void()>;

    void OnDrawGizmos() override;

    static void Describe(runtime::TypeInfo<GizmoHandler>& type);

    Internal_Draw Draw;
};

/// The scene editor's handle of the light that casts shadows. Its node's rotation is the light's direction. It passes
/// that direction and the shadow's colour to the bound materials.
class ShadowGizmo final : public GizmoBehaviour {
public:
    void Initialization(float sceneHeight);
    /// `child` follows the gizmo's position.
    void BindWith(runtime::Node* child, std::vector<runtime::Ref<runtime::Material>> childMtrl);

    runtime::Quat Rotation() const { return Transform().Rotation(); }
    void SetRotation(runtime::Quat value) { Transform().SetRotation(value); }
    runtime::Color ShadowColor() const { return m_color; }
    void SetShadowColor(runtime::Color value);
    /// The direction, the colour and the scene's height as three lines of shader parameters.
    std::string ShaderMessage() const;

    /// Also keeps the node at the scene's height, and updates the bound node and materials.
    void OnDrawGizmos() override;

    static void Describe(runtime::TypeInfo<ShadowGizmo>& type);

    float m_size = 5;         // of the marker, and the distance of the light
    bool m_useShadow = true;  // Only stored, for the editor.

private:
    runtime::Vec3 LightDirection() const { return Normalize(Rotation() * m_offset); }

    runtime::Vec3 m_offset;  // from the node to the light, in the node's space
    runtime::Ref<runtime::Node> m_child;
    std::vector<runtime::Ref<runtime::Material>> m_childsMtrl;
    runtime::Ref<runtime::Mesh> m_mesh;
    runtime::Color m_color;
    float m_height = 0;
};

}  // namespace LightQz
