#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Destroys its node some time after its first frame, to end an effect that nobody else removes.
class OnTimeDestroy final : public runtime::Behaviour {
public:
    void Start() override;
    static void Describe(runtime::TypeInfo<OnTimeDestroy>& type);

    float v_DestroyTime = 5;  // In seconds.
};

}  // namespace LightQz
