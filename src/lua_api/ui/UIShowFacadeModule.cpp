#include "runtime/lua/Module.h"
#include "runtime/scene/Node.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/facade/UIPanelTweenExpand.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/UIToSceneComponent.h"

// The Lua module of the show facade. Scripts call its member functions on the instance:
// `UIShowFacade.inst:GetLayer(8)`.

namespace luaBridge {

namespace {

void OpenViewFromScript(int32_t uid, int32_t findId, int32_t layerType, int32_t positionType, float posX, float posY,
                        bool isLocalPos, bool isShowMask, const std::string& aniDir, bool isSelfTween,
                        bool isCloseCamera, bool isInitActive, bool isSetActiveClose, bool isDefaultUITween,
                        float maskAlpha, int32_t noTweenDirIndex, int32_t eventLayerCallId, bool isExistGuide) {
    UIShowFacade::OpenView(
        uid, findId,
        {layerType, positionType, posX, posY, isLocalPos, isShowMask, aniDir, isSelfTween, isCloseCamera, isInitActive,
         isSetActiveClose, isDefaultUITween, maskAlpha, noTweenDirIndex},
        eventLayerCallId, isExistGuide);
}

template <auto Field>
auto GetShowField() {
    return (*UIShowFacade::inst()).*Field;
}

template <auto Field>
void SetShowField(decltype(GetShowField<Field>()) value) {
    (*UIShowFacade::inst()).*Field = std::move(value);
}

template <auto Method, class... Arguments>
auto CallPanelTween(Arguments... arguments) {
    return (UIShowFacade::PanelTween().*Method)(arguments...);
}

const auto kUIShowFacadeModule =
    runtime::lua::Module("luaBridge.load.UIShowFacade")
        .Class<UIShowFacade>()
        .Property("inst", &UIShowFacade::inst, nullptr)
        .Property("LayerDepth", &UIShowFacade::LayerDepth, nullptr)
        .Constant("Effect", UIShowFacade::Effect)
        .Constant("Msg", UIShowFacade::Msg)
        .Constant("Tip", UIShowFacade::Tip)
        .Constant("Alert", UIShowFacade::Alert)
        .Constant("Story", UIShowFacade::Story)
        .Constant("MainUI", UIShowFacade::MainUI)
        .Constant("Photograph", UIShowFacade::Photograph)
        .Constant("NpcTalkUI", UIShowFacade::NpcTalkUI)
        .Constant("DefaultUI", UIShowFacade::DefaultUI)
        .Constant("Head", UIShowFacade::Head)
        .Constant("ZephanUIEffect", UIShowFacade::ZephanUIEffect)
        .Constant("PhotoHide", UIShowFacade::PhotoHide)
        .Constant("DragDrop", UIShowFacade::DragDrop)
        .Constant("HidePool", UIShowFacade::HidePool)
        .Property("uirootComponent", &GetShowField<&UIShowFacade::uirootComponent>,
                  &SetShowField<&UIShowFacade::uirootComponent>)
        .Property("panelTween", &GetShowField<&UIShowFacade::panelTween>, &SetShowField<&UIShowFacade::panelTween>)
        .Property("screenTween", &GetShowField<&UIShowFacade::screenTween>, &SetShowField<&UIShowFacade::screenTween>)
        .Property("globalCollider", &GetShowField<&UIShowFacade::globalCollider>,
                  &SetShowField<&UIShowFacade::globalCollider>)
        .Property("leftAdaptNode", &GetShowField<&UIShowFacade::leftAdaptNode>,
                  &SetShowField<&UIShowFacade::leftAdaptNode>)
        .Property("rightAdaptNode", &GetShowField<&UIShowFacade::rightAdaptNode>,
                  &SetShowField<&UIShowFacade::rightAdaptNode>)
        .Function("InitRoot", &UIShowFacade::InitRoot)
        .Function("rootManualWidth", &UIShowFacade::rootManualWidth)
        .Function("rootManualHeight", &UIShowFacade::rootManualHeight)
        .Function("GetUIRootPosition", &UIShowFacade::GetUIRootPosition)
        .Function("HideView", &UIShowFacade::HideView)
        .Function("ReShowView", &UIShowFacade::ReShowView)
        .Function("CloseView", &UIShowFacade::CloseView)
        .Function("DestoryComp", &UIShowFacade::DestoryComp)
        .Function("RegistFakeCloseUI", &UIShowFacade::RegistFakeCloseUI)
        .Function("RemoveFakeCloseUI", &UIShowFacade::RemoveFakeCloseUI)
        .Function("CancelAlertClick", &UIShowFacade::CancelAlertClick)
        .Function("GetCurMaskState", &UIShowFacade::GetCurMaskState)
        .Function("GetMaskChangeState", &UIShowFacade::GetMaskChangeState)
        .Function("SetChildDepth", &UIShowFacade::SetChildDepth)
        .Function("ChangeDepthValue", &UIShowFacade::ChangeDepthValue)
        .Function("GetLayerMaxDepth", &UIShowFacade::GetLayerMaxDepth)
        .Function("GetObjRootPanelDepth", &UIShowFacade::GetObjRootPanelDepth)
        .Function("GetLayer", &UIShowFacade::GetLayer)
        .Function("SetLayerVisible", &UIShowFacade::SetLayerVisible)
        .Function("LayerIsShowInCamera", &UIShowFacade::LayerIsShowInCamera)
        .Function("SceneNodeIsShowInCamera", &UIShowFacade::SceneNodeIsShowInCamera)
        .Function("SetHideLayerEnable", &UIShowFacade::SetHideLayerEnable)
        .Function("SetRockerVisible", &UIShowFacade::SetRockerVisible)
        .Function("ShowGlobalCollider", &UIShowFacade::ShowGlobalCollider)
        .Function("HideGlobalCollider", &UIShowFacade::HideGlobalCollider)
        .Function("ScreenFadeIn", &UIShowFacade::ScreenFadeIn)
        .Function("ScreenFadeOut", &UIShowFacade::ScreenFadeOut)
        .Function("SetParentToLayer", &UIShowFacade::SetParentToLayer)
        .Function("SetParentTran", &UIShowFacade::SetParentTran)
        .Function("HideSceneNode", &UIShowFacade::HideSceneNode)
        .Function("SetBoxColliderThrough", &UIShowFacade::SetBoxColliderThrough)
        .Function("SetFullScreenColliderMask", &UIShowFacade::SetFullScreenColliderMask)
        .Function("CanOpAnchors", &UIShowFacade::CanOpAnchors)
        .Function("ResetAdaptNode", &UIShowFacade::ResetAdaptNode)
        .Function("MoveAnchors", &UIShowFacade::MoveAnchors)
        .Function("UpdateAnchorsWhenFocus", &UIShowFacade::UpdateAnchorsWhenFocus)
        .Function("IsPlayingTween", &CallPanelTween<&UIPanelTweenExpand::IsPlayingTween>)
        .Function("SetDirVisible", &CallPanelTween<&UIPanelTweenExpand::SetDirVisible, int32_t, bool>)
        .Function("PlaySingleDirectionAnim",
                  &CallPanelTween<&UIPanelTweenExpand::PlaySingleDirectionAnim, int32_t, bool>)
        .Function("RemoveSingleDirectionAnim", &CallPanelTween<&UIPanelTweenExpand::RemoveSingleDirectionAnim, int32_t>)
        .Function("RemoveAllSingleDirectionAnim", &CallPanelTween<&UIPanelTweenExpand::RemoveAllSingleDirectionAnim>)
        .Function("IsAllDefaultUIHide", &CallPanelTween<&UIPanelTweenExpand::IsAllDefaultUIHide>)
        .Function("IsAnyDefaultUIHide", &CallPanelTween<&UIPanelTweenExpand::IsAnyDefaultUIHide>)
        .Function("IsSingleDirectionHide", &CallPanelTween<&UIPanelTweenExpand::IsSingleDirectionHide, int32_t>)
        .Function("GetAllHideUIDirection", &CallPanelTween<&UIPanelTweenExpand::GetAllHideUIDirection>)
        .Function("OpenView", &OpenViewFromScript)
        .Function("SetHeadPanelParent", [](int32_t findId, bool /*isUpdateOften*/,
                                           bool isHide) { UIShowFacade::SetHeadPanelParent(findId, isHide); })
        .Function("IsMainUIPlayOut", &CallPanelTween<&UIPanelTweenExpand::isOut>)
        .Function("PlayMainUIAnim", [](bool playOut) { UIShowFacade::PanelTween().PlayAnim(playOut, -1); });

const auto kUIPanelTweenExpandModule =
    runtime::lua::Module("luaBridge.load.UIPanelTweenExpand")
        .Class<UIPanelTweenExpand>()
        .Function("PlayAnim", &UIPanelTweenExpand::PlayAnim)
        .Function("GetLayerDirectionTran", &UIPanelTweenExpand::GetLayerDirectionTran)
        .Function("IsPlayingTween", &UIPanelTweenExpand::IsPlayingTween)
        .Function("SetDirVisible", &UIPanelTweenExpand::SetDirVisible)
        .Function("PlaySingleDirectionAnim", &UIPanelTweenExpand::PlaySingleDirectionAnim)
        .Function("RemoveSingleDirectionAnim", &UIPanelTweenExpand::RemoveSingleDirectionAnim)
        .Function("RemoveAllSingleDirectionAnim", &UIPanelTweenExpand::RemoveAllSingleDirectionAnim)
        .Function("IsAllDefaultUIHide", &UIPanelTweenExpand::IsAllDefaultUIHide)
        .Function("IsAnyDefaultUIHide", &UIPanelTweenExpand::IsAnyDefaultUIHide)
        .Function("IsSingleDirectionHide", &UIPanelTweenExpand::IsSingleDirectionHide)
        .Function("GetAllHideUIDirection", &UIPanelTweenExpand::GetAllHideUIDirection);

}  // namespace

}  // namespace luaBridge
