#include "runtime/scene/LifeCycle.h"

#include <algorithm>
#include <vector>

#include "runtime/core/Log.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Routine.h"

namespace runtime {
namespace {

enum { kFixedLine, kUpdateLine, kLateLine, kStartLine, kLineCount };

/// Visits the node and then its descendants, depth first.
template <class Call>
void Walk(Node& node, Call&& call) {
    call(node);
    for (int32_t i = 0; i < node.ChildCount(); ++i) {
        Walk(*node.ChildAt(i), call);
    }
}

}  // namespace

struct LifeCycle::Lines {
    // Behaviours in the order of enabling. A removed entry becomes null, so that the indexes of a running pass stay
    // valid.
    std::vector<Behaviour*> line[kLineCount];
    std::size_t holes[kLineCount] = {};
    int32_t walk = 0;  // the number of the current update pass
    std::vector<Ref<Node>> untidy;  // nodes with null entries among their components

    void Enter(Behaviour& behaviour, int index) {
        if (behaviour.places_[index] < 0) {
            behaviour.places_[index] = static_cast<int32_t>(line[index].size());
            line[index].push_back(&behaviour);
        }
    }
    void Leave(Behaviour& behaviour, int index) {
        if (behaviour.places_[index] >= 0) {
            line[index][behaviour.places_[index]] = nullptr;
            behaviour.places_[index] = -1;
            ++holes[index];
        }
    }
    void Tidy(int index) {
        if (holes[index] > 16 && holes[index] > line[index].size() / 4) {
            std::erase(line[index], nullptr);
            for (std::size_t i = 0; i < line[index].size(); ++i) {
                line[index][i]->places_[index] = static_cast<int32_t>(i);
            }
            holes[index] = 0;
        }
    }
};

LifeCycle::Lines& LifeCycle::Get() {
    static Lines& lines = *new Lines;
    return lines;
}

void LifeCycle::SetWorking(Switchable& component, bool working) {
    if (component.working_ == working) {
        return;
    }
    component.working_ = working;
    if (auto* behaviour = dynamic_cast<Behaviour*>(&component)) {
        Lines& lines = Get();
        if (working) {
            const uint8_t hooks = behaviour->ExactType().Hooks();
            for (int line = kFixedLine; line <= kLateLine; ++line) {
                if ((hooks & (1 << line)) != 0) {
                    lines.Enter(*behaviour, line);
                }
            }
            if (!behaviour->started_) {
                lines.Enter(*behaviour, kStartLine);
            }
        } else {
            for (int line = 0; line < kLineCount; ++line) {
                lines.Leave(*behaviour, line);
            }
        }
    }
    Guard(component, [&] { working ? component.OnEnable() : component.OnDisable(); });
}

void LifeCycle::Added(Component& component) {
    if (!component.GetNode().ActiveInTree()) {
        return;
    }
    component.woken_ = true;
    Guard(component, [&] { component.Wake(); });
    auto* switchable = dynamic_cast<Switchable*>(&component);
    if (switchable != nullptr) {
        EnabledChanged(*switchable);
    }
}

void LifeCycle::EnabledChanged(Switchable& component) {
    const Life& life = Object::LifeOf(&component);
    const bool could = life.alive && !life.dying && component.woken_ && component.GetNode().ActiveInTree();
    SetWorking(component, could && component.enabled_);
}

void LifeCycle::ActivityChanged(Node& node) {
    const bool now =
        node.active_ && !Object::LifeOf(&node).dying && (node.parent_ == nullptr || node.parent_->activeInTree_);
    if (now == node.activeInTree_) {
        return;
    }
    // Update the flags of the whole tree first, then run the hooks. Hooks may change anything, so each step checks the
    // state again; the memory of destroyed components stays valid until the end of the frame.
    std::vector<Component*> components;
    const auto spread = [&](Node& below, auto& self) -> void {
        below.activeInTree_ = now;
        for (Component* component : below.components_) {
            if (component != nullptr) {
                components.push_back(component);
            }
        }
        for (Node* child : below.children_) {
            if (child->active_) {
                self(*child, self);
            }
        }
    };
    spread(node, spread);
    if (now) {
        for (Component* component : components) {
            const Life& life = Object::LifeOf(component);
            if (!component->woken_ && life.alive && !life.dying && component->node_->activeInTree_) {
                component->woken_ = true;
                Guard(*component, [&] { component->Wake(); });
            }
        }
    }
    for (Component* component : components) {
        auto* switchable = dynamic_cast<Switchable*>(component);
        if (switchable != nullptr && Object::LifeOf(component).alive) {
            EnabledChanged(*switchable);
        }
    }
}

void LifeCycle::Ending(Component& component) {
    if (auto* switchable = dynamic_cast<Switchable*>(&component)) {
        SetWorking(*switchable, false);
    }
    Guard(component, [&] { component.OnNodeDestroyed(); });
    StopRoutines(&component);
    std::vector<Component*>& siblings = component.node_->components_;
    const auto place = std::ranges::find(siblings, &component);
    if (place != siblings.end()) {
        *place = nullptr;
        Get().untidy.push_back(component.node_);
    }
}

void LifeCycle::Ending(Node& node) {
    std::vector<Node*> nodes;
    std::vector<Component*> components;
    Walk(node, [&](Node& below) {
        if (&below != &node && Object::LifeOf(&below).dying) {
            return;  // this was called from a hook of that node's own destruction
        }
        Object::LifeOf(&below).dying = true;
        below.activeInTree_ = false;
        nodes.push_back(&below);
        for (Component* component : below.components_) {
            if (component != nullptr && (component == below.transform_ || !Object::LifeOf(component).dying)) {
                Object::LifeOf(component).dying = true;
                components.push_back(component);
            }
        }
    });
    for (Component* component : components) {
        if (auto* switchable = dynamic_cast<Switchable*>(component)) {
            SetWorking(*switchable, false);
        }
    }
    for (Component* component : components) {
        Guard(*component, [&] { component->OnNodeDestroyed(); });
    }
    for (Component* component : components) {
        StopRoutines(component);
        ObjectTable::Bury(component);
    }
    for (Node* below : nodes) {
        if (below != &node) {
            ObjectTable::Bury(below);
        }
    }
}

void LifeCycle::StartNow(Behaviour& behaviour) {
    Get().Leave(behaviour, kStartLine);
    behaviour.started_ = true;
    Guard(behaviour, [&] { behaviour.Start(); });
}

void LifeCycle::RunStarts() {
    std::vector<Behaviour*>& waiting = Get().line[kStartLine];
    for (std::size_t i = 0; i < waiting.size(); ++i) {
        if (waiting[i] != nullptr) {
            StartNow(*waiting[i]);
        }
    }
    waiting.clear();
    Get().holes[kStartLine] = 0;
}

template <int index, void (Behaviour::*hook)()>
void LifeCycle::RunLine() {
    RunStarts();
    Get().Tidy(index);
    std::vector<Behaviour*>& line = Get().line[index];
    const int32_t walk = ++Get().walk;
    Behaviour* current = nullptr;
    std::size_t i = 0;
    while (i < line.size()) {
        try {
            while (i < line.size()) {
                current = line[i++];
                // Removed, or re-enabled during this pass.
                if (current == nullptr || current->lastWalk_ == walk) {
                    continue;
                }
                current->lastWalk_ = walk;
                if (!current->started_) [[unlikely]] {  // created or enabled during this pass
                    StartNow(*current);
                    if (line[i - 1] != current) {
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

void LifeCycle::FixedUpdate() {
    RunLine<kFixedLine, &Behaviour::FixedUpdate>();
}

void LifeCycle::Update() {
    RunLine<kUpdateLine, &Behaviour::Update>();
}

void LifeCycle::LateUpdate() {
    RunLine<kLateLine, &Behaviour::LateUpdate>();
}

template <class Call>
void LifeCycle::Tell(Call call) {
    for (Object* object : Loaded(TypeOf<Behaviour>())) {
        auto* behaviour = static_cast<Behaviour*>(object);
        if (Object::LifeOf(object).alive && behaviour->woken_ && behaviour->node_->activeInTree_) {
            Guard(*behaviour, [&] { call(*behaviour); });
        }
    }
}

void LifeCycle::Focus(bool hasFocus) {
    Tell([hasFocus](Behaviour& behaviour) { behaviour.OnFocus(hasFocus); });
}

void LifeCycle::Pause(bool paused) {
    Tell([paused](Behaviour& behaviour) { behaviour.OnPause(paused); });
}

void LifeCycle::Quit() {
    Tell([](Behaviour& behaviour) { behaviour.OnQuit(); });
}

void LifeCycle::Tidy() {
    for (const Ref<Node>& node : std::exchange(Get().untidy, {})) {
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
