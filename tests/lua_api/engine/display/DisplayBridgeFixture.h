#pragma once

#include <optional>

#include "tests/support/EngineFixture.h"
#include "tests/support/ObjectFixture.h"
#include "tests/support/TestLua.h"

/// The whole engine with the cast of `ObjectContent` on flat ground, and scripts that know the display bridge as `D`
/// and the engine bridge as `E`.
class DisplayBridgeFixture : public ObjectContent<EngineFixture> {
protected:
    ~DisplayBridgeFixture() override {
        lua.reset();
        StopEngine();
        LightQz::PhysicsWorld::Reset();
    }

    void Start() {
        using namespace LightQz;
        StartEngine();
        AddObjectRows();
        Load(3);
        PhysicsWorld::s_GetHeight = [](eWorldType, float, float) { return 0.0f; };
        PhysicsWorld::s_GetFocusLimit = [](float x, float y, runtime::Vec3& focus) { focus = {x, 0, y}; };
        PhysicsWorld::s_GetPath = [](float, float, float x, float z, PhysicsWorld::Path& path) {
            path.Add({x, 0, z});
            return true;
        };
        StartScripts();
        log.Clear();
    }
    /// Replaces the Lua state, as a restart of the scripts does.
    void StartScripts() {
        lua.reset();
        lua.emplace();
        lua->Run(R"(
            D, E = luaBridge.manager.DisplayBridgeManager, luaBridge.EngineBridge.EngineBridgeManager
            -- The callback ids are 11 when it is ready and 12 when it has arrived, and its pick type is 5.
            function Create(displayID, x, z)
                return D.CreateDisplayObject(displayID, x or 0, z or 0, 0, 1, false, true, 11, 0, 12, 5, 0, false)
            end
        )");
    }

    std::optional<TestLua> lua;
};
