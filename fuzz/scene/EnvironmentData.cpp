// The environment data. The environments "a" to "d" are then followed, if the data has them.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "fuzz/scene/FuzzedWorld.h"
#include "kernel/config/RenderConfig.h"
#include "scene/environment/EnvironmentSingleton.h"

// Loads the data into a fresh service, starts it, and applies five names in a row with three
// updates after each. "a" comes up twice, so an environment is also entered again after others.
static const FuzzTarget environmentDataTarget("EnvironmentData", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    const auto world = FuzzedWorld::ForOneInput();
    // Declared after the world, so the service ends first. The camera values are copied before
    // anything is loaded and put back afterwards, which keeps one input from affecting the next.
    struct RunningService {
        RunningService() { EnvironmentSingleton::Inst = &service; }
        ~RunningService() {
            service.UnInitSingleton();
            EnvironmentSingleton::Inst = nullptr;
            RenderConfig::CameraLookAngle = look;
            RenderConfig::CameraRotateAngle = rotate;
            RenderConfig::CameraHeight = height;
        }
        EnvironmentSingleton service;
        const float look = RenderConfig::CameraLookAngle, rotate = RenderConfig::CameraRotateAngle,
                    height = RenderConfig::CameraHeight;
    } running;

    EnvironmentSingleton& service = running.service;
    RuvoStream stream(MemoryBuffer({bytes.begin(), bytes.end()}), true);
    service.Load(stream);
    service.InitSingleton();
    service.OnEngineInitedAndProLoadResLoaded();
    for (const char* name : {"a", "b", "c", "a", "d"}) {
        service.ApplyEnvironment(name);
        // Each value is added to the current time, not to the step before. An input of 4 bytes
        // ends with 3, one of 5 bytes with 1.5.
        for (const float elapsed : {0.0f, 1.0f, bytes.size() % 2 == 0 ? 3.0f : 1.5f}) {
            service.SingletonUpdate(GlobalConfig::Time() + elapsed, 1);
        }
    }
});
