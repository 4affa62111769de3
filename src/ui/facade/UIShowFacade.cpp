#include "ui/facade/UIShowFacade.h"

#include <algorithm>

#include "runtime/scene/Node.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/facade/AlertEventLayer.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIPanelTweenExpand.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIToSceneComponent.h"
#include "ui/facade/ViewMask.h"

// The views and their depths. UIShowFacadeRoot.cpp has the root, the layers and the screen.

namespace luaBridge {

using LightQz::UIPanel;

namespace {

/// It is never destroyed, because the facade must not touch runtime objects while the process exits.
constinit std::shared_ptr<UIShowFacade>* showFacade = nullptr;

/// The currency bar keeps its depths and stays last among the views of its layer.
bool IsCurrencyBar(const UIToSceneComponent& view) {
    return view.obj && view.obj->Name() == "ui_comm_currency_bar";
}

bool CoversWorld(const ViewOptions& options) {
    return options.layerType == UIShowFacade::MainUI && options.isShowMask && options.isCloseCamera;
}

UIPanel* FindRootPanel(int32_t findId) {
    const runtime::Node* root = UIResFacade::GetObjByFindId(findId);
    return root != nullptr ? root->Get<UIPanel>() : nullptr;
}

}  // namespace

const std::shared_ptr<UIShowFacade>& UIShowFacade::inst() {
    if (showFacade == nullptr) {
        showFacade = new std::shared_ptr<UIShowFacade>(std::make_shared<UIShowFacade>());
    }
    return *showFacade;
}

void UIShowFacade::Reset() {
    delete std::exchange(showFacade, nullptr);
}

UIShowFacade::UIShowFacade()
    : m_mask(std::make_unique<ViewMask>()), m_eventLayer(std::make_unique<AlertEventLayer>()) {}
UIShowFacade::~UIShowFacade() = default;

UIPanelTweenExpand& UIShowFacade::PanelTween() {
    if (inst()->panelTween == nullptr) {
        throw runtime::NullReferenceError("The UI root has not been built.");
    }
    return *inst()->panelTween;
}

// Opening and closing ----------------------------------------------------------------------------------------------
//
// The animations raise an event whose handlers may open, close or destroy any view, so the steps after them check the
// view again.

void UIShowFacade::OpenView(int32_t uid, int32_t findId, const ViewOptions& options, CallbackId eventLayerCallId,
                            bool isExistGuide) {
    UIShowFacade& facade = *inst();
    if (!facade.uirootComponent || !facade.m_showList.contains(options.layerType)) {
        throw runtime::ArgumentError("No view can be opened on the layer " + std::to_string(options.layerType) +
                                     (facade.uirootComponent ? "." : " before the UI root is built."));
    }
    View view = facade.FindView(findId);
    if (view != nullptr && !view->obj) {  // Its node has gone together with the view into which it was moved.
        facade.DestoryComp(findId);
        view = nullptr;
    }
    if (view != nullptr) {
        view->options = options;
    } else {
        view = facade.CreateView(uid, findId, options);
    }
    if (!view->obj) {
        return;
    }
    view->IsHideView = false;
    PanelTween().AddWaitToAdjustPosUI(view);
    facade.SortDepths(view, isExistGuide);
    facade.m_mask->OnShown(view);
    PanelTween().DealAnim(view, true, false, false);
    if (eventLayerCallId > 0) {
        facade.m_eventLayer->WaitForTap(eventLayerCallId);
    }
    facade.CoverWorld(view);
}

UIShowFacade::View UIShowFacade::CreateView(int32_t uid, int32_t findId, const ViewOptions& options) {
    runtime::Node* node = UIResFacade::GetObjByFindId(findId);
    if (node == nullptr) {
        throw runtime::NullReferenceError("There is no UI instance under the handle " + std::to_string(findId) + ".");
    }
    runtime::Node& layer = *m_layerDic.at(options.layerType);
    runtime::Node& parent = *PanelTween().GetLayerDirectionTran(options.layerType, options.aniDir);
    const View view = m_findDic[findId] = std::make_shared<UIToSceneComponent>(findId, uid, options);
    view->Attach(*node, layer, parent, m_layerDepth.at(options.layerType));
    return view;
}

void UIShowFacade::HideView(int32_t findId) {
    const View view = inst()->FindView(findId);
    if (view == nullptr) {
        return;
    }
    PanelTween().DealAnim(view, false, true, false);
    if (!view->options.isShowMask) {
        PanelTween().CloseNow(view);
    }
    inst()->m_mask->OnNoLongerShown(view);
    view->IsHideView = true;
    inst()->UncoverWorld(view);
}

void UIShowFacade::ReShowView(int32_t findId) {
    const View view = inst()->FindView(findId);
    if (view == nullptr) {
        return;
    }
    PanelTween().AddWaitToAdjustPosUI(view);
    view->IsHideView = false;
    inst()->StackViews(view->options.layerType);
    inst()->m_mask->OnShown(view);
    PanelTween().DealAnim(view, true, false, false);
    if (!view->options.isShowMask) {
        PanelTween().DelayReShowView(view);
    }
    inst()->CoverWorld(view);
}

void UIShowFacade::CloseView(int32_t findId, bool isHideClose, bool isKilledClose) {
    UIShowFacade& facade = *inst();
    const View view = facade.FindView(findId);
    if (view == nullptr) {
        return;
    }
    PanelTween().DealAnim(view, false, isHideClose, isKilledClose);
    facade.Unlist(view);
    facade.m_mask->OnNoLongerShown(view);
    view->IsHideView = false;
    facade.UncoverWorld(view);
}

void UIShowFacade::CoverWorld(const View& view) {
    // A covering view has a mask. It has none if a handler has closed, hidden or destroyed it.
    if (!CoversWorld(view->options) || !m_mask->IsMasked(view)) {
        UncoverWorld(view);  // The options with which it was open before may have covered the world.
        return;
    }
    if (std::exchange(view->coversWorld, true)) {
        return;
    }
    ++m_CloseRenderCnt;
    if (onWorldCovered) {
        onWorldCovered(true);
    }
}

bool UIShowFacade::RestoreRendering(const View& view) {
    const bool restored = std::exchange(view->coversWorld, false) && --m_CloseRenderCnt == 0;
    if (restored && onWorldCovered) {
        onWorldCovered(false);
    }
    return restored;
}

void UIShowFacade::UncoverWorld(const View& view) {
    if (RestoreRendering(view)) {
        ZUroz::CsCallLuaMgr::RoleReShow();
    }
}

void UIShowFacade::DestoryComp(int32_t findId) {
    const View view = FindView(findId);
    if (view == nullptr) {
        return;
    }
    ForgetView(view);
    if (panelTween != nullptr) {
        panelTween->Forget(view);
    }
    UncoverWorld(view);
}

void UIShowFacade::ForgetView(const View& view) {
    m_findDic.erase(view->findId);
    Unlist(view);
    view->Detach();
    m_mask->Forget(view);
}

void UIShowFacade::Unlist(const View& view) {
    for (auto& [layer, views] : m_showList) {
        std::erase(views, view);
    }
}

void UIShowFacade::ClearAllData() {
    while (!m_findDic.empty()) {
        const View view = m_findDic.begin()->second;
        ForgetView(view);
        RestoreRendering(view);
    }
    m_showList.clear();
    m_eventLayer->Cancel();
    if (panelTween != nullptr) {
        panelTween->ForgetAllViews();
    }
}

void UIShowFacade::RegistFakeCloseUI(UIToSceneComponent& view) {
    view.MoveAway();
}

bool UIShowFacade::RemoveFakeCloseUI(int32_t findId) {
    const View view = FindView(findId);
    return view != nullptr && view->TakeBack();
}

UIShowFacade::View UIShowFacade::FindView(int32_t findId) const {
    const auto found = m_findDic.find(findId);
    return found != m_findDic.end() ? found->second : nullptr;
}

void UIShowFacade::CancelAlertClick() {
    inst()->m_eventLayer->Cancel();
}

bool UIShowFacade::GetCurMaskState() {
    return inst()->m_mask->IsShown();
}

bool UIShowFacade::GetMaskChangeState() {
    return inst()->m_mask->WasSwitched();
}

// Depths -----------------------------------------------------------------------------------------------------------

void UIShowFacade::SortDepths(const View& opening, bool isExistGuide) {
    Unlist(opening);  // It may have been open already, also on another layer.
    const int32_t top = StackViews(opening->options.layerType);
    opening->isExistGuide = isExistGuide;
    StackAt(top, *opening);
    std::vector<View>& views = m_showList.at(opening->options.layerType);
    views.push_back(opening);
    const auto currencyBar = std::ranges::find_if(views, [](const View& view) { return IsCurrencyBar(*view); });
    if (currencyBar != views.end()) {
        std::rotate(currencyBar, currencyBar + 1, views.end());
    }
}

int32_t UIShowFacade::StackAt(int32_t depth, UIToSceneComponent& view) const {
    const bool isInsideAnother = std::ranges::any_of(m_findDic, [&view](const auto& entry) {
        const runtime::Node* other = entry.second->obj.Get();
        return other != nullptr && other != view.obj && view.obj->IsBelow(*other);
    });
    view.Rebase(UIToSceneComponent::AddDepths(depth, view.options.isShowMask ? 1 : 0),
                isInsideAnother || view.IsGuide());
    return view.maxDepth();
}

void UIShowFacade::KeepDepthsOf(const runtime::Node& guide) {
    for (const auto& [findId, view] : m_findDic) {
        if (view->obj == &guide) {
            view->BecomeGuide();
        }
    }
}

int32_t UIShowFacade::StackViews(int32_t layer) {
    int32_t top = m_layerDepth.at(layer) + 1;
    for (const View& view : m_showList.at(layer)) {
        if (!view->IsHideView && view->obj && !IsCurrencyBar(*view)) {
            top = StackAt(top, *view);
        }
    }
    return top;
}

void UIShowFacade::SetChildDepth(int32_t parentFindId, int32_t childFindId) {
    const View parent = inst()->FindView(parentFindId);
    if (const runtime::Node* child = parent != nullptr ? UIResFacade::GetObjByFindId(childFindId) : nullptr) {
        parent->StackAbove(*child);
    }
}

void UIShowFacade::ChangeDepthValue(int32_t parentFindId, int32_t componentId, int32_t value) {
    UIPanel* panel = nullptr;
    if (componentId < 1) {
        panel = FindRootPanel(parentFindId);
    } else if (ZUroz::TemplateBinder* binder = UIResFacade::GetBinderByFindId(parentFindId)) {
        panel = dynamic_cast<UIPanel*>(binder->GetComponent(componentId));
    }
    if (panel == nullptr) {
        return;
    }
    if (const View view = inst()->FindView(parentFindId)) {
        view->ShiftPanels(panel->GetNode(), value);
    } else {
        panel->SetDepth(UIToSceneComponent::AddDepths(panel->depth(), value), true);
    }
}

int32_t UIShowFacade::GetLayerMaxDepth(int32_t layerType) {
    const auto found = inst()->m_showList.find(layerType);
    if (found == inst()->m_showList.end()) {
        return 0;
    }
    const std::vector<View>& views = found->second;
    const std::size_t count = views.size() - (!views.empty() && IsCurrencyBar(*views.back()) ? 1 : 0);
    return count > 0 ? UIToSceneComponent::AddDepths(views[count - 1]->maxDepth(), 1) : LayerDepth().at(layerType);
}

int32_t UIShowFacade::GetObjRootPanelDepth(int32_t fatherId) {
    const UIPanel* panel = FindRootPanel(fatherId);
    return panel != nullptr ? panel->depth() : 0;
}

const runtime::Type& UIShowFacade::ExactType() const {
    return runtime::TypeOf<UIShowFacade>();
}

void UIShowFacade::Describe(runtime::TypeInfo<UIShowFacade>& type) {
    type.Name("luaBridge.load.UIShowFacade")
        .Field("uirootComponent", &UIShowFacade::uirootComponent)
        .Field("screenTween", &UIShowFacade::screenTween)
        .Field("globalCollider", &UIShowFacade::globalCollider)
        .Field("leftAdaptNode", &UIShowFacade::leftAdaptNode)
        .Field("rightAdaptNode", &UIShowFacade::rightAdaptNode);
}

}  // namespace luaBridge
