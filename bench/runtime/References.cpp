// What a reference and a delegate cost against a plain pointer and a std::function.

#include <benchmark/benchmark.h>

#include <functional>
#include <vector>

#include "bench/Ratio.h"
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

/// Few enough for the nearest cache, and walked often: the cost of the code is asked for, not that of the memory.
constexpr int kCount = 256;
constexpr int kWalks = 100;

template <class Pointer>
auto Follow(const std::vector<Counter*>& counters) {
    return [all = std::vector<Pointer>(counters.begin(), counters.end())] {
        int sum = 0;
        for (int walk = 0; walk < kWalks; ++walk) {
            for (const Pointer& counter : all) {
                sum += counter->sum;
                benchmark::DoNotOptimize(sum);
            }
        }
    };
}

template <class Callback, class Make>
auto Call(const std::vector<Counter*>& counters, Make make) {
    std::vector<Callback> all;
    for (Counter* counter : counters) {
        all.push_back(make(counter));
    }
    return [all] {
        for (int walk = 0; walk < kWalks; ++walk) {
            for (const Callback& callback : all) {
                callback(1);
            }
        }
    };
}

}  // namespace

int main() {
    using Function = std::function<void(int)>;
    using Action = Delegate<void(int)>;
    std::vector<Counter*> counters;
    for (int i = 0; i < kCount; ++i) {
        counters.push_back(Make<Counter>());
    }
    const auto lambda = [](Counter* counter) { return [counter](int by) { counter->Add(by); }; };
    const auto function = Call<Function>(counters, lambda);
    bool met =
        WithinRatio("A Ref against a plain pointer", 1.5, Follow<Ref<Counter>>(counters), Follow<Counter*>(counters));
    met &= WithinRatio("A delegate against a std::function", 1.5,
                       Call<Action>(counters, [](Counter* counter) { return Bind<&Counter::Add>(counter); }), function);
    // Dearer: a function object is held while it runs, so that it may drop its own delegate.
    met &= WithinRatio("A delegate of a function object", 6, Call<Action>(counters, lambda), function);
    return met ? 0 : 1;
}
