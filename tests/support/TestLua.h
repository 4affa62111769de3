/*
 * Writes Lua sources into one package file, lets the service boot from it, and gives tests short
 * ways to run code and read back what was called. The constructor fills the gaps in the map of
 * modules and writes the package before it boots, since modules are found by the offsets and sizes
 * registered while writing. The recording tables share one list of calls inside the Lua state,
 * which `TakeCalls` and `Flush` empty. The package path, the loader's locations, the key and
 * `LuaSingleton::Inst` are global, so two live objects would overwrite each other's setup.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "host/config/BuildConfig.h"
#include "host/util/CryptoUtils.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"
#include "script/callbacks/CallBackManager.h"
#include "script/calls/CsCallLuaMgr.h"
#include "script/loader/LuaFileUtils.h"
#include "script/state/LuaClassPreload.h"
#include "script/state/LuaSingleton.h"

/// Owns `LuaSingleton::Inst` for one test and boots it, through the real loader, from modules given as strings.
///
/// Every required module that the test does not give defines a recording table: any function can be called on it, and
/// `TakeCalls` lists the calls. Calls of `LuaCallBackMgr` and `SocketManager` also show the columns that were filled:
///     TestLua lua;
///     luaBridge::CallBackManager::CallVoidDelegate(7, {.value0 = 3});
///     EXPECT_THAT(lua.Flush(), ElementsAre("LuaCallBackMgr.CallVoidDelegateList(1) int0=7 int1=3 int2=0"));
/// To give one function a behaviour of its own, define it: `lua.Run("function LoginManager.SendLogin() ... end")`.
class TestLua {
public:
    using Modules = std::map<std::string, std::string>;  // source by dotted name
    // `NotBooted` still writes the package and sets `Inst`, so that a test can prepare more before
    // it calls `Boot` itself.
    enum class Start { Booted, NotBooted };

    explicit TestLua(Modules modules = {}, Start start = Start::Booted) : savedKey_(ZUroz::BuildConfig::publicKey) {
        // The key must be in place before `WritePackage`, which scrambles the sources with it. The
        // destructor puts the saved one back.
        if (savedKey_.empty()) {
            ZUroz::BuildConfig::publicKey = "ab";
        }
        // `try_emplace` leaves existing entries alone, so a source given by the test wins over the
        // defaults here and in the loop.
        modules.try_emplace("LightQz.LuaEngineBridge", kEngineBridge);
        modules.try_emplace("TestLua.Recorder", kRecorder);
        for (const std::string_view name : LightQz::LuaClassPreload::kModules) {
            // The table takes the last part of the module name: "A.B.Foo" gives "Foo =
            // require('TestLua.Recorder').New('Foo')". Without a dot, `rfind` returns npos, and
            // adding 1 wraps to 0, which keeps the whole name.
            const std::string table(name.substr(name.rfind('.') + 1));
            modules.try_emplace(std::string(name), table + " = require('TestLua.Recorder').New('" + table + "')");
        }
        WritePackage(modules);
        LightQz::LuaSingleton::Inst = &service_;
        if (start == Start::Booted) {
            Boot();
        }
    }
    /// For `TestLua lua({{"Name", "source"}})`, which would be ambiguous otherwise.
    explicit TestLua(std::initializer_list<Modules::value_type> modules, Start start = Start::Booted)
        : TestLua(Modules(modules), start) {}
    // The service shuts down first, while the locations, the loader and the key it ran with are
    // still in place. Then the global state is reset for the next test.
    ~TestLua() {
        service_.UnInitSingleton();
        LightQz::LuaFileUtils::ClearLuaLocation(ZUroz::BuildConfig::GetCopyLuaZipPath());
        LightQz::LuaFileUtils::SetInstance(nullptr);
        ZUroz::BuildConfig::publicKey = savedKey_;
    }

    void Boot() {
        service_.ReBoot_Begin();
        service_.ReBoot_End();
    }
    LightQz::LuaSingleton& Service() { return service_; }
    runtime::lua::State& State() { return LightQz::LuaSingleton::RequireState(); }

    void Run(std::string_view code) { State().Run(code, "test"); }
    template <class T>
    T Eval(const std::string& expression) {
        // The value comes back through a global function that each `Eval` defines anew: "1 + 2"
        // becomes "function TestLuaEval() return 1 + 2 end". The expression therefore sees
        // globals, but not the locals of code run earlier.
        Run("function TestLuaEval() return " + expression + " end");
        return State().Global("TestLuaEval").Call<T>();
    }
    /// The message of the error that the code raises, or "" if it raises none.
    std::string ErrorOf(std::string_view code) {
        // Only a `LuaError` is turned into text. Other exceptions pass through to the test.
        try {
            Run(code);
            return "";
        } catch (const runtime::lua::LuaError& error) {
            return error.what();
        }
    }

    /// The calls that were recorded in the current state since the last time, such as "LuaGlobal.SetCSVInited(true)".
    std::vector<std::string> TakeCalls() {
        // `require` gives the module already loaded in this state, so this takes the same list
        // that the recording tables append to.
        return Eval<std::vector<std::string>>("require('TestLua.Recorder').Take()");
    }
    /// Delivers the callback queue and returns `TakeCalls`.
    std::vector<std::string> Flush() {
        luaBridge::CallBackManager::Inst().ExecuteAction();
        return TakeCalls();
    }

private:
    // Appends the sources to one file and registers each as "offset_size". Sources of 10 and 5
    // bytes get "0_10" and "10_5".
    static void WritePackage(const Modules& modules) {
        const std::string path = ZUroz::BuildConfig::GetCopyLuaZipPath();
        LightQz::LuaFileUtils::ClearLuaLocation(path);
        std::vector<uint8_t> file;
        for (const auto& [name, source] : modules) {
            const std::size_t offset = file.size();
            file.insert(file.end(), source.begin(), source.end());
            // Each source is scrambled by itself from its own offset, so it can be read without
            // those before it. Scrambling works in place, so `source.size()` still holds
            // afterwards.
            ZUroz::CryptoUtils::Scramble(std::span(file).subspan(offset), ZUroz::BuildConfig::publicKey);
            LightQz::LuaFileUtils::AddLuaLocation(runtime::text::Replace(name, ".", "/"),
                                                  std::to_string(offset) + "_" + std::to_string(source.size()));
        }
        runtime::Files::WriteWithoutSync(path, file);
    }

    // The three functions do nothing, so calls of them succeed without showing up among the
    // recorded calls.
    static constexpr const char* kEngineBridge = R"(
        local function Nothing() end
        LuaEngineBridge = {BeginAddSingleton = Nothing, EndAddSingleton = Nothing, End = Nothing}
    )";

    // `New` returns a table whose `__index` makes a recording function for a missing key. Reading
    // an unset field thus gives a function, not nil, while a function assigned by a test is found
    // first and is not recorded. Columns are plain tables filled from key 0. `Record` prints each
    // up to its first nil and clears that stretch, so values show with one call only: 3 and 4 at
    // keys 0 and 1 of `int1` appear as "int1=3,4". The columns in `SocketPoolData` are shown by
    // calls of `SocketManager`.
    static constexpr const char* kRecorder = R"lua(
        local calls = {}
        local columns = {LuaCallBackMgr = {}, SocketManager = {}}  -- by the table whose calls show them

        -- Joins the entries from key 0 on.
        local function Join(list, count)
            local texts = {}
            for i = 1, count do texts[i] = tostring(list[i - 1]) end
            return table.concat(texts, ',')
        end

        local function Show(value)
            if type(value) == 'userdata' then
                local isList, count = pcall(function() return value.Count end)
                if isList then return '[' .. Join(value, count) .. ']' end
            end
            return tostring(value)
        end

        local function Record(tableName, functionName, ...)
            local arguments = {}
            for i = 1, select('#', ...) do arguments[i] = Show((select(i, ...))) end
            local text = tableName .. '.' .. functionName .. '(' .. table.concat(arguments, ', ') .. ')'
            for _, column in ipairs(columns[tableName] or {}) do
                local count = 0
                while column.values[count] ~= nil do count = count + 1 end
                if count > 0 then text = text .. ' ' .. column.name .. '=' .. Join(column.values, count) end
                for i = 0, count - 1 do column.values[i] = nil end
            end
            calls[#calls + 1] = text
        end

        local function NewColumn(shownBy, name)
            table.insert(columns[shownBy], {name = name, values = {}})
            return columns[shownBy][#columns[shownBy]].values
        end

        local function New(name)
            local object = {}
            if name == 'LuaCallBackMgr' then
                for _, kind in ipairs{'int', 'uint', 'string', 'float', 'bool'} do
                    for i = 0, kind == 'int' and 5 or 4 do
                        object['CallOnTouchDic_' .. kind .. 'Buffer' .. i] = NewColumn(name, kind .. i)
                    end
                end
            elseif name == 'SocketPoolData' then
                for _, kind in ipairs{'Int', 'String', 'Float', 'UInt'} do
                    object['pool' .. kind .. 'List'] = NewColumn('SocketManager', kind:lower() .. 's')
                end
            elseif name == 'CallTimer' then
                object.SingletonUpdate = function() end  -- called every frame, so it is not recorded
            end
            return setmetatable(object, {__index = function(_, key)
                return function(...) Record(name, key, ...) end
            end})
        end

        local function Take()
            local taken = calls
            calls = {}
            return taken
        end

        return {New = New, Take = Take}
    )lua";

    std::string savedKey_;
    // `LuaSingleton::Inst` holds the address of this member, so the object must stay where it was
    // constructed.
    LightQz::LuaSingleton service_;
};
