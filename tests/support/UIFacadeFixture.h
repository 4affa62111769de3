#pragma once

#include <string>
#include <vector>

#include "kernel/app/IntervalTimer.h"
#include "runtime/lua/State.h"
#include "tests/support/BundleWriter.h"
#include "tests/support/ResourceFixture.h"
#include "tests/support/TestLua.h"
#include "tests/support/UIFixture.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/resources/UIObjectSingleton.h"
#include "ui/resources/UIResource.h"

/// The JSON of node trees (runtime/bundle/NodeTree.h). Lists are strings with commas between their elements.
namespace tree {

inline std::string Node(const std::string& name, const std::string& components = "", const std::string& children = "") {
    return R"({"name": ")" + name + R"(", "layer": 5, "components": [)" + components + R"(], "children": [)" +
           children + "]}";
}
/// `type` is the part of the name after the UI's namespace, such as "UI.UIPanel".
inline std::string Component(const std::string& type, const std::string& fields = "") {
    return R"({"type": "LightQz.CommonSystem.UICommon.)" + type + R"(", "fields": {)" + fields + "}}";
}
inline std::string Panel(int depth = 0) {
    return Component("UI.UIPanel", R"("mDepth": )" + std::to_string(depth));
}
/// Each variable is `[id, "node path", "type name"]`.
inline std::string Binder(const std::string& variables) {
    return R"({"type": "ZUroz.TemplateBinder.TemplateBinder", "fields": {"Variables": [)" + variables + "]}}";
}

/// A UI root for 1280 by 720 with everything that the show facade needs. A band slides to x = 500 in 0.2 seconds.
inline std::string UIRoot() {
    const auto bands = [](std::initializer_list<const char*> names) {
        std::string list;
        for (const char* name : names) {
            list += (list.empty() ? "" : ",") +
                    Node(name, Component("Tweening.TweenPosition",
                                         R"("to": [500, 0, 0], "duration": 0.2, "enabled": false)") +
                                   "," + Component("Interaction.UIPlayTween"));
        }
        return list;
    };
    const std::string widget = Component("Internal.UIWidget");
    std::string children = Node("effectlayer", "", Node("screenTween", widget) + "," + Node("globalCollider"));
    for (const char* name : {"msglayer", "tiplayer", "storylayer", "photographlayer", "headlayer",
                             "zephanuieffectlayer", "dragdroplayer", "hidelayer"}) {
        children += "," + Node(name);
    }
    children += "," + Node("alertlayer", "", Node("eventLayer", Panel(8999), Node("coliderWidget", widget)));
    children += "," + Node("mainlayer", "", bands({"leftTran", "rightTran", "upTran", "downTran", "downTran2"}));
    children += "," + Node("npctalklayer", "", bands({"rightTran"}));
    children += "," + Node("defaultlayer", "",
                           bands({"leftTran", "rightTran", "rightTran2", "rightTran3", "upTran", "downTran",
                                  "downTran2", "downTran3", "expbarTran"}));
    children += "," + Node("photohidelayer", "", Node("leftAdaptNode") + "," + Node("rightAdaptNode"));
    children += "," + Node("joysticklayer", Panel()) + "," + Node("reduceDWLayer", Panel(), Node("mask", widget));
    children += "," + Node("camera", R"({"type": "NativeEngine.Camera", "fields": {"orthographic": true}})");
    return Node("uiroot", Component("UI.UIRoot", R"("scalingStyle": 1)") + "," + Panel(), children);
}

}  // namespace tree

/// The two UI facades over real resources, with timers and a recording Lua. For whatever loads templates by name:
///
///     AddTemplate("item", tree::Node("item", tree::Panel()));
///     StartUI();
///     const int32_t findId = NewInstance("item");
class UIFacadeFixture : public ResourceFixture {
protected:
    UIFacadeFixture() {
        runtime::GraphicsDevice::Install(std::make_unique<ResizableScreen>());
        runtime::Screen::SetResolution(1280, 720, false);
        ZUroz::Global::originalScreenSize = {1280, 720};
        AddService<LightQz::UIObjectSingleton>().InitSingleton();
        Service().RegManager(LightQz::eResType::eWgtResource, std::make_unique<LightQz::UIResourceManager>());
        driver->RegSingleton(ZUroz::IntervalTimer::Inst());
        lua.Run("function UIShowMgr.IsStoryOut_Get() return false end");
        AddTemplate("uiroot", tree::UIRoot());
    }
    ~UIFacadeFixture() override {
        luaBridge::UIShowFacade::Reset();
        luaBridge::UIResFacade::Reset();
        runtime::FrameLoop::Reset();
        LightQz::StreamDataBehaviour::ResetCallbackIds();
        runtime::GraphicsDevice::Install(nullptr);
    }

    /// Adds a file to the package, and its name to the UI table. Returns its resource id.
    int32_t AddUIFile(const std::string& name, const std::string& type, const std::vector<uint8_t>& content) {
        const int32_t id = 115000001 + static_cast<int32_t>(uiNames_.size());
        AddFile({.id = id, .name = name, .type = type}, content);
        uiNames_.push_back({name, std::to_string(id)});
        return id;
    }
    int32_t AddTemplate(const std::string& name, const std::string& json) {
        return AddUIFile(name, "wgt", BundleWriter().Add(name, runtime::AssetKind::Tree, json).Bytes());
    }

    /// Loads the catalogue with the files added so far, and builds the UI root.
    void StartUI() {
        catalogue.AddTable("uiinfo", "si", uiNames_);
        LoadCatalogue();
        LightQz::CsvWrapperManager::Inst->LoadCsvByNames();
        LightQz::UIObjectSingleton::Inst->OnEngineInitedAndProLoadResLoaded();
        luaBridge::UIShowFacade::InitRoot(luaBridge::CallbackId(1));
        FramesUntil([this] {
            return luaBridge::UIShowFacade::inst()->uirootComponent || log.Contains("UI root") || log.Contains("资源");
        });
        ASSERT_TRUE(luaBridge::UIShowFacade::inst()->uirootComponent) << log.Lines().front().text;
        lua.Flush();
        log.Clear();
    }

    /// Loads the path, if necessary, and registers an instance of it.
    int32_t NewInstance(const std::string& path) {
        using luaBridge::UIResFacade;
        int32_t uid = 0;
        UIResFacade::inst()->ShapeLoad(
            {path}, [&uid](int32_t given) { uid = given; }, false);
        FramesUntil([&uid] { return uid != 0; });
        const int32_t findId = UIResFacade::GetNewFindId(path);
        UIResFacade::inst()->ExeDestroyResourcesByUid(uid, true);
        return findId;
    }
    /// Lets that many seconds pass, in frames of a tenth of a second.
    static void Wait(double seconds) { Frames(static_cast<int>(seconds * 10 + 0.5), 0.1); }

    TestLua lua;

private:
    const runtime::ScopedAssign<runtime::Delegate<double()>> timerClock_{
        ZUroz::IntervalTimer::getDistanceTime, [] { return runtime::Time::Delta() * 1000.0; }};
    std::vector<CataloguePack::Cells> uiNames_;
};
