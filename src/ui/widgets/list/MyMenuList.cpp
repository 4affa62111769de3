/*
 * Shows and hides a pop-up menu in response to clicks. While the menu is shown, a click handler is
 * registered with the touch service: a click inside keeps the menu open, one on a trigger object
 * opens it at the pointer, and one elsewhere closes it. `MenuActive` is the common path for these
 * cases, and it also fits the background to the grid. `_touchID` holds the registration and is 0
 * when there is none.
 */
#include "ui/widgets/list/MyMenuList.h"

#include <algorithm>

#include "components/collision/Collider2DQuick.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/graphics/Camera.h"
#include "ui/core/UISpace.h"
#include "ui/core/WgtMath.h"
#include "ui/core/image/UISprite.h"
#include "ui/input/UICamera.h"
#include "ui/input/touch/TouchManager.h"
#include "ui/widgets/list/MyUIGrid.h"

template const runtime::Type& runtime::TypeOf<LightQz::MyMenuList>();

namespace LightQz {

static const runtime::Described<MyMenuList> describedMyMenuList;

void MyMenuList::Describe(runtime::TypeInfo<MyMenuList>& type) {
    type.Name("WgtExtend.List.MyMenuList")
        .Base<StreamDataBehaviour>()
        .Field("myUIGrid", &MyMenuList::myUIGrid)
        .Field("triggerObj", &MyMenuList::triggerObj)
        .Field("triggerObjIdsQz", &MyMenuList::triggerObjIdsQz)
        .Field("targetMenu", &MyMenuList::targetMenu)
        .Field("isAutoCreatePos", &MyMenuList::isAutoCreatePos)
        .Field("isAutoAdjustBG", &MyMenuList::isAutoAdjustBG)
        .Field("BG", &MyMenuList::BG)
        .Field("curState", &MyMenuList::curState);
}

void MyMenuList::MenuActive(bool isShow) {
    GetNode().SetActive(isShow);
    if (isShow) {
        // Measures the grid even without a background, so `myUIGrid` must be set before the menu
        // is shown.
        SetBGSize();
        AutoReg();
    } else {
        UnRegTouchState();
    }
    curState = isShow;
}

void MyMenuList::MenuActiveEX(bool isShow, runtime::Vec3 position) {
    const runtime::Ref<runtime::Camera> camera = UICamera::mainCamera();
    const runtime::Ref<runtime::Node> parent = GetNode().Parent();
    // Converted into the parent's space, because the result becomes a local position. The camera
    // and the parent are therefore needed even when hiding.
    const runtime::Vec3 local = UISpace::ToLocal(parent->Transform(), camera->ScreenToWorld(position));
    MenuActive(isShow);
    if (isShow && isAutoCreatePos) {
        // Puts the menu's origin 4 units right of and below the pointer. For a local point of
        // (100, 50) that is (104, 46).
        Transform().SetLocalPosition({local.x + 4, local.y - 4, 0});
    }
}

void MyMenuList::SetObjData(const std::string& templateName) {
    if (!myUIGrid) {
        runtime::Log::Information("MyUIGrid没有赋值");
    } else if (templateName.empty()) {
        runtime::Log::Information("待生成的预设为空");
    } else {
        myUIGrid->SetitemLoadPath(templateName);
    }
}

runtime::Vec3 MyMenuList::GridSize() const {
    return WgtMath::CalculateRelativeWidgetBoundsTransform(&myUIGrid->Transform()).Size();
}

void MyMenuList::SetBGSize() {
    const runtime::Vec3 size = GridSize();
    if (!BG) {
        return;
    }
    // A margin of 5 units in total on each axis: a grid of 200 by 120 gives a background and
    // collider of 205 by 125.
    const runtime::Vec3 outer = TruncatePosition(size) + runtime::Vec3{5, 5, 0};
    BG->GetNode().GetOrAdd<BoxCollider2DQuick>()->size = {outer.x, outer.y};
    if (isAutoAdjustBG) {
        BG->Setwidth(runtime::ToInt(outer.x));
        BG->Setheight(runtime::ToInt(outer.y));
        const runtime::Vec3 grid = myUIGrid->Transform().LocalPosition();
        // Half the size leads from the grid's position to its middle, right and down, shifted by 2
        // units. With the grid at (0, 0) and a size of 200 by 120, the background goes to (98,
        // -58).
        BG->Transform().SetLocalPosition({grid.x + size.x / 2 - 2, grid.y - size.y / 2 + 2, 0});
    }
}

void MyMenuList::AutoReg() {
    if (TouchManager::Inst == nullptr) {
        throw runtime::NullReferenceError("The touch service is not running.");
    }
    // The menu may be shown again while it is open, as `OnTouch` does for a click inside. Without
    // this the old registration would stay beside the new one, and its handle would be lost.
    UnRegTouchState();
    const auto touch = std::make_shared<TouchState>(eInputTouchState::eTC_Click, TouchState::kAnyFinger);
    touch->m_touchEvent = runtime::Bind<&MyMenuList::OnTouch>(this);
    _touchID = TouchManager::Inst->AutoRegTouchState("touchTapOrHold", touch);
}

void MyMenuList::UnRegTouchState() {
    // The handle is zeroed before the call, so repeated calls are harmless, and `OnTouch` can tell
    // from the 0 that the menu no longer listens.
    if (const uint32_t handle = std::exchange(_touchID, 0); handle != 0 && TouchManager::Inst != nullptr) {
        TouchManager::Inst->UnRegTouchState(handle);
    }
}

bool MyMenuList::OnTouch(TouchState& /*state*/, runtime::Vec3 /*lastPosition*/, runtime::Vec3 position, double /*time*/,
                         float /*deltaTime*/) {
    if (_touchID == 0) {  // An earlier handler of the same click has closed the menu.
        return false;
    }
    if (triggerObj.empty()) {
        runtime::Log::Information("触发点不能为空");
        return false;
    }
    if (!targetMenu && !myUIGrid) {
        return true;
    }
    const runtime::Node* hovered = UICamera::hoveredObject();
    const auto isHovered = [hovered](const runtime::Ref<runtime::Node>& trigger) { return trigger == hovered; };
    // Tested before the triggers, so a click on a trigger that lies within the menu's area leaves
    // the menu where it is. The null test in the next branch keeps an empty entry of `triggerObj`
    // from matching when nothing is hovered.
    if (IsInsideMenu(position)) {
        MenuActive(true);
    } else if (hovered != nullptr && std::ranges::any_of(triggerObj, isHovered)) {
        MenuActiveEX(true, position);
    } else {
        MenuActive(false);
    }
    return true;
}

// Takes the menu's origin as the top left corner of an area as large as the grid, with y running
// down to `-size.y`. For a size of 200 by 120, (50, -30) is inside and (50, 10) is not. The edges
// count as inside, and the background's margin does not enter into it.
bool MyMenuList::IsInsideMenu(runtime::Vec3 position) const {
    const runtime::Ref<runtime::Camera> camera = UICamera::mainCamera();
    const runtime::Vec3 point = UISpace::ToLocal(Transform(), camera->ScreenToWorld(position));
    const runtime::Vec3 size = GridSize();
    return point.x >= 0 && point.x <= size.x && point.y >= -size.y && point.y <= 0;
}

}  // namespace LightQz
