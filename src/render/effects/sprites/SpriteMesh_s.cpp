/*
 * Computes the texture coordinates and colours of a target mesh from those of a source mesh, and
 * decides when the renderer is on. The set-up finds both meshes and switches the renderer off.
 * After that, `F_UpdateRender` runs in the update of both components, writes a changed tint or
 * transform and then adjusts the visibility. Rectangles are not compared there: they reach the
 * mesh through `SetV_UvRect`.
 */
#include "render/effects/sprites/SpriteMesh_s.h"

#include "runtime/core/Clock.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {

using runtime::Vec4;

static const runtime::Described<SpriteMesh_s> describedSpriteMesh_s;
static const runtime::Described<SpriteArea_s> describedSpriteArea_s;
static const runtime::Described<SpriteAni_s> describedSpriteAni_s;

void SpriteMesh_s::Describe(runtime::TypeInfo<SpriteMesh_s>& type) {
    type.Name("Talo.EffectMake.SpriteMesh_s")
        .Base<BaseEffect>()
        .Field("m_RectEnable", &SpriteMesh_s::m_RectEnable)
        .Field("m_Color", &SpriteMesh_s::m_Color)
        .Field("m_UvOffset", &SpriteMesh_s::m_UvOffset)
        .Field("m_MeshFilter", &SpriteMesh_s::m_MeshFilter);
}

void SpriteMesh_s::F_InitSprite() {
    // Must precede `UpdateUv`, which maps through this transform. A scale of zero would map a
    // whole axis to one coordinate.
    ReplaceZeroUvScale(m_UvOffset);
    if (auto* filter = GetNode().Get<runtime::MeshFilter>()) {
        m_Mesh = filter->OwnMesh();
    }
    if (m_MeshFilter) {
        m_SharedMesh = m_MeshFilter->SharedMesh();
    }
    m_MeshRender = GetNode().Get<runtime::MeshRenderer>();
    if (m_MeshRender) {
        m_MeshRender->SetEnabled(false);
        // Has to match the renderer's state, or `F_UpdateRender` would see no difference and leave
        // it off.
        m_bActive = false;
        m_bFirstRender = true;
    }
    // Called directly, so that both channels are written even if the inputs equal the values last
    // applied.
    UpdateColor();
    UpdateUv();
}

void SpriteMesh_s::F_UpdateRender() {
    if (SpriteInputChanged<Vec4>(m_Color, m_OldColor)) {
        UpdateColor();
    }
    if (SpriteInputChanged(m_UvOffset, m_OldUvOffset)) {
        UpdateUv();
    }
    const bool visible = m_Color.a >= kMinSpriteAlpha;
    // The exchange runs on every call. With a visible tint, the first call after the set-up only
    // clears the flag, the second finds `m_bActive` false and switches the renderer on, and the
    // third finds nothing to do.
    if (!std::exchange(m_bFirstRender, false) && m_bActive != visible) {
        m_bActive = visible;
        if (m_MeshRender) {
            m_MeshRender->SetEnabled(visible);
        }
    }
}

void SpriteMesh_s::SetV_Color(runtime::Color color) {
    m_Color = color;
    UpdateColor();
}

void SpriteMesh_s::SetV_UvOffset(Vec4 transform) {
    m_UvOffset = transform;
    UpdateUv();
}

void SpriteMesh_s::SetV_UvRect(Vec4 rect) {
    m_UvRect = rect;
    UpdateUv();
}

void SpriteMesh_s::UpdateColor() {
    // Returns before the tint is recorded, so `F_UpdateRender` tries again until both meshes
    // exist.
    if (!m_Mesh || !m_SharedMesh) {
        return;
    }
    if (m_vSharedColor.empty()) {
        m_vSharedColor = m_SharedMesh->Colors();
    }
    // A source without colours counts as white, which makes the result the tint itself.
    if (m_vSharedColor.empty()) {
        m_vSharedColor.assign(m_SharedMesh->VertexCount(), runtime::kWhite);
    }
    m_vCurColor.clear();
    for (const runtime::Color color : m_vSharedColor) {
        m_vCurColor.push_back(color * m_Color);
    }
    if (!m_vCurColor.empty()) {
        m_Mesh->SetColors(m_vCurColor);
    }
    m_OldColor = m_Color;
}

void SpriteMesh_s::UpdateUv() {
    // Recorded even without meshes. `F_InitSprite` does not depend on it, because it calls this
    // without comparing.
    m_OldUvOffset = m_UvOffset;
    if (!m_Mesh || !m_SharedMesh) {
        return;
    }
    if (m_vSharedUv.empty()) {
        m_vSharedUv = m_SharedMesh->Uvs();
    }
    // Without the rectangle, the transform still applies to the whole sheet.
    const Vec4 rect = m_RectEnable ? m_UvRect : kWholeSpriteSheet;
    m_vCurUv.clear();
    for (const Vec4 uv : m_vSharedUv) {
        m_vCurUv.push_back(MapSpriteUv({uv.x, uv.y}, rect, m_UvOffset));
    }
    if (!m_vCurUv.empty()) {
        m_Mesh->SetUvs(0, m_vCurUv);
    }
}

// SpriteArea_s

void SpriteArea_s::Describe(runtime::TypeInfo<SpriteArea_s>& type) {
    type.Name("Talo.EffectMake.SpriteArea_s").Base<SpriteMesh_s>().Base<SpriteRectArea>();
}

void SpriteArea_s::F_Start() {
    // Writes the coordinates with the rectangle held so far. `F_SetRect` then writes them again
    // for the area.
    F_InitSprite();
    F_SetRect();
}

void SpriteArea_s::F_SetRect() {
    SetV_UvRect(m_RectEnable ? AreaUv() : kWholeSpriteSheet);
}

// SpriteAni_s

void SpriteAni_s::Describe(runtime::TypeInfo<SpriteAni_s>& type) {
    type.Name("Talo.EffectMake.SpriteAni_s").Base<SpriteMesh_s>().Base<SpriteGridAnimation>();
}

void SpriteAni_s::Wake() {
    F_Init();
    F_Stop(false);
}

void SpriteAni_s::OnEnable() {
    if (MustReplay()) {
        Wake();
    }
}

void SpriteAni_s::F_Init() {
    // Only stores the rectangle if the meshes are not known yet, and the set-up below then writes
    // it. Without frames the set-up still runs.
    if (const auto first = StartFrames()) {
        SetV_UvRect(*first);
    }
    F_InitSprite();
    // Uses up the call that leaves the renderer off, so the next `Update` can switch it on.
    F_UpdateAni();
}

void SpriteAni_s::F_UpdateAni() {
    // The new frame is written before `F_UpdateRender` can show the mesh.
    if (const auto frame = StepFrames(runtime::Time::Delta() * m_fSpeedZoom)) {
        SetV_UvRect(*frame);
    }
    F_UpdateRender();
}

}  // namespace LightQz
