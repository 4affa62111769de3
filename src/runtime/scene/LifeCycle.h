#pragma once

namespace runtime {

class Behaviour;
class Component;
class Node;
class Switchable;

/// Calls the hooks of components in the right order. Nodes and components report their state changes to it, and the
/// frame loop calls its update passes.
class LifeCycle {
public:
    // State changes reported by nodes and components.
    static void Added(Component& component);
    /// The node's active flag or its parent has changed. A tree that becomes active runs every Wake first, then every
    /// OnEnable, parents first and components in the order of adding. Deactivation uses the same order.
    static void ActivityChanged(Node& node);
    static void EnabledChanged(Switchable& component);
    static void OnDestroying(Component& component);
    /// The node and all its descendants are being destroyed.
    static void OnDestroying(Node& node);

    /// Takes a behaviour out of the fixed steps or puts it back, for a class whose instances mostly do not need them.
    /// Enabling the behaviour again also puts it back.
    static void SetFixedUpdates(Behaviour& behaviour, bool wanted);

    // Steps of the frame loop. An exception from one hook is logged and does not stop the others.
    static void FixedUpdate();
    static void Update();
    static void LateUpdate();
    static void Focus(bool hasFocus);
    static void Pause(bool paused);
    static void Quit();
    /// Removes the null entries that destroyed components left in their nodes. Called at the end of the frame.
    static void Compact();

    /// Runs `call` and logs any exception together with the component's type and the name of its node.
    template <class Call>
    static void Guard(const Component& component, Call&& call) {
        try {
            call();
        } catch (...) {
            LogCaught(component);
        }
    }

    /// Logs the exception that is being handled.
    static void LogCaught(const Component& component);

private:
    struct UpdateLists;
    static UpdateLists& Get();
    static Switchable* AsSwitchable(Component& component);
    static void SetActiveAndEnabled(Switchable& component, bool active);
    static void StartNow(Behaviour& behaviour);
    static void RunStarts();
    template <int list, void (Behaviour::*hook)()>
    static void RunList();
    template <class Call>
    static void NotifyAll(Call call);
};

}  // namespace runtime
