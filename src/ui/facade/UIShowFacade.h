#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/lua/Userdata.h"
#include "script/callbacks/CallbackId.h"
#include "ui/facade/ViewOptions.h"

namespace runtime {
class Node;
}
namespace LightQz {
class UIRoot;
}

namespace luaBridge {

class AlertEventLayer;
class UIPanelTweenExpand;
class UIToSceneComponent;
class ViewMask;

/// Builds the UI root and shows UI instances as views on its layers. Scripts call it with the find ids of
/// `UIResFacade`. Each layer owns 1000 panel depths, in which its views are stacked in the order of opening. Operations
/// on a view or node that does not exist do nothing. Main thread only.
class UIShowFacade : public runtime::lua::Shared {
public:
    // The layers, from front to back. Views can be opened on `Effect` to `PhotoHide`.
    static constexpr int32_t Effect = 0, Msg = 1, Tip = 2, Alert = 3, Story = 4, MainUI = 5, Photograph = 6,
                             NpcTalkUI = 7, DefaultUI = 8, Head = 9, ZephanUIEffect = 10, PhotoHide = 11, DragDrop = 12,
                             HidePool = 14;
    /// The UI name of the root's template.
    static constexpr const char* kRootName = "uiroot";
    // The position and scale of a layer that is moved out of sight.
    static constexpr runtime::Vec3 HIDE_POS{5000, 5000, 0};
    static constexpr runtime::Vec3 HIDE_S{0.00001f, 0.00001f, 0.00001f};

    /// The facade, created on first use.
    static const std::shared_ptr<UIShowFacade>& inst();
    /// Forgets everything without destroying any node. For the end of the engine and for tests.
    static void Reset();
    UIShowFacade();
    ~UIShowFacade() override;

    // The root.
    /// Loads the root's template, sets it up and answers the callback id. If the root exists, it only answers.
    static void InitRoot(CallbackId callId);
    /// Whether the last `InitRoot` ended without a root, because its file is missing or damaged.
    static bool HasRootFailed() { return inst()->m_hasRootFailed; }
    /// Fetches the root's file again and answers the callback id of the last `InitRoot`.
    static void RetryRoot() { InitRoot(inst()->m_rootCallId); }
    // These throw NullReferenceError while there is no root.
    static int32_t rootManualWidth();
    static int32_t rootManualHeight();
    static runtime::Vec3 GetUIRootPosition();
    static UIPanelTweenExpand& PanelTween();
    /// Makes the root fit the width of a screen that is narrower than 16:9, and the height of any other.
    static void PixelAdapt();

    // Views.
    /// Opens an instance as a view, which becomes visible in the next frame. With an `eventLayerCallId` above 0, the
    /// next tap anywhere answers that callback id. `isExistGuide` leaves depths free below the view for a tutorial.
    /// Throws ArgumentError for a layer that takes no views, and NullReferenceError for an unknown find id.
    static void OpenView(int32_t uid, int32_t findId, const ViewOptions& options, CallbackId eventLayerCallId = {},
                         bool isExistGuide = false);
    /// A hidden view keeps its position among the views of its layer.
    static void HideView(int32_t findId);
    static void ReShowView(int32_t findId);
    /// `isKilledClose` skips the view's own tween. `isHideClose` keeps the scripts from being told to destroy the view.
    static void CloseView(int32_t findId, bool isHideClose, bool isKilledClose);
    /// Forgets a view, also one that is still open. `UIResFacade` calls it when it destroys the instance.
    void DestoryComp(int32_t findId);
    /// Forgets all views and the awaited tap. The layers accept views again after `InitRoot`.
    void ClearAllData();
    void RegistFakeCloseUI(UIToSceneComponent& view);
    /// Returns whether the view was closed by moving it out of sight. It then counts as shown.
    bool RemoveFakeCloseUI(int32_t findId);
    /// Stops waiting for the tap that `OpenView` asked for.
    static void CancelAlertClick();
    /// Whether the mask that dims everything below the topmost masked view is shown.
    static bool GetCurMaskState();
    /// Whether the last change of a masked view switched the mask on or off.
    static bool GetMaskChangeState();

    // Panel depths.
    /// The base depth of each layer that takes views.
    static const std::map<int32_t, int32_t>& LayerDepth() { return inst()->m_layerDepth; }
    /// Stacks the panels of another instance above a view.
    static void SetChildDepth(int32_t parentFindId, int32_t childFindId);
    /// Shifts the panel at a component index, or below 1 the root panel, and in a view also the panels below it.
    static void ChangeDepthValue(int32_t parentFindId, int32_t componentId, int32_t value);
    /// The depth directly above the topmost view of the layer.
    static int32_t GetLayerMaxDepth(int32_t layerType);
    static int32_t GetObjRootPanelDepth(int32_t fatherId);
    /// If the node is that of a view, the panels keep the depths that `GuidePanels` has given them.
    void KeepDepthsOf(const runtime::Node& guide);

    // Layers.
    runtime::Node* GetLayer(int32_t layerType) const;
    /// Converts a position in the world to the space of a layer. Returns the origin if there is no such layer.
    static runtime::Vec3 WorldToLayer(runtime::Vec3 position, int32_t layerType);
    /// Hides a layer by moving it out of sight, or else by making it transparent, or else by deactivating it.
    void SetLayerVisible(int32_t layer, bool visible, bool isMovePos, bool isChangeAlpha);
    /// Chooses whether the UI camera draws the layer. It draws the `showLayers` in any case.
    void LayerIsShowInCamera(int32_t layer, bool visible, const std::vector<int32_t>& showLayers);
    void SceneNodeIsShowInCamera(int32_t findId, bool visible);
    static void SetHideLayerEnable(bool enable);
    static void SetRockerVisible(bool visible);
    static void ShowGlobalCollider();
    static void HideGlobalCollider();
    static void ScreenFadeIn(float seconds);
    static void ScreenFadeOut(float seconds);

    // Nodes of instances.
    /// Moves an instance into the head layer, or with `isHide` into the hide layer.
    static void SetHeadPanelParent(int32_t findId, bool isHide);
    static void SetParentToLayer(int32_t fatherId, int32_t componentId, int32_t layerType);
    /// Moves a node into a band of a layer. `addPanel` gives the default layer a panel of that depth and makes the
    /// node's widgets look for their panel again. `adjustPos` keeps the local position instead of the world position.
    static void SetParentTran(int32_t fatherId, int32_t componentId, int32_t layerType, const std::string& aniDir,
                              bool addPanel, bool adjustPos, int32_t depth);
    /// Moves a node into the hide layer.
    static void HideSceneNode(int32_t findId, int32_t componentId);
    static void SetBoxColliderThrough(int32_t fatherId, int32_t componentId, bool isThrough);
    /// Shows or hides the mask of the node's `AutoBoxCollider`.
    static void SetFullScreenColliderMask(int32_t fatherId, int32_t componentId, bool isShowMask);

    // Adapting to the screen. The application calls these when the orientation, the size or the focus has changed.
    /// False while there is no root, while the bands are out or moving, and during a story.
    bool CanOpAnchors() const;
    /// Puts the adaptation nodes at the left and right edges of the screen.
    void ResetAdaptNode();
    /// Like ResetAdaptNode, but clear of a notch. Then the scripts update their anchors.
    void MoveAnchors();
    /// Updates the anchors of all views except those that the scripts shield.
    void UpdateAnchorsWhenFocus();

    const runtime::Type& ExactType() const override;
    static void Describe(runtime::TypeInfo<UIShowFacade>& type);

    /// Receives true whenever a view that covers the game world is shown, and false when the last of them has gone. The
    /// engine facade installs it, and stops drawing characters and effects in between.
    static inline runtime::Delegate<void(bool)> onWorldCovered;

    // These are set when the root is built.
    runtime::Ref<LightQz::UIRoot> uirootComponent;
    /// Slides the bands at the edges of the screen, and animates the views.
    std::shared_ptr<UIPanelTweenExpand> panelTween;
    runtime::Ref<runtime::Node> screenTween, globalCollider, leftAdaptNode, rightAdaptNode;

private:
    using View = std::shared_ptr<UIToSceneComponent>;

    static void OnRootCreated(runtime::Object* created, int32_t useId, const runtime::Value& userData);
    void SetUpRoot(runtime::Node& root);
    void SetUpLayers(runtime::Node& root);
    void OpenLayersForViews();
    void AnswerRootCall() const;
    float UIWidth() const;
    /// Moves the node below a layer's node, if both exist.
    void MoveToLayer(runtime::Node* node, int32_t layerType, bool isResetPos) const;

    View FindView(int32_t findId) const;
    View CreateView(int32_t uid, int32_t findId, const ViewOptions& options);
    void ForgetView(const View& view);
    /// Takes the view out of the list of its layer.
    void Unlist(const View& view);
    /// Puts the view above all others of its layer.
    void SortDepths(const View& opening, bool isExistGuide);
    /// Moves the view's panels above `depth` and returns the highest. The first depth below a masked view is for the
    /// mask. The panels of a guide, and of a view inside another one, are stacked with what they belong to.
    int32_t StackAt(int32_t depth, UIToSceneComponent& view) const;
    /// Stacks the shown views of the layer, oldest first, and returns their highest depth. The currency bar keeps its
    /// own.
    int32_t StackViews(int32_t layer);
    /// Switches the rendering of the world off if the shown view covers it, or else ends what it did before.
    void CoverWorld(const View& view);
    /// Returns true if the view was the last to cover the world, so that it is rendered again.
    bool RestoreRendering(const View& view);
    /// Does the same, and then lets the scripts show their characters again.
    void UncoverWorld(const View& view);

    std::map<int32_t, runtime::Ref<runtime::Node>> m_layerDic;
    std::map<int32_t, int32_t> m_layerDepth;
    /// The views by find id, from their first opening until their instance is destroyed.
    std::map<int32_t, View> m_findDic;
    /// The open and hidden views of each layer, oldest first.
    std::map<int32_t, std::vector<View>> m_showList;
    std::unique_ptr<ViewMask> m_mask;
    std::unique_ptr<AlertEventLayer> m_eventLayer;
    runtime::Ref<runtime::Node> m_rocker;
    CallbackId m_rootCallId;
    bool m_hasRootFailed = false;
    /// The number of open views that cover the game world.
    int32_t m_CloseRenderCnt = 0;
};

}  // namespace luaBridge
