/*
 * Decides when components wake, are enabled, start, update and are destroyed, and calls their
 * hooks under a guard. Changes of a node's activity or a component's switch meet in
 * EnabledChanged, which passes the resulting state to SetActiveAndEnabled; that keeps the update
 * lists in step and runs OnEnable or OnDisable. The frame passes walk those lists and start
 * waiting behaviours first. Hooks may change the tree at any time, so removal leaves null entries,
 * loops go by index, and the gaps are closed later.
 */
#include "runtime/scene/LifeCycle.h"

#include <algorithm>
#include <vector>

#include "runtime/core/Log.h"
#include "runtime/core/Scope.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"
#include "runtime/scene/Scene.h"

namespace runtime {
namespace {

// The first three values are also bit positions in Behaviour::Hook: 1 << kLateList is 4,
// kLateUpdate. All four index `listIndexes_`, so the order must not change.
enum { kFixedList, kUpdateList, kLateList, kStartList, kListCount };

/// Visits the node and then its descendants, depth first.
template <class Call>
void Walk(Node& node, Call&& call) {
    call(node);
    // The count is read again in each round, so the loop stays within bounds if the visit changes
    // the children.
    for (int32_t i = 0; i < node.ChildCount(); ++i) {
        Walk(*node.ChildAt(i), call);
    }
}

}  // namespace

// State shared by all passes. For a listed behaviour, `list[k][listIndexes_[k]]` is that
// behaviour; an index of -1 means it is not in list k.
struct LifeCycle::UpdateLists {
    // Behaviours in the order of enabling. A removed entry becomes null, so that the indexes of a running pass stay
    // valid.
    std::vector<Behaviour*> list[kListCount];
    std::size_t holes[kListCount] = {};
    int32_t pass = 0;                      // the number of the current update pass
    bool running = false;                  // whether an update pass is running
    std::vector<Ref<Node>> nodesWithGaps;  // nodes with null entries among their components
    std::vector<Component*> switching;     // the components whose nodes are being activated or deactivated

    void Add(Behaviour& behaviour, int index) {
        if (behaviour.listIndexes_[index] < 0) {
            if (!running) {  // The list would grow without end while nodes are shown and hidden between two frames.
                Compact(index);
            }
            behaviour.listIndexes_[index] = static_cast<int32_t>(list[index].size());
            list[index].push_back(&behaviour);
        }
    }
    void Remove(Behaviour& behaviour, int index) {
        if (behaviour.listIndexes_[index] >= 0) {
            list[index][behaviour.listIndexes_[index]] = nullptr;
            behaviour.listIndexes_[index] = -1;
            ++holes[index];
        }
    }
    // Closes gaps only when there are more than 16 and they exceed a quarter of the list: 17 gaps
    // in 60 entries are removed (17 > 15), 17 in 80 are not (17 > 20 fails). The order of enabling
    // is kept, but entries move, so this must not run while a pass walks the list.
    void Compact(int index) {
        if (holes[index] > 16 && holes[index] > list[index].size() / 4) {
            std::erase(list[index], nullptr);
            for (std::size_t i = 0; i < list[index].size(); ++i) {
                list[index][i]->listIndexes_[index] = static_cast<int32_t>(i);
            }
            holes[index] = 0;
        }
    }
};

LifeCycle::UpdateLists& LifeCycle::Get() {
    // Never deleted, so components destroyed while the program exits can still use it.
    static UpdateLists& lists = *new UpdateLists;
    return lists;
}

Switchable* LifeCycle::AsSwitchable(Component& component) {
    return component.isSwitchable_ ? static_cast<Switchable*>(&component) : nullptr;
}

void LifeCycle::SetActiveAndEnabled(Switchable& component, bool active) {
    if (component.activeAndEnabled_ == active) {
        return;
    }
    // The flag and the lists change before the hook runs. A hook that switches its own component
    // back therefore finds a consistent state, and the early return above keeps a repeated request
    // from running a hook twice.
    component.activeAndEnabled_ = active;
    if (component.isBehaviour_) {
        auto& behaviour = static_cast<Behaviour&>(component);
        UpdateLists& lists = Get();
        if (active) {
            // Only lists whose hook the type overrides are joined. Hooks of 6 mean Update and
            // LateUpdate, so lists 1 and 2.
            const uint8_t hooks = behaviour.ExactType().Hooks();
            for (int list = kFixedList; list <= kLateList; ++list) {
                if ((hooks & (1 << list)) != 0) {
                    lists.Add(behaviour, list);
                }
            }
            if (!behaviour.started_) {
                lists.Add(behaviour, kStartList);
            }
        } else {
            // This includes the Start list: a behaviour disabled before its Start waits until it
            // is enabled again.
            for (int list = 0; list < kListCount; ++list) {
                lists.Remove(behaviour, list);
            }
        }
    }
    Guard(component, [&] { active ? component.OnEnable() : component.OnDisable(); });
}

// On an inactive node nothing happens yet; ActivityChanged wakes the component later.
void LifeCycle::Added(Component& component) {
    if (!component.GetNode().ActiveInTree()) {
        return;
    }
    component.woken_ = true;
    Guard(component, [&] { component.Wake(); });
    if (Switchable* switchable = AsSwitchable(component)) {
        // Checks everything anew, because Wake may have disabled or destroyed the component or
        // deactivated its node.
        EnabledChanged(*switchable);
    }
}

// The one place that combines the conditions for running: alive, not being destroyed, woken, node
// active in the tree, and enabled. Callers only say that something changed.
void LifeCycle::EnabledChanged(Switchable& component) {
    const Life& life = Object::LifeOf(&component);
    const bool canRun = life.alive && !life.destroying && component.woken_ && component.GetNode().ActiveInTree();
    SetActiveAndEnabled(component, canRun && component.enabled_);
}

void LifeCycle::ActivityChanged(Node& node) {
    // A node without a parent counts as active above, except in the scene that holds the
    // templates, whose nodes thus never wake.
    const bool activeAbove = node.parent_ != nullptr ? node.parent_->activeInTree_ : node.scene_ != &Scene::Templates();
    const bool now = node.active_ && !Object::LifeOf(&node).destroying && activeAbove;
    if (now == node.activeInTree_) {
        return;
    }
    // Update the flags of the whole tree first, then run the hooks. Hooks may change anything, so each step checks the
    // state again; the memory of destroyed components stays valid until the end of the frame.
    // The components go on a shared stack, so that showing and hiding allocate nothing; nested calls use its top.
    std::vector<Component*>& components = Get().switching;
    // Positions instead of iterators, because a nested call may make the vector reallocate. It
    // removes what it pushed, so the entries from `begin` to `end` stay in place.
    const std::size_t begin = components.size();
    const ScopeExit pop([&components, begin] { components.resize(begin); });
    const auto spread = [&](Node& below, auto& self) -> void {
        below.activeInTree_ = now;
        for (Component* component : below.components_) {
            if (component != nullptr) {
                components.push_back(component);
            }
        }
        for (Node* child : below.children_) {
            // Below a child that is switched off nothing changes: that part was inactive and
            // remains so.
            if (child->active_) {
                self(*child, self);
            }
        }
    };
    spread(node, spread);
    const std::size_t end = components.size();
    // All components of the tree wake before the first OnEnable, so OnEnable can rely on its
    // neighbours' Wake. The node's flag is checked each time, since an earlier Wake may have
    // deactivated it.
    if (now) {
        for (std::size_t i = begin; i < end; ++i) {
            Component* component = components[i];
            const Life& life = Object::LifeOf(component);
            if (!component->woken_ && life.alive && !life.destroying && component->node_->activeInTree_) {
                component->woken_ = true;
                Guard(*component, [&] { component->Wake(); });
            }
        }
    }
    for (std::size_t i = begin; i < end; ++i) {
        Component* component = components[i];
        Switchable* switchable = AsSwitchable(*component);
        if (switchable != nullptr && Object::LifeOf(component).alive) {
            // Works from the current state, not from `now`, so a hook that has already reversed
            // the change is respected.
            EnabledChanged(*switchable);
        }
    }
}

// For a single component whose node lives on. OnDisable comes before OnNodeDestroyed, and the
// node's list keeps its entry until both have run.
void LifeCycle::OnDestroying(Component& component) {
    if (Switchable* switchable = AsSwitchable(component)) {
        SetActiveAndEnabled(*switchable, false);
    }
    Guard(component, [&] { component.OnNodeDestroyed(); });
    StopRoutines(&component);
    std::vector<Component*>& siblings = component.node_->components_;
    const auto found = std::ranges::find(siblings, &component);
    // Nulled, not erased, because a loop over the node's components may be running further up the
    // stack. Compact erases the gap later.
    if (found != siblings.end()) {
        *found = nullptr;
        Get().nodesWithGaps.push_back(component.node_);
    }
}

// Destroys a whole tree in phases: mark and collect everything, then each OnDisable, then each
// OnNodeDestroyed, and only then mark the objects destroyed. The components therefore still find
// each other alive in their hooks.
void LifeCycle::OnDestroying(Node& node) {
    std::vector<Node*> nodes;
    std::vector<Component*> components;
    Walk(node, [&](Node& below) {
        if (&below != &node && Object::LifeOf(&below).destroying) {
            return;  // this was called from a hook of that node's own destruction
        }
        // Set before any hook runs, so that EnabledChanged refuses to enable anything in this tree
        // again.
        Object::LifeOf(&below).destroying = true;
        below.activeInTree_ = false;
        nodes.push_back(&below);
        for (Component* component : below.components_) {
            if (component != nullptr && (component == below.transform_ || !Object::LifeOf(component).destroying)) {
                Object::LifeOf(component).destroying = true;
                components.push_back(component);
            }
        }
    });
    for (Component* component : components) {
        if (Switchable* switchable = AsSwitchable(*component)) {
            SetActiveAndEnabled(*switchable, false);
        }
    }
    for (Component* component : components) {
        Guard(*component, [&] { component->OnNodeDestroyed(); });
    }
    for (Component* component : components) {
        StopRoutines(component);
        ObjectTable::MarkDestroyed(component);
    }
    for (Node* below : nodes) {
        if (below != &node) {
            ObjectTable::MarkDestroyed(below);
        }
    }
}

void LifeCycle::StartNow(Behaviour& behaviour) {
    Get().Remove(behaviour, kStartList);
    // Set before Start runs, so a Start that throws is not repeated.
    behaviour.started_ = true;
    Guard(behaviour, [&] { behaviour.Start(); });
}

void LifeCycle::RunStarts() {
    std::vector<Behaviour*>& waiting = Get().list[kStartList];
    // Start may enable more behaviours, which are appended and started in this same loop. Size and
    // entry are read anew each time because the vector may reallocate.
    for (std::size_t i = 0; i < waiting.size(); ++i) {
        if (waiting[i] != nullptr) {
            StartNow(*waiting[i]);
        }
    }
    // Only null entries are left, since StartNow removes each behaviour, so no index is lost.
    waiting.clear();
    Get().holes[kStartList] = 0;
}

// One update pass over one list. Waiting Starts run first, then the list is compacted while
// nothing walks it, then the hooks run in order. Behaviours appended meanwhile are reached because
// the size is read in each round.
template <int index, void (Behaviour::*hook)()>
void LifeCycle::RunList() {
    // While this is set, Add does not compact, which would move entries under the loop below.
    const ScopedAssign running(Get().running, true);
    RunStarts();
    Get().Compact(index);
    std::vector<Behaviour*>& list = Get().list[index];
    // Guards against double calls. If a behaviour called in pass 8 is disabled and enabled again,
    // it gets a new entry at the end, but its `lastPass_` is already 8, so it is skipped there.
    const int32_t pass = ++Get().pass;
    Behaviour* current = nullptr;
    std::size_t i = 0;
    // The outer loop resumes after an exception. The index has already moved on, so the pass
    // continues with the next behaviour.
    while (i < list.size()) {
        try {
            while (i < list.size()) {
                current = list[i++];
                // Removed, or re-enabled during this pass.
                if (current == nullptr || current->lastPass_ == pass) {
                    continue;
                }
                current->lastPass_ = pass;
                if (!current->started_) [[unlikely]] {  // created or enabled during this pass
                    StartNow(*current);
                    // Start may have disabled or destroyed the behaviour. Its entry is then null,
                    // and the hook must not run.
                    if (list[i - 1] != current) {
                        continue;
                    }
                }
                (current->*hook)();
            }
        } catch (...) {
            LogCaught(*current);
        }
    }
}

// The choice lasts until the behaviour is next enabled; then the hooks of its type decide again.
// Adding or removing twice has no effect.
void LifeCycle::SetFixedUpdates(Behaviour& behaviour, bool wanted) {
    if (wanted && behaviour.ActiveAndEnabled()) {
        Get().Add(behaviour, kFixedList);
    } else {
        Get().Remove(behaviour, kFixedList);
    }
}

void LifeCycle::FixedUpdate() {
    RunList<kFixedList, &Behaviour::FixedUpdate>();
}

void LifeCycle::Update() {
    RunList<kUpdateList, &Behaviour::Update>();
}

void LifeCycle::LateUpdate() {
    RunList<kLateList, &Behaviour::LateUpdate>();
}

template <class Call>
void LifeCycle::NotifyAll(Call call) {
    for (Object* object : Loaded(TypeOf<Behaviour>())) {
        auto* behaviour = static_cast<Behaviour*>(object);
        // Disabled behaviours are told too, as long as they have woken and their node is active.
        // The check is made just before each call because an earlier one may have destroyed the
        // object.
        if (Object::LifeOf(object).alive && behaviour->woken_ && behaviour->node_->activeInTree_) {
            Guard(*behaviour, [&] { call(*behaviour); });
        }
    }
}

void LifeCycle::Focus(bool hasFocus) {
    NotifyAll([hasFocus](Behaviour& behaviour) { behaviour.OnFocus(hasFocus); });
}

void LifeCycle::Pause(bool paused) {
    NotifyAll([paused](Behaviour& behaviour) { behaviour.OnPause(paused); });
}

void LifeCycle::Quit() {
    NotifyAll([](Behaviour& behaviour) { behaviour.OnQuit(); });
}

void LifeCycle::Compact() {
    // The list is taken out first and starts empty again. A node may appear in it several times,
    // which is harmless, and one destroyed since then is skipped through its Ref.
    for (const Ref<Node>& node : std::exchange(Get().nodesWithGaps, {})) {
        if (node) {
            std::erase(node->components_, nullptr);
        }
    }
}

void LifeCycle::LogCaught(const Component& component) {
    const Node* node = component.node_;  // null for one that was made outside a node
    Log::Caught(component.ExactType().Name() + " on " + (node != nullptr ? node->Name() : "no node"));
}

}  // namespace runtime
