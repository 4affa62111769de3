#include <algorithm>
#include <cmath>

#include "components/collision/Collider2DQuick.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/util/CLog.h"
#include "host/util/Global.h"
#include "kernel/data/WorldType.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Scope.h"
#include "runtime/graphics/Camera.h"
#include "runtime/platform/Device.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "ui/controls/drag/UIDragDropRoot.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/facade/AlertEventLayer.h"
#include "ui/facade/RootParts.h"
#include "ui/facade/TemplateBinder.h"
#include "ui/facade/UIPanelTweenExpand.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/UIToSceneComponent.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/facade/ViewMask.h"
#include "ui/facade/layout/AutoFullScreen.h"
#include "ui/input/UICamera.h"
#include "ui/language/UIFontGlobalUtil.h"
#include "ui/resources/UIObjectSingleton.h"

// The root, the layers and the screen. UIShowFacade.cpp has the views and their depths.

namespace luaBridge {

using LightQz::UIPanel;
using runtime::Node;
using runtime::Screen;

namespace {

constexpr std::pair<int32_t, std::string_view> kLayerNodes[] = {
    {UIShowFacade::Effect, "effectlayer"},
    {UIShowFacade::Msg, "msglayer"},
    {UIShowFacade::Tip, "tiplayer"},
    {UIShowFacade::Alert, "alertlayer"},
    {UIShowFacade::Story, "storylayer"},
    {UIShowFacade::MainUI, "mainlayer"},
    {UIShowFacade::Photograph, "photographlayer"},
    {UIShowFacade::NpcTalkUI, "npctalklayer"},
    {UIShowFacade::DefaultUI, "defaultlayer"},
    {UIShowFacade::Head, "headlayer"},
    {UIShowFacade::ZephanUIEffect, "zephanuieffectlayer"},
    {UIShowFacade::PhotoHide, "photohidelayer"},
    {UIShowFacade::DragDrop, "dragdroplayer"},
    {UIShowFacade::HidePool, "hidelayer"},
};
/// These are moved below the photo-hide layer, so that hiding that one layer hides them all.
constexpr int32_t kLayersHiddenForPhotos[] = {UIShowFacade::Alert,    UIShowFacade::Msg,    UIShowFacade::Tip,
                                              UIShowFacade::Story,    UIShowFacade::MainUI, UIShowFacade::NpcTalkUI,
                                              UIShowFacade::DefaultUI};
constexpr int32_t kDepthsPerLayer = 1000;
constexpr int32_t kJoystickDepth = 999;
constexpr float kWideScreenAspect = 1.7777778f;

void FitToScreenAspect(LightQz::UIRoot& root) {
    root.fitWidth = static_cast<float>(Screen::Width()) / static_cast<float>(Screen::Height()) < kWideScreenAspect;
    root.fitHeight = !root.fitWidth;
}

/// Makes the distance within which a touch still hits a widget grow with the display's resolution.
void ScaleTouchRadius() {
    const runtime::Camera* camera = LightQz::UICamera::mainCamera();
    if (auto* events = camera != nullptr ? camera->GetNode().Get<LightQz::UICamera>() : nullptr) {
        events->touchFoucsRadius = std::trunc(runtime::Device::Current().displayResolution.x / 1280 * 5 * 1.5f);
    }
}

void SetDrawnByUICamera(Node* node, bool isDrawn) {
    using LightQz::eCullLayerDefine;
    UIUtilsFacade::SetLayer(node,
                            static_cast<int32_t>(isDrawn ? eCullLayerDefine::eCL_UI : eCullLayerDefine::eCL_UIExtend));
}

void SetActiveIfPresent(Node* node, bool active) {
    if (node != nullptr) {
        node->SetActive(active);
    }
}

void FadeNode(Node* node, float seconds, float from, float to) {
    if (auto* tween = node != nullptr ? LightQz::TweenAlpha::Begin(*node, seconds, to) : nullptr) {
        tween->from = from;
    }
}

/// Returns the node that the instance's binder has at the index. Index 0 is the root, also without a binder.
Node* FindBoundNode(int32_t findId, int32_t componentId) {
    if (componentId == 0) {
        return UIResFacade::GetObjByFindId(findId);
    }
    ZUroz::TemplateBinder* binder = UIResFacade::GetBinderByFindId(findId);
    return binder != nullptr ? binder->GetSceneNode(componentId) : nullptr;
}

}  // namespace

// The root ---------------------------------------------------------------------------------------------------------

void UIShowFacade::InitRoot(CallbackId callId) {
    UIShowFacade& facade = *inst();
    facade.m_rootCallId = callId;
    if (facade.uirootComponent) {
        facade.OpenLayersForViews();
        facade.AnswerRootCall();
        return;
    }
    facade.m_hasRootFailed = false;
    // A template that was loaded before is returned without a call of the handler.
    Node* root = LightQz::UIObjectSingleton::Require().CreateUIByName(kRootName, 1, {}, &OnRootCreated);
    if (root != nullptr && !facade.uirootComponent) {
        facade.SetUpRoot(*root);
    }
}

void UIShowFacade::OnRootCreated(runtime::Object* created, int32_t /*useId*/, const runtime::Value& /*userData*/) {
    auto* root = dynamic_cast<Node*>(created);
    if (root == nullptr) {
        inst()->m_hasRootFailed = true;
    } else if (inst()->uirootComponent) {  // InitRoot was called again while the template loaded.
        LightQz::UIObjectSingleton::Require().DestroyUIByName(kRootName, root, false);
    } else {
        inst()->SetUpRoot(*root);
    }
}

void UIShowFacade::SetUpRoot(Node& root) {
    const runtime::ScopeExit checkRoot([&] {
        if (!uirootComponent) {  // The template lacks a part that every root has.
            m_hasRootFailed = true;
            LightQz::UIObjectSingleton::Require().DestroyUIByName(kRootName, &root, true);
        }
    });
    auto& rootComponent = RequireRootComponent<LightQz::UIRoot>(root);
    FitToScreenAspect(rootComponent);
    SetUpLayers(root);
    screenTween = root.Child("effectlayer/screenTween");
    globalCollider = &RequireRootNode(root, "effectlayer/globalCollider");
    globalCollider->SetActive(false);
    panelTween = std::make_shared<UIPanelTweenExpand>(rootComponent, m_layerDic);
    m_eventLayer->Attach(RequireRootNode(*GetLayer(Alert), "eventLayer"));
    uirootComponent = &rootComponent;
    OpenLayersForViews();
    LightQz::UIFontGlobalUtil::InitGlobalResGO();
    AnswerRootCall();

    ScaleTouchRadius();
    leftAdaptNode = root.Child("photohidelayer/leftAdaptNode");
    rightAdaptNode = root.Child("photohidelayer/rightAdaptNode");
    MoveAnchors();
}

void UIShowFacade::SetUpLayers(Node& root) {
    for (const auto& [layer, name] : kLayerNodes) {
        m_layerDic[layer] = &RequireRootNode(root, name);
    }
    LightQz::UIDragDropRoot::root = LightQz::UIDragDropRoot::layer = &GetLayer(DragDrop)->Transform();
    m_rocker = &RequireRootNode(root, "joysticklayer");
    RequireRootComponent<UIPanel>(*m_rocker).Setdepth(kJoystickDepth);
    Node& mask = RequireRootNode(root, "reduceDWLayer");
    m_mask->Attach(mask);
    for (const int32_t layer : kLayersHiddenForPhotos) {
        GetLayer(layer)->SetParent(GetLayer(PhotoHide), runtime::Keep::World);
    }
    mask.SetParent(GetLayer(PhotoHide), runtime::Keep::World);
}

void UIShowFacade::OpenLayersForViews() {
    for (int32_t layer = Effect; layer <= PhotoHide; ++layer) {
        m_layerDepth[layer] = (PhotoHide - layer) * kDepthsPerLayer;
        m_showList.try_emplace(layer);
    }
}

void UIShowFacade::AnswerRootCall() const {
    CallBackManager::CallOnLoadComplete(m_rootCallId, {.value0 = {m_rootCallId}});
}

int32_t UIShowFacade::rootManualWidth() {
    return inst()->uirootComponent->manualWidth;
}

int32_t UIShowFacade::rootManualHeight() {
    return inst()->uirootComponent->manualHeight;
}

runtime::Vec3 UIShowFacade::GetUIRootPosition() {
    return inst()->uirootComponent->Transform().Position();
}

void UIShowFacade::PixelAdapt() {
    FitToScreenAspect(*inst()->uirootComponent);
}

// Layers -----------------------------------------------------------------------------------------------------------

Node* UIShowFacade::GetLayer(int32_t layerType) const {
    const auto found = m_layerDic.find(layerType);
    return found != m_layerDic.end() ? found->second.Get() : nullptr;
}

runtime::Vec3 UIShowFacade::WorldToLayer(runtime::Vec3 position, int32_t layerType) {
    const Node* layer = inst()->GetLayer(layerType);
    return layer != nullptr ? LightQz::UISpace::ToLocal(layer->Transform(), position) : runtime::Vec3{};
}

void UIShowFacade::SetLayerVisible(int32_t layer, bool visible, bool isMovePos, bool isChangeAlpha) {
    Node* node = GetLayer(layer);
    if (node == nullptr) {
        return;
    }
    if (isMovePos) {
        node->Transform().SetLocalPosition(visible ? runtime::Vec3{} : HIDE_POS);
        node->Transform().SetLocalScale(visible ? runtime::Vec3{1, 1, 1} : HIDE_S);
    } else if (!isChangeAlpha) {
        node->SetActive(visible);
    } else if (UIPanel* panel = node->Get<UIPanel>()) {
        panel->SetAlpha(visible ? 1 : 0.002f);
    }
}

void UIShowFacade::LayerIsShowInCamera(int32_t layer, bool visible, const std::vector<int32_t>& showLayers) {
    SetDrawnByUICamera(GetLayer(layer), visible);
    for (const int32_t shown : showLayers) {
        SetDrawnByUICamera(GetLayer(shown), true);
    }
}

void UIShowFacade::SceneNodeIsShowInCamera(int32_t findId, bool visible) {
    if (const View view = FindView(findId)) {
        SetDrawnByUICamera(view->obj.Get(), visible);
    }
}

void UIShowFacade::SetHideLayerEnable(bool enable) {
    Node* layer = inst()->GetLayer(HidePool);
    if (layer != nullptr && enable) {
        layer->Transform().SetLocalPosition(HIDE_POS);
    }
    SetActiveIfPresent(layer, enable);
}

void UIShowFacade::SetRockerVisible(bool visible) {
    SetActiveIfPresent(inst()->m_rocker.Get(), visible);
}

void UIShowFacade::ShowGlobalCollider() {
    SetActiveIfPresent(inst()->globalCollider.Get(), true);
}

void UIShowFacade::HideGlobalCollider() {
    SetActiveIfPresent(inst()->globalCollider.Get(), false);
}

void UIShowFacade::ScreenFadeIn(float seconds) {
    FadeNode(inst()->screenTween.Get(), seconds, 0, 1);
}

void UIShowFacade::ScreenFadeOut(float seconds) {
    FadeNode(inst()->screenTween.Get(), seconds, 1, 0);
}

// Nodes of instances -----------------------------------------------------------------------------------------------

void UIShowFacade::MoveToLayer(Node* node, int32_t layerType, bool isResetPos) const {
    if (Node* layer = GetLayer(layerType); node != nullptr && layer != nullptr) {
        UIUtilsFacade::SetSceneNodeParent(*node, *layer, isResetPos);
    }
}

void UIShowFacade::SetHeadPanelParent(int32_t findId, bool isHide) {
    inst()->MoveToLayer(UIResFacade::GetObjByFindId(findId), isHide ? HidePool : Head, true);
}

void UIShowFacade::SetParentToLayer(int32_t fatherId, int32_t componentId, int32_t layerType) {
    inst()->MoveToLayer(FindBoundNode(fatherId, componentId == -1 ? 0 : componentId), layerType, false);
}

void UIShowFacade::HideSceneNode(int32_t findId, int32_t componentId) {
    inst()->MoveToLayer(FindBoundNode(findId, componentId), HidePool, true);
}

void UIShowFacade::SetParentTran(int32_t fatherId, int32_t componentId, int32_t layerType, const std::string& aniDir,
                                 bool addPanel, bool adjustPos, int32_t depth) {
    const runtime::Ref<Node> node = FindBoundNode(fatherId, componentId);
    Node* parent = node ? PanelTween().GetLayerDirectionTran(layerType, aniDir) : nullptr;
    if (parent == nullptr) {
        return;
    }
    if (addPanel && layerType == DefaultUI) {
        inst()->m_layerDic.at(DefaultUI)->GetOrAdd<UIPanel>()->Setdepth(depth);
    }
    const runtime::Vec3 position = node->Transform().LocalPosition();
    UIUtilsFacade::SetSceneNodeParent(*node, *parent, false);
    if (adjustPos && node) {
        node->Transform().SetLocalPosition(position);
    }
    if (addPanel && node && node->Active()) {
        node->SetActive(false);
        SetActiveIfPresent(node.Get(), true);
    }
}

void UIShowFacade::SetBoxColliderThrough(int32_t fatherId, int32_t componentId, bool isThrough) {
    const Node* node = FindBoundNode(fatherId, componentId);
    if (auto* automatic = node != nullptr ? node->Get<AutoBoxCollider>() : nullptr) {
        automatic->SetIsThrough(isThrough);
    }
    if (auto* collider = node != nullptr ? node->Get<LightQz::BoxCollider2DQuick>() : nullptr) {
        collider->isThrough = isThrough;
    }
}

void UIShowFacade::SetFullScreenColliderMask(int32_t fatherId, int32_t componentId, bool isShowMask) {
    const Node* node = FindBoundNode(fatherId, componentId);
    if (auto* automatic = node != nullptr ? node->Get<AutoBoxCollider>() : nullptr) {
        automatic->SetBg(isShowMask);
    }
}

// The screen -------------------------------------------------------------------------------------------------------

float UIShowFacade::UIWidth() const {
    if (uirootComponent->IsFittedToWidth()) {
        return static_cast<float>(uirootComponent->manualWidth);
    }
    return static_cast<float>(Screen::Width()) *
           (static_cast<float>(uirootComponent->manualHeight) / static_cast<float>(Screen::Height()));
}

bool UIShowFacade::CanOpAnchors() const {
    return uirootComponent && panelTween != nullptr && !panelTween->isOut() && !panelTween->IsPlayingTween() &&
           !ZUroz::CsCallLuaMgr::GetIsStoryOut();
}

void UIShowFacade::ResetAdaptNode() {
    if (leftAdaptNode && rightAdaptNode) {
        leftAdaptNode->Transform().SetLocalPosition({-UIWidth() / 2, 0, 0});
        rightAdaptNode->Transform().SetLocalPosition({UIWidth() / 2, 0, 0});
    }
}

void UIShowFacade::MoveAnchors() {
    using runtime::ToText;
    if (!leftAdaptNode || !rightAdaptNode) {
        return;
    }
    ResetAdaptNode();
    const runtime::Vec2 original = ZUroz::Global::originalScreenSize;
    const float unitsPerPixel = original.x > 0 ? UIWidth() / original.x : 0;
    ZUroz::CLog::Info("MoveAnchors.GetScreenSize：" + ToText(Screen::Width()) + "，" + ToText(Screen::Height()) +
                      "\n原分辨率为：" + ToText(original.x) + "，" + ToText(original.y) + "\n1像素等于：" +
                      ToText(unitsPerPixel) + "单位");
    const bool isNotchLeft = runtime::Device::Current().orientation == runtime::ScreenOrientation::LandscapeLeft;
    const float inset = ZUroz::SafeAreaUtils::notchHeight * unitsPerPixel;
    runtime::Transform& moved = (isNotchLeft ? leftAdaptNode : rightAdaptNode)->Transform();
    moved.SetLocalPosition(moved.LocalPosition() + runtime::Vec3{isNotchLeft ? inset : -inset, 0, 0});
    ZUroz::CsCallLuaMgr::UpdateAnchors();
}

void UIShowFacade::UpdateAnchorsWhenFocus() {
    const std::vector<int> shielded = ZUroz::CsCallLuaMgr::GetShieldUIDs();
    for (const auto& [findId, view] : std::map(m_findDic)) {  // A copy, because a receiver may destroy views.
        if (view->obj && std::ranges::count(shielded, view->uId) == 0) {
            view->obj->Broadcast("UpdateAnchors");
        }
    }
}

}  // namespace luaBridge
