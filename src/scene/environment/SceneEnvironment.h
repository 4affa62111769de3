#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "runtime/math/Shapes.h"

namespace LightQz {

class RuvoStream;

/// The areas of one map with the names of their effects. `EnvironmentSingleton` follows one environment at a time.
class SceneEnvironment final : public LeakTracker {
public:
    using EffectNames = std::vector<std::string>;

    /// Applies the effects of the first area that contains the position, world x and z, unless they were applied last.
    void Update(runtime::Vec2 pos);
    /// Makes the next `Update` apply its area's effects in any case.
    void ActiveSceneEnvironment() { m_nActiveIndex = kNothingApplied; }
    bool LoadEnvironment(RuvoStream& stream, int32_t version);

private:
    static constexpr int32_t kOutside = -1, kNothingApplied = -2;

    EffectNames m_vDefaultEffect;  // These apply outside every area.
    std::vector<runtime::Rect> m_vAreas;
    std::vector<EffectNames> m_vEnvEffects;  // one list for each area
    int32_t m_nActiveIndex = kNothingApplied;
};

}  // namespace LightQz
