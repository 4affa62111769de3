/*
 * Drives a separate node from this one, as if it were a child. `F_Init` prepares the references in
 * a template. At run time `Wake` hides the linked renderer, `OnEnable` and `OnDisable` switch the
 * linked node, and `Update` moves it, passes tint, size and uv transform to its sprites and then
 * settles its visibility. Several flags carry state between these calls, so that the node and its
 * renderer are switched only on a change.
 */
#include "render/effects/sprites/SpriteLink_o.h"

#include <algorithm>

#include "runtime/graphics/Renderer.h"

namespace LightQz {

static const runtime::Described<SpriteLink_o> describedSpriteLink_o;

void SpriteLink_o::Describe(runtime::TypeInfo<SpriteLink_o>& type) {
    type.Name("Talo.EffectMake.SpriteLink_o")
        .Base<runtime::Behaviour>()
        .Field("v_Color", &SpriteLink_o::v_Color)
        .Field("v_UvOffset", &SpriteLink_o::v_UvOffset)
        .Field("m_ParentList", &SpriteLink_o::m_ParentList)
        .Field("m_LinkObj", &SpriteLink_o::m_LinkObj)
        .Field("m_SpriteArea", &SpriteLink_o::m_SpriteArea)
        .Field("m_SpriteAni", &SpriteLink_o::m_SpriteAni)
        .Field("m_LinkRender", &SpriteLink_o::m_LinkRender);
}

bool SpriteLink_o::V_Visible() const {
    // Empty entries in the list are skipped, and an empty list leaves only this node's own flag to
    // decide.
    return GetNode().Active() &&
           std::ranges::all_of(m_ParentList, [](const auto& parent) { return !parent || parent->GetNode().Active(); });
}

// Preparing templates.

void SpriteLink_o::F_Init(std::vector<runtime::Ref<runtime::Transform>> parentList, runtime::Transform& linkObj) {
    m_ParentList = std::move(parentList);
    // The link must be set before `F_InitSprite`, which searches the node that `m_LinkObj` refers
    // to.
    m_LinkObj = &linkObj;
    F_InitSprite();
    // An area that is already on the node takes precedence, and the animation is then kept
    // whatever its number of frames.
    if (!m_SpriteArea && m_SpriteAni && m_SpriteAni->m_SpriteRect.size() == 1) {
        const auto [x, y, width, height] = m_SpriteAni->m_SpriteRect.front();
        m_SpriteArea = linkObj.GetNode().Add<SpriteArea_o>();
        m_SpriteArea->F_SetUvRect(m_SpriteAni->v_TexWidth, m_SpriteAni->v_TexHeight, {x, y}, {width, height});
        runtime::Destroy(m_SpriteAni.Get());
    }
    if (m_SpriteArea) {
        m_SpriteArea->F_SetEnable(true, true, true, true);
        m_SpriteArea->F_InitMesh();
    }
    if (m_SpriteAni) {
        m_SpriteAni->F_SetEnable(true, true, true, false);
        m_SpriteAni->F_InitMesh();
    }
    if (IsLinked()) {
        m_LinkRender = linkObj.GetNode().Get<runtime::MeshRenderer>();
    }
}

void SpriteLink_o::F_InitSprite() {
    // With a link, both references are replaced, and one becomes empty if the node lacks that
    // sprite. Without a link they keep their values.
    if (m_LinkObj) {
        m_SpriteArea = m_LinkObj->GetNode().Get<SpriteArea_o>();
        m_SpriteAni = m_LinkObj->GetNode().Get<SpriteAni_o>();
    }
}

void SpriteLink_o::F_LinkMeshRender(SpriteMeshRender_o* mr) {
    for (SpriteMesh_o* sprite : Sprites()) {
        if (sprite != nullptr) {
            sprite->F_LinkMeshRender(mr);
        }
    }
}

// Playing.

void SpriteLink_o::Wake() {
    // This comes before the test for a link because `Update` passes the transform to the sprites
    // in either case.
    ReplaceZeroUvScale(v_UvOffset);
    if (!IsLinked()) {
        return;
    }
    if (!m_LinkRender) {
        m_LinkRender = m_LinkObj->GetNode().Get<runtime::MeshRenderer>();
    }
    if (m_LinkRender) {
        m_LinkRender->SetEnabled(false);
        // The cleared flag tells `Update` that the renderer still has to be switched on.
        m_bEnableLinkRender = false;
    }
}

void SpriteLink_o::OnEnable() {
    SetLinkActive(true);
    if (m_SpriteAni) {
        m_SpriteAni->OnLinkEnabled();
    }
}

void SpriteLink_o::SetLinkActive(bool active) {
    if (IsLinked()) {
        // This records the last state that was requested. Without a link it is left alone, as
        // there is no node to switch.
        m_bActive = active;
        m_LinkObj->GetNode().SetActive(active);
    }
}

void SpriteLink_o::Update() {
    if (IsLinked()) {
        // This has to come first, because it computes the `m_Size` that the sprites receive below.
        MoveLinkedNode();
    }
    for (SpriteMesh_o* sprite : Sprites()) {
        if (sprite != nullptr) {
            sprite->SetV_Color(v_Color);
            sprite->SetV_Size(m_Size);
            sprite->SetV_UvOffset(v_UvOffset);
        }
    }
    UpdateVisibility();
    // The first frame only clears `m_bFirstRender`, and the short circuit leaves the second flag
    // untouched. The second frame finds that flag false, sets it and enables the renderer. From
    // the third frame on it is true and nothing happens. With the operands swapped, the first
    // frame would use up the flag and the renderer would stay off.
    if (!std::exchange(m_bFirstRender, false) && !std::exchange(m_bEnableLinkRender, true) && m_LinkRender) {
        m_LinkRender->SetEnabled(true);
    }
}

void SpriteLink_o::MoveLinkedNode() {
    m_LinkObj->SetPosition(Transform().Position());
    m_LinkObj->SetRotation(Transform().Rotation());
    // The linked node inherits no scale from these parents, so the product is built here. A local
    // scale of 2 under parents of 3 and 0.5 gives 3 on that axis.
    m_Size = Transform().LocalScale();
    for (const runtime::Ref<runtime::Transform>& parent : m_ParentList) {
        if (parent) {
            m_Size = runtime::Scale(m_Size, parent->LocalScale());
        }
    }
}

void SpriteLink_o::UpdateVisibility() {
    if (!std::exchange(m_bActive, true)) {  // The link got its node back after it was enabled.
        SetLinkActive(true);
        return;
    }
    const bool visible = v_Color.a >= kMinSpriteAlpha;
    // The node is switched only when the tint crosses the threshold, so a steady alpha causes no
    // call. The flag is updated even without a link, because the exchange is evaluated first.
    if (std::exchange(m_bAlphaActive, visible) != visible && IsLinked()) {
        m_LinkObj->GetNode().SetActive(visible);
    }
}

}  // namespace LightQz
