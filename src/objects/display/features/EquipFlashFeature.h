#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "objects/display/features/Feature.h"

namespace runtime {
class Node;
}

namespace LightQz {

/// Makes new suit parts and attachments light up and fade back to normal. Separate nodes get the flash level on their
/// own materials; the material of merged equipment gets one level for each of its five parts.
class EquipFlashFeature final : public Feature {
public:
    /// The position of a node that is not a part of merged equipment.
    static constexpr int32_t kOwnNode = -1;

    using Feature::Feature;

    bool InitSelf() override;
    void Update(double fTime, float fDTime) override;
    void Destroy() override;
    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// Starts a flash at `level`. It supersedes a running one of the same node, or of the same part of merged
    /// equipment. `position` counts those parts from 0, and is ignored unless merging is switched on.
    void SetKeepEyeOnEquip(runtime::Node* node, float level, int32_t position);
    // These end a flash and leave its material as it is. Ids count the started flashes from 1.
    void RemoveFeatureByID(int32_t id);
    void RemoveFeature(const runtime::Node* node);

    /// The seconds in which a flash falls by 1.
    static float SpendTime() { return s_fSpendTime; }
    static void SetSpendTime(float seconds) { s_fSpendTime = seconds; }

private:
    struct Flash {
        int32_t id;
        runtime::Ref<runtime::Node> node;
        float level;
        int32_t position;
        bool ended = false;  // It is removed at the end of the next update.
    };

    void Apply(const Flash& flash, float level);
    /// The level of a part of merged equipment, or null.
    float* PartLevel(int32_t position);

    static inline float s_fSpendTime = 1;

    std::vector<Flash> m_flashes;
    std::optional<std::array<float, 5>> m_arrFlashColor;
    int32_t m_nEquipCurrentID = 0;
};

}  // namespace LightQz
