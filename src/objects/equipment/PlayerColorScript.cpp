/*
 * Splits the colour animation of a merged mesh with the shader, which blends two colours for each
 * part while this code picks the two. `init` sets the cycles and the material, and without a
 * material `Update` does nothing. `Update` moves the cycles on by the clock, and `WriteColors`
 * uploads the arrays only after a step or a change of material.
 */
#include "objects/equipment/PlayerColorScript.h"

#include <cmath>

#include "kernel/math/MathEx.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/graphics/Material.h"

namespace LightQz {

static const runtime::Described<PlayerColorScript> describedPlayerColorScript;

void PlayerColorScript::Describe(runtime::TypeInfo<PlayerColorScript>& type) {
    type.Name("LightQz.PlayerColorScript").Base<RuvoBehaviour>();
}

void PlayerColorScript::init(const std::array<EQUIPMENTEFFECT, kMergeParts>& effects, runtime::Material* material) {
    for (std::size_t index = 0; index < kMergeParts; ++index) {
        m_cycles[index] = {.effect = effects[index], .index = 0, .secondHalf = false};
    }
    ResetMaterial(material);
    Update();
}

void PlayerColorScript::ResetMaterial(runtime::Material* material) {
    playerMat = material;
    if (material != nullptr) {
        WriteColors();
    }
}

void PlayerColorScript::Update() {
    static const int32_t playingId = runtime::Shader::Id("_Playing");
    if (!playerMat) {
        return;
    }
    const double now = runtime::Time::ForShaders(runtime::Time::Now());  // The shader blends the colours by it.
    bool changed = false;
    for (Cycle& cycle : m_cycles) {
        const double cycles = now * cycle.effect.fSpeed;
        // A cycle steps whenever it passes into its other half. With `fSpeed` 0.5 and `now` 3.2,
        // `cycles` is 1.6 and the fraction 0.6, so a cycle still in its first half steps; at 4.0
        // the fraction is 0 and it steps again. A speed of 0 keeps the first colour.
        if ((cycles - std::trunc(cycles) >= 0.5) != cycle.secondHalf) {
            cycle.secondHalf = !cycle.secondHalf;
            cycle.index = cycle.NextIndex();
            changed = true;
        }
    }
    if (changed) {
        WriteColors();
    }
    const bool evenSecond = runtime::ToInt64(now) % 2 == 0;
    // Draws once on entering an even second: from 4.0 until 5.0 `bIsPlay` blocks another draw, and
    // the odd second re-arms it.
    if (evenSecond && !bIsPlay) {
        playerMat->Values().SetFloat(playingId, MathEx::RandomMinMax(0, 100) < 51 ? 0 : 1);
    }
    bIsPlay = evenSecond;
}

void PlayerColorScript::WriteColors() {
    static const int32_t firstId = runtime::Shader::Id("_Color1");
    static const int32_t secondId = runtime::Shader::Id("_Color2");
    static const int32_t speedId = runtime::Shader::Id("_ChangeSpeed");
    std::array<runtime::Vec4, kMergeParts> current, next;
    std::array<float, kMergeParts> speeds{};
    for (std::size_t index = 0; index < kMergeParts; ++index) {
        const Cycle& cycle = m_cycles[index];
        current[index] = runtime::Vec4(cycle.effect.listColor[cycle.index]);
        // After the last colour comes the first: index 2 of 3 gives (2 + 1) % 3 = 0.
        next[index] = runtime::Vec4(cycle.effect.listColor[cycle.NextIndex()]);
        speeds[index] = cycle.effect.fSpeed;
    }
    playerMat->Values().SetVectors(firstId, current);
    playerMat->Values().SetVectors(secondId, next);
    playerMat->Values().SetFloats(speedId, speeds);
}

void PlayerColorScript::Destroy() {
    runtime::Log::Information("playercolorscript destroy");
    RuvoBehaviour::Destroy();
    m_cycles = {};
    playerMat = nullptr;
}

}  // namespace LightQz
