// A whole frame of 10,000 components with an update each, against the same virtual calls in a plain loop.

#include "bench/Ratio.h"
#include "runtime/frame/FrameLoop.h"
#include "runtime/scene/Node.h"

namespace {

struct Counter : runtime::Behaviour {
    void Update() override { ++updates; }
    int64_t updates = 0;
};

}  // namespace

int main() {
    std::vector<runtime::Behaviour*> components;
    for (int i = 0; i < 10'000; ++i) {
        components.push_back(runtime::Node::Create()->Add<Counter>());
    }
    const bool within = WithinRatio("A frame of 10,000 updates", 1.5, &runtime::FrameLoop::Frame, [&components] {
        for (runtime::Behaviour* component : components) {
            component->Update();
        }
    });
    return within ? 0 : 1;
}
