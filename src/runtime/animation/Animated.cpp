#include "runtime/animation/Animated.h"

#include <utility>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/scene/LifeCycle.h"

namespace runtime {
namespace {

/// The enabled components in the order of enabling. A disabled one leaves a null entry until the step has finished.
std::vector<Animated*>& Line() {
    static std::vector<Animated*>& line = *new std::vector<Animated*>;
    return line;
}

}  // namespace

void Animated::Describe(TypeInfo<Animated>& type) {
    type.Base<Switchable>();
}

void Animated::StepAll() {
    std::vector<Animated*>& line = Line();
    const float delta = Time::Delta();
    static int32_t round = 0;
    ++round;
    for (std::size_t i = 0; i < line.size(); ++i) {
        Animated* animated = line[i];
        // A component that was disabled and enabled again during this step appears in the list a second time.
        if (animated != nullptr && std::exchange(animated->lastRound_, round) != round) {
            LifeCycle::Guard(*animated, [&] { animated->Step(delta); });
        }
    }
    if (std::erase(line, nullptr) > 0) {
        for (std::size_t i = 0; i < line.size(); ++i) {
            line[i]->place_ = static_cast<int32_t>(i);
        }
    }
}

void Animated::OnEnable() {
    place_ = static_cast<int32_t>(Line().size());
    Line().push_back(this);
}

void Animated::OnDisable() {
    Line()[place_] = nullptr;
    place_ = -1;
}

}  // namespace runtime
