// What the frame driver costs over the bare calls that it makes, at most half as much again; and what a pool saves over
// new and delete, at least two thirds.

#include <benchmark/benchmark.h>

#include <cstdio>
#include <memory>
#include <utility>
#include <vector>

#include "Best.h"
#include "kernel/core/SingletonManager.h"
#include "kernel/pool/PoolManager.h"

namespace {

using namespace LightQz;

/// Takes part in every phase, with next to nothing to do. Each service is of a class of its own, as in the engine: the
/// compiler cannot guess whom it calls.
template <int Id>
class Service final : public Singleton {
public:
    Service() : Singleton(true, Id, Id) {}
    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void QuestIOData(float, float step) override { sum += step; }
    void UpdateForCreate(float, float step) override { sum += step; }
    void SingletonUpdate(float, float step) override { sum += step; }
    void UpdateForDestroy(float, float step) override { sum += step; }
    bool WaitForSync(float, float step) override { return (sum += step) != 0; }
    void PrepareRender() override { sum += 1; }

    float sum = 0;
};

template <int... Ids>
std::vector<std::unique_ptr<Singleton>> Services(std::integer_sequence<int, Ids...>) {
    std::vector<std::unique_ptr<Singleton>> services;
    (services.push_back(std::make_unique<Service<200 + Ids>>()), ...);
    return services;
}
std::vector<std::unique_ptr<Singleton>> Services() {
    return Services(std::make_integer_sequence<int, 34>());
}

void BareCalls(benchmark::State& state) {
    const auto services = Services();
    float time = 0, step = 1 / 45.f;
    for (auto _ : state) {
        benchmark::DoNotOptimize(time);
        benchmark::DoNotOptimize(step);
        const auto phase = [&](auto call) {
            for (const auto& service : services) {
                if (service->IsAutoUpdate(true)) {
                    call(*service);
                }
            }
        };
        phase([&](Singleton& service) { service.QuestIOData(time, step); });
        phase([&](Singleton& service) { service.UpdateForCreate(time, step); });
        phase([&](Singleton& service) { service.SingletonUpdate(time, step); });
        phase([&](Singleton& service) { service.UpdateForDestroy(time, step); });
        phase([&](Singleton& service) { service.WaitForSync(time, step); });
        phase([&](Singleton& service) { service.PrepareRender(); });
    }
}
BENCHMARK(BareCalls);

void Frame(benchmark::State& state) {
    const auto services = Services();
    SingletonManager manager;
    for (const auto& service : services) {
        manager.RegSingleton(service.get());
    }
    for (auto _ : state) {
        manager.OnFrame();
        manager.LateUpdate();
    }
}
BENCHMARK(Frame);

/// Like the engine's own: a few values, and a list that a pooled record keeps.
struct Record : PoolObject {
    static constexpr ePoolObjectType kPoolType = ePoolObjectType::eEventData;
    Record() : PoolObject(kPoolType) {}
    void Initialize() override {
        id = 0;
        target = nullptr;
        arguments.clear();
    }
    int32_t id = 0;
    void* target = nullptr;
    std::vector<int32_t> arguments;
};

void Use(Record& record) {
    record.id = 7;
    record.arguments.push_back(1);
    benchmark::DoNotOptimize(record);
}

void NewAndDelete(benchmark::State& state) {
    for (auto _ : state) {
        const auto record = std::make_unique<Record>();
        Use(*record);
    }
}
BENCHMARK(NewAndDelete);

void Pooled(benchmark::State& state) {
    PoolManager manager;
    PoolManager::Inst = &manager;
    manager.RegObjectPool(Record::kPoolType, MakePool<PoolOf<Record>>(256));
    for (auto _ : state) {
        Record* record = Take<Record>();
        Use(*record);
        GiveBack(record);
    }
    PoolManager::Inst = nullptr;
}
BENCHMARK(Pooled);

}  // namespace

int main(int argc, char** argv) {
    Best best(argc, argv);
    const double frame = best.Ratio("A frame over 34 services against the bare calls", "Frame", "BareCalls");
    const double pool = best.Ratio("New and delete against a pool", "NewAndDelete", "Pooled");
    const bool met = frame <= 1.5 && pool >= 3;
    std::printf("At most 1.50, and at least 3.00: %s\n", met ? "met" : "MISSED");
    return met ? 0 : 1;
}
