#include <gmock/gmock.h>

#include "runtime/graphics/Image.h"
#include "runtime/graphics/Mesh.h"
#include "runtime/graphics/Renderer.h"
#include "runtime/graphics/Texture.h"
#include "script/callbacks/CallBackQueues.h"
#include "tests/support/UIFacadeFixture.h"
#include "ui/core/UIBlankWidget.h"
#include "ui/facade/TemplateBinder.h"

namespace {

using Id = luaBridge::CallbackId;
using LightQz::UIObjectSingleton;
using luaBridge::UIResFacade;
using luaBridge::UIShowFacade;
using testing::ElementsAre;
using testing::IsEmpty;

class UIResFacadeTest : public UIFacadeFixture {
protected:
    UIResFacadeTest() {
        for (const char* name : {"a", "b", "c"}) {
            AddTemplate(name, tree::Node(name, tree::Panel() + "," + tree::Binder(R"([1, "child", "UIWidget"])"),
                                         tree::Node("child", tree::Component("Internal.UIWidget"))));
        }
        const std::vector<uint8_t> png = runtime::EncodePng(runtime::Image{2, 2});
        for (const std::string name : {"t1", "t2"}) {
            AddUIFile(name, "uitex", BundleWriter().Add(name, runtime::AssetKind::Image, png).Bytes());
        }
        StartUI();
    }

    /// Runs frames until the paths are loaded, and returns the answers as "callback id: find ids".
    std::vector<std::string> Answers(const UIResFacade::Paths& paths = {}) {
        FramesUntil([&] { return std::ranges::all_of(paths, &UIResFacade::IsResLoaded); });
        std::vector<std::string> answers;
        for (const auto& event : std::exchange(luaBridge::CallBackQueues::Get()._loadCompleteDic, {})) {
            answers.push_back(std::to_string(event.callbackId) + ":");
            for (const int32_t findId : event.value0) {
                answers.back() += " " + std::to_string(findId);
            }
        }
        return answers;
    }
    void OnShape(int32_t uid) { shapeUids.push_back(uid); }
    static std::vector<std::size_t> CountObjects() {
        runtime::UnloadUnusedAssets();
        Frames();
        return {runtime::Loaded<runtime::Node>().size(), runtime::Loaded<runtime::Material>().size(),
                runtime::Loaded<runtime::Mesh>().size(), UIResFacade::pathDic().size(),
                static_cast<std::size_t>(UIObjectSingleton::Inst->GetUIObjectNums())};
    }

    const luaBridge::LoadCallBack onShape = runtime::Bind<&UIResFacadeTest::OnShape>(this);
    std::vector<int32_t> shapeUids;
};

TEST_F(UIResFacadeTest, TemplateRequestYieldsOneLazyInstance) {
    UIResFacade::LoadByPath(Id(10), Id(11), false, {"a", "b"}, false, 0);
    UIResFacade::LoadByPath(Id(0), Id(12), false, {"a"}, false, 0);
    EXPECT_EQ(UIResFacade::GetNewFindId("a"), -1);
    EXPECT_THAT(Answers({"a", "b"}), testing::UnorderedElementsAre("10: 1", "12: 2", "11: 1"));
    EXPECT_EQ(UIObjectSingleton::Inst->GetUIObjectNums(), 1);

    runtime::Node* node = UIResFacade::GetObjByFindId(1);
    EXPECT_TRUE(node->ActiveInTree());
    EXPECT_EQ(node->Parent()->Name(), "uiroot");
    EXPECT_EQ(UIResFacade::GetObjByFindIdAndComponentID(1, 1), node->Child("child"));
    EXPECT_NE(UIResFacade::GetObjByFindId(2), node);

    UIResFacade::LoadByPath(Id(0), Id(13), true, {"b"}, false, 0);
    UIResFacade::LoadByPath(Id(14), Id(15), false, {}, false, 0);
    EXPECT_THAT(Answers(), ElementsAre("0: 3", "13: 3", "15:"));

    UIResFacade::GetBinderByFindId(1);
    UIResFacade::DestroyObject(1);
    EXPECT_EQ(UIResFacade::GetBinderByFindId(1), nullptr);
    EXPECT_EQ(UIResFacade::GetObjByFindIdAndComponentID(1, 1), nullptr);
    EXPECT_TRUE(log.Contains("can not find TemplateBinder by fatherId = 1"));
}

TEST_F(UIResFacadeTest, TextureRequestYieldsAnIdForEachPath) {
    UIResFacade::LoadByPath(Id(10), Id(11), false, {"t1", "t2"}, true, 0);
    EXPECT_EQ(Answers({"t1", "t2"}).back(), "11: 1 2");
    EXPECT_NE(UIResFacade::GetTextureByFindId(2), nullptr);
    EXPECT_NE(UIResFacade::GetTextureByFindId(1), UIResFacade::GetTextureByFindId(2));

    // A handle of the wrong kind gives nothing and leaves nothing.
    const int32_t view = NewInstance("a");
    const auto before = CountObjects();
    EXPECT_EQ(UIResFacade::GetObjByFindId(1), nullptr);
    EXPECT_EQ(UIResFacade::GetTextureByFindId(view), nullptr);
    EXPECT_EQ(CountObjects(), before);
}

TEST_F(UIResFacadeTest, PathIsUnloadedThirtySecondsAfterItsLastUse) {
    UIResFacade::LoadByPath(Id(0), Id(1), false, {"a"}, false, 7);
    UIResFacade::LoadByPath(Id(0), Id(2), false, {"b"}, false, 7);  // The group keeps its first paths.
    Answers({"a", "b"});
    UIResFacade::DestroyObject(1);
    UIResFacade::DestroyObject(2);
    Wait(29.5);
    EXPECT_TRUE(UIResFacade::IsResLoaded("b"));
    Wait(1);
    EXPECT_FALSE(UIResFacade::IsResLoaded("b"));
    EXPECT_EQ(UIObjectSingleton::Inst->GetUIResourece("b"), nullptr);

    // An instance that is made while the path waits keeps it.
    UIResFacade::DestroyResourcesByUid(7);
    const int32_t late = UIResFacade::GetNewFindId("A");
    Wait(31);
    EXPECT_NE(UIResFacade::GetObjByFindId(late), nullptr);
    UIResFacade::DestroyObject(late);
    Wait(31);
    EXPECT_FALSE(UIResFacade::IsResLoaded("a"));
}

TEST_F(UIResFacadeTest, CancelledCallbackLosesOneAnswer) {
    UIResFacade::Unload(5);
    EXPECT_THAT(lua.TakeCalls(), ElementsAre("LuaCallBackMgr.RemoveCallBackLoadComplete(5)"));
    UIResFacade::LoadByPath(Id(0), Id(5), false, {"a"}, false, 0);
    EXPECT_THAT(Answers({"a"}), IsEmpty());
    UIResFacade::LoadByPath(Id(0), Id(5), false, {"b"}, false, 0);
    EXPECT_THAT(Answers({"b"}), ElementsAre("5: 1"));

    UIResFacade::LoadByPath(Id(0), Id(6), false, {"unknown"}, false, 0);
    EXPECT_TRUE(log.Contains("名字无法在uiinfo表中查找到资源unknown"));
    EXPECT_FALSE(UIResFacade::HasResByPath("unknown"));
    EXPECT_TRUE(UIResFacade::HasResByPath("c"));
}

TEST_F(UIResFacadeTest, ACancelledRequestReleasesOnlyWhatNoOtherRequestHasAskedFor) {
    const auto loadAndCancel = [](int32_t callId) {
        UIResFacade::Unload(callId);
        UIResFacade::LoadByPath(Id(0), Id(callId), false, {"a", "b"}, false, 0);
    };
    loadAndCancel(1);
    UIResFacade::LoadByPath(Id(0), Id(2), false, {"c", "b"}, false, 0);
    loadAndCancel(3);
    EXPECT_THAT(Answers({"a", "b", "c"}), ElementsAre("2: 1"));
    Wait(31);
    EXPECT_FALSE(UIResFacade::IsResLoaded("a"));
    EXPECT_TRUE(UIResFacade::IsResLoaded("b"));

    loadAndCancel(4);
    EXPECT_THAT(Answers({"a"}), IsEmpty());
    Wait(31);
    EXPECT_FALSE(UIResFacade::IsResLoaded("a"));
    EXPECT_TRUE(UIResFacade::IsResLoaded("b"));
    UIResFacade::DestroyResource("b");
    Wait(31);
    EXPECT_FALSE(UIResFacade::IsResLoaded("b"));
}

TEST_F(UIResFacadeTest, ShapeLoadsAreCancelledAndFailSeparately) {
    UIResFacade& facade = *UIResFacade::inst();
    facade.ShapeLoad(
        {"A"}, [](int32_t) { throw runtime::Error("broken widget"); }, false);
    facade.ShapeLoad(
        {"a"}, [&](int32_t) { facade.UnloadShapeLoad(onShape); }, false);
    facade.ShapeLoad({"a"}, onShape, false);
    EXPECT_THAT(Answers({"a"}), IsEmpty());
    EXPECT_TRUE(log.Contains("broken widget"));
    EXPECT_THAT(shapeUids, IsEmpty());

    facade.ShapeLoad({"a"}, onShape, false);
    EXPECT_THAT(shapeUids, ElementsAre(4));
}

TEST_F(UIResFacadeTest, AMissingFileEndsTheRequestsThatWaitForItAndIsTriedAgain) {
    const std::string file = Service().CheckResInfo(UIObjectSingleton::Inst->GetUIResourceId("b"))->GetFullPath();
    const std::vector<uint8_t> content = runtime::Files::Read(file);
    runtime::Files::Delete(file);
    UIResFacade::LoadByPath(Id(1), Id(2), false, {"a", "b"}, false, 0);
    UIResFacade::LoadByPath(Id(3), Id(4), false, {"b", "c"}, false, 0);
    UIResFacade::inst()->ShapeLoad({"b", "a"}, onShape, false);
    FramesUntil([this] { return !shapeUids.empty(); });
    EXPECT_THAT(Answers({"c"}), testing::UnorderedElementsAre("1: 1", "2: 1", "3: -1", "4: -1"));
    EXPECT_TRUE(UIResFacade::IsResLoaded("a"));
    EXPECT_FALSE(UIResFacade::IsResLoaded("b"));
    EXPECT_THROW(UIShowFacade::OpenView(1, -1, {.layerType = UIShowFacade::Tip}), runtime::NullReferenceError);

    runtime::Files::Write(file, content);
    UIResFacade::LoadByPath(Id(0), Id(5), false, {"b"}, false, 0);
    EXPECT_THAT(Answers({"b"}), ElementsAre("5: 2"));
}

TEST_F(UIResFacadeTest, AWindowOpensAlsoIfAScriptReleasesItsTemplate) {
    for (int32_t callId = 1; callId < 4; ++callId) {  // The path is first loading, then loaded, and then in use.
        UIResFacade::LoadByPath(Id(0), Id(callId), false, {"a"}, false, 0);
        UIResFacade::DestroyUIByName("a", true);
        EXPECT_THAT(Answers({"a"}), ElementsAre(std::to_string(callId) + ": " + std::to_string(callId)));
        EXPECT_NE(UIResFacade::GetObjByFindId(callId), nullptr);
        UIResFacade::DestroyUIByName("a", true);
    }
    for (int32_t findId = 1; findId < 4; ++findId) {
        UIResFacade::DestroyObject(findId);
    }
    Wait(31);
    EXPECT_EQ(UIObjectSingleton::Inst->GetUIResourece("a"), nullptr);
}

TEST_F(UIResFacadeTest, ObjectServiceGivesEachWaitingCallbackAnInstance) {
    UIObjectSingleton& objects = *UIObjectSingleton::Inst;
    std::vector<runtime::Object*> made;
    const auto keep = [&](runtime::Object* instance, int32_t useId, const runtime::Value& state) {
        made.push_back(instance);
        EXPECT_EQ(useId, 4);
        EXPECT_EQ(state, runtime::Value("first"));
    };
    EXPECT_EQ(objects.CreateUIByName("a"), nullptr);
    EXPECT_TRUE(log.Contains("没有设置ui资源加载完成后的处理函数a"));
    EXPECT_EQ(objects.CreateUIEffectByName("t1", 0, {}, keep), nullptr);
    EXPECT_TRUE(log.Contains("给予的资源不存在或者不是特效t1"));
    EXPECT_EQ(objects.GetUIProcessByName("a"), -1);

    objects.CreateUIByName("a", 4, "first", keep);
    objects.CreateUIByName("a", 5, "second", keep);
    FramesUntil([&] { return made.size() == 2; });
    EXPECT_NE(made[0], made[1]);
    EXPECT_EQ(objects.GetUIProcessByName("a"), 1);

    const runtime::Node* effect = objects.CreateUIEffectByName("a", 0, {}, keep);
    EXPECT_EQ(made.size(), 2u);
    EXPECT_FALSE(effect->Active());
    EXPECT_NE(effect->Get<LightQz::UIBlankWidget>(), nullptr);
    EXPECT_TRUE(effect->Get<runtime::SortingGroup>()->Enabled());
}

TEST_F(UIResFacadeTest, RootIsRebuiltAfterEverythingWasDestroyed) {
    const int32_t first = NewInstance("a");
    UIShowFacade::OpenView(1, first, {.layerType = UIShowFacade::Tip, .isShowMask = true});
    UIShowFacade::inst()->ClearAllData();
    UIResFacade::DestroyAllObject();
    EXPECT_TRUE(log.Contains("m_nUIObjectNums0"));
    EXPECT_FALSE(UIShowFacade::inst()->CanOpAnchors());

    UIShowFacade::InitRoot(Id(8));
    UIShowFacade::InitRoot(Id(9));
    EXPECT_THAT(Answers(), ElementsAre("8: 8", "9: 9"));
    EXPECT_EQ(UIObjectSingleton::Inst->GetUIObjectNums(), 1);
    const int32_t second = NewInstance("a");
    EXPECT_GT(second, first);
    UIShowFacade::OpenView(1, second, {.layerType = UIShowFacade::Tip});
    EXPECT_FALSE(UIShowFacade::GetCurMaskState());
}

TEST_F(UIResFacadeTest, AThousandRoundsLeaveNothingBehind) {
    const auto round = [this](int32_t number) {
        const int32_t view = NewInstance("a");
        UIResFacade::GetBinderByFindId(view)->GetSceneNode(1)->Add<QuadWidget>()->SetMaterial(
            runtime::Make<runtime::Material>(runtime::Shader::Find("Unlit/Transparent Colored")));
        const luaBridge::ViewOptions options{.layerType = UIShowFacade::MainUI,
                                             .isShowMask = true,
                                             .isSelfTween = number % 2 == 0,
                                             .isCloseCamera = true,
                                             .isSetActiveClose = number % 3 == 0,
                                             .isDefaultUITween = number % 5 == 0};
        UIShowFacade::OpenView(number, view, options);
        UIShowFacade::OpenView(number, view, options);
        Frames(number % 3);
        if (number % 7 != 0) {
            UIShowFacade::CloseView(view, false, false);
        }
        UIResFacade::DestroyObject(view);

        // Loads that are given up before they arrive.
        if (!UIResFacade::IsResLoaded("b")) {
            UIResFacade::LoadByPath(Id(0), Id(5000 + number), false, {"b"}, false, 9);
            UIResFacade::Unload(5000 + number);
            UIResFacade::DestroyResourcesByUid(9);
        }
        if (!UIResFacade::IsResLoaded("c")) {
            UIResFacade::inst()->ShapeLoad({"c"}, onShape, false);
            UIResFacade::inst()->UnloadShapeLoad(onShape);
        }
    };
    const auto settle = [this] {
        EXPECT_THAT(Answers({"b", "c"}), IsEmpty());
        Wait(62);
        return CountObjects();
    };
    for (int32_t number = 0; number < 30; ++number) {  // These fill the pool of draw calls.
        round(number);
    }
    const auto before = settle();
    for (int32_t number = 0; number < 1000; ++number) {
        round(number);
    }
    EXPECT_EQ(settle(), before);
    EXPECT_THAT(UIResFacade::pathDic(), IsEmpty());
    EXPECT_EQ(Service().GetManager(LightQz::eResType::eWgtResource)->GetResourcesNums(), 1);
    EXPECT_FALSE(UIShowFacade::GetCurMaskState());
    EXPECT_EQ(UIShowFacade::GetLayerMaxDepth(UIShowFacade::MainUI), 6000);
    EXPECT_TRUE(UIShowFacade::inst()->CanOpAnchors());
}

}  // namespace
