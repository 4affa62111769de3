#pragma once

#include "runtime/core/Delegate.h"
#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

using OnFinished = runtime::Delegate<void(luaBridge::CallbackId userID)>;

/// Moves a panel's node towards a local position while its clip region stays in place on the screen, and disables
/// itself on arrival. Scroll views and the centring behaviours start it with `Begin`.
class SpringPanel : public StreamDataBehaviour {
public:
    /// Reuses or adds the node's spring, clears its `onFinished` and enables it.
    static SpringPanel* Begin(runtime::Node& node, runtime::Vec3 position, float strength);
    /// Enables a spring that was interrupted, unless the panel has been moved since.
    void Resume();
    /// Runs one frame's step.
    virtual void AdvanceTowardsPosition();
    void Update() override { AdvanceTowardsPosition(); }
    static void Describe(runtime::TypeInfo<SpringPanel>& type);

    /// The spring whose arrival is being announced, or null.
    static inline SpringPanel* current = nullptr;

    runtime::Vec3 target;
    float strength = 10;
    OnFinished onFinished;

private:
    // The parent in whose space `target` is a position, and the position after the last step.
    runtime::Ref<runtime::Node> m_parent;
    runtime::Vec3 m_position;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::SpringPanel>();
