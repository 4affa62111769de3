#pragma once

#include "objects/display/features/FindPathFeature.h"

namespace LightQz {

/// The path feature of 2D displays, which searches in x and y. Near targets are searched on the grid and far ones on
/// the road network; the ball game searches for a body of the display's collider size.
class FindPathFeature2D final : public FindPathFeature {
public:
    using FindPathFeature::FindPathFeature;

private:
    bool FindPath(runtime::Vec3 target, Path& path) override;
    bool _Internal_FindPath_2D(runtime::Vec3 target, Path& path);
    bool _Internal_FindPath_Bolobo(runtime::Vec3 target, Path& path);
};

}  // namespace LightQz
