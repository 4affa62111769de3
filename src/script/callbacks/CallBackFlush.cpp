// CallBackManager's flush. The events of one kind reach Lua in one call: their values are written, column by column and
// from key 0, into tables that the scripts keep in `LuaCallBackMgr`, and then the kind's function gets their number.
// All kinds share the column tables and nothing clears them, so a script must rely on that number.

#include <array>
#include <functional>
#include <utility>

#include "runtime/lua/Reference.h"
#include "script/callbacks/CallBackManager.h"
#include "script/callbacks/CallBackQueues.h"
#include "script/state/LuaSingleton.h"

namespace luaBridge {
namespace {

using runtime::lua::Reference;

// clang-format off
enum Column {
    // The order must match kGroups in PrepareColumns, which fills the tables by position: kString2
    // is 13 and gets CallOnTouchDic_stringBuffer2. kInt0 is kept for the callback ids, so payloads
    // start at kInt1.
    kInt0, kInt1, kInt2, kInt3, kInt4, kInt5,
    kUInt0, kUInt1, kUInt2, kUInt3, kUInt4,
    kString0, kString1, kString2, kString3, kString4,
    kFloat0, kFloat1, kFloat2, kFloat3, kFloat4,
    kBool0, kBool1, kBool2, kBool3, kBool4,
    kColumnCount
};
// clang-format on

using ColumnTables = std::array<Reference, kColumnCount>;

ColumnTables& Columns() {
    static ColumnTables columns;
    return columns;
}

/// Fetches the column tables once per Lua state. False while there is no state.
bool PrepareColumns() {
    if (LightQz::LuaSingleton::CurrentState() == nullptr) {
        return false;
    }
    if (Columns()[kInt0]) {
        return true;
    }
    struct Group {
        const char* type;
        int count;
    };
    // The counts add up to kColumnCount, 6 + 5 + 5 + 5 + 5 = 26. They have to, because the loop
    // advances the iterator without checking for the end.
    constexpr Group kGroups[] = {{"int", 6}, {"uint", 5}, {"string", 5}, {"float", 5}, {"bool", 5}};
    const Reference table = CallBackManager::_LuaCallBackMgr();
    auto column = Columns().begin();
    for (const auto& [type, count] : kGroups) {
        for (int i = 0; i < count; ++i) {
            *column++ = table.Child(std::string("CallOnTouchDic_") + type + "Buffer" + std::to_string(i));
        }
    }
    return true;
}

/// Writes one value of every event into a column. `value` is a pointer to a member or a function of the event.
template <class Getter>
struct To {
    // A column can serve one value per kind, as a second write in the same delivery would replace
    // the first.
    Column column;
    Getter value;

    template <class Vo>
    void Write(const std::vector<Vo>& events) const {
        using T = std::remove_cvref_t<std::invoke_result_t<Getter, const Vo&>>;
        const Reference& table = Columns()[column];
        const int count = static_cast<int>(events.size());
        // The return type keeps the reference that a pointer to a member yields, so strings and
        // arrays are not copied here for each key.
        const auto at = [&](int i) -> decltype(auto) { return std::invoke(value, events[i]); };
        if constexpr (std::is_same_v<T, runtime::Vec2>) {
            // An event takes two keys, so key 7 is the y of event 3.
            table.FillWith(2 * count, [&](int i) { return i % 2 == 0 ? at(i / 2).x : at(i / 2).y; });
        } else if constexpr (std::is_same_v<T, runtime::Vec3>) {
            // An event takes three keys, so key 7 is the y of event 2.
            table.FillWith(3 * count, [&](int i) { return std::array{at(i / 3).x, at(i / 3).y, at(i / 3).z}[i % 3]; });
        } else if constexpr (std::is_same_v<T, std::vector<int32_t>>) {
            // Arrays of 2, 0 and 3 values fill keys 0 and 1, none, and 2 to 4. The boundaries are
            // lost here, so the lengths must travel in a column of their own.
            int key = 0;  // the arrays of all events follow each other
            for (int i = 0; i < count; ++i) {
                const int length = static_cast<int>(at(i).size());
                table.Fill(at(i), length, key);
                key += length;
            }
        } else {
            table.FillWith(count, at);
        }
    }
};
template <class Getter>
To(Column, Getter) -> To<Getter>;

/// Delivers one queue: the callback ids go into the first integer column, the payload as `payload` says.
template <class Vo, class... Getters>
void Deliver(std::string_view function, std::vector<Vo>& queue, To<Getters>... payload) {
    // An earlier callback of this flush may have shut the Lua state down or replaced it.
    if (queue.empty() || !PrepareColumns()) {
        // The queue is left as it is, so its events are still there for a later flush.
        return;
    }
    // The events leave the queue first, because writing a string can run a Lua finalizer that queues more.
    std::vector<Vo> events = std::exchange(queue, {});
    // Taken now, because events may be empty by the time Lua is called.
    const int count = static_cast<int>(events.size());
    // The id has another name in Float2DelegateVo. The branch not taken is discarded at compile
    // time, so an event type needs just the member it has.
    if constexpr (std::is_same_v<Vo, Float2DelegateVo>) {
        To{kInt0, &Vo::callId}.Write(events);
    } else {
        To{kInt0, &Vo::callbackId}.Write(events);
    }
    (payload.Write(events), ...);
    // Events that were queued during the writes must stay, and the swap would drop them.
    if (queue.empty()) {  // it gets its storage back, so that queueing does not allocate
        events.clear();
        queue.swap(events);
    }
    // The call comes last, when the columns are filled and the queue is ready for events that the
    // callbacks add. The function must take what it needs from the tables before it returns, since
    // the next kind writes over them.
    CallBackManager::_LuaCallBackMgr().CallField(function, count);
}

// The layouts that several kinds share.

template <class Vo>
void DeliverOne(std::string_view function, std::vector<Vo>& queue, Column column) {
    Deliver(function, queue, To{column, &Vo::value0});
}

// The two values may go to columns of different types, such as kInt1 and kBool0 for
// _boolDelegateDic.
template <class Vo>
void DeliverTwo(std::string_view function, std::vector<Vo>& queue, Column first, Column second) {
    Deliver(function, queue, To{first, &Vo::value0}, To{second, &Vo::value1});
}

template <class Vo, class... Getters>
void DeliverArrays(std::string_view function, std::vector<Vo>& queue, To<Getters>... more) {
    // The lengths let the script cut the joined values apart again: {5, 6} and {7} give 2, 1 in
    // kInt1 and 5, 6, 7 in kInt2. Further getters therefore start at kInt3.
    Deliver(function, queue, To{kInt1, [](const Vo& vo) { return vo.value0.size(); }}, To{kInt2, &Vo::value0}, more...);
}

void DeliverHits(std::string_view function, std::vector<OnElementBeAttackedVo>& queue) {
    using Vo = OnElementBeAttackedVo;
    // value1 is a structure, so two lambdas take its ids out one by one for kInt1 and kUInt1. Both
    // end up at the event's key.
    Deliver(
        function, queue, To{kUInt0, &Vo::value0}, To{kInt1, [](const Vo& vo) { return vo.value1._uElementCombineID; }},
        To{kUInt1, [](const Vo& vo) { return vo.value1._uHandleID; }}, To{kInt2, &Vo::value2}, To{kInt3, &Vo::value3});
}

void DeliverTreeClicks(std::string_view function, std::vector<ItemClickVo>& queue) {
    Deliver(function, queue, To{kFloat0, &ItemClickVo::offset}, To{kString0, &ItemClickVo::id},
            To{kString1, &ItemClickVo::parentID}, To{kString2, &ItemClickVo::name});
}

}  // namespace

// The queues go out in the order written here. An event that a callback adds to a queue further
// down still leaves in this flush, while one for a queue already handled waits for the next.
void CallBackManager::ExecuteAction() {
    if (!PrepareColumns()) {
        return;
    }
    CallBackQueues& queues = CallBackQueues::Get();
    Deliver("CallOnTouchDic", queues._onTouchDic, To{kUInt0, &OnTouchVo::m_handle}, To{kUInt1, &OnTouchVo::m_uData},
            To{kString0, &OnTouchVo::m_strDebug}, To{kInt1, &OnTouchVo::m_tcType}, To{kInt2, &OnTouchVo::m_iFingerId},
            To{kInt3, &OnTouchVo::m_touchEvent}, To{kInt4, &OnTouchVo::m_iOutCollideFingerID},
            To{kFloat0, &OnTouchVo::value1}, To{kFloat1, &OnTouchVo::value2}, To{kFloat2, &OnTouchVo::value3},
            To{kFloat3, &OnTouchVo::value4});
    DeliverTwo("CallVoidDelegateList", queues._voidDelegateDic, kInt1, kInt2);
    Deliver("CallParam2Dic", queues._onInt4EventDic, To{kInt1, &IntParamTwoVo::param1},
            To{kInt2, &IntParamTwoVo::param2});
    Deliver("CallOnMouseDic", queues._onMouseDic, To{kUInt0, &OnMouseVo::m_handle}, To{kUInt1, &OnMouseVo::m_uData},
            To{kString0, &OnMouseVo::m_strDebug}, To{kBool0, &OnMouseVo::m_bRight}, To{kBool1, &OnMouseVo::m_bLeft},
            To{kBool2, &OnMouseVo::m_bZoom}, To{kInt1, &OnMouseVo::m_MS}, To{kInt2, &OnMouseVo::m_MouseEvent},
            To{kFloat0, &OnMouseVo::value1}, To{kFloat1, &OnMouseVo::value2}, To{kFloat2, &OnMouseVo::value3},
            To{kFloat3, &OnMouseVo::value4}, To{kFloat4, &OnMouseVo::value5});
    // Without a payload Lua gets the ids alone, in kInt0.
    Deliver("CallOnAEventEndDic", queues._onAEventEndDic);
    DeliverHits("CallOnElementBeAttackedDic", queues._onElementBeAttackedDic);
    DeliverHits("CallOnElementConfigTimeDic", queues._onElementConfigTimeVoDic);
    // The handle goes to kUInt0 here, but to kUInt1 for the hits above, where value0 has taken
    // kUInt0.
    Deliver("CallOnPlayCombineComDic", queues._onPlayCombineComDic,
            To{kInt1, [](const ElementCombineLocationVo& vo) { return vo.value0._uElementCombineID; }},
            To{kUInt0, [](const ElementCombineLocationVo& vo) { return vo.value0._uHandleID; }});
    // This kind starts at kFloat1. kFloat0 may still hold values of an earlier kind, which mean
    // nothing here.
    DeliverTwo("CallLogicCheckDic", queues._logicCheckDic, kFloat1, kFloat2);
    DeliverTwo("CallBoolDelegateDic", queues._boolDelegateDic, kInt1, kBool0);
    DeliverTwo("CallFloatDelegateDic", queues._floatDelegateDic, kInt1, kFloat0);
    // The values count from 1 in this event type, hence the getters in place of DeliverTwo, which
    // reads value0 and value1.
    Deliver("CallFloat2DelegateDic", queues._float2DelegateDic, To{kFloat0, &Float2DelegateVo::value1},
            To{kFloat1, &Float2DelegateVo::value2});
    DeliverTwo("CallObjectDelegateDic", queues._objectDelegateDic, kInt1, kInt2);
    DeliverTwo("CallKeyCodeDelegateDic", queues._keyCodeDelegateDic, kInt1, kInt2);
    Deliver("CallOnFinishedDic", queues._onFinishedDic);
    Deliver("CallOnScreenResizeDic", queues._onScreenResizeDic);
    Deliver("CallOnUIResourceLoadedDic", queues._onUIResourceLoadedDic);
    DeliverTreeClicks("CallItemClickDic", queues._itemClickDic);
    DeliverTreeClicks("CallTitleItemClickDic", queues._titleItemClickDic);
    Deliver("CallEventCallbackDic", queues._eventCallbackDic);
    Deliver("CallOnRepositionDic", queues._onRepositionDic);
    DeliverOne("CallTabSelectHandlerDic", queues._tabSelectHandlerDic, kInt1);
    Deliver("CallPagehandlerDic", queues._pagehandlerDic);
    DeliverOne("CallOnEngineSoundPlayEndDic", queues._onEngineSoundPlayEndDic, kInt1);
    DeliverArrays("CallLoadCompleteDic", queues._loadCompleteDic);
    DeliverArrays("CallIntArrDic", queues._intArrDic);
    // Lengths and joined values have taken kInt1 and kInt2, so end goes to the next integer
    // column.
    DeliverArrays("CallListLoadCompleteDic", queues._listloadCompleteDic, To{kInt3, &ListLoadCompleteVo::end});
    Deliver("CallNotifyStandardDelegateDic", queues._notifyStandardDelegateDic);
    Deliver("CallOnDragStartNotificationDic", queues._onDragStartNotificationDic);
    Deliver("CallOnDragFinishedNotificationDic", queues._onDragFinishedNotificationDic);
    DeliverTwo("CallOnDragingNotification", queues._onDragingNotification, kFloat0, kFloat1);
    DeliverOne("CallOnInitedDisplayObjectDic", queues._onInitedDisplayObjectDic, kUInt0);
    DeliverOne("CallOnMoveEndDic", queues._onMoveEndDic, kFloat0);
    Deliver("CallOnAEventInterruptDic", queues._onAEventInterruptDic);
    Deliver("CallStringDelegateList", queues._stringDelegateDic, To{kString0, &StringDelegateVo::param});
    // Columns are counted per type: value0, value1, value4 and value5 take kUInt0 to kUInt3,
    // whatever stands between them.
    Deliver("CallTranslateDelegateList", queues._translateDelegateDic, To{kUInt0, &TranslateDelegateVo::value0},
            To{kUInt1, &TranslateDelegateVo::value1}, To{kInt1, &TranslateDelegateVo::value2},
            To{kString0, &TranslateDelegateVo::value3}, To{kUInt2, &TranslateDelegateVo::value4},
            To{kUInt3, &TranslateDelegateVo::value5});
    Deliver("CallOnVoiceDelegateList", queues._onVoiceDelegateDic);
}

}  // namespace luaBridge
