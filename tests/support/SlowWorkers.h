#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>
#include <random>
#include <utility>

#include "kernel/parallel/ThreadPoolSingleton.h"
#include "runtime/core/ThreadPool.h"

/// Makes loads last several frames, as they do on a phone: now and then, the workers start nothing for a few frames.
/// The environment variable LOAD_SEED selects other delays than those that every run has.
class SlowWorkers {
public:
    ~SlowWorkers() {
        Release();
        if (testing::Test::HasFailure()) {
            std::printf("The loads were delayed with LOAD_SEED=%d.\n", Seed());
        }
    }

    /// The fixture calls this before each frame.
    void NextFrame() {
        if (testing::UnitTest::GetInstance()->current_test_info() == nullptr) {
            return;  // Benches and fuzz targets share the fixture.
        }
        if (gate_ != nullptr) {
            if (--frames_ == 0) {
                Release();
            }
        } else if (random_() % 10 == 0 && LightQz::ThreadPoolSingleton::Inst != nullptr) {
            frames_ = 1 + static_cast<int>(random_() % 10);
            Hold();
        }
    }
    /// The fixture calls this before it does something that waits for the workers.
    void Release() {
        if (const auto gate = std::exchange(gate_, nullptr)) {
            const std::lock_guard lock(gate->mutex);
            gate->isOpen = true;
            gate->opened.notify_all();
        }
    }

private:
    /// It opens by itself after a second, for a test that waits for the workers without the fixture.
    struct Gate {
        std::mutex mutex;
        std::condition_variable opened;
        bool isOpen = false;

        void Pass() {
            std::unique_lock lock(mutex);
            opened.wait_for(lock, std::chrono::seconds(1), [this] { return isOpen; });
        }
    };

    static int Seed() {
        const char* text = std::getenv("LOAD_SEED");
        return text != nullptr ? std::atoi(text) : 1;
    }

    /// Gives each worker thread a task that waits at the gate.
    void Hold() {
        using enum LightQz::eWorkerThreadType;
        gate_ = std::make_shared<Gate>();
        LightQz::ThreadPoolSingleton& engine = *LightQz::ThreadPoolSingleton::Inst;
        for (const auto& [pool, threads] :
             {std::pair(eWorkerLogic, engine.LogicThreads()), std::pair(eWorkerIO, engine.IOThreads())}) {
            for (int i = 0; i < threads; ++i) {
                engine.QueueWorkItem([gate = gate_](const runtime::Value&) { gate->Pass(); }, {}, pool);
            }
        }
        constexpr int kRuntimeThreads = 8;  // the most that it starts
        for (int i = 0; i < kRuntimeThreads; ++i) {
            runtime::ThreadPool::Queue([gate = gate_] { gate->Pass(); });
        }
    }

    std::mt19937 random_{static_cast<uint32_t>(Seed())};
    int frames_ = 0;
    std::shared_ptr<Gate> gate_;
};
