#include "runtime/animation/Animated.h"

#include <utility>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/scene/LifeCycle.h"

namespace runtime {
namespace {

/// The enabled components in the order of enabling. A disabled one leaves a null entry until the step has finished.
std::vector<Animated*>& EnabledList() {
    static std::vector<Animated*>& list = *new std::vector<Animated*>;
    return list;
}

}  // namespace

void Animated::Describe(TypeInfo<Animated>& type) {
    type.Base<Switchable>();
}

void Animated::StepAll() {
    std::vector<Animated*>& list = EnabledList();
    const float delta = Time::Delta();
    static int32_t round = 0;
    ++round;
    for (std::size_t i = 0; i < list.size(); ++i) {
        Animated* animated = list[i];
        // A component that was disabled and enabled again during this step appears in the list a second time.
        if (animated != nullptr && std::exchange(animated->lastRound_, round) != round) {
            LifeCycle::Guard(*animated, [&] { animated->Step(delta); });
        }
    }
    if (std::erase(list, nullptr) > 0) {
        for (std::size_t i = 0; i < list.size(); ++i) {
            list[i]->index_ = static_cast<int32_t>(i);
        }
    }
}

void Animated::OnEnable() {
    index_ = static_cast<int32_t>(EnabledList().size());
    EnabledList().push_back(this);
}

void Animated::OnDisable() {
    EnabledList()[index_] = nullptr;
    index_ = -1;
}

}  // namespace runtime
