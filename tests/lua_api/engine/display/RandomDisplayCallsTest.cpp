/*
 * Feeds weighted random calls to the display, engine, photo stage and anchor bridges and checks
 * that the engine stays consistent and returns to its starting state. Run builds a fresh script
 * state, alternates bursts of Lua calls with single frames, and calls CheckWorld after each burst.
 * It ends with CleanUp, after which Census counts live objects and resource references. A short
 * run comes before the first census, so objects that are made once are already there, and the long
 * run has to end with the same counts.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <map>
#include <random>
#include <string>

#include "data/shader/ShaderIds.h"
#include "objects/equipment/EquipData.h"
#include "objects/equipment/MergeRecords.h"
#include "objects/tables/VirtualPointCsv.h"
#include "runtime/core/Types.h"
#include "tests/lua_api/engine/display/DisplayBridgeFixture.h"

namespace luaBridge {
namespace {

/// Defines RandomCalls(count), which the callbacks of the displays call too, and CleanUp(). Handles are drawn from a
/// small range, so that they are often stale or reused.
constexpr const char* kRandomCalls = R"lua(
    local P, A = luaBridge.manager.PhotoBridgeManager, luaBridge.manager.EmptyDisplayObjectBridge
    local DISPLAYS, ANCHORS, STAGES = 14, 3, 2

    local function OneOf(...)
        local values = {...}
        return function() return values[math.random(#values)] end
    end
    local function Upto(highest)
        return function() return math.random(0, highest) end
    end
    local function Fixed(value)
        return function() return value end
    end
    local handle, anchor, stage, place = Upto(DISPLAYS), Upto(ANCHORS), Upto(STAGES), Upto(2)
    local flag, number = OneOf(true, false), OneOf(0, 0.05, 0.5, 1, 3, -2, 40)
    local displayID, event = OneOf(1, 1, 2, 3, 10, 10, 11, 99), OneOf(0, 1, 2, 3, 4, 10, 200, -1)
    local bone, part = OneOf(6, 6, 7, 15, 15, 3, 11, 16, 23, -1), OneOf(17, 17, 18, 19, 21, 22, 6)
    local name = OneOf("suit", "suit", "figure", "sword", "spark", "unknown", "0")
    local world, color, zero = OneOf(0, 0, 0, 3, 5), Fixed({1, 0, 0, 1}), Fixed(0)
    local function path() return {{number(), 0, number()}, {number(), 0, number()}} end
    local function Create(...)
        return E.DisplayObjectQzNums() < DISPLAYS and D.CreateDisplayObject(...)
    end
    local function CreateAnchor(...)
        return not E.GetEmptyDisplayObject(ANCHORS) and E.CreateEmptyDisplayObject(...)
    end

    -- Each entry is a weight, a function and the sources of its arguments.
    local calls = {}
    for _, entry in ipairs{
        {12, Create, displayID, number, number, number, number, flag, flag, zero, zero, zero, zero, world, flag},
        {4, D.DeleteDisplayObject, handle},
        {2, D.SetShow, handle, flag},
        {1, E.ForceShowDisplay, handle},
        {1, E.SetVIPObject, handle},
        {1, D.SetLayer, handle, Upto(20)},
        {1, D.SetPos, handle, number, number},
        {1, D.SetPosXYZ, handle, number, number, number},
        {1, D.SetSize, handle, number},
        {1, D.RotateTo, handle, number, number, number, number},
        {1, D.StopMove, handle},
        {1, D.SetMoveSpeed, handle, number},
        {3, E.GotoPath, handle, path, Fixed(500), number},
        {2, E.Go, handle, number, number, number, number, number},
        {2, D.PlayAnim, handle, event, number, flag},
        {1, D.SetRootAnimClip, handle, event},
        {1, D.SetAnimationRate, handle, number},
        {1, D.SetAnimationPercent, handle, event, number},
        {1, D.GetAnimLifeTime, handle, event},
        {1, D.SetUseAnimationEventTree, handle, flag, OneOf(1, 1, 0, 7, -1)},
        {4, D.PassEvent, handle, event, zero, number, zero, number},
        {2, D.PassEventToBone, handle, bone, event, zero, zero},
        {1, D.ReSetEvent, handle, number},
        {5, D.AttachByInfo, handle, bone, name, OneOf(false, false, false, true), number, flag, zero, number, zero, flag},
        {3, D.DetachObject, handle, bone, name},
        {1, D.SetAttachVisible, handle, bone, name, flag},
        {1, D.SetAttachObjectColor, handle, bone, name, number, number, number},
        {5, D.AddRefObject, handle, handle, bone, flag},
        {4, D.RemoveRefObject, handle, handle},
        {6, D.ChangeEquipment, handle, name, part, flag},
        {2, D.RemoveEquipment, handle, part},
        {1, D.ChangeDisplayMaterial, handle, part, name},
        {1, D.SetVecColor, handle, number, number, number},
        {1, D.ForceSetAlpha, handle, number},
        {1, D.SetCastOutline, handle, flag, color, color, number},
        {1, D.SetCastShadow, handle, flag},
        {1, D.SetPhotoShadowHeight, handle, number},
        {1, D.GetPickResult, Upto(960), Upto(540), zero},
        {1, E.SetGameQuality, Upto(2)},
        {2, CreateAnchor, world, color, color, number},
        {1, E.DeleteEmptyDisplayObject, anchor},
        {2, A.AttachObject, anchor, name, zero, zero, zero, zero, zero, zero, number},
        {1, A.DetachObject, anchor, name},
        {1, A.AttachDisplayObject, anchor, displayID, zero, zero, zero, zero, zero, zero, number},
        {1, A.RemoveAttachedDisplayObject, anchor},
        {2, P.ActiveStage, stage},
        {1, P.DeactiveStage, stage, zero, zero},
        {3, P.SetDisplayObject, stage, handle, place},
        {1, P.SetEmptyDisplayObject, stage, anchor, place},
        {1, P.ResetDisplay, stage, place},
        {1, P.SetDirection, stage, place, number},
    } do
        for _ = 1, entry[1] do table.insert(calls, entry) end
    end

    unexpected = {}
    function RandomCalls(count)
        for _ = 1, count do
            local entry, arguments = calls[math.random(#calls)], {}
            for i = 3, #entry do arguments[i - 2] = entry[i]() end
            local succeeded, message = pcall(entry[2], unpack(arguments))
            if not succeeded and not message:find("No display has the handle") then
                table.insert(unexpected, message)
            end
        end
    end

    local function CallInside() RandomCalls(2) end
    LuaCallBackMgr.CallOnInitedDisplayObjectDic = CallInside
    LuaCallBackMgr.CallOnAEventEndDic = CallInside
    LuaCallBackMgr.CallOnMoveEndDicWithOutDelay = function()
        D.DeleteDisplayObject(math.random(4) == 1 and handle() or 0)
        CallInside()
    end

    function CleanUp()
        RandomCalls = function() end
        E.SetGameQuality(2)  -- The lower levels keep a node for the ground shadows.
        -- The cameras of the stages are kept, so every run must end with all of them.
        for id = 0, STAGES do P.ActiveStage(id) end
        for id = 0, STAGES do P.DeactiveStage(id, 0, 0) end
        for id = 1, 127 do E.DeleteEmptyDisplayObject(id) end
        for id = 1, 2047 do D.DeleteDisplayObject(id) end
    end
)lua";

/// The parameter says whether equipment is merged.
class RandomDisplayCallsTest : public DisplayBridgeFixture, public testing::WithParamInterface<bool> {
protected:
    RandomDisplayCallsTest() {
        using namespace LightQz;
        // The table has stages 0 and 1 with two places each, while the script draws both numbers
        // from 0 to 2, so a 2 asks for a stage or a place without an entry.
        const std::string places = "0_0_0_0_0_0_1|1_0_0_0_0_0_0";
        catalogue.AddTable("photostage", "isiibsssss",
                           {{"0", "left", "32", "32", "1", "", "", places, "", ""},
                            {"1", "right", "32", "32", "0", "", "", places, "", ""}});
        catalogue.rows.push_back({.id = kMissingModel, .name = "gone", .type = "model"});
        Start();
        GlobalConfig::s_UseCombineEquipment = GetParam();
        // The three ids share one shader, so a lookup by any of them finds an entry.
        for (const int32_t id : {kOpaqueShader, static_cast<int32_t>(ShaderIds::SHADER_MERGE_PLAYER),
                                 static_cast<int32_t>(ShaderIds::SHADER_PLAYER_COMBINE_TEXTRUE)}) {
            ShaderManager::Inst->m_mats[id] = runtime::Shader::FindOrStandIn(CustomMatDataSet::s_strShaderName);
        }

        // Display 10 has all that a row can ask for, and the file of display 11 is missing from the package.
        DISPLAYCONFIG& dressed = AddDisplayRow(10, kFigure);
        dressed._nAnimTree = 1;
        dressed._bNeedShadow = true;
        dressed._strBody = "suit";
        dressed._idxBody = kSuit;
        dressed.MakeShow(eBoneName::eWeapon_r, "AID" + std::to_string(kSword) + "|DFTSYN");
        auto points = std::make_shared<VIRTUALPOINT>();
        points->uID = 10;
        points->FromString(VIRTUALPOINT::BoneName2Index(eBoneName::eRide_link), "0_1_0_0_0_0_3");
        CsvWrapperManager::Inst->GetCsv<VirtualPointCsv>(eAllCSV::eVirtualPoint)->Add(points);
        AddDisplayRow(11, kMissingModel);
    }

    // An unset variable gives the fallback. Text that is no number becomes 0 in atoi, so
    // RANDOM_CALLS=abc skips the loop in Run and goes straight to CleanUp.
    static int Setting(const char* name, int fallback) {
        const char* text = std::getenv(name);
        return text != nullptr ? std::atoi(text) : fallback;
    }

    // The seed starts the C++ generator, which in turn seeds the one in Lua, so a failing sequence
    // can be tried again with its seed. At least `calls` random calls are made unless a check
    // fails first, and the cleaning up follows in either case.
    void Run(int calls, int seed) {
        std::mt19937 random(seed);
        // A new Lua state knows neither RandomCalls nor a seed, so both are given again.
        // StartScripts replaces the Lua state and does not restart the engine.
        const auto startScripts = [&] {
            StartScripts();
            lua->Run("math.randomseed(" + std::to_string(random() % 1000000) + ")");
            // In the script an entry appears in `calls` as often as its weight says, so creating a
            // display is drawn twelve times as often as StopMove. Create does nothing while 14
            // displays exist, which bounds the load.
            lua->Run(kRandomCalls);
        };
        startScripts();
        while (calls > 0 && !HasFailure()) {
            // A burst has 1 to 12 calls and the last may overshoot: with 3 left and a burst of 12
            // the loop ends at -9. Calls made inside callbacks are not counted.
            const int burst = 1 + static_cast<int>(random() % 12);
            calls -= burst;
            // No frame is requested within a burst, so a display may be created, changed and
            // deleted before the engine has updated it.
            lua->Run("RandomCalls(" + std::to_string(burst) + ")");
            Frames(1, random() % 8 == 0 ? 0.1 : 0.02);
            lua->Flush();
            // This check comes before a possible restart, because the list `unexpected` goes away
            // with the old Lua state.
            CheckWorld();
            // With 6.5 calls in an average burst, 4000 calls make about 615 rounds: roughly one
            // restart and six emptied caches.
            if (random() % 500 == 0) {
                startScripts();
            } else if (random() % 100 == 0) {
                EmptyCaches();  // so that loads are under way again
            }
        }
        // CleanUp first turns RandomCalls into an empty function, since callbacks that arrive
        // during the deletions call it by its global name and could create new displays. The next
        // Run defines it again.
        lua->Run("CleanUp()");
        FramesUntil([] { return Registry().WaitingDisplayNums() == 0; });
        CheckWorld();
    }

    // Looks for three kinds of damage: Lua errors other than the one for a handle without a
    // display, exceptions in the log, and displays whose node or count is wrong.
    void CheckWorld() {
        EXPECT_THAT(lua->Eval<std::vector<std::string>>("unexpected"), testing::IsEmpty());
        // Other levels are let through, because random arguments give plenty of reason for
        // messages. Clearing the log afterwards means that the next check sees new lines.
        for (const runtime::LogLine& line : log.Lines()) {
            EXPECT_NE(line.level, runtime::LogLevel::Exception) << line.text;
        }
        log.Clear();
        // Counts afresh what the engine keeps as a running total: displays that are visible and
        // shown, not bound, and in the true world. Hiding, binding or deleting one without
        // adjusting the total would show here.
        int32_t counted = 0;
        Registry().ForEachDisplay([&counted](const LightQz::DisplayObjectQz& display) {
            EXPECT_TRUE(!display.IsInited() || display.GetNode() != nullptr) << "A body has lost its node.";
            counted += display.IsVisibleAndShow() && !display.m_bBindDisplay &&
                       display.worldType() == LightQz::eWorldType::eTrueWorld;
        });
        EXPECT_EQ(LightQz::ObjectSingleton::s_ShieldStrategyCount, counted);
    }

    static void EmptyCaches() {
        Registry().OnLowMemoryCallback();
        Registry().EquipCache().ReleaseAllResource();
        LightQz::ResourceSingleton::UnLoadUnRefResource();
    }

    /// Lets the cache time pass, and counts the nodes by name, other runtime objects by type, and the references to
    /// each resource.
    static std::map<std::string, int> Census() {
        // Four rounds of five frames at 0.1 s pass two seconds, and each round can free one more
        // level of a chain of resources.
        for (int round = 0; round < 4; ++round) {  // A resource releases those that it depends on.
            EmptyCaches();
            runtime::UnloadUnusedAssets();
            Frames(5, 0.1);
        }
        std::map<std::string, int> counts;
        // Empty slots and objects that are no longer alive are skipped. Nodes are counted by name,
        // so a mismatch points to what was left over.
        for (const runtime::Object* object : runtime::ObjectTable::All()) {
            if (object != nullptr && runtime::Object::LifeOf(object).alive) {
                const bool isNode = dynamic_cast<const runtime::Node*>(object) != nullptr;
                ++counts[isNode ? "node " + object->Name() : object->ExactType().Name()];
            }
        }
        for (const int id : {kFigure, kSuit, kSword, kSpark, kFirstClip + kStand, kFirstClip + kRun}) {
            // Getting the resource is paired with unloading it, so the census leaves no reference
            // of its own behind. An id that yields no resource gets no entry, and that too has to
            // match between the two censuses.
            if (const auto resource = Service().GetResource(id)) {
                counts["resource " + std::to_string(id)] = resource->GetRef();
                Service().UnLoadResource(resource);
            }
        }
        return counts;
    }

private:
    static constexpr int kMissingModel = 20000099;

    // Members are destroyed before the base class, so the old setting is back by the time the
    // fixture's destructor stops the engine.
    const runtime::ScopedAssign<bool> merging_{LightQz::GlobalConfig::s_UseCombineEquipment, false};
};

/// The environment variables RANDOM_CALLS and RANDOM_SEED make it a longer or a different run. Pooled records that are
/// not returned show up as leaks when the program ends.
TEST_P(RandomDisplayCallsTest, NothingBreaksAndNothingIsLeftBehind) {
    Run(300, 0);  // It creates what is created once and kept.
    const std::map<std::string, int> before = Census();
    Run(Setting("RANDOM_CALLS", 4000), Setting("RANDOM_SEED", 1));
    // Equality works both ways: a reference too few fails as well as one too many.
    EXPECT_THAT(Census(), testing::ContainerEq(before));
}

// Bool() gives false and true, so both runs are done for each setting, with the same seeds.
INSTANTIATE_TEST_SUITE_P(PlainAndMerged, RandomDisplayCallsTest, testing::Bool());

}  // namespace
}  // namespace luaBridge
