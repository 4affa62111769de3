#pragma once

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace runtime {
class Material;
}

namespace LightQz {

/// Base of the components that copy their fields into their renderer's own material every frame, so that an animation
/// clip can animate the material through the fields.
class ColorMask : public runtime::Behaviour {
public:
    /// Writes all fields now. A component that has not yet woken writes to the shared material, and keeps that one.
    void F_SetValue();

    void Start() override { Update(); }
    void Update() override;
    static void Describe(runtime::TypeInfo<ColorMask>& type);

    runtime::Color m_color = runtime::kWhite;
    runtime::Vec2 m_mainScale{1, 1};
    runtime::Vec2 m_mainOff;

private:
    void Wake() override { Update(); }
    /// Unless `all` is set, the subclass may skip the properties that the shader lacks.
    virtual void Apply(runtime::Material& material, bool all) const = 0;

    runtime::Ref<runtime::Material> m_material;
};

/// Drives a material with the masked additive shader, `program::kMasked`.
class ColorMaskAdd_o final : public ColorMask {
public:
    static void Describe(runtime::TypeInfo<ColorMaskAdd_o>& type);

    runtime::Color m_alphaColor{0.5f, 0.5f, 0.5f, 0.5f};
    float m_alphaCon = 1;
    runtime::Vec2 m_maskScale{1, 1};
    runtime::Vec2 m_maskOff;

private:
    void Apply(runtime::Material& material, bool all) const override;
};

/// Drives a material with two scrolling textures, such as one with the shader `program::kFlow`.
class ColorMaskFlow_o final : public ColorMask {
public:
    static void Describe(runtime::TypeInfo<ColorMaskFlow_o>& type);

    float m_scrollX = 1, m_scrollY = 0;    // The speed of the main texture, in texture widths per second.
    float m_scrollX2 = 1, m_scrollY2 = 0;  // The speed of the detail texture.
    float m_times = 2;                     // The brightness factor.
    runtime::Vec2 m_detailScale{1, 1};
    runtime::Vec2 m_detailOff;

private:
    void Apply(runtime::Material& material, bool all) const override;
};

}  // namespace LightQz
