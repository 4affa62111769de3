/*
 * Times one pass over 10,000 components per iteration, once by calling stored pointers and once
 * through LifeCycle::Update. Both benchmarks build their components with MakeComponents before the
 * timed loop, so only the updates are measured.
 */
#include <benchmark/benchmark.h>

#include "runtime/scene/LifeCycle.h"
#include "runtime/scene/Node.h"
#include "runtime/scene/Scene.h"

// One frame's updates of many components, against the same virtual calls in a plain loop.

namespace {

constexpr int kCount = 10'000;

struct Counter : runtime::Behaviour {
    void Update() override { ++updates; }
    int64_t updates = 0;
};

std::vector<runtime::Behaviour*> MakeComponents() {
    // The library may run a benchmark function several times, so the scene is reset before new
    // components are added.
    runtime::Scene::Reset();
    runtime::LifeCycle::Tidy();
    runtime::ObjectTable::Collect();
    std::vector<runtime::Behaviour*> components;
    for (int i = 0; i < kCount; ++i) {
        components.push_back(runtime::Node::Create()->Add<Counter>());
    }
    runtime::LifeCycle::Update();  // the first one starts them
    return components;
}

void PlainCalls(benchmark::State& state) {
    const auto components = MakeComponents();
    for (auto _ : state) {
        for (runtime::Behaviour* component : components) {
            component->Update();
        }
    }
}

void Updates(benchmark::State& state) {
    // The pointers are dropped, for LifeCycle reaches the components itself.
    MakeComponents();
    for (auto _ : state) {
        runtime::LifeCycle::Update();
    }
}

}  // namespace

BENCHMARK(PlainCalls)->Unit(benchmark::kMicrosecond);
BENCHMARK(Updates)->Unit(benchmark::kMicrosecond);

BENCHMARK_MAIN();
