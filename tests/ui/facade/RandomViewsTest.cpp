#include <map>
#include <random>

#include "runtime/core/Required.h"
#include "script/callbacks/CallBackQueues.h"
#include "tests/support/UIFacadeFixture.h"
#include "ui/core/WgtTools.h"
#include "ui/facade/UIPanelTweenExpand.h"
#include "ui/facade/layout/AutoFullScreen.h"

namespace {

using LightQz::UIPanel;
using LightQz::WgtTools;
using luaBridge::UIResFacade;
using luaBridge::UIShowFacade;

/// Opens, closes and moves windows in random order, as careless scripts would, and compares what is seen with a model.
class RandomViewsTest : public UIFacadeFixture {
protected:
    struct Window {
        std::string path;
        /// The callback id that waits for the instance, or 0.
        int32_t awaited = 0;
        /// 0 without an instance.
        int32_t findId = 0;
        luaBridge::ViewOptions options{};
        /// Whether the facade knows the view. If not, only opening has an effect.
        bool isKnown = false;
        bool isOpen = false, isShown = false, isMoved = false;
        /// The number of its last opening among those of all windows.
        int32_t order = 0;
        /// It is anchored to the screen, so it does not move with the window.
        runtime::Ref<LightQz::UIWidget> anchored{};
        runtime::Ref<runtime::Node> background{};
    };

    RandomViewsTest() {
        for (const char* name : {"a", "b", "c"}) {
            AddTemplate(name, tree::Node(name, tree::Panel(2), tree::Node("child", tree::Panel(5))));
            windows.insert(windows.end(), 2, {.path = name});
        }
        StartUI();
    }

    int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
    bool Chance() { return Pick(2) == 0; }

    void Play(Window& window) {
        enum Action { Load, Release, Open, Hide, Show, Close, Move, Forget, Destroy };
        constexpr const char* kNames[] = {"load",  "release", "open",   "hide",   "show",
                                          "close", "move",    "forget", "destroy"};
        const int action = window.findId == 0 ? Pick(2) : Release + Pick(Destroy);
        calls += std::string(kNames[action]) + " " + window.path + std::to_string(window.findId) + ", ";
        const int32_t id = window.findId;
        if (action == Load && window.awaited == 0) {
            window.awaited = ++lastCallId;
            UIResFacade::LoadByPath({}, luaBridge::CallbackId(window.awaited), false, {window.path}, false, 0);
        } else if (action == Release) {
            UIResFacade::DestroyUIByName(window.path, Chance());
        } else if (action == Open) {
            OpenView(window);
        } else if (action == Hide) {
            UIShowFacade::HideView(id);
            window.isShown &= !window.isKnown;
        } else if (action == Show && window.isOpen) {
            UIShowFacade::ReShowView(id);
            window.isShown = true;
        } else if (action == Close) {
            UIShowFacade::CloseView(id, Chance(), Chance());
            window.isOpen = false;
            window.isShown &= !window.isKnown;
        } else if (action == Move && window.isShown) {
            UIResFacade::GetObjByFindId(id)->Transform().SetLocalPosition({50, 60, 0});
            window.isMoved = true;
        } else if (action == Forget) {
            Frames(2);  // A view that has yet to be shown would stay out of sight.
            UIShowFacade::inst()->DestoryComp(id);
            window.isKnown = window.isOpen = false;
        } else if (action == Destroy) {
            UIResFacade::DestroyObject(id);
            window = {.path = window.path};
        }
    }

    void OpenView(Window& window) {
        constexpr int32_t kLayers[] = {UIShowFacade::MainUI, UIShowFacade::DefaultUI, UIShowFacade::Alert};
        window.options = {.layerType = kLayers[Pick(3)],
                          .posX = 30,
                          .posY = 40,
                          .isShowMask = Chance(),
                          .isSelfTween = Chance(),
                          .isCloseCamera = Chance(),
                          .isSetActiveClose = Chance(),
                          .isDefaultUITween = Chance()};
        UIShowFacade::OpenView(100 + window.findId, window.findId, window.options);
        window.isKnown = window.isOpen = window.isShown = true;
        window.order = ++openings;
    }

    /// Runs frames, and opens the windows whose instances arrive.
    void Run(int frames, double seconds) {
        for (; frames > 0; --frames) {
            Frames(1, seconds);
            for (const auto& event : std::exchange(luaBridge::CallBackQueues::Get()._loadCompleteDic, {})) {
                Window& window = *std::ranges::find(windows, event.callbackId, &Window::awaited);
                window.awaited = 0;
                window.findId = event.value0.at(0);
                runtime::Node& node = runtime::Required(UIResFacade::GetObjByFindId(window.findId));
                window.anchored = WgtTools::AddChild_Wgt<LightQz::UIWidget>(&node);
                window.anchored->updateAnchors = LightQz::UIEnum::eAnchorUpdate::eOnUpdate;
                window.anchored->SetAnchorTransform(&node.Transform());
                window.background = WgtTools::AddChildStepLayer(&node);
                window.background->Add<luaBridge::AutoFullScreenBG>();
                OpenView(window);
            }
        }
    }

    void Compare() const {
        bool isMasked = false, isCovered = false, areBandsOut = false;
        std::map<int32_t, std::map<int32_t, int32_t>> depths;  // by layer and order
        for (const Window& window : windows) {
            SCOPED_TRACE(window.path + std::to_string(window.findId));
            EXPECT_EQ(window.awaited, 0) << "Its request was never answered.";
            if (window.findId == 0) {
                continue;
            }
            EXPECT_EQ(window.anchored->isVisible(), window.isShown);
            if (!window.isShown) {
                continue;
            }
            const runtime::Node& node = *UIResFacade::GetObjByFindId(window.findId);
            const int32_t depth = node.Get<UIPanel>()->depth();
            EXPECT_EQ(node.Get<UIPanel>()->GetAlpha(), 1);
            if (!window.isMoved) {
                EXPECT_EQ(node.Transform().LocalPosition(), runtime::Vec3(30, 40, 0));
                EXPECT_LT(Length(window.background->Transform().Position()), 0.001f);
            }
            if (window.isOpen) {
                const auto& [layer, isMaskedView] = std::pair(window.options.layerType, window.options.isShowMask);
                isMasked |= isMaskedView;
                isCovered |= isMaskedView && window.options.isCloseCamera && layer == UIShowFacade::MainUI;
                areBandsOut |= window.options.isDefaultUITween;
                depths[layer][window.order] = depth;
            }
        }
        EXPECT_EQ(UIShowFacade::GetCurMaskState(), isMasked);
        EXPECT_EQ(isWorldCovered, isCovered);
        EXPECT_EQ(UIShowFacade::PanelTween().isOut(), areBandsOut);
        for (const auto& [layer, byOrder] : depths) {
            int32_t below = UIShowFacade::LayerDepth().at(layer);
            for (const auto& [order, depth] : byOrder) {
                EXPECT_GT(depth, std::exchange(below, depth));
            }
            EXPECT_LT(below, UIShowFacade::LayerDepth().at(layer) + 100);
        }
    }

    std::mt19937 random{1};
    std::vector<Window> windows;
    std::string calls;
    int32_t lastCallId = 0, openings = 0;
    bool isWorldCovered = false;
    const runtime::ScopedAssign<decltype(UIShowFacade::onWorldCovered)> covered{
        UIShowFacade::onWorldCovered, [this](bool isCovered) { isWorldCovered = isCovered; }};
};

TEST_F(RandomViewsTest, WhatIsSeenFollowsTheLastCalls) {
    for (int round = 0; round < 500 && !HasFailure(); ++round) {
        calls.clear();
        for (int i = Pick(6); i >= 0; --i) {
            Play(windows[Pick(static_cast<int>(windows.size()))]);
            Run(Pick(4), 0.03);
        }
        Run(12, 0.1);
        SCOPED_TRACE("Round " + std::to_string(round) + ": " + calls);
        Compare();
    }
}

}  // namespace
