#pragma once

#include <string>

#include "render/effects/control/BaseEffect.h"
#include "render/effects/sprites/SpriteFrames.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Shows a rectangle of a sprite sheet through the texture scale, texture offset and tint of the node's own material.
/// It is the base of the two components below, which effect templates configure.
class SpriteMesh_n : public BaseEffect {
public:
    /// 1 for an area, 2 for an animation.
    virtual int32_t F_GetType() const = 0;
    /// Takes the material of the node's renderer; without one, the configured material stays. Logs if there is none.
    void F_InitSprite();

    // Unlike writes to the fields, these reach the material at once.
    void SetV_Color(runtime::Color color);
    void SetV_UvScale(runtime::Vec2 scale);
    void SetV_UvOffset(runtime::Vec2 offset);
    void SetV_UvRect(runtime::Vec4 rect);
    runtime::Vec4 V_UvRect() const { return m_UvRect; }

    static void Describe(runtime::TypeInfo<SpriteMesh_n>& type);

    bool m_RectEnable = true;
    runtime::Color m_Color = runtime::kWhite;  // The material keeps its own colour until this differs from white.
    runtime::Vec2 m_UvScale{1, 1}, m_UvOffset;
    runtime::Ref<runtime::Material> m_Mat;
    std::string m_MainTexName = "_MainTex", m_ColorName = "_TintColor";

protected:
    // Each writes only if there is a material and its input has changed.
    void UpdateColor();
    void UpdateUvScale();
    void UpdateUvOffset();
    void UpdateUvRect();

private:
    /// Whether the input must be written. If so, it is recorded as applied.
    template <class Vector>
    bool TakeChange(Vector input, Vector& applied);
    void FindPropertyIds();
    runtime::Vec4 ShownRect() const { return m_RectEnable ? m_UvRect : kWholeSpriteSheet; }
    void WriteTextureScale();
    void WriteTextureOffset();

    runtime::Vec4 m_UvRect = kWholeSpriteSheet;
    int32_t m_textureId = -1, m_colorId = -1;
    // The values last applied.
    runtime::Vec4 m_OldColor = runtime::kWhite, m_OldUvRect;
    runtime::Vec2 m_OldUvScale{1, 1}, m_OldUvOffset;
};

/// Shows a fixed area of the sheet.
class SpriteArea_n final : public SpriteMesh_n, public SpriteRectArea {
public:
    int32_t F_GetType() const override { return 1; }
    void F_Start();
    /// Applies the configured area.
    void F_SetRect();

    void Update() override;
    static void Describe(runtime::TypeInfo<SpriteArea_n>& type);

protected:
    void Wake() override { F_Start(); }
};

/// Plays the frames of a grid. While it is stopped, changes to the field `m_Color` are not applied.
class SpriteAni_n final : public SpriteMesh_n, public SpriteGridAnimation {
public:
    int32_t F_GetType() const override { return 2; }
    /// Goes back to the first frame. A stopped animation stays stopped.
    void F_Start();

    void Update() override;
    static void Describe(runtime::TypeInfo<SpriteAni_n>& type);

protected:
    void Wake() override;
    void OnEnable() override;
};

}  // namespace LightQz
