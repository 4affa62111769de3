// The frame driver may take at most 1.5 times as long as the calls that it makes, and a pool at most a third of the
// time of new and delete.

#include <benchmark/benchmark.h>

#include <memory>
#include <utility>
#include <vector>

#include "bench/Ratio.h"
#include "kernel/core/SingletonManager.h"
#include "kernel/pool/PoolManager.h"

namespace {

using namespace LightQz;

/// A service with a minimal operation for every phase. Each instance has a different class, as in the engine, so that
/// the compiler cannot replace the virtual calls.
template <int Id>
class Service final : public Singleton {
public:
    Service() : Singleton(true, Id, Id) {}
    void InitSingleton() override {}
    void UnInitSingleton() override {}
    void QuestIOData(double, float step) override { sum += step; }
    void UpdateForCreate(double, float step) override { sum += step; }
    void SingletonUpdate(double, float step) override { sum += step; }
    void UpdateForDestroy(double, float step) override { sum += step; }
    bool WaitForSync(double, float step) override { return (sum += step) != 0; }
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

bool FrameWithinRatio() {
    const auto services = Services();
    SingletonManager manager;
    for (const auto& service : services) {
        manager.RegSingleton(service.get());
    }
    float time = 0, step = 1 / 45.f;
    const auto phase = [&](auto call) {
        for (const auto& service : services) {
            if (service->IsAutoUpdate(true)) {
                call(*service);
            }
        }
    };
    constexpr int kFrames = 100;
    return WithinRatio(
        "100 frames over 34 services", 1.5,
        [&] {
            for (int frame = 0; frame < kFrames; ++frame) {
                manager.OnFrame();
                manager.LateUpdate();
            }
        },
        [&] {
            for (int frame = 0; frame < kFrames; ++frame) {
                benchmark::DoNotOptimize(time);
                benchmark::DoNotOptimize(step);
                phase([&](Singleton& service) { service.QuestIOData(time, step); });
                phase([&](Singleton& service) { service.UpdateForCreate(time, step); });
                phase([&](Singleton& service) { service.SingletonUpdate(time, step); });
                phase([&](Singleton& service) { service.UpdateForDestroy(time, step); });
                phase([&](Singleton& service) { service.WaitForSync(time, step); });
                phase([&](Singleton& service) { service.PrepareRender(); });
            }
        });
}

/// Similar to the engine's records: a few values, and a list that keeps its memory while the record is in the pool.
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

bool PoolWithinRatio() {
    PoolManager manager;
    PoolManager::Inst = &manager;
    manager.RegObjectPool(Record::kPoolType, MakePool<PoolOf<Record>>(256));
    constexpr int kRecords = 1000;
    const bool within = WithinRatio(
        "1000 records from a pool", 1 / 3.0,
        [] {
            for (int i = 0; i < kRecords; ++i) {
                const Pooled<Record> record = Take<Record>();
                Use(*record);
            }
        },
        [] {
            for (int i = 0; i < kRecords; ++i) {
                const auto record = std::make_unique<Record>();
                Use(*record);
            }
        });
    PoolManager::Inst = nullptr;
    return within;
}

}  // namespace

int main() {
    const bool frame = FrameWithinRatio();
    const bool pool = PoolWithinRatio();
    return frame && pool ? 0 : 1;
}
