/*
 * Tests how C++ functions, properties and objects are bound to Lua. Global Module objects describe
 * the bindings, and a State shows them to scripts as tables such as test.Calls. Many functions of
 * `calls` hand their argument straight back, so one Lua expression checks the conversion in both
 * directions. The globals `counter`, `seen`, `lamp` and `pick` let a test see from C++ what a
 * script did, and the fixture sets up all but `seen` before each test.
 */
#include "runtime/lua/Module.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <map>

#include "runtime/core/OrderedMap.h"
#include "runtime/lua/State.h"
#include "tests/support/Allocations.h"

namespace runtime::lua {

namespace {

// The values have a gap and go beyond 127, so a conversion through a signed byte or by position
// would show.
enum class Side : uint8_t { Left = 3, Right = 200 };

class Lamp : public Object {
public:
    static void Describe(TypeInfo<Lamp>& type) {
        type.Name("Test.Lamp").Field("power", &Lamp::power).Field("place", &Lamp::place);
    }
    // Returns the new power, not the amount added.
    uint32_t Brighten(uint32_t by) { return power += by; }

    uint32_t power = 1;
    Vec3 place{1, 2, 3};
};
// Has no module of its own: scripts reach Brighten and the fields through what is bound for Lamp,
// while error messages name BigLamp.
class BigLamp : public Lamp {
public:
    static void Describe(TypeInfo<BigLamp>& type) { type.Name("Test.BigLamp").Base<Lamp>(); }
};
// Unrelated to Lamp, so that a lamp can be passed where it does not fit.
class Stone : public Object {};

// Held by shared_ptr instead of being destroyed by hand like a Lamp, so either side can keep it
// alive.
class Pick : public Shared {
public:
    static void Describe(TypeInfo<Pick>& type) { type.Name("Test.Pick").Field("handle", &Pick::handle); }
    const Type& ExactType() const override { return TypeOf<Pick>(); }
    int Twice() const { return 2 * handle; }

    uint32_t handle = 7;
};

int alive = 0;
// Counts its living instances, which shows whether a C++ local was destroyed when its function
// ended in an error.
struct Tracked {
    Tracked() { ++alive; }
    ~Tracked() { --alive; }
};

int counter = 5;
const float kLimit = 2.5f;
std::string seen;
Lamp* lamp = nullptr;
std::shared_ptr<Pick> pick;

// The base stands behind the module that uses it on purpose.
const Module derived = Module("test.Derived").Base("test.Base").Function("Own", [] { return 1; });
// Properties are bound by address or by a pair of functions, so they always show the C++
// variable's present value. `kLimit` is const and therefore has no setter. "double" keeps no value
// of its own: it reads twice the counter, and writing 6 sets the counter to 3.
const Module base = Module("test.Base")
                        .Function("Own", [] { return 2; })
                        .Function("Inherited", [] { return 3; })
                        .Property("counter", &counter)
                        .Property("limit", &kLimit)
                        .Property(
                            "double", [] { return counter * 2; }, [](int value) { counter = value / 2; })
                        .Constant("kind", 14);

// One function for each kind of parameter or result. The overloads of Report differ only in their
// parameters and leave the chosen one's name in `seen`.
const Module calls =
    Module("test.Calls")
        .Function("Bool", [](bool value) { return !value; })
        .Function("Int", [](int32_t value) { return value; })
        .Function("UInt", [](uint32_t value) { return value; })
        .Function("Int64", [](int64_t value) { return value; })
        .Function("UInt64", [](uint64_t value) { return value; })
        .Function("Float", [](float value) { return value; })
        .Function("Text", [](const std::string& value) { return value; })
        .Function("View", [](std::string_view value) { return static_cast<int>(value.size()); })
        .Function("Bytes", [](std::vector<uint8_t> value) { return value; })
        .Function("Side", [](Side side) { return side; })
        .Function("Nothing", [] {})
        .Function("Half", [](int a, std::optional<int> b) { return int64_t{a} + b.value_or(100); })
        .Function("MaybeText", [](bool some) { return some ? std::optional<std::string>("yes") : std::nullopt; })
        .Function("Sum",
                  [](const std::vector<int>& list) {
                      // A wider sum than the elements, so adding up large ints does not overflow
                      // at 32 bits.
                      int64_t sum = 0;
                      for (int value : list) {
                          sum += value;
                      }
                      return sum;
                  })
        .Function("Split",
                  [] {
                      return std::vector<std::string>{"a", "b", "c"};
                  })
        .Function("Nested", [](std::vector<std::vector<float>> list) { return list; })
        .Function("Map", [](std::map<int, std::string> map) { return map; })
        .Function("Ordered", [](OrderedMap<std::string, int> map) { return map; })
        .Function("Shared",
                  [] {
                      // Packed, the list reaches Lua as one value that is read in place, not as a
                      // table like the result of Split.
                      return Value::Pack(std::vector<int>{10, 20});
                  })
        .Function("Box",
                  [] {
                      return Value::Pack(Bounds{{}, {1, 2, 3}});
                  })
        .Function("Value", [](Value value) { return value; })
        .Function("Kind", [](const Value& value) { return value.Kind().Name(); })
        .Function("Color", [](Color color) { return color; })
        .Function("Four", [](std::array<float, 4> values) { return values[3]; })
        .Function("Move", [](Vec3& place, float by) { place.x += by; })
        .Function("Area", [](Rect rect) { return rect.width * rect.height; })
        .Function("Pose",
                  [] {
                      return Quat{0, 0, 0, 1};
                  })
        .Function("Report", [](int) { seen = "number"; })
        .Function("Report", [](const std::string&) { seen = "text"; })
        .Function("Report", [](int, int) { seen = "two"; })
        .Function("Report", [](Vec3) { seen = "vector"; })
        .Function("Report", [](Lamp*) { seen = "lamp"; })
        .Function("Fail",
                  [](int) {
                      // Stands before the throw, so that its destructor has to run on the way out.
                      const Tracked tracked;
                      throw ArgumentError("the lamp is broken");
                  })
        .Function("Lamp", [] { return lamp; })
        .Function("LampRef", [](Ref<Lamp> value) { return value; })
        .Function("Stone", [](Stone*) {})
        .Function("Power", [](const Lamp& value) { return value.power; })
        .Function("IsNone", [](const Lamp* value) { return value == nullptr; })
        .Function("Pick", [] { return pick; })
        .Function("SamePick", [](std::shared_ptr<Pick> value) { return value == pick; });
const Module lamps = Module("test.Lamp").Class<Lamp>().Function("Brighten", &Lamp::Brighten);
const Module picks = Module("test.Pick").Class<Pick>().Function("Twice", &Pick::Twice);

class LuaModule : public testing::Test {
protected:
    LuaModule() {
        counter = 5;
        // A BigLamp behind a Lamp pointer, so the bindings have to find the exact type at run
        // time.
        lamp = Make<BigLamp>();
        lamp->SetName("desk");
        pick = std::make_shared<Pick>();
        // Short names for the scripts below. They are Lua globals and last as long as this test's
        // state.
        state.Run("C, B, D = test.Calls, test.Base, test.Derived", "start");
    }
    ~LuaModule() override {
        // Runs before the member `state` is destroyed, so the state closes after its lamp and pick
        // were given up on the C++ side. The exchange leaves no old pointer in the global for the
        // next test.
        Destroy(std::exchange(lamp, nullptr));
        pick.reset();
    }

    // Reports a failure together with the expression and goes on, so one wrong line does not hide
    // the others.
    void True(std::string_view expression) {
        try {
            state.Run("assert(" + std::string(expression) + ")", "test");
        } catch (const LuaError& error) {
            ADD_FAILURE() << expression << "\n" << error.what();
        }
    }
    // Gives the message of the error, or an empty text if the code ran through, which then fails
    // the caller's search for a substring.
    std::string ErrorOf(std::string_view code) {
        try {
            state.Run(code, "script");
        } catch (const LuaError& error) {
            return error.what();
        }
        return "";
    }

    State state;
};

TEST_F(LuaModule, ValuesPassWhole) {
    // Numbers lose their fraction toward zero. Whole numbers just out of range wrap, so 4294967295
    // becomes -1 as an int32_t, but 1e300 stops at the nearest limit and NaN becomes 0. The
    // largest uint64_t reads as 2^64, because a double cannot hold 2^64 - 1. A list ends at its
    // first nil, so {1, 2, 3, nil, 5} adds up to 6. Map keys and values convert like arguments: 4
    // becomes '4'.
    for (const char* expression : {
             "C.Bool(true) == false and C.Bool(false) == true",
             "C.Int(-7) == -7 and C.Int(2.9) == 2 and C.Int(-2.9) == -2 and C.Int('12') == 12",
             "C.UInt(4294967295) == 4294967295 and C.UInt(-1) == 4294967295 and C.Int(4294967295) == -1",
             "C.Int(1e300) == 2147483647 and C.Int(-1e300) == -2147483648 and C.Int(0/0) == 0",
             "C.UInt(1e300) == 4294967295 and C.UInt(-1e300) == 0 and C.UInt(0/0) == 0",
             "C.Int64(-9007199254740992) == -9007199254740992 and C.UInt64(2^63) == 2^63 and C.UInt64(1e300) == 2^64",
             "C.Float(0.5) == 0.5 and C.Side(200) == 200",
             "C.Text('a\\0b\\255') == 'a\\0b\\255' and C.View('a\\0b') == 3 and C.Text(12) == '12'",
             "C.Bytes('\\0\\1\\254') == '\\0\\1\\254'",
             "select('#', C.Nothing()) == 0",
             "C.Half(1) == 101 and C.Half(1, nil) == 101 and C.Half(1, 2) == 3 and C.Half(1, 2, 3) == 3",
             "C.MaybeText(true) == 'yes' and C.MaybeText(false) == nil",
             "C.Sum({1, 2, 3, nil, 5}) == 6 and C.Sum({}) == 0 and #C.Split() == 3 and C.Split()[1] == 'a'",
             "C.Nested({{1, 2}, {}, {3}})[3][1] == 3",
             "C.Map({[3] = 'x', [9] = 4})[9] == '4' and C.Ordered({a = 1, [2] = 3})['2'] == 3",
             "C.Value(nil) == nil and C.Value() == nil and C.Value(true) == true and C.Value('a') == 'a'",
             "C.Value(1.5) == 1.5 and C.Value(C) == C and C.Value(print) == print and C.Kind(1) == 'Double'",
             "C.Kind(C.Color({0, 0, 0, 1})) == 'NativeEngine.Color' and C.Value(C.Pose()) == C.Pose()",
         }) {
        True(expression);
    }
}

TEST_F(LuaModule, StructuresOfFloatsAreOneValueEach) {
    // Elements beyond the fourth are ignored, while fewer than four are an error, as checked
    // below.
    True("C.Color({0.5, 0.25, 1, 1, 9}).g == 0.25 and C.Four({1, 2, 3, 4}) == 4");
    True("C.Area(NativeEngine.Rect.New(1, 2, 3, 4)) == 12 and NativeEngine.Rect.New(1, 2, 3, 4).height == 4");
    True("NativeEngine.Vec2.New(1, 2) == NativeEngine.Vec2.New(1, 2)");
    True("NativeEngine.Vec2.New(1, 2) ~= NativeEngine.Vec2.New(1, 3)");
    // `w = v` copies only the reference, so the call and the later write show in both: x is 1 + 10
    // = 11 and z is 5.
    state.Run("v = NativeEngine.Vec3.New(1, 2, 3); w = v; C.Move(v, 10); v.z = 5", "test");
    True("w.x == 11 and w.y == 2 and w.z == 5");
    // Move changes its argument, so it insists on a real Vec3; Report, which takes one by value,
    // accepts a table.
    EXPECT_THAT(ErrorOf("C.Move({1, 2, 3}, 1)"),
                testing::HasSubstr("#1 to 'test.Calls.Move' (Vec3 expected, got table)"));
    EXPECT_THAT(ErrorOf("C.Color({1, 2, 3})"), testing::HasSubstr("4 elements expected, got 3"));
    EXPECT_THAT(ErrorOf("return v.q"), testing::HasSubstr("script:1: a Vec3 has no field 'q'"));
}

TEST_F(LuaModule, WrongArgumentsAreNamedBeforeTheCall) {
    // Arguments are checked from the left, so the first wrong one is named. The object before the
    // colon counts as #1, as the call of Brighten with 3 shows. The last case passes the check and
    // throws inside the function, and its message gets the script position as well.
    const std::pair<const char*, const char*> cases[] = {
        {"C.Half('x', 1)", "script:1: bad argument #1 to 'test.Calls.Half' (number expected, got string)"},
        {"C.Half(1, {})", "bad argument #2 to 'test.Calls.Half' (number expected, got table)"},
        {"C.Half({}, {})", "bad argument #1"},
        {"C.Int()", "(number expected, got no value)"},
        {"C.Text(nil)", "(string expected, got nil)"},
        {"C.Bool(1)", "(boolean expected, got number)"},
        {"C.Sum(5)", "(table expected, got number)"},
        {"C.Sum({1, 'x'})", "(number expected, got string)"},
        {"C.Power(nil)", "(object expected, got nil)"},
        {"C.Power(io.stdout)", "(Lamp expected, got userdata)"},
        {"C.Stone(C.Lamp())", "(object expected, got BigLamp)"},
        {"test.Lamp.Brighten(3, 4)", "bad argument #1 to 'test.Lamp.Brighten'"},
        {"C.Fail(1)", "script:1: the lamp is broken"},
    };
    for (const auto& [code, text] : cases) {
        EXPECT_THAT(ErrorOf(code), testing::HasSubstr(text)) << code;
    }
    // Also proves that the exception from Fail unwound the C++ frame before it became a Lua error.
    EXPECT_EQ(alive, 0);
}

TEST_F(LuaModule, TheBestMatchOfAnOverloadIsCalled) {
    // Int accepts '12' and Text accepts 12, so both fit either overload; the exact type has to win
    // over a conversion. The number of arguments decides between "number" and "two".
    const std::pair<const char*, const char*> cases[] = {
        {"C.Report(1)", "number"},         {"C.Report('1')", "text"},
        {"C.Report(1, 2)", "two"},         {"C.Report(NativeEngine.Vec3.New(0, 0, 0))", "vector"},
        {"C.Report({1, 2, 3})", "vector"}, {"C.Report(C.Lamp())", "lamp"},
    };
    for (const auto& [code, wanted] : cases) {
        state.Run(code, "test");
        EXPECT_EQ(seen, wanted) << code;
    }
}

TEST_F(LuaModule, CallsOfNumbersAndObjectsAllocateNothing) {
    // The vector and the lamp are made once outside the loop, because creating them is not what is
    // measured. Brighten adds the lamp's own power, so it doubles each time and wraps to 0 after
    // 32 steps, which is well defined for uint32_t.
    state.Run(R"(
        local place, lamp = NativeEngine.Vec3.New(1, 2, 3), C.Lamp()
        function work()
            for i = 1, 100 do
                C.Move(place, C.Int(i))
                lamp:Brighten(C.Power(lamp))
                B.counter = B.counter + 1
            end
        end)",
              "test");
    const Reference work = state.Global("work");
    // The first call is a warm-up; only the second is counted.
    work.Call();
    const Allocations allocations;
    work.Call();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(LuaModule, BasesPropertiesAndConstants) {
    // A function of the derived module hides the one of the same name in its base, and everything
    // else is looked up there.
    True("D.Own() == 1 and D.Inherited() == 3 and B.Own() == 2 and D.kind == 14 and D.counter == 5");
    True("require('test.Derived') == D and D.missing == nil");
    // `counter` is a property, so the write goes to the C++ variable, even through the derived
    // module. `other` is unknown and simply stays in the module's table.
    state.Run("D.counter = 8; D.other = 'kept'", "test");
    EXPECT_EQ(counter, 8);
    True("B.double == 16 and D.other == 'kept' and D.limit == 2.5");
    state.Run("B.double = 6", "test");
    // The setter halves: 6 / 2 = 3.
    EXPECT_EQ(counter, 3);
    // The message names the module that defines the property, not the one it was reached through.
    EXPECT_THAT(ErrorOf("D.limit = 1"), testing::HasSubstr("test.Base.limit is read-only"));
    EXPECT_THAT(ErrorOf("D.counter = 'x'"), testing::HasSubstr("'test.Base.counter' (number expected, got string)"));

    state.Run("D.Own = nil", "test");
    // Binding again restores the removed function in the same table, so a reference like D stays
    // good. The counter keeps its 3, since it lives in C++.
    Module::BindAll(state.Raw());
    True("D.Own() == 1 and test.Derived == D and D.counter == 3");
}

TEST_F(LuaModule, ObjectsKeepTheirIdentityAndEndCleanly) {
    // The lamp is also a table key, which works only if later calls return the very same Lua
    // value.
    state.Run("lamp = C.Lamp(); byLamp = {[lamp] = 'found'}", "test");
    state.Collect();
    True("C.Lamp() == lamp and C.LampRef(lamp) == lamp and byLamp[C.Lamp()] == 'found'");
    True("lamp:Brighten(4) == 5 and lamp.power == 5 and C.Power(lamp) == 5 and lamp.place.y == 2");
    state.Run("lamp.power = 9", "test");
    EXPECT_EQ(lamp->power, 9u);
    EXPECT_THAT(ErrorOf("return lamp.colour"), testing::HasSubstr("A BigLamp has no field 'colour'"));

    Destroy(lamp);
    // The script still holds its value for the lamp, but from here on it stands for nothing: it
    // passes as null where a pointer is allowed, and raises an error where a lamp is needed.
    ObjectTable::Collect();
    True("C.IsNone(lamp) and C.LampRef(lamp) == nil and C.Lamp() == nil");
    EXPECT_THAT(ErrorOf("C.Power(lamp)"), testing::HasSubstr("the object was destroyed"));
    EXPECT_THAT(ErrorOf("return lamp.power"), testing::HasSubstr("This BigLamp was destroyed"));
    EXPECT_THAT(ErrorOf("lamp:Brighten(1)"), testing::HasSubstr("the object was destroyed"));
}

TEST_F(LuaModule, SharedObjectsLiveAsLongAsEitherSideHoldsThem) {
    state.Run("pick = C.Pick()", "test");
    True("C.SamePick(pick) and C.Pick() == pick and pick.handle == 7 and pick:Twice() == 14");
    // The largest uint32_t fits a double exactly, so it must not come back changed.
    state.Run("pick.handle = 4294967295", "test");
    EXPECT_EQ(pick->handle, 4294967295u);
    // Watches without owning, so it tells when the last holder is gone.
    const std::weak_ptr<Pick> watch = pick;
    pick.reset();
    // Lua's global is now the only holder, and a collection must not free what it still reaches.
    state.Collect();
    EXPECT_FALSE(watch.expired());
    state.Run("pick = nil", "test");
    state.Collect();
    EXPECT_TRUE(watch.expired());
}

TEST_F(LuaModule, PackedListsAndRecordsAreReadInPlace) {
    state.Run("list = C.Shared(); box = C.Box()", "test");
    True("box.extents.y == 2 and box.center == NativeEngine.Vec3.New(0, 0, 0) and C.Value(box).extents.y == 2");
    EXPECT_THAT(ErrorOf("box.center = list"), testing::HasSubstr("read-only"));
    // Packed lists count from 0 and check their bounds, unlike Lua tables, which start at 1 and
    // answer nil. Sum takes one as readily as a table.
    True("list.Count == 2 and list[0] == 10 and list[1] == 20 and C.Sum(list) == 30");
    EXPECT_THAT(ErrorOf("return list[2]"), testing::HasSubstr("Index 2 in a list of 2"));
    EXPECT_THAT(ErrorOf("return list[-1]"), testing::HasSubstr("Index -1"));
}

TEST_F(LuaModule, AnythingMayBePassedToAnything) {
    // What a call answers is passed on to later calls.
    state.Run(R"(
        math.randomseed(5)
        local functions = {}
        for _, module in ipairs({test.Calls, test.Lamp, test.Pick, NativeEngine.Vec3, NativeEngine.Rect}) do
            for _, f in pairs(module) do functions[#functions + 1] = f end
        end
        function Round()
            local values = {1, -1e300, 0/0, '12', 'a\0b', {1, {2, 'x'}}, {a = 1, [2.5] = {}}, print, io.stdout, true,
                            newproxy(), coroutine.create(print), setmetatable({}, {__index = error}), C.Lamp(), C.Pick()}
            local count = #values + 1
            local function any() return values[math.random(count)] end
            for i = 1, 20000 do
                local ok, answer = pcall(functions[math.random(#functions)], any(), any(), any(), any())
                if ok and math.random(3) == 1 then values[math.random(count)] = answer end
                if i % 100 == 0 then pcall(function() return any()[any()] end) pcall(tostring, any()) end
            end
        end)",
              "fuzz");
    const Reference round = state.Global("Round");
    const auto memory = [&] {
        round.Call();
        state.Collect();
        // Lua frees a userdata with a finalizer only in the cycle after that finalizer ran, so one
        // collection would leave some behind.
        state.Collect();
        return state.MemoryBytes();
    };
    const int64_t before = memory();
    // The later rounds run with C.Lamp() giving nil, and with whatever the scripts find of the
    // destroyed lamp.
    Destroy(std::exchange(lamp, nullptr));
    memory();
    // The first round has filled tables that stay, so growth is measured from there: after two
    // more rounds, less than 64 KiB may have been added.
    EXPECT_LT(memory(), before + 65536);
    EXPECT_EQ(lua_gettop(state.Raw()), 0);
}

}  // namespace

}  // namespace runtime::lua
