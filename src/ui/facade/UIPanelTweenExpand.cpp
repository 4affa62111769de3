#include "ui/facade/UIPanelTweenExpand.h"

#include <algorithm>
#include <numeric>

#include "kernel/app/EventMgr.h"
#include "kernel/app/IntervalTimer.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/controls/tween/UIPlayTween.h"
#include "ui/controls/tween/UITweener.h"
#include "ui/facade/RootParts.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/UIToSceneComponent.h"

namespace luaBridge {

using LightQz::UIPlayTween;
using ZUroz::IntervalTimer;

namespace {

struct Band {
    int32_t layer;
    std::string_view nodeName;
    std::string_view aniDir;
};

/// The experience bar lies in the default layer, and views of the main layer can use it too.
constexpr std::string_view kExperienceBar = "Expbar";

constexpr std::array<Band, UIPanelTweenExpand::tweenCount> kBands{{
    {UIShowFacade::DefaultUI, "leftTran", "Left"},
    {UIShowFacade::DefaultUI, "rightTran", "Right"},
    {UIShowFacade::DefaultUI, "rightTran2", "Right2"},
    {UIShowFacade::DefaultUI, "rightTran3", "Right3"},
    {UIShowFacade::DefaultUI, "upTran", "Up"},
    {UIShowFacade::DefaultUI, "downTran", "Down"},
    {UIShowFacade::DefaultUI, "downTran2", "Down2"},
    {UIShowFacade::DefaultUI, "downTran3", "Down3"},
    {UIShowFacade::MainUI, "leftTran", "Left"},
    {UIShowFacade::MainUI, "rightTran", "Right"},
    {UIShowFacade::MainUI, "upTran", "Up"},
    {UIShowFacade::MainUI, "downTran", "Down"},
    {UIShowFacade::MainUI, "downTran2", "Down2"},
    {UIShowFacade::NpcTalkUI, "rightTran", "Right"},
    {UIShowFacade::DefaultUI, "expbarTran", kExperienceBar},
}};

constexpr int32_t kViewCloseMilliseconds = 270;

bool IsBand(int32_t dir) {
    return dir >= 1 && dir <= UIPanelTweenExpand::tweenCount;
}

}  // namespace

UIPanelTweenExpand::UIPanelTweenExpand(runtime::Component& root, Layers layers)
    : uiroot(&root), m_layerDic(std::move(layers)) {
    for (std::size_t i = 0; i < kBands.size(); ++i) {
        const runtime::Node& band = RequireRootNode(*m_layerDic[kBands[i].layer], kBands[i].nodeName);
        panelTweens[i] = &RequireRootComponent<UIPlayTween>(band);
    }
}

UIPanelTweenExpand::~UIPanelTweenExpand() {
    ForgetAllViews();
}

// Bands ------------------------------------------------------------------------------------------------------------

void UIPanelTweenExpand::PlayAnim(bool isOpen, int32_t noTweenDirIndex) {
    m_isOut = isOpen;
    for (int32_t dir = 1; dir <= tweenCount; ++dir) {
        if (isOpen ? dir != noTweenDirIndex : std::ranges::count(singleAnimationDir, dir) == 0) {
            PlayBand(dir, isOpen);
        }
    }
    if (ZUroz::EventMgr::Inst != nullptr) {
        ZUroz::EventMgr::Inst->RaiseEventBool(ZUroz::eGlobalEvent::UITweenStateChanged, isOpen);
    }
}

void UIPanelTweenExpand::PlayBand(int32_t dir, bool out) {
    UIPlayTween* band = panelTweens[dir - 1].Get();
    if (band == nullptr) {
        return;
    }
    band->Play(out);
    if (band->GetNode().ActiveInTree()) {
        return;
    }
    // Nothing plays on an inactive node. These tweens go on when the band, or the layer that has it, is shown again.
    for (LightQz::UITweener* tween : band->GetNode().GetAll<LightQz::UITweener>()) {
        if (tween->tweenGroup == band->tweenGroup) {
            tween->Play(out);
        }
    }
}

bool UIPanelTweenExpand::IsPlayingTween() const {
    // The bands are asked rather than counted, because one that is reversed or deactivated reports no end.
    return std::ranges::any_of(panelTweens, [](const auto& band) { return band && band->IsPlaying(); });
}

void UIPanelTweenExpand::PlaySingleDirectionAnim(int32_t dir, bool isHide) {
    if (!IsBand(dir)) {
        throw runtime::IndexError("There is no band " + std::to_string(dir) + ".");
    }
    if (std::ranges::count(singleAnimationDir, dir) == 0) {
        singleAnimationDir.push_back(dir);
    }
    PlayBand(dir, isHide);
}

void UIPanelTweenExpand::RemoveSingleDirectionAnim(int32_t dir) {
    if (std::erase(singleAnimationDir, dir) != 0) {
        PlayBand(dir, IsHeldOut());
    }
}

void UIPanelTweenExpand::RemoveAllSingleDirectionAnim() {
    singleAnimationDir.clear();
    for (int32_t dir = 1; dir <= tweenCount; ++dir) {
        PlayBand(dir, IsHeldOut());
    }
}

void UIPanelTweenExpand::SetDirVisible(int32_t dir, bool visible) {
    if (IsBand(dir) && panelTweens[dir - 1]) {
        panelTweens[dir - 1]->GetNode().SetActive(visible);
    }
}

std::vector<int32_t> UIPanelTweenExpand::GetAllHideUIDirection() const {
    if (!IsHeldOut()) {
        return singleAnimationDir;
    }
    std::vector<int32_t> all(tweenCount);
    std::iota(all.begin(), all.end(), 1);
    return all;
}

bool UIPanelTweenExpand::IsSingleDirectionHide(int32_t dir) const {
    return IsHeldOut() || std::ranges::count(singleAnimationDir, dir) != 0;
}

bool UIPanelTweenExpand::IsHeldOut() const {
    return std::ranges::any_of(animationPanel, [](const auto& entry) { return entry.second != nullptr; });
}

void UIPanelTweenExpand::ReleaseBands(const View& view) {
    if (animationPanel.erase(view->findId) != 0) {
        SlideInUnlessHeld();
    }
}

void UIPanelTweenExpand::SlideInUnlessHeld() {
    if (!IsHeldOut()) {
        animationPanel.clear();
        PlayAnim(false, -1);
    }
}

runtime::Node* UIPanelTweenExpand::GetLayerDirectionTran(int32_t layerType, std::string_view aniDir) const {
    const int32_t bandLayer =
        layerType == UIShowFacade::MainUI && aniDir == kExperienceBar ? UIShowFacade::DefaultUI : layerType;
    for (std::size_t i = 0; i < kBands.size(); ++i) {
        if (kBands[i].layer == bandLayer && kBands[i].aniDir == aniDir && panelTweens[i]) {
            return &panelTweens[i]->GetNode();
        }
    }
    const auto layer = m_layerDic.find(layerType);
    return layer != m_layerDic.end() ? layer->second.Get() : nullptr;
}

// Views ------------------------------------------------------------------------------------------------------------

void UIPanelTweenExpand::DealAnim(const View& view, bool isOpen, bool isHideClose, bool isKilledClose) {
    const auto self = shared_from_this();  // A handler of the bands' event may rebuild the root, which replaces this.
    const ViewOptions& options = view->options;
    view->isHideClose = isHideClose;
    const bool slides = options.isDefaultUITween && options.isSelfTween && !isKilledClose;
    if (isOpen) {
        EndPendingCloses(view);
        // The options with which it was open before may have moved the view and the bands.
        if (slides) {
            view->SlideIn(++animId);
        } else {
            view->EndSlide();
        }
        if (!options.isDefaultUITween) {
            ReleaseBands(view);
        } else {
            animationPanel[view->findId] = view->obj;
            PlayAnim(true, options.noTweenDirIndex);
            // The handlers of the event may have hidden or closed the view.
            if (!options.isSelfTween && animationPanel.contains(view->findId)) {
                view->Show();
            }
        }
        return;
    }
    if (slides) {
        view->SlideOut(++animId);
        DelayClose(view);
    }
    animationPanel.erase(view->findId);
    if (options.isDefaultUITween || options.isShowMask || options.layerType == UIShowFacade::MainUI) {
        SlideInUnlessHeld();
    }
    if (!slides) {
        CloseNow(view);
    }
}

void UIPanelTweenExpand::EndPendingCloses(const View& opening) {
    std::vector<View> replaced;
    std::erase_if(m_pendingCloses, [&](const PendingClose& pending) {
        if (pending.view->uId != opening->uId) {
            return false;
        }
        IntervalTimer::Inst()->ClearInterval(pending.timer);
        if (pending.view != opening) {
            replaced.push_back(pending.view);
        }
        return true;
    });
    // The scripts know the new instance by the same uid, so they are not told of the end of the old one.
    for (const View& view : replaced) {
        CloseNow(view);
    }
}

void UIPanelTweenExpand::DelayClose(const View& view) {
    if (const auto earlier = std::ranges::find(m_pendingCloses, view, &PendingClose::view);
        earlier != m_pendingCloses.end()) {
        IntervalTimer::Inst()->ClearInterval(earlier->timer);
        m_pendingCloses.erase(earlier);
    }
    // Otherwise the view would reappear while it fades out.
    view->delayedShow.Stop();
    std::erase(waitAdjustPanel, view);
    const auto finish = [this, view] { FinishClose(view); };
    m_pendingCloses.push_back({view, IntervalTimer::Inst()->SetInterval(finish, kViewCloseMilliseconds, 1)});
}

void UIPanelTweenExpand::FinishClose(const View& view) {
    // The timer is cleared here, since one whose callback throws would otherwise run again.
    const auto pending = std::ranges::find(m_pendingCloses, view, &PendingClose::view);
    IntervalTimer::Inst()->ClearInterval(pending->timer);
    m_pendingCloses.erase(pending);
    CloseNow(view);
    if (!view->isHideClose) {
        ZUroz::CsCallLuaMgr::UIShowMgrCallControlDestroyById(view->uId);
    }
}

void UIPanelTweenExpand::CloseNow(const View& view) {
    std::erase(waitAdjustPanel, view);
    view->Close();
}

void UIPanelTweenExpand::AddWaitToAdjustPosUI(const View& view) {
    waitAdjustPanel.push_back(view);
    if (uiroot) {
        runtime::StartRoutine(uiroot.Get(), AdjustNextFrame(weak_from_this()));
    }
}

runtime::Steps UIPanelTweenExpand::AdjustNextFrame(std::weak_ptr<UIPanelTweenExpand> expander) {
    co_yield runtime::NextFrame();
    if (const auto alive = expander.lock()) {
        alive->AdjustWaitingViews();
    }
}

void UIPanelTweenExpand::AdjustWaitingViews() {
    // Showing a view runs hooks that may open or close others, so the queue is emptied one view at a time.
    for (std::size_t left = waitAdjustPanel.size(); left > 0 && !waitAdjustPanel.empty(); --left) {
        const View view = std::move(waitAdjustPanel.front());
        waitAdjustPanel.erase(waitAdjustPanel.begin());
        view->Place();
        view->Show();
    }
}

void UIPanelTweenExpand::DelayReShowView(const View& view) {
    view->delayedShow.Stop();
    if (uiroot) {
        view->delayedShow =
            runtime::CallLater(uiroot.Get(), UIToSceneComponent::kSlideSeconds, [weak = std::weak_ptr(view)] {
                if (const View alive = weak.lock()) {
                    alive->Show();
                }
            });
    }
}

void UIPanelTweenExpand::Forget(const View& view) {
    std::erase(waitAdjustPanel, view);
    ReleaseBands(view);
}

void UIPanelTweenExpand::ForgetAllViews() {
    for (const PendingClose& pending : std::exchange(m_pendingCloses, {})) {
        IntervalTimer::Inst()->ClearInterval(pending.timer);
    }
    waitAdjustPanel.clear();
    animationPanel.clear();
}

const runtime::Type& UIPanelTweenExpand::ExactType() const {
    return runtime::TypeOf<UIPanelTweenExpand>();
}

void UIPanelTweenExpand::Describe(runtime::TypeInfo<UIPanelTweenExpand>& type) {
    type.Name("luaBridge.load.UIPanelTweenExpand")
        .Property("isPlaying", &UIPanelTweenExpand::IsPlayingTween, nullptr)
        .Property("isOut", &UIPanelTweenExpand::isOut, nullptr);
}

}  // namespace luaBridge
