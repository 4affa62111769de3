// Lists from the vector cache against lists from the allocator, on four threads at once.

#include <algorithm>
#include <barrier>
#include <chrono>
#include <cstdio>
#include <thread>

#include "kernel/pool/VectorCacheManager.h"

namespace {

using Cache = LightQz::VectorCache<runtime::Vec3>;
using List = Cache::List;
using Clock = std::chrono::steady_clock;

constexpr int kThreads = 4;
constexpr int kTurns = 400;   // of each way to get lists, one after the other, on all threads at once
constexpr int kSamples = 25;  // in a turn
constexpr int kLists = 50;    // in a sample

/// What merging meshes does: appends the vertices of a part to a list that has room for them.
void Fill(List& vertices, int part) {
    static const List all(500);
    vertices.insert(vertices.end(), all.begin(), all.begin() + 300 + part);
    asm volatile("" : : "r"(vertices.data()) : "memory");  // somebody reads them
}

void Allocate(Cache&, int part) {
    List vertices;
    vertices.reserve(500);
    Fill(vertices, part);
}

void Borrow(Cache& cache, int part) {
    List vertices;
    const int32_t size = cache.AttainList(500, vertices);
    Fill(vertices, part);
    cache.ReleaseList(vertices, size);
}

/// Nanoseconds per list, as each sample found them.
void Measure(void (*use)(Cache&, int), Cache& cache, std::vector<double>& samples) {
    for (int i = 0; i < kSamples; ++i) {
        const auto start = Clock::now();
        for (int part = 0; part < kLists; ++part) {
            use(cache, part);
        }
        samples.push_back(std::chrono::duration<double, std::nano>(Clock::now() - start).count() / kLists);
    }
}

/// Unlike the mean, it does not see the moments in which the machine did something else; unlike the best time, it does
/// see those in which the threads were in each other's way.
double Median(std::vector<double>& samples) {
    std::ranges::nth_element(samples, samples.begin() + samples.size() / 2);
    return samples[samples.size() / 2];
}

}  // namespace

int main() {
    std::vector<double> borrowed[kThreads], allocated[kThreads];
    std::vector<Cache> caches(kTurns);
    std::barrier turn(kThreads);
    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; ++i) {
        threads.emplace_back([&, i] {
            for (int t = 0; t < kTurns; ++t) {
                // How fast a list is filled depends on where it lies: it lies elsewhere in each turn.
                const List shift(1 + t % 100);
                turn.arrive_and_wait();
                Measure(&Borrow, caches[t], borrowed[i]);
                turn.arrive_and_wait();
                Measure(&Allocate, caches[t], allocated[i]);
            }
        });
    }
    double borrow = 0, allocate = 0;
    for (int i = 0; i < kThreads; ++i) {
        threads[i].join();
        borrow += Median(borrowed[i]) / kThreads;
        allocate += Median(allocated[i]) / kThreads;
    }
    const bool met = borrow < allocate;
    std::printf("A list of some 300 vertices, on four threads at once: %.0f ns from the cache, %.0f ns allocated: %s\n",
                borrow, allocate, met ? "faster" : "SLOWER");
    return met ? 0 : 1;
}
