#pragma once

#include "runtime/scene/Component.h"

namespace LightQz {

/// Destroys its node some time after it was first shown, to end an effect that nobody else removes. The time runs on
/// while the node is hidden.
class OnTimeDestroy final : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<OnTimeDestroy>& type);

    float v_DestroyTime = 5;  // In seconds.

protected:
    void Start() override;
};

}  // namespace LightQz
