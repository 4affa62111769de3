#pragma once

#include "runtime/scene/Routine.h"

namespace LightQz {

/// Destroys its node some time after it was enabled, to end an effect that nobody else removes. Disabling it, as when
/// the effect is put aside to be shown again later, cancels that.
class OnTimeDestroy final : public runtime::Behaviour {
public:
    static void Describe(runtime::TypeInfo<OnTimeDestroy>& type);

    float v_DestroyTime = 5;  // In seconds.

protected:
    void OnEnable() override;
    void OnDisable() override { m_timer.Stop(); }

private:
    runtime::Routine m_timer;
};

}  // namespace LightQz
