#pragma once

#include "render/effects/trails/LinkLinesBehaviour.h"

namespace LightQz {

/// Smooth beams or tethers between two points. Effect templates create it, and a link track writes the points.
class LinkTargetBehaviour final : public LinkLinesBehaviour {
public:
    static constexpr int32_t S_MAX_SEGMENT_NUM = 30;

    LinkTargetBehaviour() : LinkLinesBehaviour(runtime::VertexPlacement::Beam, S_MAX_SEGMENT_NUM) {}

    int GetTrueType() const override;
    void CloneTo(RuvoBehaviour* other) const override;
    RuvoBehaviour* NewEmpty() const override;
    static void Describe(runtime::TypeInfo<LinkTargetBehaviour>& type);

    std::vector<runtime::Vec2> randomHeight;  // For each line, the range of the height of its arc.

private:
    void GetRandomValue() override;
};

}  // namespace LightQz
