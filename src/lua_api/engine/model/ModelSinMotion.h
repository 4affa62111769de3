#pragma once

#include "runtime/math/Vectors.h"
#include "runtime/scene/Component.h"

namespace luaBridge {

/// Moves its node up and down along a sine wave, around the height that it had at the start. Templates carry it, and
/// Lua enables and disables it. Each enabling starts the wave anew.
class ModelSinMotion : public runtime::Behaviour {
public:
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<ModelSinMotion>& type);

    float amplitude = 0;
    /// In scaled seconds. With 0, the node stays at the local height 0.
    float period = 0;

protected:
    void OnEnable() override { time = 0; }

private:
    runtime::Vec3 initVec;
    double time = 0;
};

}  // namespace luaBridge
