#pragma once

#include "render/effects/trails/RibbonBehaviour.h"

namespace LightQz {

/// A ribbon that follows its node, as behind a weapon or a projectile. Effect templates create it. At most ten draw at
/// the same time, each with up to 40 segments.
class TrailBehaviour final : public RibbonBehaviour {
public:
    TrailBehaviour() : RibbonBehaviour(s_limits) {}

    int GetTrueType() const override;
    RuvoBehaviour* NewEmpty() const override;
    void Update() override;
    static void Describe(runtime::TypeInfo<TrailBehaviour>& type);

private:
    runtime::Vec3 FixedWidthDir() const override { return Transform().Up(); }

    static Limits s_limits;
};

}  // namespace LightQz
