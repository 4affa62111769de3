#include "ui/facade/UIUtilsFacade.h"

#include <cmath>

#include "runtime/platform/Device.h"
#include "runtime/scene/Node.h"
#include "ui/controls/button/UIButtonColor.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtTools.h"
#include "ui/core/image/UIBasicSprite.h"
#include "ui/core/panel/UIPanel.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/facade/UIShowFacade.h"
#include "ui/facade/effect/UIEffectClip.h"
#include "ui/facade/effect/UILayer.h"
#include "ui/text/UILabel.h"

namespace luaBridge {

namespace {

runtime::Vec2 PositionOnScreen(const runtime::Transform& target, int32_t type, runtime::Vec2 margin) {
    const runtime::Vec2 screen =
        LightQz::WgtTools::GetScreenSize() * LightQz::UIRoot::GetPixelSizeAdjustmentForSceneNode(&target.GetNode());
    runtime::Vec2 size;
    runtime::Vec2 centre;
    if (const auto* panel = target.GetNode().Get<LightQz::UIPanel>()) {
        const bool coversScreen = panel->clipping() == LightQz::UIEnum::eClipping::eNone;
        size = coversScreen ? screen : panel->GetViewSize();
        if (!coversScreen) {
            centre = panel->clipOffset() + runtime::Vec2{panel->baseClipRegion().x, panel->baseClipRegion().y};
        }
    }
    const float reachX = (screen.x - size.x) / 2 - margin.x;
    const float reachY = (screen.y - size.y) / 2 - margin.y;
    const float left = -reachX - centre.x;
    const float right = reachX - centre.x;
    const float top = reachY - centre.y;
    const float bottom = -reachY - centre.y;
    const runtime::Vec3 current = target.LocalPosition();
    switch (type) {
        case UIUtilsFacade::eCenter: return {-centre.x, -centre.y};
        case UIUtilsFacade::eLeft: return {left, current.y};
        case UIUtilsFacade::eTop: return {current.x, top};
        case UIUtilsFacade::eRight: return {right, current.y};
        case UIUtilsFacade::eBottom: return {current.x, bottom};
        case UIUtilsFacade::eLeftTop: return {left, top};
        case UIUtilsFacade::eRightTop: return {right, top};
        case UIUtilsFacade::eLeftBottm: return {left, bottom};
        case UIUtilsFacade::eRightBottom: return {right, bottom};
        default: return {};
    }
}

}  // namespace

void UIUtilsFacade::ResetTransform(runtime::Transform& transform, bool isResetPos) {
    if (isResetPos) {
        transform.SetLocalPosition({});
    }
    transform.SetLocalRotation(runtime::kNoRotation);
    transform.SetLocalScale({1, 1, 1});
}

void UIUtilsFacade::SetSceneNodeParent(runtime::Node& child, runtime::Node& parent, bool isResetPos) {
    LightQz::UISpace::SetParent(child, &parent);
    ResetTransform(child.Transform(), isResetPos);
    SetChildLayerByParentLayer(child, parent);
}

void UIUtilsFacade::MoveContent(runtime::Node& child, runtime::Node& parent, bool isResetPos) {
    SetSceneNodeParent(child, parent, isResetPos);
    LightQz::WgtTools::MarkParentAsChanged(&child);
    if (auto* clip = parent.GetAbove<LightQz::UIEffectClip>(true)) {
        clip->UpdateMatList();
    }
    if (auto* layer = parent.GetAbove<LightQz::UILayer>(true)) {
        layer->F_InitMatList();
    }
}

void UIUtilsFacade::SetTransformParent(runtime::Transform& child, runtime::Transform& parent, bool isResetPos) {
    SetSceneNodeParent(child.GetNode(), parent.GetNode(), isResetPos);
}

void UIUtilsFacade::SetChildLayerByParentLayer(runtime::Node& child, const runtime::Node& parent) {
    if (child.Layer() != parent.Layer()) {
        child.SetLayerBelow(parent.Layer());
    }
}

void UIUtilsFacade::SetLayer(runtime::Node* node, int32_t layer) {
    if (node != nullptr) {
        node->SetLayerBelow(layer);
    }
}

void UIUtilsFacade::makeGoGrayByGO(runtime::Node* node, bool isGray, bool includeChild, bool includeLabel) {
    if (node == nullptr) {
        return;
    }
    if (includeLabel) {
        for (LightQz::UILabel* label : node->GetAllBelow<LightQz::UILabel>(true)) {
            label->SetGray(isGray);
        }
    }
    if (includeChild) {
        for (LightQz::UIBasicSprite* sprite : node->GetAllBelow<LightQz::UIBasicSprite>(true)) {
            sprite->SetgrayState(isGray);
        }
    } else if (auto* sprite = node->Get<LightQz::UIBasicSprite>()) {
        sprite->SetgrayState(isGray);
    }
    // Otherwise, a button would return its sprite to the old grey state after the next touch.
    for (LightQz::UIButtonColor* button : node->GetAllBelow<LightQz::UIButtonColor>(true)) {
        const runtime::Node* target = button->tweenTarget.Get();
        if (target != nullptr && target->Get<LightQz::UIBasicSprite>() != nullptr &&
            (target == node || (includeChild && target->IsBelow(*node)))) {
            button->HoldGray(isGray);
        }
    }
}

void UIUtilsFacade::SetSceneNodeParentActive(const runtime::Node& child, bool isActive) {
    if (runtime::Node* parent = child.Parent()) {
        parent->SetActive(isActive);
    }
}

runtime::Vec3 UIUtilsFacade::UIPanelLayout(runtime::Transform& target, int32_t uType, float posX, float posY,
                                           bool isLocal, bool setTranPos) {
    runtime::Vec3 position{posX, posY, 0};
    if (uType != eCustom) {
        const runtime::Vec2 onScreen = PositionOnScreen(target, uType, {posX, posY});
        position = {std::trunc(onScreen.x), std::trunc(onScreen.y), 0};
    }
    if (setTranPos && uType == eCustom && !isLocal) {
        LightQz::UISpace::MoveTo(target, position);
    } else if (setTranPos) {
        target.SetLocalPosition(position);
    }
    return position;
}

}  // namespace luaBridge
