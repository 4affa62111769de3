// What a reference and a delegate cost against a plain pointer and a std::function: at most half as much again.

#include <benchmark/benchmark.h>

#include <cstdio>
#include <functional>
#include <vector>

#include "Best.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Types.h"

namespace {

using runtime::Bind;
using runtime::Delegate;
using runtime::Make;
using runtime::Ref;

class Counter : public runtime::Object {
public:
    [[gnu::noinline]] void Add(int by) { sum += by; }
    int sum = 1;
};

/// Few enough for the nearest cache: the cost of the code is asked for, not that of the memory.
constexpr int kCount = 256;

std::vector<Counter*>& Counters() {
    static std::vector<Counter*> all;
    while (all.size() < kCount) {
        all.push_back(Make<Counter>());
    }
    return all;
}

template <class Pointer>
void Follow(benchmark::State& state) {
    const std::vector<Pointer> all(Counters().begin(), Counters().end());
    for (auto _ : state) {
        int sum = 0;
        for (const Pointer& counter : all) {
            sum += counter->sum;
            benchmark::DoNotOptimize(sum);
        }
    }
}

template <class Callback>
void Call(benchmark::State& state, Callback (*make)(Counter*)) {
    std::vector<Callback> all;
    for (Counter* counter : Counters()) {
        all.push_back(make(counter));
    }
    for (auto _ : state) {
        for (const Callback& callback : all) {
            callback(1);
        }
    }
}

using Function = std::function<void(int)>;
using Action = Delegate<void(int)>;

void FollowPointer(benchmark::State& state) {
    Follow<Counter*>(state);
}
void FollowRef(benchmark::State& state) {
    Follow<Ref<Counter>>(state);
}
void CallFunction(benchmark::State& state) {
    Call<Function>(state, [](Counter* counter) { return Function([counter](int by) { counter->Add(by); }); });
}
void CallDelegate(benchmark::State& state) {
    Call<Action>(state, [](Counter* counter) { return Action(Bind<&Counter::Add>(counter)); });
}
void CallDelegateLambda(benchmark::State& state) {
    Call<Action>(state, [](Counter* counter) { return Action([counter](int by) { counter->Add(by); }); });
}
BENCHMARK(FollowPointer);
BENCHMARK(FollowRef);
BENCHMARK(CallFunction);
BENCHMARK(CallDelegate);
BENCHMARK(CallDelegateLambda);

}  // namespace

int main(int argc, char** argv) {
    Best best(argc, argv);
    const double reference = best.Ratio("A Ref against a plain pointer", "FollowRef", "FollowPointer");
    const double delegate = best.Ratio("A delegate against a std::function", "CallDelegate", "CallFunction");
    // Dearer: a function object is held while it runs, so that it may drop its own delegate.
    best.Ratio("A delegate of a function object", "CallDelegateLambda", "CallFunction");
    const bool met = reference <= 1.5 && delegate <= 1.5;
    std::printf("At most 1.50 for the first two: %s\n", met ? "met" : "MISSED");
    return met ? 0 : 1;
}
