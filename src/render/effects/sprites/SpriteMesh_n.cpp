/*
 * Shows part of a texture by changing the scale, offset and tint of a material, without touching a
 * mesh. The set-up picks the material and looks up the property ids. After that, the setters and
 * updates pass through `TakeChange`, which compares an input with the value last applied and lets
 * only a difference through. `SpriteArea_n` sets one rectangle and then polls its fields in each
 * update, while `SpriteAni_n` passes on a new rectangle when the animation yields one.
 */
#include "render/effects/sprites/SpriteMesh_n.h"

#include "render/effects/control/EffectCommon.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

using runtime::Vec2;
using runtime::Vec4;

static const runtime::Described<SpriteMesh_n> describedSpriteMesh_n;
static const runtime::Described<SpriteArea_n> describedSpriteArea_n;
static const runtime::Described<SpriteAni_n> describedSpriteAni_n;

void SpriteMesh_n::Describe(runtime::TypeInfo<SpriteMesh_n>& type) {
    type.Name("Talo.EffectMake.SpriteMesh_n")
        .Base<BaseEffect>()
        .Field("m_RectEnable", &SpriteMesh_n::m_RectEnable)
        .Field("m_Color", &SpriteMesh_n::m_Color)
        .Field("m_UvScale", &SpriteMesh_n::m_UvScale)
        .Field("m_UvOffset", &SpriteMesh_n::m_UvOffset)
        .Field("m_Mat", &SpriteMesh_n::m_Mat)
        .Field("m_MainTexName", &SpriteMesh_n::m_MainTexName)
        .Field("m_ColorName", &SpriteMesh_n::m_ColorName);
}

void SpriteMesh_n::F_InitSprite() {
    if (runtime::Material* own = EffectCommon::FindOwnMaterial(GetNode())) {
        m_Mat = own;
    }
    // The set-up goes on after the error, and `TakeChange` holds back the writes as long as there
    // is no material.
    if (!m_Mat) {
        runtime::Log::Error("物体：" + EffectCommon::F_GetPath(GetNode()) + "找不到材质");
    }
    FindPropertyIds();
}

void SpriteMesh_n::FindPropertyIds() {
    m_textureId = runtime::Shader::Id(m_MainTexName);
    m_colorId = runtime::Shader::Id(m_ColorName);
}

void SpriteMesh_n::SetV_Color(runtime::Color color) {
    m_Color = color;
    UpdateColor();
}

void SpriteMesh_n::SetV_UvScale(Vec2 scale) {
    m_UvScale = scale;
    UpdateUvScale();
}

void SpriteMesh_n::SetV_UvOffset(Vec2 offset) {
    m_UvOffset = offset;
    UpdateUvOffset();
}

void SpriteMesh_n::SetV_UvRect(Vec4 rect) {
    m_UvRect = rect;
    UpdateUvRect();
}

template <class Vector>
bool SpriteMesh_n::TakeChange(Vector input, Vector& applied) {
    // Without a material nothing is recorded as applied, so the change stays pending until a later
    // update finds one.
    if (!m_Mat || !SpriteInputChanged(input, applied)) {
        return false;
    }
    if (m_textureId == -1) {  // A configured material can be written before the set-up.
        FindPropertyIds();
    }
    applied = input;
    return true;
}

void SpriteMesh_n::UpdateColor() {
    // The type is given explicitly because the field is a `Color` and the applied value a `Vec4`,
    // which would make deduction fail.
    if (TakeChange<Vec4>(m_Color, m_OldColor)) {
        m_Mat->Values().SetColor(m_colorId, m_Color);
    }
}

void SpriteMesh_n::UpdateUvScale() {
    if (TakeChange(m_UvScale, m_OldUvScale)) {
        WriteTextureScale();
    }
}

void SpriteMesh_n::UpdateUvOffset() {
    if (TakeChange(m_UvOffset, m_OldUvOffset)) {
        WriteTextureOffset();
    }
}

void SpriteMesh_n::UpdateUvRect() {
    // `TakeChange` runs first, so a rectangle that arrives while `m_RectEnable` is false is
    // recorded without being written.
    if (TakeChange(m_UvRect, m_OldUvRect) && m_RectEnable) {
        // The size of the rectangle enters the scale and its position the offset, so both must
        // follow it.
        WriteTextureScale();
        WriteTextureOffset();
    }
}

void SpriteMesh_n::WriteTextureScale() {
    const Vec4 rect = ShownRect();
    // A scale of {2, 1} and a rectangle of size {0.25, 0.5} give {0.5, 0.5}.
    m_Mat->Values().SetTextureScale(m_textureId, runtime::Scale(m_UvScale, {rect.z, rect.w}));
}

void SpriteMesh_n::WriteTextureOffset() {
    const Vec4 transform{m_UvScale.x, m_UvScale.y, m_UvOffset.x, m_UvOffset.y};
    // The offset of a linear map is the image of its origin, so mapping {0, 0} yields it.
    m_Mat->Values().SetTextureOffset(m_textureId, MapSpriteUv({0, 0}, ShownRect(), transform));
}

// SpriteArea_n

void SpriteArea_n::Describe(runtime::TypeInfo<SpriteArea_n>& type) {
    type.Name("Talo.EffectMake.SpriteArea_n").Base<SpriteMesh_n>().Base<SpriteRectArea>();
}

void SpriteArea_n::F_Start() {
    F_InitSprite();
    F_SetRect();
}

void SpriteArea_n::F_SetRect() {
    SetV_UvRect(m_RectEnable ? AreaUv() : kWholeSpriteSheet);
}

// Picks up direct writes to the fields. The rectangle is not polled: a changed area needs
// `F_SetRect`.
void SpriteArea_n::Update() {
    UpdateColor();
    UpdateUvScale();
    UpdateUvOffset();
}

// SpriteAni_n

void SpriteAni_n::Describe(runtime::TypeInfo<SpriteAni_n>& type) {
    type.Name("Talo.EffectMake.SpriteAni_n").Base<SpriteMesh_n>().Base<SpriteGridAnimation>();
}

void SpriteAni_n::Wake() {
    F_Start();
    // `F_Start` leaves a stopped animation stopped, so the stop is lifted separately.
    F_Stop(false);
}

void SpriteAni_n::OnEnable() {
    if (MustReplay()) {
        Wake();
    }
}

void SpriteAni_n::F_Start() {
    F_InitSprite();
    // Without a first frame the current rectangle stays.
    if (const auto first = StartFrames()) {
        SetV_UvRect(*first);
    }
}

void SpriteAni_n::Update() {
    if (IsStopped()) {
        return;
    }
    if (const auto frame = StepFrames(runtime::Time::Delta() * m_fSpeedZoom)) {
        SetV_UvRect(*frame);
    }
    // The scale and offset fields are not polled here. Direct writes to them reach the material
    // with the next rectangle that is written.
    UpdateColor();
}

}  // namespace LightQz
