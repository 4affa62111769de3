#pragma once

#include "render/effects/trails/LinkLinesBehaviour.h"

namespace LightQz {

/// Jagged, flickering lines between two points. Effect templates create it, and a lightning track writes the points.
class LightingBoltBehaviour final : public LinkLinesBehaviour {
public:
    static constexpr int32_t S_MAX_SEGMENT_NUM = 20;

    LightingBoltBehaviour() : LinkLinesBehaviour(runtime::VertexPlacement::Bolt, S_MAX_SEGMENT_NUM) {}

    int GetTrueType() const override;
    void CloneTo(RuvoBehaviour* other) const override;
    RuvoBehaviour* NewEmpty() const override;
    static void Describe(runtime::TypeInfo<LightingBoltBehaviour>& type);

    // For each line: the height of its arc, and the largest random offsets in and out of the plane of the arc.
    std::vector<float> height, randomY, randomXZ;

private:
    void GetRandomValue() override;
    void CompleteMesh() override;
    void InitRandomHeightData();
};

}  // namespace LightQz
