/*
 * Drives the element bridge from Lua in a running engine and checks the effect in the C++ element
 * service. SetUp starts the engine and adds the object rows before it opens the Lua state, whose
 * first chunk defines the Play function that the C++ helper of that name calls. The tests follow a
 * handle from issue to deletion, the callbacks that a played element sends to the scripts, and the
 * usage text built from limits and running combines.
 */
#include <gmock/gmock.h>

#include "elements/ElementLimitConfigCsv.h"
#include "tests/support/ElementFixture.h"
#include "tests/support/EngineFixture.h"
#include "tests/support/TestLua.h"

namespace {

using namespace LightQz;
using testing::ElementsAre;
using testing::HasSubstr;

class ElementBridge : public ElementContent<ObjectContent<EngineFixture>> {
protected:
    void SetUp() override {
        StartEngine();
        AddObjectRows();
        lua.emplace();
        lua->Run(R"(
            Bridge = luaBridge.manager.ElementBridgeManager
            Engine = luaBridge.EngineBridge.EngineBridgeManager
            -- Plays from (1, 2, 3) to (1, 2, 4), with the callback ids `ids` + 1 to `ids` + 4 if `ids` is given.
            function Play(element, source, ids)
                local function id(offset) return ids and ids + offset or 0 end
                return Bridge.CreateElementCombine(element, source or 0, 0, 1, 2, 3, 1, 2, 4, 0, 0, false, id(1), id(2), id(3),
                                                   1, 1, 1, false, 0, "", nil, "", "", false, "", 0, 0, 0, 0, id(4), true, 1, 0)
            end)");
    }
    void TearDown() override { lua.reset(); }
    uint32_t Play(const std::string& arguments) { return lua->Eval<uint32_t>("Play(" + arguments + ")"); }
    void Delete(uint32_t handle) { lua->Run("Bridge.DeleteElementCombine(" + std::to_string(handle) + ", true)"); }

    // Empty until SetUp has started the engine; TearDown empties it again before the base fixture
    // is destroyed.
    std::optional<TestLua> lua;
};

TEST_F(ElementBridge, AHandleStopsOnlyTheCombineThatItWasIssuedFor) {
    AddTrack(1, eElementType::eSlowMotion);
    const uint32_t first = Play("1");
    ASSERT_EQ(first % 1000, 1u);
    Delete(first);
    // The slot number is the handle modulo 1000. Slot 1 is free again here, so its next handle is
    // larger by exactly 1000, and that difference makes the old handle stale: deleting first once
    // more leaves the new combine alone.
    EXPECT_EQ(Play("1"), first + 1000);
    Delete(first);
    EXPECT_NE(Elements().GetSerial(1), 0u);
    Delete(first + 1000);
    EXPECT_EQ(Elements().GetSerial(1), 0u);

    // Another user of the service takes the slot.
    auto request = Take<ElementCombineLocation>();
    request->_uElementCombineID = 1;
    ASSERT_EQ(engine->CreateElementCombine(std::move(request), true), 1u);
    Delete(first + 1000);
    EXPECT_NE(Elements().GetSerial(1), 0u);

    // A refused request returns to the pool, so the next one is the same record.
    const ElementCombineLocation* const idle = Take<ElementCombineLocation>().get();
    // This test adds no track for element 77. The refusal still yields a nonzero handle, with 0 as
    // its slot part.
    const uint32_t refused = Play("77");
    EXPECT_TRUE(refused != 0 && refused % 1000 == 0);
    EXPECT_EQ(Take<ElementCombineLocation>().get(), idle);
    EXPECT_THAT(lua->ErrorOf("Bridge.DeleteElementCombine(1512, true)"), HasSubstr("not the handle"));
}

TEST_F(ElementBridge, HitsAndEndsReachTheScriptsUnderTheirIds) {
    auto& animation = AddTrack<ANIMATION_ELEMENTDATA>(5, eElementType::eAniamtion, 0, 0.2f);
    animation._uAnim = kAttack;
    animation._nBeAttackTime = 3;
    AddTrack<FLIGHT_LINER_ELEMENTDATA>(5, eElementType::eFly, 0.3f)._eFlightType = eFlightType::ePos2Pos;
    const std::string hero = std::to_string(ReadyDisplay().GetDisplayHandle());
    lua->Flush();
    // Waits until slot 1 is free and then 100 frames more, so that late callbacks are in the
    // flushed list too. The ids text starts with a comma because it extends the argument list;
    // without it the callback ids are 0 and no call may arrive.
    const auto callsOfAPlay = [&](const std::string& ids) {
        Play("5, " + hero + ids);
        FramesUntil([] { return Elements().GetSerial(1) == 0; });
        Frames(100);
        return lua->Flush();
    };
    EXPECT_THAT(callsOfAPlay(""), testing::IsEmpty());
    EXPECT_THAT(callsOfAPlay(", 10"),
                testing::UnorderedElementsAre(
                    "LuaCallBackMgr.CallOnAEventEndDic(1) int0=11",
                    "LuaCallBackMgr.CallOnPlayCombineComDic(1) int0=12 int1=5 uint0=1",
                    "LuaCallBackMgr.CallOnElementBeAttackedDic(1) int0=13 int1=5 int2=1 int3=4 uint0=1 uint1=1",
                    "LuaCallBackMgr.CallOnElementConfigTimeDic(1) int0=14 int1=5 int2=0 int3=7 uint0=1 uint1=1"));

    // The flag makes CanCreateElement turn down a zero second argument: (5, 0, 1) gives false and
    // (5, 1, 0) gives true.
    Definition(5)._subData._bNeedDestHandle = true;
    EXPECT_THAT(lua->Eval<std::vector<bool>>("{Engine.HasElementAnimationInfo(5), Engine.CanCreateElement(5, 0, 1), "
                                             "Engine.CanCreateElement(5, 1, 0), Engine.CanCreateElement(9, 0, 0)}"),
                ElementsAre(true, false, true, true));
    // The attack time of 3 set above comes back as 0.1, which is 3 / 30. Element 9, without a
    // track here, gets -1 instead.
    EXPECT_THAT(lua->Eval<std::vector<float>>("{Engine.GetElementAttackTime(5), Engine.GetElementAttackTime(9), "
                                              "Engine.GetElementAnim(5), Engine.GetElementMinBlankTime(9)}"),
                ElementsAre(testing::FloatEq(0.1f), -1, kAttack, 0));
}

TEST_F(ElementBridge, TheStatisticsListTheElementsOfEachGroup) {
    const auto table = CsvWrapperManager::Inst->GetCsv<ElementLimitConfigCsv>(eAllCSV::eElementInfo);
    for (const int id : {10, 11, 12}) {
        AddTrack(id, eElementType::eSlowMotion);
        Definition(id)._creatNumWeight = 1;
        table->Add(std::make_shared<ELEMENTITEMLIMITDATA>(ELEMENTITEMLIMITDATA{id, "", 9, 4}));
    }
    lua->Run(R"(
        luaBridge.manager.DisplayBridgeManager.SetElementGroupLimit(4, 7)
        luaBridge.manager.DisplayBridgeManager.SetElementItemLimit(12, 0)
        Play(10) Play(10) Play(11) Play(12))");
    // The four plays make the total of 4, but the group shows 3: element 10 twice, written 10_2,
    // and element 11 once. Element 12, with its item limit of 0, leaves an empty place in the
    // list.
    EXPECT_EQ(
        lua->Eval<std::string>("Engine.GetElementUseInfoString()"),
        "元素打印:{ 当前地图元素总数 <color=#00ff00>4</color>: [第4组元素上限7，已显示个数 <color=#00ff00>3</color>"
        "(元素id：<color=#ff0000>10_2</color>,<color=#ff0000>11</color>,,)...]; }");
    lua->Run("Engine.ClearAllElementCombine() luaBridge.manager.DisplayBridgeManager.ClearElementGroupLimit(0)");
    EXPECT_THAT(lua->Eval<std::string>("Engine.GetElementUseInfoString()"),
                HasSubstr("上限2147483647，已显示个数 <color=#00ff00>0</color>(元素id：,,,)"));
}

}  // namespace
