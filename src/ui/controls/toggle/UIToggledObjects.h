#pragma once

#include <vector>

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

/// Base of the components that switch two lists of targets with the state of the `UIToggle` on their own node.
template <class Target>
class UIToggledTargets : public StreamDataBehaviour {
public:
    /// Applies the state of `UIToggle::current`.
    void Toggle(int32_t useID);

    /// The targets that are on, and those that are off, while the toggle is on.
    std::vector<runtime::Ref<Target>> activate, deactivate;
    /// The ids of those targets in the UI data. They are loaded but not used.
    std::vector<int32_t> activateIdsQz, deactivateIdsQz;
    // Older UI data names a single target, which counts only if both lists are empty.
    runtime::Ref<Target> target;
    bool inverse = false;

protected:
    virtual void Set(Target& which, bool state) = 0;
    void Wake() override;
    template <class Self>
    static runtime::TypeInfo<Self>& DescribeTargets(runtime::TypeInfo<Self>& type);
};

/// Activates and deactivates nodes with its node's toggle, for example the pages of a row of radio buttons.
class UIToggledObjects : public UIToggledTargets<runtime::Node> {
public:
    void Set(runtime::Node& node, bool state) override;
    static void Describe(runtime::TypeInfo<UIToggledObjects>& type);
};

/// Enables and disables behaviours with its node's toggle.
class UIToggledComponents : public UIToggledTargets<runtime::Behaviour> {
public:
    void Set(runtime::Behaviour& behaviour, bool state) override { behaviour.SetEnabled(state); }
    static void Describe(runtime::TypeInfo<UIToggledComponents>& type);
};

extern template class UIToggledTargets<runtime::Node>;
extern template class UIToggledTargets<runtime::Behaviour>;

}  // namespace LightQz
