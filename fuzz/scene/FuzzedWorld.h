/*
 * Creates the services one by one, publishes each through its static Inst pointer and owns them in
 * a list, so they can be taken down in reverse. With libFuzzer one instance is made at the first
 * call and kept, and later calls only free unused objects. Otherwise the caller owns a new world
 * for each input.
 */
#pragma once

#include <memory>
#include <vector>

#include "data/csv/CsvWrapperManager.h"
#include "data/light/LightSingleton.h"
#include "data/render/TextureManager.h"
#include "data/shader/ShaderManager.h"
#include "kernel/config/GlobalConfig.h"
#include "objects/registry/ObjectSingleton.h"
#include "render/camera/RenderSingleton.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/DownLoadHelperManager.h"
#include "resources/download/PackageManager.h"
#include "resources/update/VersionManager.h"
#include "runtime/frame/FrameLoop.h"
#include "scene/world2d/SceneSingleton2D.h"
#include "scene/world3d/SceneSingleton3D.h"

/// The services that building a map needs, without a catalogue. A fuzzer keeps them for all its inputs, since
/// starting them takes longer than an input does.
class FuzzedWorld {
public:
    explicit FuzzedWorld(bool is2D = false) {
        using namespace LightQz;
        Add<CsvWrapperManager>();
        Add<TextureManager>();
        Add<ShaderManager>();
        Add<VersionManager>();
        Add<PackageManager>();
        Add<DownLoadHelperManager>();
        Add<ResourceSingleton>().InitSingleton();
        Add<RenderSingleton>().InitSingleton();
        Add<LightSingleton>().InitSingleton();
        Add<ObjectSingleton>();
        if (is2D) {
            Add<SceneSingleton2D>().InitSingleton();
        } else {
            Add<SceneSingleton3D>().InitSingleton();
        }
    }
    ~FuzzedWorld() {
        using namespace LightQz;
        // All three are wound down while every Inst pointer is still set. SceneSingleton::Inst
        // serves for the 2D and the 3D scene alike.
        SceneSingleton::Inst->UnInitSingleton();
        RenderSingleton::Inst->UnInitSingleton();
        ResourceSingleton::Inst->UnInitSingleton();
        // A vector does not promise an order when it destroys its elements, so the newest service
        // is removed explicitly first.
        while (!services_.empty()) {
            services_.pop_back();
        }
        runtime::FrameLoop::Reset();
        runtime::RenderSettings::Current() = {};
        GlobalConfig::s_UseDevelop = oldDevelop_;
    }

    /// The services exist for at least as long as the result.
    static std::unique_ptr<FuzzedWorld> ForOneInput(bool is2D = false) {
#ifdef WITH_LIBFUZZER
        // Never deleted, so its destructor does not run at exit. Only the first call's is2D has an
        // effect.
        [[maybe_unused]] static const FuzzedWorld* const kept = new FuzzedWorld(is2D);
        runtime::UnloadUnusedAssets();
        runtime::ObjectTable::Collect();
        // Callers may hold this result but must not dereference it.
        return nullptr;
#else
        return std::make_unique<FuzzedWorld>(is2D);
#endif
    }

private:
    template <class Service>
    Service& Add() {
        auto* service = new Service();
        Service::Inst = service;
        // The deleter remembers the real type behind the void pointer. Inst is cleared after the
        // delete, so it is still set while the service's destructor runs.
        services_.emplace_back(service, [](Service* ended) {
            delete ended;
            Service::Inst = nullptr;
        });
        return *service;
    }

    // Initialized before the constructor's body, so the services already start with the flag off.
    const bool oldDevelop_ = std::exchange(LightQz::GlobalConfig::s_UseDevelop, false);
    std::vector<std::shared_ptr<void>> services_;
};
