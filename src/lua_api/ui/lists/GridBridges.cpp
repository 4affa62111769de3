// The bridges through which scripts lay out grids and tables and fill the list widgets.

#include "lua_api/ui/WidgetBridge.h"
#include "script/callbacks/CallBackManager.h"
#include "ui/controls/tween/TweenAlpha.h"
#include "ui/controls/tween/TweenPosition.h"
#include "ui/widgets/list/MyReusableGrid.h"
#include "ui/widgets/list/MyUIGridEx.h"
#include "ui/widgets/list/MyUITable.h"

namespace luaBridge {

namespace {

using LightQz::MyReusableGrid;
using LightQz::MyUIGrid;
using LightQz::MyUIGridEx;
using LightQz::MyUITable;
using LightQz::TweenAlpha;
using LightQz::TweenPosition;
using LightQz::UIGrid;

/// The functions that fade and move the node of a list item.
struct MyUIGridBridge {
    static void StartHideItem(IdPair item, float duration) {
        Restart(*item.GetNode(RootIndex::BelowOne).GetOrAdd<TweenAlpha>(), duration, 1.0f, 0.0f);
    }
    static void StartMoveItem(IdPair item, float duration, runtime::Vec2 target, CallbackId callId) {
        runtime::Node& node = item.GetNode(RootIndex::BelowOne);
        TweenPosition& tween = *node.GetOrAdd<TweenPosition>();
        // The handler is added first, because a very short move ends in the step that runs when it starts.
        if (callId >= 0) {
            moveEndCallId = callId;
            tween.AddOnFinished(&OnMoveFinish, {});
        }
        Restart(tween, duration, node.Transform().LocalPosition(), runtime::Vec3{target.x, target.y, 0});
    }
    static void ResetItemTween(IdPair item) {
        const runtime::Node& node = item.GetNode(RootIndex::BelowOne);
        if (auto* move = node.Get<TweenPosition>()) {
            move->SetEnabled(false);
        }
        if (auto* fade = node.Get<TweenAlpha>()) {
            Restart(*fade, 0.001f, 1.0f, 1.0f);
        }
    }

    template <class Tween, class Value>
    static void Restart(Tween& tween, float duration, Value from, Value to) {
        tween.duration = duration;
        tween.from = from;
        tween.to = to;
        tween.ResetToBeginning();
        tween.PlayForward();
    }
    static void OnMoveFinish(CallbackId /*userID*/) { CallBackManager::CallOnFinished(moveEndCallId); }

    /// The callback id that the end of any item's move reports: the last one that a script gave.
    static inline CallbackId moveEndCallId;
};

const auto kUIGridBridge = WidgetBridge<UIGrid>("UIGridBridge")
                               // In UI units.
                               .Property("cellWidth", &UIGrid::cellWidth)
                               .Property("cellHeight", &UIGrid::cellHeight)
                               // (pivot): an `ePivot`, the point of the whole grid that lies at the node's position.
                               .Setter("pivotSet", &UIGrid::pivot)
                               // Places the children.
                               .Function("Reposition", &UIGrid::Reposition);

const auto kMyUIGridBridge = WidgetBridge<MyUIGrid>("MyUIGridBridge")
                                 .Base("UIGridBridge")
                                 .Function("arrangement", &MyUIGrid::arrangement)
                                 // (callbackId, count): shows this number of items. In a later frame,
                                 // `LuaCallBackMgr.CallListLoadComplete` receives the callback id, the ids of the
                                 // items' instances and the last index.
                                 .Function("SetData", &MyUIGrid::SetData)
                                 .Static("SetContainer", [](IdPair grid, IdPair) { grid.Find<MyUIGrid>(); })
                                 // Whether items slide to a new position.
                                 .GetSet("IsMoveTween", &MyUIGrid::isMoveTween)
                                 // Whether `IsMoveTween` applies only once.
                                 .GetSet("JustOneMoveTween", &MyUIGrid::isJustOneMoveTween)
                                 // 0 means no limit.
                                 .GetSet("MaxPerLine", &MyUIGrid::maxPerLine)
                                 // (path): the UI template of the items.
                                 .Function("SetItemLoadPath", &MyUIGrid::SetitemLoadPath)
                                 // Shows the items again as soon as the template has loaded.
                                 .Function("DoRefresh", &MyUIGrid::Refresh)
                                 // Moves the items to whole units, and starts their slides.
                                 .Function("DoPosInteger", &MyUIGrid::SetPosInteger)
                                 // Releases the template. The items stay.
                                 .Function("DoClear", &MyUIGrid::Clear)
                                 // Destroys all items.
                                 .Function("DoOnDestroy", &MyUIGrid::OnResDestroy, Checked::Binder)
                                 // It has no effect.
                                 .Function("CallReposition", &MyUIGrid::CallReposition)
                                 // (seconds): fades an item out.
                                 .Static("StartHideItem", &MyUIGridBridge::StartHideItem)
                                 // (seconds, x, y, callbackId): moves an item. The callback is called at the end. -1
                                 // means none.
                                 .Static("StartMoveItem", &MyUIGridBridge::StartMoveItem)
                                 .Static("ResetItemTween", &MyUIGridBridge::ResetItemTween);

const auto kMyUIGridExBridge = WidgetBridge<MyUIGridEx>("MyUIGridExBridge")
                                   .Base("MyUIGridBridge")
                                   // (count): makes the items in batches of this number of lines while the player
                                   // scrolls.
                                   .Function("SetOnceInitCount", &MyUIGridEx::SetOnceInitCount)
                                   .Function("DoOnDestroyEx", &MyUIGridEx::OnResDestroy, Checked::Binder);

const auto kMyUITableBridge = WidgetBridge<MyUITable>("MyUITableBridge")
                                  // (callbackId, count): shows this number of items. The callback receives the ids of
                                  // their instances, each as an argument. The script fills them and then calls
                                  // `Reposition`.
                                  .Function("SetData", &MyUITable::SetData)
                                  .GetSet("IsMoveTween", &MyUITable::isMoveTween)
                                  .Function("SetItemLoadPath", &MyUITable::SetitemLoadPath)
                                  .Function("DoRefresh", &MyUITable::Refresh)
                                  .Function("DoPosInteger", &MyUITable::SetPosInteger)
                                  .Function("DoClear", &MyUITable::Clear)
                                  .Function("DoOnDestroy", &MyUITable::OnResDestroy, Checked::Binder)
                                  .Function("Reposition", &MyUITable::Reposition)
                                  .Function("GetTableSize", &MyUITable::GetTableSize)
                                  // What the last layout left: the width of the unfinished row, and the height of the
                                  // finished ones.
                                  .Function("GetXOffset", &MyUITable::xOffset)
                                  .Function("GetYOffset", &MyUITable::yOffset)
                                  .Setter("SetHideInactive", &MyUITable::hideInactive);

void SetReusableData(MyReusableGrid& grid, int32_t count, CallbackId loadCompleteId, CallbackId showItemId,
                     CallbackId hideItemId) {
    grid.SetCallBackIds(loadCompleteId, showItemId, hideItemId);
    grid.SetData(count);
}

const auto kMyReusableGridBridge = WidgetBridge<MyReusableGrid>("MyReusableGridBridge")
                                       // (path): the UI template of the items.
                                       .Function("SetItemLoadPath", &MyReusableGrid::SetItemLoadPath)
                                       // (count, loadCompleteId, showItemId, hideItemId): starts a list of this length,
                                       // which has instances only for the visible entries.
                                       // `LuaCallBackMgr.CallListLoadComplete` receives the first id with the ids of
                                       // all instances, the second with the index of an entry that appears, and the
                                       // third with that of one that disappears. MyReusableGrid.h explains how a script
                                       // knows which instance shows which entry.
                                       .Function("SetData", &SetReusableData, Checked::Component)
                                       // (count): these two take the new length of the list, and keep its position.
                                       .Function("DeleteSomeData", &MyReusableGrid::DeleteSomeData, Checked::Component)
                                       .Function("AddSomeData", &MyReusableGrid::AddSomeData, Checked::Component)
                                       // (index): from 0. Scrolls until the entry is the first in view.
                                       .Function("ScrollTo", &MyReusableGrid::ScrollTo, Checked::Component)
                                       .Function("OnClear", &MyReusableGrid::Clear, Checked::Component)
                                       .Function("DoOnDestroy", &MyReusableGrid::OnResDestroy, Checked::Component);

}  // namespace

}  // namespace luaBridge
