#pragma once

#include <cstdint>

#include "runtime/core/Types.h"

namespace runtime {

class Node;
class Routine;
class Steps;
class Transform;

/// A part of a scene node. Its hooks are called by the layer, each caught alone: what one throws is logged and
/// ends that call only. Hooks may destroy their component, its node or any other. One made by `Make` belongs to no
/// node: it holds values for others, hears nothing, and whoever made it destroys it.
class Component : public Object {
public:
    /// The node that carries it; readable in `OnNodeDestroyed`, too.
    Node& GetNode() const { return *node_; }
    runtime::Transform& Transform() const;

    /// Its own name or, while that is empty, the node's.
    const std::string& Name() const override;

    static void Describe(TypeInfo<Component>& type);

protected:
    Component() = default;

    /// Once, when the node is first active in the tree, whether the component is enabled or not.
    virtual void Wake() {}
    /// When the component ends, after `OnDisable`, also when it never woke.
    virtual void OnNodeDestroyed() {}

private:
    friend class Node;
    friend class LifeCycle;
    friend Routine StartRoutine(Component*, Steps);
    friend void StopRoutines(Component*);
    friend std::vector<Component*> All(const Type&);

    void OnDestroyed() final;
    bool IsAsset() const final { return false; }

    Node* node_ = nullptr;
    bool woken_ = false;
    bool hasRoutines_ = false;  // or had some
};

/// A component that can be switched off: renderers, colliders, cameras, lights, sound sources.
class Switchable : public Component {
public:
    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    /// Enabled, woken, and on a node that is active in the tree.
    bool Working() const { return working_; }

    static void Describe(TypeInfo<Switchable>& type);

protected:
    /// Inside the call that switches the component or its node.
    virtual void OnEnable() {}
    virtual void OnDisable() {}

private:
    friend class LifeCycle;

    bool enabled_ = true;
    bool working_ = false;
};

/// A component that the frame loop drives. Override what you need; hooks that a class does not override cost
/// nothing. The updates go in the order of enabling. What is made or enabled during one takes part in it, each at most
/// once.
class Behaviour : public Switchable {
public:
    enum Hook : uint8_t { kFixedUpdate = 1, kUpdate = 2, kLateUpdate = 4 };  // bits

    /// Which frame hooks `T` overrides. Ones that cannot be seen from here count as overridden.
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

    /// Once, while enabled, before the first of the three updates.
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
    int32_t lastWalk_ = 0;                  // the last round of updates that called it
    int32_t places_[4] = {-1, -1, -1, -1};  // in the lines of the three updates and of those that wait for Start
};

extern template const Type& TypeOf<Component>();
extern template const Type& TypeOf<Switchable>();
extern template const Type& TypeOf<Behaviour>();

}  // namespace runtime
