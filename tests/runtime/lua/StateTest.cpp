#include "runtime/lua/State.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "runtime/core/Log.h"
#include "runtime/lua/Module.h"

namespace runtime::lua {

namespace {

using namespace std::string_literals;

using Callback = Delegate<int(int)>;

std::vector<Callback> callbacks;
Reference kept;
State* current = nullptr;

const Module module =
    Module("test.State")
        .Function("Add", [](Callback callback) { callbacks.push_back(std::move(callback)); })
        .Function("Remove", [](const Callback& callback) { return std::erase(callbacks, callback); })
        .Function("Keep", [](Reference value) { kept = std::move(value); })
        .Function("Invoke", [](const Reference& function, int value) { return function.Call<int>(value); })
        .Function("Close", [] { current->Close(); })
        .Function("Mixed", [](const std::vector<Value>& list, std::optional<std::string> text, const Callback&) {
            return std::make_pair(list, text).first;
        });

class LuaState : public testing::Test {
protected:
    LuaState() { current = &state; }
    ~LuaState() override {
        callbacks.clear();
        kept = Reference();
    }
    State state;
};

template <class Action>
std::string ErrorOf(Action action) {
    try {
        action();
    } catch (const Error& error) {
        return error.what();
    }
    return "";
}

TEST_F(LuaState, PrintWritesALineToTheLog) {
    Log::Capture log;
    state.Run("print('a', 1.5, nil, setmetatable({}, {__tostring = function() return 'table' end}))", "test");
    ASSERT_EQ(log.Lines().size(), 1u);
    EXPECT_EQ(log.Lines()[0].text, "a\t1.5\tnil\ttable");
    EXPECT_THROW(state.Run("print(setmetatable({}, {__tostring = function() end}))", "test"), Error);
}

TEST_F(LuaState, ErrorsKeepTheirTextThroughAllLayers) {
    state.Run(R"(
        function Deep(n) if n == 0 then error('the innermost text') end return test.State.Invoke(Deep, n - 1) end
        function Caught() local ok, text = pcall(Deep, 3) return text end)",
              "deep");
    const Reference deep = state.Global("Deep");
    const std::string text = ErrorOf([&] { deep.Call(5); });
    EXPECT_THAT(text, testing::StartsWith("deep:2: the innermost text\nstack traceback:"));
    EXPECT_EQ(text.find("stack traceback"), text.rfind("stack traceback"));
    EXPECT_THAT(state.Global("Caught").Call<std::string>(), testing::HasSubstr("the innermost text"));

    EXPECT_THAT(ErrorOf([&] { deep.Call(100000); }), testing::HasSubstr("call each other too deeply"));
    EXPECT_THAT(ErrorOf([&] { state.Run("error({})", "x"); }), testing::HasSubstr("error object is a table value"));
    EXPECT_THAT(ErrorOf([&] { state.Run("local = 1", "broken"); }), testing::HasSubstr("broken:1:"));
    EXPECT_THAT(ErrorOf([&] { state.Run("local function f() return 1 + f() end f()", "x"); }),
                testing::HasSubstr("stack overflow"));
    EXPECT_EQ(lua_gettop(state.Raw()), 0);
}

TEST_F(LuaState, ReferencesHonourMetatablesAndWriteRaw) {
    state.Run(R"(
        Base = {Inherited = function(a, b) return a .. b end}
        Table = setmetatable({own = 5, flag = false}, {__index = Base, __newindex = function() error('no') end})
        Strict = setmetatable({}, {__index = function(_, key) error('unknown ' .. key) end}))",
              "tables");
    const Reference table = state.Global("Table");
    EXPECT_EQ(table.CallField<std::string>("Inherited", "a", std::string_view("b\0c", 3)), std::string("ab\0c", 4));
    EXPECT_EQ(table.Get<int>("own"), 5);
    EXPECT_EQ(table.Get<bool>("flag"), false);
    EXPECT_EQ(table.Get<int>("none"), std::nullopt);
    EXPECT_EQ(table, state.Global("Table"));
    EXPECT_FALSE(table.Child("Inherited") == table);
    table.Set("added", 7);
    EXPECT_EQ(table.Get<int>("added"), 7);

    EXPECT_THAT(ErrorOf([&] { state.Global("Strict").Child("x"); }), testing::HasSubstr("unknown x"));
    EXPECT_THAT(ErrorOf([&] { table.CallField("Missing"); }), testing::HasSubstr("Missing"));
    EXPECT_THROW(table.CallField("own"), NullReferenceError);
    EXPECT_THROW(table.Child("own").Call(), NullReferenceError);
    EXPECT_THROW(table.Child("own").Get<int>("x"), NullReferenceError);
    EXPECT_THROW(Reference().Call(), NullReferenceError);

    Log::Capture log;
    EXPECT_FALSE(state.Global("Nowhere"));
    EXPECT_TRUE(log.Contains("Nowhere"));
    EXPECT_EQ(lua_gettop(state.Raw()), 0);
}

TEST_F(LuaState, FillWritesRawAndLeavesTheRest) {
    state.Run("T = setmetatable({}, {__newindex = function() error('no') end})", "x");
    const Reference table = state.Global("T");
    const auto sum = [&] { return state.Global("Sum").Call<std::string>(); };
    state.Run("function Sum() local s = '' for i = 0, 5 do s = s .. tostring(T[i]) .. ' ' end return s end", "x");
    table.Fill(std::vector<int>{1, 2, 3, 4, 5}, 5);
    table.Fill(std::vector<uint32_t>{4294967295u, 8}, 2);
    EXPECT_EQ(sum(), "4294967295 8 3 4 5 nil ");
    table.Fill(std::vector<bool>{true, false}, 1, 2);
    table.Fill(std::vector<std::string>{std::string("a\0", 2)}, 1, 5);
    EXPECT_EQ(sum(), "4294967295 8 true 4 5 a\0 "s);
    EXPECT_THROW(table.Fill(std::vector<int>{1}, 2), IndexError);
    Reference().Fill(std::vector<int>(), 0);
    EXPECT_THROW(Reference().Fill(std::vector<int>{1}, 1), NullReferenceError);
    EXPECT_EQ(lua_gettop(state.Raw()), 0);
}

TEST_F(LuaState, CallbacksAreEqualForTheSameFunction) {
    state.Run(R"(
        local S = test.State
        function A(n) return n + 1 end
        function B(n) error('from B') end
        S.Add(A) S.Add(B) S.Add(A) S.Add(nil)
        assert(S.Remove(function() end) == 0 and S.Remove(A) == 2 and S.Remove(nil) == 1)
        S.Add(A))",
              "callbacks");
    ASSERT_EQ(callbacks.size(), 2u);
    EXPECT_EQ(callbacks[1](4), 5);
    EXPECT_THAT(ErrorOf([&] { callbacks[0](4); }), testing::HasSubstr("from B"));

    const Callback outliving = callbacks[1];
    state.Run("test.State.Keep(A)", "x");
    state.Close();
    EXPECT_FALSE(outliving);
    EXPECT_EQ(outliving(4), 0);
    EXPECT_FALSE(kept);
    EXPECT_THROW(kept.Call(), NullReferenceError);
    EXPECT_THROW(state.Run("", ""), ObjectDisposedError);
    state.Close();
}

TEST_F(LuaState, TwoStatesStayApart) {
    State other;
    state.Run("name = 'one'; function Name() return name end test.State.Keep(Name)", "one");
    other.Run("name = 'two'; function Call(f) return f() end", "two");
    EXPECT_EQ(kept.Call<std::string>(), "one");
    EXPECT_EQ(*other.Globals().Get<std::string>("name"), "two");
    EXPECT_THAT(ErrorOf([&] { other.Global("Call").Call(kept); }), testing::HasSubstr("one Lua state"));
    // From the second state into the first and back.
    other.Run("function Back() return test.State.Close() end", "two");
    EXPECT_THAT(ErrorOf([&] { state.Run("test.State.Close()", "x"); }), testing::HasSubstr("within its own call"));
    other.Global("Back").Call();
    EXPECT_FALSE(kept);
}

TEST_F(LuaState, CallsFromCoroutinesRunOnThem) {
    state.Run(R"(
        result = {}
        local co = coroutine.wrap(function()
            local inner = coroutine.running()
            result[1] = test.State.Invoke(function(n) return coroutine.running() == inner and n or -1 end, 5)
            coroutine.yield()
            result[2] = pcall(test.State.Invoke, function() coroutine.yield() end, 1)
        end)
        co() co()
        assert(result[1] == 5 and result[2] == false))",
              "coroutines");
    EXPECT_EQ(lua_gettop(state.Raw()), 0);
}

TEST_F(LuaState, ModulesComeFromTheLoader) {
    state.SetLoader([](std::string_view name) -> std::optional<std::string> {
        if (name == "Core.Broken") {
            return "x = = 1";
        }
        if (name == "Core.Throws") {
            throw IoError("the package is unreadable");
        }
        return name == "Core.Main" ? std::optional<std::string>("return {name = ...}") : std::nullopt;
    });
    state.Run("assert(require('Core.Main').name == 'Core.Main' and require('Core.Main') == require('Core.Main'))", "x");
    EXPECT_THAT(ErrorOf([&] { state.Run("require('Core.Broken')", "x"); }), testing::HasSubstr("Core.Broken:1:"));
    EXPECT_THAT(ErrorOf([&] { state.Run("require('Core.Throws')", "x"); }), testing::HasSubstr("unreadable"));
    EXPECT_THAT(ErrorOf([&] { state.Run("require('Core.None')", "x"); }), testing::HasSubstr("'Core.None' not found"));
    state.OpenJson();
    state.Run("assert(require('cjson').decode('[1,2]')[2] == 2 and require('cjson.safe').decode('{') == nil)", "x");
}

TEST_F(LuaState, TextsMayDifferAnywhere) {
    state.Run(R"(
        local function Measure(first, last)
            local start, texts = os.clock(), {}
            for i = 10001, 20000 do texts[i] = first .. i .. last end
            return os.clock() - start
        end
        local same, last = ('x'):rep(900), ('x'):rep(50)
        assert(Measure(same, last) < 8 * Measure('', same)))",
              "texts");
}

TEST_F(LuaState, MemoryStaysBoundedWhateverCrosses) {
    std::mt19937 random(7);
    const char* values[] = {"nil",
                            "true",
                            "3.5",
                            "-1e300",
                            "0/0",
                            "'12'",
                            "'a\\0b'",
                            "{1,{2,'x'}}",
                            "{a=1,[2.5]=2}",
                            "type",
                            "function(n) return n end",
                            "NativeEngine.Vec3.New(1,2,3)",
                            "test",
                            "io.stdout",
                            "coroutine.create(type)",
                            "setmetatable({}, {__index=error})",
                            "error"};
    const char* functions[] = {"Add", "Remove", "Keep", "Invoke", "Mixed"};
    const auto pick = [&](auto& list) { return std::string(list[random() % std::size(list)]); };
    std::string code = "local S, f = test.State\n";
    for (int i = 0; i < 400; ++i) {
        code += "f = function() return S." + pick(functions) + "(" + pick(values) + "," + pick(values) + "," +
                pick(values) + ") end pcall(f)\n";
    }
    const auto round = [&] {
        for (int i = 0; i < 20; ++i) {
            state.Run(code, "fuzz");
            for (const Callback& callback : std::vector<Callback>(callbacks)) {
                ErrorOf([&] { callback(1); });
            }
            callbacks.clear();
            state.Update();
        }
        kept = Reference();
        state.Collect();
        state.Collect();
        return state.MemoryBytes();
    };
    const int64_t before = round();
    round();
    EXPECT_LT(round(), before + 65536);
    EXPECT_EQ(lua_gettop(state.Raw()), 0);
}

}  // namespace

}  // namespace runtime::lua
