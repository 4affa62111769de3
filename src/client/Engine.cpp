/*
 * Ties the engine's services to the life of one node and passes the runtime's events on to them.
 * Waking creates the services, registers them with one manager and initialises them; updates, end
 * of frame, focus, pause and low memory then all go through that manager. Each wrapped service
 * publishes itself through a static pointer that is set and cleared with its holder, so only one
 * set may exist at a time.
 */
#include "client/Engine.h"

#include <utility>

#include "data/csv/CsvWrapperManager.h"
#include "data/light/LightSingleton.h"
#include "data/primitive/PrimitiveFactory.h"
#include "data/render/TextureManager.h"
#include "data/shader/ShaderManager.h"
#include "kernel/app/IntervalTimer.h"
#include "kernel/core/SingletonDeclare.h"
#include "kernel/core/SingletonManager.h"
#include "kernel/data/GF.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "kernel/pool/VectorCacheManager.h"
#include "runtime/frame/FrameLoop.h"

using namespace LightQz;
using namespace runtime;

static const Described<Engine> describedEngine;

namespace {

/// Measures the time between logic frames for the application's timers, which come right after it.
class LogicClock final : public Singleton {
public:
    LogicClock() : Singleton(true, eGameSingletonDeclare::eTimerBridge, eGameSingletonDeclare::eTimerBridge) {
        // The timers read the time through this static function, which is bound to this object, so
        // the destructor has to take it back.
        ZUroz::IntervalTimer::getDistanceTime = Bind<&LogicClock::Distance>(this);
    }
    ~LogicClock() override { ZUroz::IntervalTimer::getDistanceTime = nullptr; }

    // Starts counting here, so that the first distance does not reach back to zero.
    void InitSingleton() override { last_ = GF::MTimer(); }
    void UnInitSingleton() override {}
    void SingletonUpdate(float, float) override {
        const int32_t now = GF::MTimer();
        // Stores the new time and subtracts the old one: 1000 followed by 1016 gives 16.
        distance_ = now - std::exchange(last_, now);
    }
    double Distance() const { return distance_; }

private:
    int32_t last_ = 0, distance_ = 0;  // milliseconds
};

/// A service that its users find for as long as this lives.
template <class Service>
struct Known {
    Known() { Service::Inst = &service; }
    ~Known() { Service::Inst = nullptr; }
    Service service;
};

}  // namespace

struct Engine::Services {
    Known<VectorCacheManager> vectors;
    Known<ThreadPoolSingleton> threads;
    Known<CsvWrapperManager> tables;
    Known<TextureManager> textures;
    Known<ShaderManager> shaders;
    Known<LightSingleton> lights;
    LogicClock clock;
    // Declared last and so destroyed first, while the services registered with it still exist.
    SingletonManager manager;

    Services() {
        Singleton* const all[] = {&shaders.service,  &threads.service, &clock,          ZUroz::IntervalTimer::Inst(),
                                  &textures.service, &tables.service,  &lights.service, &vectors.service};
        for (Singleton* service : all) {
            manager.RegSingleton(service);
        }
        SingletonManager::OnCreateCSV = &ShaderindexCsv::RegisterCSV;
        manager.InitSingleton();
        PrimitiveFactory::InitPrimitiveMesh();
    }
    ~Services() {
        // Runs before the members are destroyed, so the services can still find each other through
        // `Inst`.
        manager.UnInitSingleton();
        SingletonManager::OnCreateCSV = nullptr;
    }
};

// Defined here because the unique_ptr needs the complete Services type.
Engine::Engine() = default;
Engine::~Engine() = default;

void Engine::Wake() {
    services_ = std::make_unique<Services>();
    FrameLoop::LowMemory().Add(Bind<&Engine::OnLowMemory>(this));
    StartRoutine(this, GiveRestTime());
}

void Engine::OnNodeDestroyed() {
    // Must come before the reset, or a low-memory call could reach a null `services_`.
    FrameLoop::LowMemory().Remove(Bind<&Engine::OnLowMemory>(this));
    services_.reset();
}

void Engine::Update() {
    services_->manager.OnFrame();
}

void Engine::LateUpdate() {
    services_->manager.LateUpdate();
}

Steps Engine::GiveRestTime() {
    for (;;) {
        co_yield EndOfFrame();
        services_->manager.OnEndFrame();
    }
}

void Engine::OnFocus(bool hasFocus) {
    services_->manager.FocusSingleton(hasFocus);
}

void Engine::OnPause(bool paused) {
    services_->manager.PauseSingleton(paused);
}

void Engine::OnLowMemory() {
    services_->manager.OnLowMemoryCallback();
}

void Engine::Describe(TypeInfo<Engine>& type) {
    type.Name("Client.Engine").Base<Behaviour>();
}
