#pragma once

#include <span>

#include "kernel/containers/BetterList.h"
#include "objects/display/features/Feature.h"

namespace LightQz {

/// Asks the active scene for a path on the ground plane and lets the body walk it. The returned list is the feature's
/// own, and is valid until its next call.
class FindPathFeature : public Feature {
public:
    using Path = BetterList<runtime::Vec3>;

    using Feature::Feature;

    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;

    /// A walk that is under way goes on if no path is found.
    const Path& Go(runtime::Vec3 target, float speed, float turnTime);
    /// Walks the points as they are.
    const Path& GotoPath(std::span<const runtime::Vec3> points, float speed, float turnTime);

protected:
    /// Appends the way from the body to the target, and returns whether it is to be walked.
    virtual bool FindPath(runtime::Vec3 target, Path& path);

private:
    Path m_vLastMovePath;
};

}  // namespace LightQz
