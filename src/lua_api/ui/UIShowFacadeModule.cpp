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
                        float maskAlpha, int32_t noTweenDirIndex, CallbackId eventLayerCallId, bool isExistGuide) {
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
        // (callId): loads the UI root. The callback is called when that has ended.
        .Function("InitRoot", &UIShowFacade::InitRoot)
        .Function("rootManualWidth", &UIShowFacade::rootManualWidth)
        .Function("rootManualHeight", &UIShowFacade::rootManualHeight)
        .Function("GetUIRootPosition", &UIShowFacade::GetUIRootPosition)
        // (id): these take the id of an opened view.
        .Function("HideView", &UIShowFacade::HideView)
        .Function("ReShowView", &UIShowFacade::ReShowView)
        // (id, isHideClose, isKilledClose): the first flag keeps the scripts from being told to destroy the view, and
        // the second skips its animation.
        .Function("CloseView", &UIShowFacade::CloseView)
        .Function("DestoryComp", &UIShowFacade::DestoryComp)
        .Function("RegistFakeCloseUI", &UIShowFacade::RegistFakeCloseUI)
        .Function("RemoveFakeCloseUI", &UIShowFacade::RemoveFakeCloseUI)
        .Function("CancelAlertClick", &UIShowFacade::CancelAlertClick)
        // Whether a view is open that dims everything below it.
        .Function("GetCurMaskState", &UIShowFacade::GetCurMaskState)
        .Function("GetMaskChangeState", &UIShowFacade::GetMaskChangeState)
        // (parentId, childId): draws another instance above a view.
        .Function("SetChildDepth", &UIShowFacade::SetChildDepth)
        // (id, part, value): adds to the depth of the panel, and of those below it. A part below 1 means the root.
        .Function("ChangeDepthValue", &UIShowFacade::ChangeDepthValue)
        // (layer): layers are numbers from the constants above.
        .Function("GetLayerMaxDepth", &UIShowFacade::GetLayerMaxDepth)
        .Function("GetObjRootPanelDepth", &UIShowFacade::GetObjRootPanelDepth)
        .Function("GetLayer", &UIShowFacade::GetLayer)
        // (layer, visible, isMovePos, isChangeAlpha): hides the layer by moving it out of sight, or else by making it
        // transparent, or else by deactivating it.
        .Function("SetLayerVisible", &UIShowFacade::SetLayerVisible)
        // (layer, visible, shownLayers): whether the UI camera draws the layer. It draws the layers of the array in any
        // case.
        .Function("LayerIsShowInCamera", &UIShowFacade::LayerIsShowInCamera)
        // (id, visible)
        .Function("SceneNodeIsShowInCamera", &UIShowFacade::SceneNodeIsShowInCamera)
        .Function("SetHideLayerEnable", &UIShowFacade::SetHideLayerEnable)
        // (visible): shows or hides the joystick.
        .Function("SetRockerVisible", &UIShowFacade::SetRockerVisible)
        // These two keep all touches from the UI, and let them through again.
        .Function("ShowGlobalCollider", &UIShowFacade::ShowGlobalCollider)
        .Function("HideGlobalCollider", &UIShowFacade::HideGlobalCollider)
        // (seconds)
        .Function("ScreenFadeIn", &UIShowFacade::ScreenFadeIn)
        .Function("ScreenFadeOut", &UIShowFacade::ScreenFadeOut)
        // (id, part, layer)
        .Function("SetParentToLayer", &UIShowFacade::SetParentToLayer)
        // (id, part, layer, band, addPanel, adjustPos, depth): moves a node into a band of a layer, such as "Left",
        // which slides out with it. `addPanel` gives the default layer a panel of this depth. `adjustPos` keeps the
        // local position instead of that in the world.
        .Function("SetParentTran", &UIShowFacade::SetParentTran)
        // (id, part): moves a node into the hidden layer.
        .Function("HideSceneNode", &UIShowFacade::HideSceneNode)
        // (id, part, isThrough): whether a click also reaches what lies below.
        .Function("SetBoxColliderThrough", &UIShowFacade::SetBoxColliderThrough)
        // (id, part, isShowMask)
        .Function("SetFullScreenColliderMask", &UIShowFacade::SetFullScreenColliderMask)
        // The client calls these four when the screen changes.
        .Function("CanOpAnchors", &UIShowFacade::CanOpAnchors)
        .Function("ResetAdaptNode", &UIShowFacade::ResetAdaptNode)
        .Function("MoveAnchors", &UIShowFacade::MoveAnchors)
        .Function("UpdateAnchorsWhenFocus", &UIShowFacade::UpdateAnchorsWhenFocus)
        .Function("IsPlayingTween", &CallPanelTween<&UIPanelTweenExpand::IsPlayingTween>)
        // (band, visible): bands are numbers, in the order of `UIPanelTweenExpand.h`.
        .Function("SetDirVisible", &CallPanelTween<&UIPanelTweenExpand::SetDirVisible, int32_t, bool>)
        // (band, isHide): slides one band out or in, until `RemoveSingleDirectionAnim`.
        .Function("PlaySingleDirectionAnim",
                  &CallPanelTween<&UIPanelTweenExpand::PlaySingleDirectionAnim, int32_t, bool>)
        .Function("RemoveSingleDirectionAnim", &CallPanelTween<&UIPanelTweenExpand::RemoveSingleDirectionAnim, int32_t>)
        .Function("RemoveAllSingleDirectionAnim", &CallPanelTween<&UIPanelTweenExpand::RemoveAllSingleDirectionAnim>)
        .Function("IsAllDefaultUIHide", &CallPanelTween<&UIPanelTweenExpand::IsAllDefaultUIHide>)
        .Function("IsAnyDefaultUIHide", &CallPanelTween<&UIPanelTweenExpand::IsAnyDefaultUIHide>)
        .Function("IsSingleDirectionHide", &CallPanelTween<&UIPanelTweenExpand::IsSingleDirectionHide, int32_t>)
        .Function("GetAllHideUIDirection", &CallPanelTween<&UIPanelTweenExpand::GetAllHideUIDirection>)
        // `findId` is the id of a loaded instance, and `uid` a number of the script's own. ViewOptions.h explains the
        // arguments from `layerType` to `noTweenDirIndex`. With an `eventLayerCallId` above 0, the next tap anywhere
        // calls that callback. `isExistGuide` leaves room for a tutorial below the view.
        .Function("OpenView", &OpenViewFromScript)
        .Function("SetHeadPanelParent", [](int32_t findId, bool /*isUpdateOften*/,
                                           bool isHide) { UIShowFacade::SetHeadPanelParent(findId, isHide); })
        .Function("IsMainUIPlayOut", &CallPanelTween<&UIPanelTweenExpand::isOut>)
        // Slides all bands out, or in again.
        .Function("PlayMainUIAnim", [](bool playOut) { UIShowFacade::PanelTween().PlayAnim(playOut, -1); });

const auto kUIPanelTweenExpandModule =
    runtime::lua::Module("luaBridge.load.UIPanelTweenExpand")
        .Class<UIPanelTweenExpand>()
        // (isOut, keptBand): slides all bands out except one, or all in again. -1 keeps none.
        .Function("PlayAnim", &UIPanelTweenExpand::PlayAnim)
        // (layer, band): returns the node of a band, such as "Left".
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
