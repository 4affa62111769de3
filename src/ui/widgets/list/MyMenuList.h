#pragma once

#include <string>
#include <vector>

#include "runtime/scene/Node.h"
#include "ui/core/StreamDataBehaviour.h"

namespace LightQz {

class MyUIGrid;
class TouchState;
class UISprite;

/// A pop-up menu: a template grid of entries, with a background that is sized to it. Scripts open and close it. While
/// it is open it follows the clicks of the touch service, and closes on one outside the menu and its trigger nodes.
class MyMenuList : public StreamDataBehaviour {
public:
    /// Opens or closes the menu where it is.
    void MenuActive(bool isShow);
    /// Opens the menu at a screen position, if `isAutoCreatePos` is set, or closes it.
    void MenuActiveEX(bool isShow, runtime::Vec3 position);
    void AgainstMenuActive(runtime::Vec3 position) { MenuActiveEX(!curState, position); }
    /// Gives the grid the template of its entries.
    void SetObjData(const std::string& templateName);
    static void Describe(runtime::TypeInfo<MyMenuList>& type);

    runtime::Ref<MyUIGrid> myUIGrid;
    /// A click on one of these nodes moves the open menu there instead of closing it.
    std::vector<runtime::Ref<runtime::Node>> triggerObj;
    /// The ids of the trigger nodes in the UI data.
    std::vector<int32_t> triggerObjIdsQz;
    runtime::Ref<runtime::Node> targetMenu;
    bool isAutoCreatePos = true;
    /// The background follows the size and position of the grid.
    bool isAutoAdjustBG = true;
    runtime::Ref<UISprite> BG;
    /// Whether the menu is open. Writing it opens or closes nothing.
    bool curState = false;

protected:
    void OnNodeDestroyed() override { UnRegTouchState(); }

private:
    runtime::Vec3 GridSize() const;
    void SetBGSize();
    void AutoReg();
    void UnRegTouchState();
    bool OnTouch(TouchState& state, runtime::Vec3 lastPosition, runtime::Vec3 position, double time, float deltaTime);
    /// Whether a screen position lies on the grid, which extends to the right of the menu's origin and below it.
    bool IsInsideMenu(runtime::Vec3 position) const;

    /// The registration with the touch service, or 0.
    uint32_t _touchID = 0;
};

}  // namespace LightQz

extern template const runtime::Type& runtime::TypeOf<LightQz::MyMenuList>();
