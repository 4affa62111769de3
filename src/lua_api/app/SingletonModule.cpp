#include "kernel/core/Singleton.h"
#include "runtime/core/TypeInfo.h"
#include "runtime/lua/Module.h"

namespace luaBridge {
namespace {

using LightQz::Singleton;

/// A service that a script has created. It is not registered with the frame driver, and has the base behaviour.
struct ScriptService final : runtime::lua::Shared {
    ScriptService(bool autoUpdate, int updateOrder, int identity) : service(autoUpdate, updateOrder, identity) {}

    const runtime::Type& ExactType() const override { return runtime::TypeOf<ScriptService>(); }
    static void Describe(runtime::TypeInfo<ScriptService>& type) {
        type.Name("LightQz.Singleton")
            .Computed("SingletonType", [](const ScriptService& self) { return self.service.SingletonType(); })
            .Computed("SingletonUpdateType",
                      [](const ScriptService& self) { return self.service.SingletonUpdateType(); })
            .Computed("FrameTimeOutTime", [](const ScriptService& self) { return self.service.FrameTimeOutTime(); });
    }

    Singleton service;
};

template <auto Operation, class... Arguments>
auto CallService(ScriptService& self, Arguments... arguments) {
    return (self.service.*Operation)(arguments...);
}

const auto kSingletonModule =
    runtime::lua::Module("LightQz.Singleton")
        .Class<ScriptService>()
        .Property("s_CurFrameState", &Singleton::s_CurFrameState)
        .Function("New",
                  [](bool autoUpdate, int updateOrder, int identity) {
                      return std::make_shared<ScriptService>(autoUpdate, updateOrder, identity);
                  })
        .Function("IsAutoUpdate", &CallService<&Singleton::IsAutoUpdate, bool>)
        .Function("InitSingleton", &CallService<&Singleton::InitSingleton>)
        .Function("IsNeedCleanup", &CallService<&Singleton::IsNeedCleanup>)
        .Function("UnInitSingleton", &CallService<&Singleton::UnInitSingleton>)
        .Function("QuestIOData", &CallService<&Singleton::QuestIOData, double, float>)
        .Function("UpdateForCreate", &CallService<&Singleton::UpdateForCreate, double, float>)
        .Function("SingletonUpdate", &CallService<&Singleton::SingletonUpdate, double, float>)
        .Function("UpdateForDestroy", &CallService<&Singleton::UpdateForDestroy, double, float>)
        .Function("WaitForSync", &CallService<&Singleton::WaitForSync, double, float>)
        .Function("PrepareRender", &CallService<&Singleton::PrepareRender>)
        .Function("OnRestTime", &CallService<&Singleton::OnRestTime, float>)
        .Function("OnFrameTimeOut", &CallService<&Singleton::OnFrameTimeOut>)
        .Function("OnCanStartRender", &CallService<&Singleton::OnCanStartRender>)
        .Function("OnEngineQualityLevelChange", &CallService<&Singleton::OnEngineQualityLevelChange, int>)
        .Function("OnEngineInitedAndProLoadResLoaded", &CallService<&Singleton::OnEngineInitedAndProLoadResLoaded>)
        .Function("OnReSize", &CallService<&Singleton::OnReSize, float, float>)
        .Function("PauseSingleton", &CallService<&Singleton::PauseSingleton, bool>)
        .Function("FocusSingleton", &CallService<&Singleton::FocusSingleton, bool>)
        .Function("OnDeviceReCreate", [](ScriptService& self) { self.service.OnDeviceReCreate(nullptr); })
        .Function("OnLowMemoryCallback", &CallService<&Singleton::OnLowMemoryCallback>);

}  // namespace
}  // namespace luaBridge
