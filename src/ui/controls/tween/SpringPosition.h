#pragma once

#include <string>

#include "runtime/core/Delegate.h"
#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class UIScrollView;

using OnSpringFinished = runtime::Delegate<void()>;

/// Moves its node towards a position, slowing down as it comes closer, and disables itself on arrival. Grids and
/// dragged objects start it with `Begin`.
class SpringPosition : public StreamDataBehaviour {
public:
    /// Reuses or adds the node's spring and clears its `onFinished`.
    static SpringPosition* Begin(runtime::Node& node, runtime::Vec3 position, float strength);
    /// Moves the node to the target for a moment, or back.
    void SetAtRest(bool isAtRest);
    void Start() override;
    void Update() override;
    static void Describe(runtime::TypeInfo<SpringPosition>& type);

    /// The spring whose arrival is being announced, or null.
    static inline SpringPosition* current = nullptr;

    runtime::Vec3 target;
    float strength = 10;
    bool worldSpace = false;
    bool ignoreTimeScale = false;
    /// Keeps the bars of the scroll view above the node up to date. It is read when the spring starts.
    bool updateScrollView = false;
    // On arrival, the spring calls the callback and then sends the message with itself as the argument.
    OnSpringFinished onFinished;
    runtime::Ref<runtime::Node> evtReceiver;
    std::string callWhenFinished;

private:
    runtime::Vec3 CurrentPosition() const;
    float SquaredDistance() const;
    void MoveTo(runtime::Vec3 position);
    void NotifyListeners();

    runtime::Ref<UIScrollView> mSv;
    /// The local position to which the node returns from the target.
    runtime::Vec3 mPosition;
    /// The squared distance at which the spring has arrived. It is 0 until the first step.
    float mThreshold = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::SpringPosition>();
