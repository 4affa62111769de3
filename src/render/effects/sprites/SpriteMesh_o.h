#pragma once

#include "render/effects/control/BaseEffect.h"
#include "render/effects/sprites/SpriteFrames.h"

namespace runtime {
class Mesh;
}

namespace LightQz {

class SpriteMeshRender_o;
struct SpriteMeshData_o;

/// Shows a rectangle of a sprite sheet by writing the positions, texture coordinates and colours of the node's own
/// mesh. It computes them from its own arrays or from a record of a `SpriteMeshRender_o`; an invalid record leaves the
/// mesh unchanged. It is the base of the two components below, whose updates a `SpriteLink_o` calls every frame.
class SpriteMesh_o : public BaseEffect {
public:
    /// Takes the node's own mesh and runs the three updates.
    void F_InitSprite();
    void F_SetEnable(bool bSizeEnable, bool bColorEnable, bool bUvRectEnable, bool bUvOffsetEnable);

    // Each writes the mesh if it is enabled and its input has changed. The values last applied start as zeros.
    void UpdateSize();
    void UpdateUv();
    void UpdateColor();
    // These set the field and run its update.
    void SetV_Size(runtime::Vec3 size);
    void SetV_Color(runtime::Color color);
    void SetV_UvOffset(runtime::Vec4 transform);

    // Tools call these when they prepare a template.
    /// Copies the enabled channels of the node's shared mesh into the own arrays. That mesh becomes the target.
    void F_InitMesh();
    /// Moves the own arrays into the tables. Does nothing unless all three are filled.
    void F_LinkMeshRender(SpriteMeshRender_o* mr);
    /// The part of the texture that the merged mesh shows, without the transform. Logs and returns zeros without merged
    /// texture coordinates.
    runtime::Vec4 GetUvRect() const;

    static void Describe(runtime::TypeInfo<SpriteMesh_o>& type);

    bool v_SizeEnable = true, v_ColorEnable = true;
    bool v_UvRectEnable = true, v_UvOffsetEnable = false;  // Either enables both the rectangle and the transform.
    runtime::Vec3 v_Size{1, 1, 1};
    runtime::Color v_Color = runtime::kWhite;
    runtime::Vec4 v_UvOffset = kNeutralUvTransform;
    runtime::Vec4 v_UvRect = kWholeSpriteSheet;

    int32_t v_bDataIndex = -1;  // The record in `v_MeshRender`. A negative index selects the own arrays.
    runtime::Ref<SpriteMeshRender_o> v_MeshRender;
    std::vector<runtime::Vec3> m_vVertex;
    std::vector<runtime::Vec2> m_vUv;
    std::vector<runtime::Vec4> m_vColor;

protected:
    runtime::Ref<runtime::Mesh> m_Mesh;

private:
    const SpriteMeshData_o* MergedData() const;
    // These replace `out` with a channel of the source data.
    void ReadPositions(std::vector<runtime::Vec3>& out) const;
    void ReadUvs(std::vector<runtime::Vec2>& out) const;
    /// A source without colours is white.
    void ReadColors(std::vector<runtime::Color>& out) const;

    runtime::Vec3 v_OldSize;
    runtime::Vec4 v_OldColor, v_OldUvRect, v_OldUvOffset;
    std::vector<runtime::Vec3> m_vCurVertex;
    std::vector<runtime::Vec2> m_vCurUv;
    std::vector<runtime::Color> m_vCurColor;
};

/// Shows a fixed area of the sheet.
class SpriteArea_o final : public SpriteMesh_o, public SpriteCornerArea {
public:
    /// Applies the configured area.
    void F_Init();
    /// Only stores the area.
    void F_SetUvRect(int32_t texWidth, int32_t texHeight, runtime::Vec2 startPixel, runtime::Vec2 pixelNum);
    /// `GetUvRect` for the configured area.
    runtime::Vec4 F_GetUvRect();

    static void Describe(runtime::TypeInfo<SpriteArea_o>& type);

protected:
    void Wake() override { F_Init(); }
};

/// Plays a list of frames. A step only stores the rectangle; the mesh receives it in the next `UpdateUv`.
class SpriteAni_o final : public SpriteMesh_o, public SpriteListAnimation {
public:
    /// Goes back to the first frame. A stopped animation stays stopped. Without frames the mesh is not set up.
    void F_Init();
    /// The link calls this when it is activated. It does not start over whenever the tint makes the node visible.
    void OnLinkEnabled();

    void Update() override;
    static void Describe(runtime::TypeInfo<SpriteAni_o>& type);

protected:
    void Wake() override;
};

}  // namespace LightQz
