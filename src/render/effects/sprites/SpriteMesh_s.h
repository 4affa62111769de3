#pragma once

#include "render/effects/control/BaseEffect.h"
#include "render/effects/sprites/SpriteFrames.h"

namespace runtime {
class Mesh;
class MeshFilter;
class MeshRenderer;
}  // namespace runtime

namespace LightQz {

/// Shows a rectangle of a sprite sheet by writing the texture coordinates and colours of the node's own mesh, which it
/// computes from those of a source mesh. It is the base of the two components below, which effect templates configure.
class SpriteMesh_s : public BaseEffect {
public:
    /// Finds both meshes, writes the node's mesh and switches the renderer off.
    void F_InitSprite();
    /// Applies changes to the tint and the transform. From the second call after the set-up on, it also switches the
    /// renderer on, unless the tint is almost transparent.
    void F_UpdateRender();

    // Unlike writes to the fields, these reach the mesh at once.
    void SetV_Color(runtime::Color color);
    void SetV_UvOffset(runtime::Vec4 transform);
    void SetV_UvRect(runtime::Vec4 rect);
    runtime::Vec4 V_UvRect() const { return m_UvRect; }

    static void Describe(runtime::TypeInfo<SpriteMesh_s>& type);

    bool m_RectEnable = true;
    runtime::Color m_Color = runtime::kWhite;
    runtime::Vec4 m_UvOffset = kNeutralUvTransform;
    runtime::Ref<runtime::MeshFilter> m_MeshFilter;  // It holds the source mesh.

private:
    void UpdateColor();
    void UpdateUv();

    runtime::Vec4 m_UvRect = kWholeSpriteSheet;
    runtime::Vec4 m_OldColor = runtime::kWhite, m_OldUvOffset = kNeutralUvTransform;  // The values last applied.
    runtime::Ref<runtime::Mesh> m_Mesh, m_SharedMesh;                                 // The target and the source.
    // The source's channels are copied once, because the source may be the target itself.
    std::vector<runtime::Vec4> m_vSharedUv;
    std::vector<runtime::Color> m_vSharedColor;
    std::vector<runtime::Vec2> m_vCurUv;
    std::vector<runtime::Color> m_vCurColor;
    runtime::Ref<runtime::MeshRenderer> m_MeshRender;
    bool m_bActive = true;
    bool m_bFirstRender = true;
};

/// Shows a fixed area of the sheet, from its second frame on.
class SpriteArea_s final : public SpriteMesh_s, public SpriteRectArea {
public:
    void F_Start();
    /// Applies the configured area.
    void F_SetRect();

    void Update() override { F_UpdateRender(); }
    static void Describe(runtime::TypeInfo<SpriteArea_s>& type);

protected:
    void Wake() override { F_Start(); }
};

/// Plays the frames of a grid.
class SpriteAni_s final : public SpriteMesh_s, public SpriteGridAnimation {
public:
    /// Goes back to the first frame. A stopped animation stays stopped.
    void F_Init();
    void F_UpdateAni();

    void Update() override { F_UpdateAni(); }
    static void Describe(runtime::TypeInfo<SpriteAni_s>& type);

protected:
    void Wake() override;
    void OnEnable() override;
};

}  // namespace LightQz
