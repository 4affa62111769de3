/*
 * Changes the emission rate of a particle system only if the value and the current settings pass
 * the checks.
 */
#include "components/effects/ParticleSystemProxy.h"

#include "kernel/core/LDebug.h"
#include "runtime/particles/ParticleSystem.h"

namespace LightQz {

bool ParticleSystemProxy::SetROTConst(runtime::ParticleSystem* system, float val) {
    constexpr float kMaxRate = 110;
    if (system == nullptr) {
        LDebug::Error("ParticleSystemProxy/SetROTConst ParticleSystem==null.");
        return false;
    }
    // The negated range test also rejects NaN, for which both comparisons are false; 0 and 110
    // themselves pass.
    if (!(val >= 0 && val <= kMaxRate)) {
        LDebug::Error("ParticleSystemProxy/SetROTConst 数值设置不合理");
        return false;
    }
    const runtime::MinMaxCurve& rate = system->Settings().emission.rateOverTime;
    if (rate.mode != runtime::MinMaxCurve::Mode::Constant) {
        LDebug::Error("ParticleSystemProxy/SetROTConst ROT 曲线不是 Const 类型");
        return false;
    }
    // An equal value needs no edit and still counts as success.
    if (rate.constantMax != val) {
        system->EditSettings().emission.rateOverTime = val;
    }
    return true;
}

}  // namespace LightQz
