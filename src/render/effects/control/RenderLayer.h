#pragma once

#include "runtime/scene/Component.h"

namespace runtime {
class Material;
class Renderer;
}  // namespace runtime

namespace LightQz {

/// Sets the render queue of the mesh renderer and the particle renderer on its node, in its first frame. The mesh's
/// shared material is changed; the particles get a material of their own.
class RenderLayer : public runtime::Behaviour {
public:
    /// Returns the render queue. A `v_CurLayer` below 1000 is relative to the transparent queue, and is first replaced
    /// by the absolute value.
    int32_t F_GetRenderLayer();

    void Start() override;
    static void Describe(runtime::TypeInfo<RenderLayer>& type);

    int32_t v_CurLayer = 0;

private:
    virtual runtime::Material* ParticleMaterial(runtime::Renderer& renderer) const;
};

/// A `RenderLayer` that changes the shared material of the particles, too.
class RenderLayerShare final : public RenderLayer {
public:
    static void Describe(runtime::TypeInfo<RenderLayerShare>& type);

private:
    runtime::Material* ParticleMaterial(runtime::Renderer& renderer) const override;
};

}  // namespace LightQz
