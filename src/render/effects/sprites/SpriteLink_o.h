#pragma once

#include <array>

#include "render/effects/sprites/SpriteMesh_o.h"

namespace runtime {
class MeshRenderer;
}

namespace LightQz {

/// Makes a node with a `SpriteMesh_o` follow this node without being its child. Every frame it passes on its position,
/// rotation, size, tint and uv transform. The linked node is active while the link is enabled and its tint is visible,
/// and is not destroyed with it. Effect templates configure it.
///
/// If `m_LinkObj` is missing or is the link's own node, it only passes the tint and the transform to its sprites.
class SpriteLink_o final : public runtime::Behaviour {
public:
    /// The scale of the uv transform. Setting it also clears the transform's offset.
    runtime::Vec2 V_UvOffset() const { return {v_UvOffset.x, v_UvOffset.y}; }
    void SetV_UvOffset(runtime::Vec2 scale) { v_UvOffset = {scale.x, scale.y, 0, 0}; }
    /// Whether this node and all nodes of `m_ParentList` have their own active flag set.
    bool V_Visible() const;

    // Tools call these when they prepare a template.
    /// Links the node and captures the meshes of its sprites. An animation of one frame is replaced with an area.
    void F_Init(std::vector<runtime::Ref<runtime::Transform>> parentList, runtime::Transform& linkObj);
    /// Finds the sprites on the linked node.
    void F_InitSprite();
    void F_LinkMeshRender(SpriteMeshRender_o* mr);

    void Update() override;
    static void Describe(runtime::TypeInfo<SpriteLink_o>& type);

    runtime::Color v_Color = runtime::kWhite;
    runtime::Vec4 v_UvOffset = kNeutralUvTransform;
    std::vector<runtime::Ref<runtime::Transform>> m_ParentList;  // Their local scales multiply this node's.
    runtime::Ref<runtime::Transform> m_LinkObj;
    runtime::Ref<SpriteArea_o> m_SpriteArea;
    runtime::Ref<SpriteAni_o> m_SpriteAni;
    runtime::Ref<runtime::MeshRenderer> m_LinkRender;  // It is off until the second frame.

protected:
    void Wake() override;
    void OnEnable() override;
    void OnDisable() override { SetLinkActive(false); }

private:
    bool IsLinked() const { return m_LinkObj && m_LinkObj != &Transform(); }
    /// Either may be null.
    std::array<SpriteMesh_o*, 2> Sprites() const { return {m_SpriteArea.Get(), m_SpriteAni.Get()}; }
    void SetLinkActive(bool active);
    void MoveLinkedNode();
    void UpdateVisibility();

    runtime::Vec3 m_Size{1, 1, 1};
    bool m_bActive = true;
    bool m_bAlphaActive = true;
    bool m_bEnableLinkRender = true;
    bool m_bFirstRender = true;
};

}  // namespace LightQz
