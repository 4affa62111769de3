#pragma once

#include <vector>

#include "kernel/core/RuvoBehaviour.h"

namespace runtime {
class Material;
}

namespace luaBridge {

/// Passes the direction towards a light to the materials of a model, where the built-in lit shaders turn it into a
/// highlight. It writes to the shared materials of the renderers that were active when it started.
class LightSparkHelper final : public LightQz::RuvoBehaviour {
public:
    runtime::Ref<runtime::Node> LightObj;
    /// If false, the highlight is on the side that faces away from the light.
    bool UseFront = true;

    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<LightSparkHelper>& type);

private:
    std::vector<runtime::Ref<runtime::Material>> _vmat;
};

}  // namespace luaBridge
