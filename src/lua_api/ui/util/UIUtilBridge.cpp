#include <cmath>

#include "app/util/LogCatch.h"
#include "components/collision/Collider2DQuick.h"
#include "host/platform/SafeAreaUtils.h"
#include "host/util/Global.h"
#include "kernel/data/RuvoLong.h"
#include "lua_api/ui/IdPair.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/graphics/Camera.h"
#include "runtime/input/Input.h"
#include "runtime/lua/Module.h"
#include "runtime/particles/ParticleSystem.h"
#include "ui/controls/scroll/UIScrollView.h"
#include "ui/core/UISpace.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/facade/UIResFacade.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/UIUtilsFacade.h"
#include "ui/facade/effect/UIEffectSortOrderBind.h"
#include "ui/facade/layout/AutoPlacement.h"
#include "ui/facade/layout/CannedTweens.h"
#include "ui/facade/layout/GuidePanels.h"
#include "ui/facade/layout/UIActiveBinderComponent.h"
#include "ui/input/UICamera.h"
#include "ui/text/WgtText.h"

namespace luaBridge {

namespace {

using namespace LightQz;
using namespace runtime;

/// The UI operations of the scripts that belong to no single widget. A pair of integers is the address of a node.
struct UIUtilBridge {
    static Node* FindNode(int32_t findId, int32_t index) {
        return IdPair{findId, index}.FindNode(RootIndex::ZeroAndMinusOne, Checked::Fully);
    }
    static Node& GetNode(int32_t findId, int32_t index) {
        return IdPair{findId, index}.GetNode(RootIndex::ZeroAndMinusOne);
    }
    /// Throws NullReferenceError, which names the missing thing, if the pointer is null.
    template <class T>
    static T& Require(T* pointer, const char* what) {
        if (pointer == nullptr) {
            throw NullReferenceError(std::string("There is no ") + what + ".");
        }
        return *pointer;
    }

    // Positions.

    static Vec3 ScreenToUIWorld(Vec3 point) {
        return Require(UICamera::mainCamera(), "UI camera").ScreenToWorld(point);
    }
    static Vec3 SceneToUIWorld(Vec3 point) {
        const Vec3 screen = Require(Camera::Main(), "scene camera").WorldToScreen(point);
        return ScreenToUIWorld({screen.x, screen.y, 0});
    }
    static void WorldToUILocalPosByGo(const std::array<float, 3>& position, int32_t spaceId, int32_t spaceIndex,
                                      int32_t findId, int32_t index) {
        const Vec3 world = SceneToUIWorld({position[0], position[1], position[2]});
        const Transform& space = GetNode(spaceId, spaceIndex).Transform();
        GetNode(findId, index).Transform().SetLocalPosition(UISpace::ToLocal(space, world));
    }
    static void WorldToUILocalPosByGoInHeadPanel(float x, float y, float z, int32_t findId, int32_t index,
                                                 int32_t layerType) {
        if (UICamera::mainCamera() != nullptr) {
            GetNode(findId, index)
                .Transform()
                .SetLocalPosition(UIShowFacade::WorldToLayer(SceneToUIWorld({x, y, z}), layerType));
        }
    }
    static Vec3 GetMousePosition() { return {Input::MousePosition().x, Input::MousePosition().y, 0}; }
    static Vec3 GetRelateMousePiont(int32_t findId, int32_t index) {
        const Node& node = IdPair{findId, index}.GetNode(RootIndex::None);
        return UISpace::ToLocal(Require(node.Parent(), "parent node").Transform(), ScreenToUIWorld(GetMousePosition()));
    }
    static Vec3 WorldPosToLayoutLocalPos(float offsetX, float offsetY, int32_t findId, int32_t index, int32_t layout) {
        const Node* node = FindNode(findId, index);
        if (node == nullptr) {
            return {};
        }
        return UIShowFacade::WorldToLayer(UISpace::ToWorld(node->Transform(), {offsetX, offsetY, 0}), layout);
    }
    static Vec3 Vector3Rotate(float x, float y, float z, float axisX, float axisY, float axisZ, float angle) {
        return AngleAxis(angle, {axisX, axisY, axisZ}) * Vec3{x, y, z};
    }
    /// The difference of the two unsigned angles to the x axis, folded into 0 to 90 degrees.
    static float AngleOffset(float x, float y, float x1, float y1) {
        const float difference = std::abs(std::atan2(std::abs(y), x) - std::atan2(std::abs(y1), x1)) / kPi * 180;
        return difference > 90 ? 180 - difference : difference;
    }
    static bool IsLocChange(float x, float y, float oldX, float oldY) {
        return std::abs(x - oldX) > 5 || std::abs(y - oldY) > 5;
    }
    template <Ref<Node> UIShowFacade::*adaptNode>
    static float GetAdaptAnchor() {
        return (*UIShowFacade::inst().*adaptNode)->Transform().LocalPosition().x;
    }
    static std::array<float, 2> GetBoxCollider2DSize(int32_t findId, int32_t index) {
        const auto* collider = GetNode(findId, index).Get<BoxCollider2DQuick>();
        return collider != nullptr ? std::array{collider->size.x, collider->size.y} : std::array<float, 2>{};
    }
    static UIPanel* GetPanelInParent(Transform* transform) {
        return transform != nullptr ? transform->GetNode().GetAbove<UIPanel>(true) : nullptr;
    }

    // Animations.

    static void FlyToPosTween(int32_t findId, int32_t index, float toX, float toY) {
        CannedTweens::FlyToPosTween(GetNode(findId, index), findId, {toX, toY, 0});
    }
    static void FlyToPosTweenClone(int32_t findId, int32_t index, int32_t targetId, int32_t targetIndex) {
        CannedTweens::FlyToPosTweenClone(GetNode(findId, index), GetNode(targetId, targetIndex));
    }
    static void FlyToPosTweenArrClone(const std::vector<int32_t>& findIds, const std::vector<int32_t>& indexes,
                                      int32_t targetId, int32_t targetIndex) {
        if (indexes.size() < findIds.size()) {
            throw ArgumentError("There are fewer component indexes than handles.");
        }
        std::vector<Node*> nodes;
        for (std::size_t i = 0; i < findIds.size(); ++i) {
            nodes.push_back(&GetNode(findIds[i], indexes[i]));
        }
        if (!nodes.empty()) {
            CannedTweens::FlyToPosTweenArrClone(nodes, GetNode(targetId, targetIndex));
        }
    }
    static void ShakeGo(int32_t findId, int32_t index, float time) {
        if (Node* node = FindNode(findId, index)) {
            CannedTweens::ShakeGo(*node, time);
        }
    }

    // Grey state, depths and effects.

    static void makeGoGray(int32_t findId, int32_t index, bool isGray, bool includeChild, bool includeLabel) {
        UIUtilsFacade::makeGoGrayByGO(FindNode(findId, index), isGray, includeChild, includeLabel);
    }
    static void SetChildsSpriteDepth(int32_t findId, int32_t index, int32_t depth) {
        if (const Node* node = FindNode(findId, index)) {
            for (UIWidget* widget : node->GetAllBelow<UIWidget>()) {
                widget->Setdepth(depth);
            }
        }
    }
    static void ResetParticleSystem(int32_t findId, int32_t index) {
        if (const Node* node = FindNode(findId, index)) {
            for (runtime::ParticleSystem* system : node->GetAllBelow<runtime::ParticleSystem>(true)) {
                system->Stop();
                system->Play();
            }
        }
    }
    static void AddUIEffectSortOrderBind(int32_t findId, int32_t index, bool isForce) {
        if (Node* node = FindNode(findId, index)) {
            node->GetOrAdd<UIEffectSortOrderBind>()->isForce = isForce;
        }
    }
    static void UIEffectSortOrderAddChild(int32_t findId, int32_t index, int32_t childId, int32_t childIndex) {
        Node* parent = FindNode(findId, index);
        Node* child = FindNode(childId, childIndex);
        if (parent != nullptr && child != nullptr) {
            UIUtilsFacade::MoveContent(*child, *parent, true);
            if (auto* bind = parent->Get<UIEffectSortOrderBind>()) {
                bind->UpdateRenderList();
            }
        }
    }
    static void UIEffectSortOrderUpdateRenderList(int32_t findId, int32_t index) {
        if (const Node* node = FindNode(findId, index)) {
            Require(node->Get<UIEffectSortOrderBind>(), "UIEffectSortOrderBind on the node").UpdateRenderList();
        }
    }

    // Panels, guides and bindings.

    /// Scrolls a clipped panel so that the item comes into view.
    static void SetPanelOffsetByItem(int32_t panelId, int32_t panelIndex, int32_t findId, int32_t index,
                                     float itemOffset) {
        const Node& node = GetNode(panelId, panelIndex);
        UIPanel& panel = Require(node.Get<UIPanel>(), "UIPanel on the node");
        Transform& transform = node.Transform();
        const float shift = UISpace::Convert(Vec3{}, &GetNode(findId, index).Transform(), &transform).y + itemOffset;
        panel.ScrollTo(transform.LocalPosition() - Vec3{0, shift, 0});
        if (auto* view = node.Get<UIScrollView>()) {
            view->RestrictWithinBounds(true, view->canMoveHorizontally(), view->canMoveVertically());
        }
    }
    static void SetGuidePanelParent(int32_t findId, int32_t index, int32_t targetId, int32_t targetIndex,
                                    bool useTargetPanel) {
        GuidePanels::SetGuidePanelParent(GetNode(findId, index), GetNode(targetId, targetIndex), useTargetPanel);
    }
    static void SetFunctionGuidePanelParent(int32_t findId, int32_t index, bool resetPos) {
        GuidePanels::SetFunctionGuidePanelParent(GetNode(findId, index), resetPos);
    }
    static void SetGuideAutoPositionState(int32_t findId, int32_t index, int32_t targetId, int32_t targetIndex,
                                          bool isForce) {
        if (auto* follower = GetNode(findId, index).Get<AutoUpdatePosition>()) {
            follower->target = isForce ? &GetNode(targetId, targetIndex).Transform() : nullptr;
            follower->isWorld = isForce;
            if (isForce) {
                follower->Transform().SetPosition(follower->target->Position());
            }
        }
    }
    static void SetGuideFixedPositionState(int32_t findId, int32_t index, bool isFixed) {
        if (auto* follower = GetNode(findId, index).Get<AutoUpdatePosition>()) {
            follower->SetIsFixedPos(isFixed);
        }
    }
    static void BindActiveAndChangeParent(int32_t findId, int32_t index, int32_t parentId, int32_t parentIndex,
                                          bool isResetPos) {
        Node* node = FindNode(findId, index);
        Node* parent = FindNode(parentId, parentIndex);
        if (node != nullptr && parent != nullptr) {
            UIActiveBinderComponent::BindAndChangeParent(*node, *parent, isResetPos);
        }
    }
    static void BindActiveSetValue(int32_t findId, int32_t index, bool value) {
        const Node* node = FindNode(findId, index);
        const auto* link = node != nullptr ? node->Get<UIActiveBinderComponentRef>() : nullptr;
        if (link != nullptr && link->binder) {
            link->binder->SetValue(value);
        }
    }
    static void SetLayerVisible(int32_t layer, bool visible, bool isMovePos, bool isChangeAlpha) {
        UIShowFacade::inst()->SetLayerVisible(layer, visible, isMovePos, isChangeAlpha);
    }
    static void LayerIsShowInCamera(int32_t layer, bool visible,
                                    const std::optional<std::vector<int32_t>>& showLayers) {
        UIShowFacade::inst()->LayerIsShowInCamera(layer, visible, showLayers.value_or(std::vector<int32_t>()));
    }
    static void SceneNodeIsShowInCamera(int32_t findId, bool visible) {
        UIShowFacade::inst()->SceneNodeIsShowInCamera(findId, visible);
    }
    static void SetLogPlayerID(uint32_t low, uint32_t high) {
        if (ZUroz::LogCatch* catcher = ZUroz::LogCatch::Instance) {
            catcher->SetPlayerID(RuvoLong(low, high).ToStringByRadix(10));
        }
    }
};

const auto kUIUtilBridge =
    lua::Module("luaBridge.utils.UIUtilBridge")
        // Converts a position in the UI's world to the space of a layer.
        .Function("WorldPosToLayoutLocalPosQuick",
                  [](float x, float y, int32_t layout) {
                      return UIShowFacade::WorldToLayer({x, y, 0}, layout);
                  })
        // The position of the last click, in the UI's world.
        .Function("GetMouseWorldPos", [] { return UIUtilBridge::ScreenToUIWorld(ZUroz::Global::lastClickPosition); })
        // The safe area, in pixels.
        .Function("GetScreenWidth", [] { return ToInt(ZUroz::SafeAreaUtils::Get().width); })
        .Function("GetScreenHeight", [] { return ToInt(ZUroz::SafeAreaUtils::Get().height); })
        // The x coordinates of the left and right edge of the safe area.
        .Function("GetLeftAdpateAnchor", &UIUtilBridge::GetAdaptAnchor<&UIShowFacade::leftAdaptNode>)
        .Function("GetRightAdpateAnchor", &UIUtilBridge::GetAdaptAnchor<&UIShowFacade::rightAdaptNode>)
        // The number of characters without markup.
        .Function("CalculateTextValidLength",
                  [](std::string_view line) { return WgtText::CalculateTextValidLength(text::ToUtf16(line)); })
        // (node, isGray, includeChild, includeLabel): the same as `makeGoGray` for a node.
        .Function("makeGoGrayByGO", &UIUtilsFacade::makeGoGrayByGO)
        // Moves the widget at the second address to where a position of the game's world is on the screen. The first
        // address is the node to whose space the result belongs.
        .Function("WorldToUILocalPosByGo", &UIUtilBridge::WorldToUILocalPosByGo)
        // The same for a widget in a layer.
        .Function("WorldToUILocalPosByGoInHeadPanel", &UIUtilBridge::WorldToUILocalPosByGoInHeadPanel)
        // The position of the pointer, relative to the parent of the node.
        .Function("GetRelateMousePiont", &UIUtilBridge::GetRelateMousePiont)
        // Converts an offset from a widget to the space of a layer.
        .Function("WorldPosToLayoutLocalPos", &UIUtilBridge::WorldPosToLayoutLocalPos)
        .Function("GetMousePosition", &UIUtilBridge::GetMousePosition)
        // Turns a vector about an axis by an angle in degrees.
        .Function("Vector3Rotate", &UIUtilBridge::Vector3Rotate)
        .Function("AngleOffset", &UIUtilBridge::AngleOffset)
        // Whether two positions are more than 5 units apart.
        .Function("IsLocChange", &UIUtilBridge::IsLocChange)
        .Function("GetBoxCollider2DSize", &UIUtilBridge::GetBoxCollider2DSize)
        .Function("GetPanelInParent", &UIUtilBridge::GetPanelInParent)
        // Moves a widget from the centre of the screen to a position in the UI's world, and then destroys its instance.
        // The next two functions move copies to another widget.
        .Function("FlyToPosTween", &UIUtilBridge::FlyToPosTween)
        .Function("FlyToPosTweenClone", &UIUtilBridge::FlyToPosTweenClone)
        .Function("FlyToPosTweenArrClone", &UIUtilBridge::FlyToPosTweenArrClone)
        // `time` is in seconds.
        .Function("ShakeGo", &UIUtilBridge::ShakeGo)
        // Shows a sprite in grey or in colour. The flags include the sprites below it, and the labels.
        .Function("makeGoGray", &UIUtilBridge::makeGoGray)
        .Function("SetChildsSpriteDepth", &UIUtilBridge::SetChildsSpriteDepth)
        .Function("ResetParticleSystem", &UIUtilBridge::ResetParticleSystem)
        // (node, isForce): keeps the effects on a node at the sorting order of its panel. UIEffectSortOrderBind.h
        // explains how they are seen above the panel's widgets.
        .Function("AddUIEffectSortOrderBind", &UIUtilBridge::AddUIEffectSortOrderBind)
        // Puts an effect on a node. If that has a `UIEffectSortOrderBind`, it also sorts the effect.
        .Function("UIEffectSortOrderAddChild", &UIUtilBridge::UIEffectSortOrderAddChild)
        .Function("UIEffectSortOrderUpdateRenderList", &UIUtilBridge::UIEffectSortOrderUpdateRenderList)
        .Function("SetPanelOffsetByItem", &UIUtilBridge::SetPanelOffsetByItem)
        .Function("SetGuidePanelParent", &UIUtilBridge::SetGuidePanelParent)
        .Function("SetGuideAutoPositionState", &UIUtilBridge::SetGuideAutoPositionState)
        .Function("SetGuideFixedPositionState", &UIUtilBridge::SetGuideFixedPositionState)
        .Function("SetFunctionGuidePanelParent", &UIUtilBridge::SetFunctionGuidePanelParent)
        // Moves a node to another parent, but keeps hiding it with the old one.
        .Function("BindActiveAndChangeParent", &UIUtilBridge::BindActiveAndChangeParent)
        .Function("BindActiveSetValue", &UIUtilBridge::BindActiveSetValue)
        // The same as in `UIShowFacade`.
        .Function("SetLayerVisible", &UIUtilBridge::SetLayerVisible)
        .Function("LayerIsShowInCamera", &UIUtilBridge::LayerIsShowInCamera)
        .Function("SceneNodeIsShowInCamera", &UIUtilBridge::SceneNodeIsShowInCamera)
        // The player's id, by which uploaded logs are found.
        .Function("SetLogPlayerID", &UIUtilBridge::SetLogPlayerID);

}  // namespace

}  // namespace luaBridge
