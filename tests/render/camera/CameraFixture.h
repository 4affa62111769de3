#pragma once

#include "kernel/config/RenderConfig.h"
#include "render/camera/RenderSingleton.h"
#include "runtime/graphics/Camera.h"
#include "tests/support/ResourceFixture.h"

/// The running render service in a 3D game. The main camera's distance is 10 and its look angle 45 degrees.
class CameraFixture : public ResourceFixture {
protected:
    using Config = LightQz::RenderConfig;
    using World = LightQz::eWorldType;

    CameraFixture() {
        render.InitSingleton();
        render.OnEngineInitedAndProLoadResLoaded();
        Frames(2);  // The engine's clock has no delta time before these.
    }

    LightQz::CameraWorld& AddWorld(World type) {
        const auto world = std::make_shared<LightQz::CameraWorld>(type);
        world->Init();
        render.AddCameraWorld(world);
        return *world;
    }
    LightQz::CameraWorld& MainWorld() { return *render.GetCameraWorld(World::eTrueWorld); }
    runtime::Camera& MainCamera() { return *render.GetMainCamera(); }

    static testing::AssertionResult Near(runtime::Vec3 actual, runtime::Vec3 expected) {
        return Length(actual - expected) < 0.001f
                   ? testing::AssertionSuccess()
                   : testing::AssertionFailure() << ToText(actual) << " is not " << ToText(expected);
    }

    LightQz::RenderSingleton& render = AddService<LightQz::RenderSingleton>();

private:
    const runtime::ScopedAssign<int32_t> gameType_{LightQz::GlobalConfig::s_GameType, 2};
    const runtime::ScopedAssign<bool> render3D_{LightQz::RenderSingleton::m_bRender3D, true};
    const runtime::ScopedAssign<float> distance_{Config::CameraHeight, 10};
    const runtime::ScopedAssign<float> lookAngle_{Config::CameraLookAngle, 45};
};
