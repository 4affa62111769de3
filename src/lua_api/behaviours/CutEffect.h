#pragma once

#include "runtime/scene/Component.h"

namespace runtime {
class MeshRenderer;
}

namespace luaBridge {

/// Cuts away a part of its node's mesh, for effects that animate a wipe. It writes to the renderer's own copy of the
/// material; the built-in transparent and cutout shaders without lighting show the cut.
class CutEffect final : public runtime::Behaviour {
public:
    /// What lies left of this u coordinate is cut away.
    float a = 0;
    /// Cuts away the other side instead.
    bool isReverce = false;

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<CutEffect>& type);

private:
    runtime::Ref<runtime::MeshRenderer> m_renderer;
};

}  // namespace luaBridge
