/*
 * Checks how native events reach the functions of the Lua table LuaCallBackMgr. Most events wait
 * in a queue for their kind; a flush walks the kinds in a fixed order, spreads the fields of the
 * waiting events over column buffers, and calls one Lua function per kind with the number of
 * events. Some kinds skip the queue and call Lua at once. The tests read the recorded calls as
 * text, and also cover failing callbacks, ids from an earlier Lua state and times without a state.
 */
#include "script/callbacks/CallBackManager.h"

#include <gmock/gmock.h>

#include "runtime/core/Log.h"
#include "runtime/lua/Module.h"
#include "script/callbacks/CallBackQueues.h"
#include "tests/support/TestLua.h"

namespace {

using namespace luaBridge;
using testing::ElementsAre;
using testing::IsEmpty;
using Id = CallbackId;
using Manager = CallBackManager;

// Lets a script queue events while a flush is running. The names give the place of each kind in
// the delivery order relative to CallOnFinished.
const runtime::lua::Module kQueueModule = runtime::lua::Module("test.Queue")
                                              .Function("Earlier", &Manager::CallOnAEventEnd)
                                              .Function("Same", &Manager::CallOnFinished)
                                              .Function("Later", &Manager::CallPagehandler);

class CallBacks : public testing::Test {
protected:
    /// Flushes and returns the calls without the name of the table.
    std::vector<std::string> Flush() {
        std::vector<std::string> calls = lua.Flush();
        for (std::string& call : calls) {
            // Cuts through the first dot only, so "LuaCallBackMgr.CallOnFinishedDic(1) int0=15"
            // loses its table name and decimal points further on stay. Without a dot, npos + 1 is
            // 0 and nothing is erased.
            call.erase(0, call.find('.') + 1);
        }
        return calls;
    }

    runtime::Log::Capture log;
    TestLua lua;
    // The numbers all differ, so a field that lands in the wrong column shows up in the expected
    // text.
    const OnTouchVo touch{1, 2, 3, "d", 4, 5, 6, 7, {8, 9, 10}, {11, 12, 13}, 14, 15};
};

TEST_F(CallBacks, EveryKindArrivesInItsColumnsAndInTheFixedOrder) {
    CallBackQueues& queues = CallBackQueues::Get();
    // They are queued last to first.
    Manager::CallOnVoiceDelegate(Id(37), {});
    Manager::CallTranslateDelegate(Id(36), {0, 4294967295u, 2, -3, "said", 5, 6});
    Manager::CallStringDelegate(Id(35), "text");
    Manager::CallOnAEventInterrupt(Id(34));
    // Filled directly because Manager::CallOnMoveEnd calls Lua at once and would bypass the queue.
    // The same holds for the list load and touch queues below. Two events with one id stay two
    // entries.
    queues._onMoveEndDic = {{33, {1, 2, 3}}, {33, {4, 5, 6}}};
    Manager::CallOnInitedDisplayObject(Id(32), 3000000000u);
    Manager::CallOnDragingNotification(Id(31), {1, 2}, {3, 4});
    Manager::CallOnDragingNotification(Id(31), {5, 6}, {7, 8});
    Manager::CallOnDragFinishedNotification(Id(30));
    Manager::CallOnDragStartNotification(Id(29));
    Manager::CallOnNotifyStandardDelegate(Id(28));
    queues._listloadCompleteDic = {{27, {1, 2}, 3}};
    Manager::CallIntArrComplete(Id(26), {});
    // Arrays of different lengths share one column: int1 receives the lengths 2, 0 and 3, and int2
    // the joined values 1,2,3,4,5. A reader needs the lengths to split them again, and the empty
    // array still takes its place in int0 and int1.
    Manager::CallOnLoadComplete(Id(25), {.value0 = {1, 2}});
    Manager::CallOnLoadComplete(Id(25), {});
    Manager::CallOnLoadComplete(Id(25), {.value0 = {3, 4, 5}});
    Manager::CallOnEngineSoundPlayEnd(Id(24), 1);
    Manager::CallPagehandler(Id(23));
    Manager::CallTabSelectHandler(Id(22), 1);
    Manager::CallOnReposition(Id(21));
    Manager::CallEventCallback(Id(20));
    Manager::CallTitleItemClick(Id(19), {0, 1.5f, "a", "b", "c"});
    Manager::CallItemClick(Id(18), {0, 0.5f, "i", "p", "n"});
    Manager::CallOnUIResourceLoaded(Id(17), {});
    Manager::CallOnScreenResize(Id(16));
    Manager::CallOnFinished(Id(15));
    Manager::CallKeyCodeDelegate(Id(14), {0, 1, 2});
    Manager::CallObjectDelegate(Id(13), {0, 1, 2});
    Manager::CallFloat2Delegate(Id(12), {0, 1.5f, 2.5f});
    Manager::CallFloatDelegate(Id(11), {0, 1, 2.5f});
    Manager::CallBoolDelegate(Id(10), {0, 1, true});
    Manager::CallLogicCheck(Id(9), {0, 1.5f, 2.5f});
    Manager::CallOnPlayCombineCom(Id(8), {1, 2});
    Manager::CallOnElementConfigTime(Id(7), {0, 6, {7, 8}, 9, 10});
    Manager::CallOnElementBeAttacked(Id(6), {0, 1, {2, 3}, 4, 5});
    Manager::CallOnAEventEnd(Id(5));
    Manager::CallOnMouse(Id(4), {0, 1, 2, "m", true, false, true, 3, 4, {5, 6, 7}, {8, 9, 10}, 11, 12, 13});
    Manager::CallItemInit(Id(3), {0, 1, 2});
    Manager::CallVoidDelegate(Id(2), {0, 1, 2});
    // Shares the list of CallVoidDelegate and lands behind the event queued just before, which
    // gives int0=2,-2. The 99 is not delivered.
    Manager::CallVoidDelegateTwo(Id(-2), 99, {0, 3, 4});
    queues._onTouchDic = {touch};
    // These two kinds have no line in the expected list: they deliver nothing.
    Manager::CallOnKeyEvent(Id(40), {});
    Manager::CallOnDestroyDisplayObjectDic(Id(41), 1);

    // The number in parentheses is the count of events, followed by the columns. int0 carries the
    // callback id, which is why the zeros that open many of the payloads above do not appear.
    // Columns need not start at 0: CallLogicCheckDic uses float1 and float2.
    const std::vector<std::string> expected = {
        "CallOnTouchDic(1) int0=1 int1=6 int2=4 int3=7 int4=5 uint0=2 uint1=3 string0=d float0=8,9,10 "
        "float1=11,12,13 float2=14 float3=15",
        "CallVoidDelegateList(2) int0=2,-2 int1=1,3 int2=2,4",
        "CallParam2Dic(1) int0=3 int1=1 int2=2",
        "CallOnMouseDic(1) int0=4 int1=3 int2=4 uint0=1 uint1=2 string0=m float0=5,6,7 float1=8,9,10 float2=11 "
        "float3=12 float4=13 bool0=true bool1=false bool2=true",
        "CallOnAEventEndDic(1) int0=5",
        "CallOnElementBeAttackedDic(1) int0=6 int1=2 int2=4 int3=5 uint0=1 uint1=3",
        "CallOnElementConfigTimeDic(1) int0=7 int1=7 int2=9 int3=10 uint0=6 uint1=8",
        "CallOnPlayCombineComDic(1) int0=8 int1=1 uint0=2",
        "CallLogicCheckDic(1) int0=9 float1=1.5 float2=2.5",
        "CallBoolDelegateDic(1) int0=10 int1=1 bool0=true",
        "CallFloatDelegateDic(1) int0=11 int1=1 float0=2.5",
        "CallFloat2DelegateDic(1) int0=12 float0=1.5 float1=2.5",
        "CallObjectDelegateDic(1) int0=13 int1=1 int2=2",
        "CallKeyCodeDelegateDic(1) int0=14 int1=1 int2=2",
        "CallOnFinishedDic(1) int0=15",
        "CallOnScreenResizeDic(1) int0=16",
        "CallOnUIResourceLoadedDic(1) int0=17",
        "CallItemClickDic(1) int0=18 string0=i string1=p string2=n float0=0.5",
        "CallTitleItemClickDic(1) int0=19 string0=a string1=b string2=c float0=1.5",
        "CallEventCallbackDic(1) int0=20",
        "CallOnRepositionDic(1) int0=21",
        "CallTabSelectHandlerDic(1) int0=22 int1=1",
        "CallPagehandlerDic(1) int0=23",
        "CallOnEngineSoundPlayEndDic(1) int0=24 int1=1",
        "CallLoadCompleteDic(3) int0=25,25,25 int1=2,0,3 int2=1,2,3,4,5",
        "CallIntArrDic(1) int0=26 int1=0",
        "CallListLoadCompleteDic(1) int0=27 int1=2 int2=1,2 int3=3",
        "CallNotifyStandardDelegateDic(1) int0=28",
        "CallOnDragStartNotificationDic(1) int0=29",
        "CallOnDragFinishedNotificationDic(1) int0=30",
        "CallOnDragingNotification(2) int0=31,31 float0=1,2,5,6 float1=3,4,7,8",
        "CallOnInitedDisplayObjectDic(1) int0=32 uint0=3000000000",
        "CallOnMoveEndDic(2) int0=33,33 float0=1,2,3,4,5,6",
        "CallOnAEventInterruptDic(1) int0=34",
        "CallStringDelegateList(1) int0=35 string0=text",
        "CallTranslateDelegateList(1) int0=36 int1=-3 uint0=4294967295 uint1=2 uint2=5 uint3=6 string0=said",
        "CallOnVoiceDelegateList(1) int0=37",
    };
    EXPECT_EQ(Flush(), expected);
    // A delivered event must not come again.
    EXPECT_THAT(Flush(), IsEmpty());
}

TEST_F(CallBacks, FourKindsSkipTheQueue) {
    // Queued first but recorded last, because the four calls after it reach Lua before the flush
    // starts.
    Manager::CallOnFinished(Id(1));
    Manager::CallOnTouch(Id(20), touch);
    Manager::CallOnBackButtonClick();
    Manager::CallOnListLoadComplete(Id(21), {0, {4, 5}, 6});
    Manager::CallOnMoveEnd(Id(22), {1, 2, 3});
    EXPECT_THAT(Flush(), ElementsAre("ForceCallOnTouch(20, 2, 3, d, 6, 4, 7, 5, " + ToText(touch.value1) + ", " +
                                         ToText(touch.value2) + ", 14, 15)",
                                     "ForceCallOnBackButtonClick()", "CallListLoadComplete(21, [4,5], 6)",
                                     "CallOnMoveEndDicWithOutDelay(22, 1, 2, 3)", "CallOnFinishedDic(1) int0=1"));
    // Without its metatable the table no longer answers for functions it lacks, so the direct call
    // finds none and throws.
    lua.Run("setmetatable(LuaCallBackMgr, nil)");
    EXPECT_THROW(Manager::CallOnBackButtonClick(), runtime::NullReferenceError);
}

TEST_F(CallBacks, EventsQueuedByACallbackArriveInThisFlushOnlyForLaterKinds) {
    // The function removes itself, so the next flush gets the recorded version again. During the
    // first flush, kind Later is still to come and its event 4 arrives; Earlier has had its turn
    // and Same is having it, so events 2 and 3 wait for the second flush.
    lua.Run(R"(function LuaCallBackMgr.CallOnFinishedDic()
        LuaCallBackMgr.CallOnFinishedDic = nil
        test.Queue.Earlier(2) test.Queue.Same(3) test.Queue.Later(4)
    end)");
    Manager::CallOnFinished(Id(1));
    EXPECT_THAT(Flush(), ElementsAre("CallPagehandlerDic(1) int0=4"));
    EXPECT_THAT(Flush(), ElementsAre("CallOnAEventEndDic(1) int0=2", "CallOnFinishedDic(1) int0=3"));
}

TEST_F(CallBacks, AFailingKindLosesOnlyItsOwnEvents) {
    // The damage is a function that raises an error, a value that cannot be called, and a broken
    // buffer. Buffers are shared between kinds: the one named after CallOnTouchDic also serves
    // CallBoolDelegateDic.
    for (const char* damage :
         {"function LuaCallBackMgr.CallBoolDelegateDic() error('x') end", "LuaCallBackMgr.CallBoolDelegateDic = 5",
          "LuaCallBackMgr.CallOnTouchDic_boolBuffer0 = 5"}) {
        lua.Service().UnInitSingleton();
        lua.Boot();
        lua.Run(damage);
        Manager::CallVoidDelegate(Id(1), {});
        Manager::CallBoolDelegate(Id(2), {});
        Manager::CallOnFinished(Id(3));
        EXPECT_THROW(Manager::Inst().ExecuteAction(), runtime::Error) << damage;
        // The error reaches the caller, but the kinds before and after the failing one still
        // arrive. The failed event is gone; if it had stayed queued, this flush would throw again.
        EXPECT_THAT(Flush(), ElementsAre(testing::StartsWith("CallVoidDelegateList(1) int0=1"),
                                         testing::StartsWith("CallOnFinishedDic(1) int0=3")));
    }
}

TEST_F(CallBacks, AShorterDeliveryLeavesTheOlderEntries) {
    lua.Run("function LuaCallBackMgr.CallOnFinishedDic(n) count = n end");
    for (const int id : {1, 2, 3}) {
        Manager::CallOnFinished(Id(id));
    }
    Flush();
    Manager::CallOnFinished(Id(9));
    Flush();
    // Buffers start at index 0 and are not cleared. Ids 1,2,3 fill three places, then 9 overwrites
    // the first, leaving 9,2,3 with a count of 1. A callback must therefore read no further than
    // its count.
    EXPECT_EQ(
        lua.Eval<std::string>("count .. ':' .. table.concat(LuaCallBackMgr.CallOnTouchDic_intBuffer0, ',', 0, 2)"),
        "1:9,2,3");
}

TEST_F(CallBacks, EventsForCallbacksOfEarlierScriptsAreDropped) {
    // Belongs to the state that is shut down next. The new Id(5) has the same number and is
    // delivered, so an id is tied to the scripts it was made under and not just to its number. The
    // check covers queued and direct kinds alike.
    const Id old(5);
    lua.Service().UnInitSingleton();
    lua.Boot();
    Manager::CallOnFinished(old);
    Manager::CallFloat2Delegate(old, {});
    Manager::CallOnTouch(old, touch);
    Manager::CallOnListLoadComplete(old, {});
    Manager::CallOnMoveEnd(old, {});
    Manager::CallOnFinished(Id(5));
    EXPECT_THAT(Flush(), ElementsAre("CallOnFinishedDic(1) int0=5"));
}

TEST_F(CallBacks, EventsWaitWhileThereIsNoStateUnlessTheyAreReset) {
    Flush();
    lua.Service().UnInitSingleton();
    Manager::CallOnFinished(Id(1));
    Manager::ResetData();
    // Made while no state exists, this id is still valid in the state booted next. ExecuteAction
    // has to leave it queued until then, whereas event 1 was dropped by ResetData.
    Manager::CallOnFinished(Id(2));
    Manager::Inst().ExecuteAction();
    lua.Boot();
    EXPECT_THAT(Flush(), ElementsAre("CallOnFinishedDic(1) int0=2"));

    lua.Service().UnInitSingleton();
    lua.Boot();
    lua.Run("LuaCallBackMgr = nil");
    // Throws although nothing is queued: the missing table alone is an error.
    EXPECT_THROW(Manager::Inst().ExecuteAction(), runtime::NullReferenceError);
}

}  // namespace
