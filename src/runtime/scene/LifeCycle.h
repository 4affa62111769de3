#pragma once

namespace runtime {

class Behaviour;
class Component;
class Node;
class Switchable;

/// Calls the hooks of components in their order. Nodes and components report what happens to them; the frame loop
/// runs the updates. Nobody else needs it.
class LifeCycle {
public:
    // Reports.
    static void Added(Component& component);
    /// The node's own flag or its parent changed. A tree that becomes active runs every Wake first, then every
    /// OnEnable, parents first, components in adding order; switching off goes the same way.
    static void ActivityChanged(Node& node);
    static void EnabledChanged(Switchable& component);
    static void Ending(Component& component);
    /// The node ends with everything below it.
    static void Ending(Node& node);

    // The frame loop's steps. Each hook is caught alone.
    static void FixedUpdate();
    static void Update();
    static void LateUpdate();
    static void Focus(bool hasFocus);
    static void Pause(bool paused);
    static void Quit();
    /// Drops the gaps that ended components left behind. At the end of the frame.
    static void Tidy();

    /// Runs `call`; what it throws is logged with the component's type and name.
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
    struct Lines;
    static Lines& Get();
    static void SetWorking(Switchable& component, bool working);
    static void StartNow(Behaviour& behaviour);
    static void RunStarts();
    template <int line, void (Behaviour::*hook)()>
    static void RunLine();
    template <class Call>
    static void Tell(Call call);
};

}  // namespace runtime
