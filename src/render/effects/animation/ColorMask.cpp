/*
 * Copies the fields of mask components into the property values of a material. The base class
 * finds the material once and keeps it, and each subclass decides in `Apply` which shader
 * properties receive which fields. Both entry points, `F_SetValue` and `Update`, share that stored
 * material, so whichever finds it first decides whether the shared or the renderer's own one is
 * written from then on.
 */
#include "render/effects/animation/ColorMask.h"

#include "render/effects/animation/DescribedAnimation.h"
#include "runtime/graphics/Renderer.h"

namespace LightQz {
namespace {

struct ColorMaskIds {
    int32_t color = runtime::Shader::Id("_Color");
    int32_t mainTex = runtime::Shader::Id("_MainTex");
    int32_t alpha = runtime::Shader::Id("_Alpha");
    int32_t alphaCon = runtime::Shader::Id("_AlphaCon");
    int32_t maskTex = runtime::Shader::Id("_MaskTex");
    int32_t scrollX = runtime::Shader::Id("_ScrollX");
    int32_t scrollY = runtime::Shader::Id("_ScrollY");
    int32_t scroll2X = runtime::Shader::Id("_Scroll2X");
    int32_t scroll2Y = runtime::Shader::Id("_Scroll2Y");
    int32_t multiplier = runtime::Shader::Id("_MMultiplier");
    int32_t detailTex = runtime::Shader::Id("_DetailTex");
};

void SetScaleAndOffset(runtime::PropertyBlock& values, int32_t texture, runtime::Vec2 scale, runtime::Vec2 offset) {
    values.SetTextureScale(texture, scale);
    values.SetTextureOffset(texture, offset);
}

}  // namespace

// Nothing reads these objects. Their constructors register the two concrete types, each under its
// described name and its alias. The abstract base gets no registration here.
static const DescribedAnimation<ColorMaskAdd_o> describedColorMaskAdd("ColorMaskAdd_o");
static const DescribedAnimation<ColorMaskFlow_o> describedColorMaskFlow("ColorMaskFlow_o");

void ColorMask::Describe(runtime::TypeInfo<ColorMask>& type) {
    type.Name("Talo.EffectMake.ColorMask")
        .Base<Behaviour>()
        .Field("m_color", &ColorMask::m_color)
        .Field("m_mainScale", &ColorMask::m_mainScale)
        .Field("m_mainOff", &ColorMask::m_mainOff);
}

void ColorMask::F_SetValue() {
    // The renderer is looked up only while no material is held. Otherwise the pointer is null and
    // the branch is skipped.
    if (auto* renderer = m_material ? nullptr : GetNode().Get<runtime::Renderer>()) {
        m_material = renderer->SharedMaterial();
    }
    // Without a renderer there is still no material, so the call writes nothing and a later call
    // tries again.
    if (m_material) {
        Apply(*m_material, true);
    }
}

void ColorMask::Update() {
    if (auto* renderer = m_material ? nullptr : GetNode().Get<runtime::Renderer>()) {
        // Once taken, the material is not fetched again, so a material that the renderer receives
        // later is not picked up here.
        m_material = renderer->OwnMaterial();
    }
    if (m_material) {
        Apply(*m_material, false);
    }
}

void ColorMaskAdd_o::Describe(runtime::TypeInfo<ColorMaskAdd_o>& type) {
    type.Name("Talo.EffectMake.ColorMaskAdd_o")
        .Base<ColorMask>()
        .Field("m_alphaColor", &ColorMaskAdd_o::m_alphaColor)
        .Field("m_alphaCon", &ColorMaskAdd_o::m_alphaCon)
        .Field("m_maskScale", &ColorMaskAdd_o::m_maskScale)
        .Field("m_maskOff", &ColorMaskAdd_o::m_maskOff);
}

// Ignores the flag and writes every property each time, whether or not the shader has it. Note
// that `_Alpha` takes a colour, while the plain number goes to `_AlphaCon`.
void ColorMaskAdd_o::Apply(runtime::Material& material, bool /*all*/) const {
    // The names are turned into ids once, at the first call, so that later frames skip the lookup
    // by string.
    static const ColorMaskIds ids;
    runtime::PropertyBlock& values = material.Values();
    values.SetColor(ids.alpha, m_alphaColor);
    values.SetColor(ids.color, m_color);
    values.SetFloat(ids.alphaCon, m_alphaCon);
    SetScaleAndOffset(values, ids.mainTex, m_mainScale, m_mainOff);
    SetScaleAndOffset(values, ids.maskTex, m_maskScale, m_maskOff);
}

void ColorMaskFlow_o::Describe(runtime::TypeInfo<ColorMaskFlow_o>& type) {
    type.Name("Talo.EffectMake.ColorMaskFlow_o")
        .Base<ColorMask>()
        .Field("m_scrollX", &ColorMaskFlow_o::m_scrollX)
        .Field("m_scrollY", &ColorMaskFlow_o::m_scrollY)
        .Field("m_scrollX2", &ColorMaskFlow_o::m_scrollX2)
        .Field("m_scrollY2", &ColorMaskFlow_o::m_scrollY2)
        .Field("m_times", &ColorMaskFlow_o::m_times)
        .Field("m_detailScale", &ColorMaskFlow_o::m_detailScale)
        .Field("m_detailOff", &ColorMaskFlow_o::m_detailOff);
}

void ColorMaskFlow_o::Apply(runtime::Material& material, bool all) const {
    static const ColorMaskIds ids;
    runtime::PropertyBlock& values = material.Values();
    // During `Update` the flag is false, so a shader without this property is left alone.
    // `F_SetValue` passes true and writes it regardless.
    if (all || material.Has(ids.color)) {
        values.SetColor(ids.color, m_color);
    }
    // The field names and shader names differ in places: `m_scrollX2` goes to `_Scroll2X`, and
    // `m_times` to `_MMultiplier`. Keep each pair matched when adding one.
    const std::pair<int32_t, float> floats[] = {{ids.scrollX, m_scrollX},
                                                {ids.scrollY, m_scrollY},
                                                {ids.scroll2X, m_scrollX2},
                                                {ids.scroll2Y, m_scrollY2},
                                                {ids.multiplier, m_times}};
    for (const auto& [id, value] : floats) {
        if (all || material.Has(id)) {
            values.SetFloat(id, value);
        }
    }
    // The main texture is written without a check, unlike the detail texture below.
    SetScaleAndOffset(values, ids.mainTex, m_mainScale, m_mainOff);
    if (all || material.Has(ids.detailTex)) {
        SetScaleAndOffset(values, ids.detailTex, m_detailScale, m_detailOff);
    }
}

}  // namespace LightQz
