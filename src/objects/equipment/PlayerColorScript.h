#pragma once

#include <array>

#include "kernel/core/RuvoBehaviour.h"
#include "objects/equipment/MergeRecords.h"

namespace LightQz {

/// Does for a merged mesh what `PlayerEffectControl` does for a single part: it steps each of the five parts through
/// its colours, and switches the flowing light on or off at random every two seconds.
class PlayerColorScript final : public RuvoBehaviour {
public:
    void init(const std::array<EQUIPMENTEFFECT, kMergeParts>& effects, runtime::Material* material);
    /// Writes the current colours and the speeds to another material, and drives that from now on.
    void ResetMaterial(runtime::Material* material);
    void Update() override;
    void Destroy() override;

    static void Describe(runtime::TypeInfo<PlayerColorScript>& type);

private:
    struct Cycle {
        EQUIPMENTEFFECT effect;
        int32_t index = 0;
        bool secondHalf = false;

        int32_t NextIndex() const { return (index + 1) % effect.nColorNumber; }
    };

    void WriteColors();

    std::array<Cycle, kMergeParts> m_cycles;
    bool bIsPlay = false;  // whether "_Playing" was drawn in this even second
    runtime::Ref<runtime::Material> playerMat;
};

}  // namespace LightQz
