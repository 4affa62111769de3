// Compares lists from the vector cache with newly allocated ones, on four threads at the same time.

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
constexpr int kRounds = 400;  // each measures the cache first, then the allocator
constexpr int kSamples = 25;  // per round
constexpr int kLists = 50;    // per sample

/// Appends the vertices of a part to a list with sufficient capacity, as merging meshes does.
void Fill(List& vertices, int part) {
    static const List all(500);
    vertices.insert(vertices.end(), all.begin(), all.begin() + 300 + part);
    asm volatile("" : : "r"(vertices.data()) : "memory");  // keeps the copy from being optimized away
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

/// Appends the nanoseconds per list of each sample.
void Measure(void (*use)(Cache&, int), Cache& cache, std::vector<double>& samples) {
    for (int i = 0; i < kSamples; ++i) {
        const auto start = Clock::now();
        for (int part = 0; part < kLists; ++part) {
            use(cache, part);
        }
        samples.push_back(std::chrono::duration<double, std::nano>(Clock::now() - start).count() / kLists);
    }
}

/// The median ignores interruptions by other processes, which distort the mean. It includes the time that threads wait
/// for each other, which the minimum would hide.
double Median(std::vector<double>& samples) {
    std::ranges::nth_element(samples, samples.begin() + samples.size() / 2);
    return samples[samples.size() / 2];
}

}  // namespace

int main() {
    std::vector<double> borrowed[kThreads], allocated[kThreads];
    std::vector<Cache> caches(kRounds);
    std::barrier start(kThreads);
    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; ++i) {
        threads.emplace_back([&, i] {
            for (int t = 0; t < kRounds; ++t) {
                // The speed depends on the address of the list, so this allocation changes the address in each round.
                const List shift(1 + t % 100);
                start.arrive_and_wait();
                Measure(&Borrow, caches[t], borrowed[i]);
                start.arrive_and_wait();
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
