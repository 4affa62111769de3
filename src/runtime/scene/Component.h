#pragma once

#include <cstdint>

#include "runtime/core/Types.h"

namespace runtime {

class Node;
class Routine;
class Steps;
class Transform;

/// Base of everything that is attached to a scene node. The runtime calls its hooks; an exception from a hook is logged
/// and aborts only that call. A hook may destroy any component or node, including its own. A component created with
/// `Make` has no node: it only stores values, receives no hooks, and must be destroyed by its creator.
class Component : public Object {
public:
    /// The node that the component is attached to. It is still valid in `OnNodeDestroyed`.
    Node& GetNode() const { return *node_; }
    runtime::Transform& Transform() const { return *transform_; }

    /// The component's own name, or the name of its node if that is empty.
    const std::string& Name() const override;

    static void Describe(TypeInfo<Component>& type);

protected:
    Component() = default;

    /// Called once, when the node first becomes active in the tree, even if the component is disabled.
    virtual void Wake() {}
    /// Called when the component is destroyed, after `OnDisable`, even if `Wake` never ran.
    virtual void OnNodeDestroyed() {}

private:
    friend class Behaviour;
    friend class Node;
    friend class LifeCycle;
    friend class Switchable;
    friend Routine StartRoutine(Component*, Steps);
    friend void StopRoutines(Component*);
    friend std::vector<Component*> All(const Type&);

    void OnDestroyed() final;
    bool IsAsset() const final { return false; }

    Node* node_ = nullptr;
    runtime::Transform* transform_ = nullptr;  // of the node
    // The constructors of Switchable and Behaviour set these, because LifeCycle asks for them on every change.
    bool isSwitchable_ = false;
    bool isBehaviour_ = false;
    bool woken_ = false;
    bool hasRoutines_ = false;  // stays set after its routines have finished
};

/// A component that can be enabled and disabled, such as a renderer, collider, camera, light or sound source.
class Switchable : public Component {
public:
    Switchable() { isSwitchable_ = true; }

    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    /// True if the component is enabled, `Wake` has run, and its node is active in the tree.
    bool ActiveAndEnabled() const { return activeAndEnabled_; }

    static void Describe(TypeInfo<Switchable>& type);

protected:
    /// Called inside the call that enables or disables the component, or activates or deactivates its node.
    virtual void OnEnable() {}
    virtual void OnDisable() {}

private:
    friend class LifeCycle;

    bool enabled_ = true;
    bool activeAndEnabled_ = false;
};

/// A component that the frame loop updates. Hooks that a class does not override cost nothing. Behaviours are updated
/// in the order in which they were enabled. One that is created or enabled during an update pass is included in that
/// pass, but no behaviour is called twice in one pass.
class Behaviour : public Switchable {
public:
    enum Hook : uint8_t { kFixedUpdate = 1, kUpdate = 2, kLateUpdate = 4 };  // bits

    /// Returns the frame hooks that `T` overrides. Hooks that are private or protected in `T` count as overridden.
    template <class T>
    static constexpr uint8_t HooksOf() {
        uint8_t hooks = 0;
        if constexpr (!requires { requires std::is_same_v<decltype(&T::FixedUpdate), void (Behaviour::*)()>; }) {
            hooks |= kFixedUpdate;
        }
        if constexpr (!requires { requires std::is_same_v<decltype(&T::Update), void (Behaviour::*)()>; }) {
            hooks |= kUpdate;
        }
        if constexpr (!requires { requires std::is_same_v<decltype(&T::LateUpdate), void (Behaviour::*)()>; }) {
            hooks |= kLateUpdate;
        }
        return hooks;
    }

    Behaviour() { isBehaviour_ = true; }

    /// Called once, while enabled, before the first FixedUpdate, Update or LateUpdate.
    virtual void Start() {}
    virtual void FixedUpdate() {}
    virtual void Update() {}
    virtual void LateUpdate() {}

    virtual void OnFocus(bool /*hasFocus*/) {}
    virtual void OnPause(bool /*paused*/) {}
    virtual void OnQuit() {}

    static void Describe(TypeInfo<Behaviour>& type);

private:
    friend class LifeCycle;

    bool started_ = false;
    int32_t lastPass_ = 0;                       // the last update pass that called it
    int32_t listIndexes_[4] = {-1, -1, -1, -1};  // its index in the three update lists and the Start list
};

extern template const Type& TypeOf<Component>();
extern template const Type& TypeOf<Switchable>();
extern template const Type& TypeOf<Behaviour>();

}  // namespace runtime
