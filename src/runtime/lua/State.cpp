#include "runtime/lua/State.h"

#include "runtime/core/Log.h"
#include "runtime/lua/Function.h"
#include "runtime/lua/Module.h"
#include "runtime/lua/World.h"

extern "C" {
int luaopen_cjson(lua_State* state);
int luaopen_cjson_safe(lua_State* state);

/// Replaces a function that LuaJIT calls when it is loaded. Its own version selects a hash that skips most of the
/// second half of long texts, so some thousand messages that differ only there would take seconds.
void str_hash_init_sse42() {}
}

namespace runtime::lua {

namespace {

/// Adds the traceback to an error, once: an error that comes from a deeper call has it already.
int AddTraceback(lua_State* state) {
    constexpr const char* kMark = "\nstack traceback:";
    if (lua_isstring(state, 1) == 0) {
        if (luaL_callmeta(state, 1, "__tostring") == 0 || lua_isstring(state, -1) == 0) {
            lua_pushfstring(state, "(error object is a %s value)", luaL_typename(state, 1));
        }
        lua_replace(state, 1);
    }
    const char* text = lua_tostring(state, 1);
    if (std::string_view(text).find(kMark) == std::string_view::npos) {
        luaL_traceback(state, state, text, 1);
    } else {
        lua_settop(state, 1);
    }
    return 1;
}

int GetField(lua_State* state) {
    lua_gettable(state, 1);
    return 1;
}

/// What `require` calls to find a module.
int Load(lua_State* state) {
    return detail::Protected(state, nullptr, [](detail::Frame& frame) {
        const std::string_view name = detail::ReadText(frame.state, 1);
        const detail::World& world = detail::World::Of(frame.state);
        const std::optional<std::string> text = world.loader ? world.loader(name) : std::nullopt;
        if (!text) {
            Push(frame.state, world.searched ? world.searched(name) : "\n\tno such module in the client's packages");
            return 1;
        }
        const std::string chunk = "@" + std::string(name);
        if (luaL_loadbuffer(frame.state, text->data(), text->size(), chunk.c_str()) != 0) {
            throw LuaError(std::string(detail::ReadText(frame.state, lua_gettop(frame.state))));
        }
        return 1;
    });
}

/// `print`, which writes a line to the log.
int Print(lua_State* state) {
    const int count = lua_gettop(state);
    luaL_Buffer line;
    luaL_buffinit(state, &line);
    for (int i = 1; i <= count; ++i) {
        if (i > 1) {
            luaL_addchar(&line, '\t');
        }
        lua_getglobal(state, "tostring");
        lua_pushvalue(state, i);
        lua_call(state, 1, 1);
        if (lua_isstring(state, -1) == 0) {
            return luaL_error(state, "'tostring' must return a string to 'print'");
        }
        luaL_addvalue(&line);
    }
    luaL_pushresult(&line);
    Log::Information(detail::ReadText(state, -1));
    return 0;
}

/// A Lua error outside every protected call, such as the end of memory, becomes an exception, too.
int Panic(lua_State* state) {
    const char* text = lua_tostring(state, -1);
    throw LuaError(text != nullptr ? text : "unknown error");
}

/// An object whose destruction disables the delegates into a closed state.
class StateLife : public Object {
protected:
    bool IsAsset() const override { return false; }
};

/// Lets `require` ask the client first for what is not loaded yet.
void AddLoader(lua_State* state) {
    const StackGuard guard(state);
    lua_getglobal(state, "package");
    lua_getfield(state, -1, "loaders");
    const int loaders = lua_gettop(state);
    // The first loader handles `package.preload`.
    for (int i = static_cast<int>(lua_objlen(state, loaders)); i >= 2; --i) {
        lua_rawgeti(state, loaders, i);
        lua_rawseti(state, loaders, i + 1);
    }
    lua_pushcfunction(state, &Load);
    lua_rawseti(state, loaders, 2);
}

void AddTable(lua_State* state, int key, const char* mode = nullptr) {
    lua_newtable(state);
    if (mode != nullptr) {
        lua_newtable(state);
        lua_pushstring(state, mode);
        lua_setfield(state, -2, "__mode");
        lua_setmetatable(state, -2);
    }
    lua_rawseti(state, LUA_REGISTRYINDEX, key);
}

}  // namespace

namespace detail {

World::World(lua_State* state) : main(state), life(Make<StateLife>()), slots(1) {
    lua_pushlightuserdata(state, this);
    lua_rawseti(state, LUA_REGISTRYINDEX, kWorldKey);
    lua_pushcfunction(state, &AddTraceback);
    lua_rawseti(state, LUA_REGISTRYINDEX, kTracebackKey);
    lua_pushcfunction(state, &lua::GetField);
    lua_rawseti(state, LUA_REGISTRYINDEX, kGetFieldKey);
    AddTable(state, kObjectsKey, "v");
    AddTable(state, kSlotValuesKey);
    AddTable(state, kSlotsKey);
    AddFloatStructMetatables(state);
}

World::~World() {
    End();
}

void World::End() {
    for (const std::weak_ptr<Slot>& kept : slots) {
        if (const std::shared_ptr<Slot> slot = kept.lock()) {
            slot->world = nullptr;
        }
    }
    Destroy(life.Get());
}

World& World::Of(lua_State* state) {
    lua_rawgeti(state, LUA_REGISTRYINDEX, kWorldKey);
    World* world = static_cast<World*>(lua_touserdata(state, -1));
    lua_pop(state, 1);
    return *world;
}

lua_State* World::Running() const {
    for (const Frame* frame = Frame::last; frame != nullptr; frame = frame->caller) {
        if (&Of(frame->state) == this) {
            return frame->state;
        }
    }
    return main;
}

bool World::IsCalling() const {
    for (const Frame* frame = Frame::last; frame != nullptr; frame = frame->caller) {
        if (&Of(frame->state) == this) {
            return true;
        }
    }
    return false;
}

void World::FreeSlots() {
    if (released.empty()) {
        return;
    }
    lua_State* state = Running();
    if (lua_checkstack(state, 8) == 0) {
        return;  // next time
    }
    const StackGuard guard(state);
    lua_rawgeti(state, LUA_REGISTRYINDEX, kSlotsKey);
    lua_rawgeti(state, LUA_REGISTRYINDEX, kSlotValuesKey);
    const int values = lua_gettop(state);
    for (const int index : released) {
        lua_rawgeti(state, values, index);
        if (lua_type(state, -1) >= LUA_TTABLE) {
            lua_pushnil(state);
            lua_rawset(state, values - 1);
        } else {
            lua_pop(state, 1);
        }
        lua_pushnil(state);
        lua_rawseti(state, values, index);
        unused.push_back(index);
    }
    released.clear();
}

}  // namespace detail

State::State() : state_(luaL_newstate()) {
    if (state_ == nullptr) {
        throw Error("A Lua state could not be made");
    }
    try {
        lua_atpanic(state_, &Panic);
        luaL_openlibs(state_);
        lua_register(state_, "print", &Print);
        world_ = std::make_unique<detail::World>(state_);
        AddLoader(state_);
        Module::BindAll(state_);
    } catch (...) {
        Close();
        throw;
    }
}

State::~State() {
    try {
        Close();
    } catch (const Error& error) {
        Log::Exception(error.what());
        static_cast<void>(world_.release());  // leak both, because a call is still running on them
    }
}

void State::Close() {
    if (state_ == nullptr) {
        return;
    }
    if (world_ != nullptr) {
        if (world_->IsCalling()) {
            throw Error("A Lua state cannot be closed from within its own call");
        }
        world_->End();
    }
    lua_close(std::exchange(state_, nullptr));  // Lua's finalizers may still call C++
    world_.reset();
}

bool State::IsCalling() const {
    return world_ != nullptr && world_->IsCalling();
}

void State::ReleaseReferences() {
    Open().End();
}

bool State::Has64BitReferences() {
    // No header tells this, so a state of its own is asked, where no script can have changed the answer.
    static const bool answer = [] {
        State state;
        state.Run("gc64 = require('ffi').abi('gc64')", "abi");
        return state.Globals().Get<bool>("gc64").value();
    }();
    return answer;
}

detail::World& State::Open() const {
    if (world_ == nullptr) {
        throw ObjectDisposedError("The Lua state is closed");
    }
    return *world_;
}

void State::Run(std::string_view code, std::string_view name) {
    lua_State* state = Open().Running();
    const std::string chunk = "@" + std::string(name);
    const StackGuard guard(state);
    if (luaL_loadbuffer(state, code.data(), code.size(), chunk.c_str()) != 0) {
        throw LuaError(std::string(detail::ReadText(state, lua_gettop(state))));
    }
    Reference::Pop(state).Call();
}

void State::SetLoader(std::function<std::optional<std::string>(std::string_view module)> loader,
                      std::function<std::string(std::string_view module)> searched) {
    Open().loader = std::move(loader);
    Open().searched = std::move(searched);
}

void State::Require(std::string_view module) {
    Globals().CallField("require", module);
}

void State::BindModules() {
    Module::BindAll(Open().Running());
}

void State::OpenJson() {
    lua_State* state = Open().Running();
    const StackGuard guard(state);
    lua_getfield(state, LUA_REGISTRYINDEX, "_LOADED");
    luaopen_cjson(state);
    lua_setfield(state, -2, "cjson");
    luaopen_cjson_safe(state);
    lua_setfield(state, -2, "cjson.safe");
}

Reference State::Globals() {
    lua_State* state = Open().Running();
    lua_pushvalue(state, LUA_GLOBALSINDEX);
    return Reference::Pop(state);
}

Reference State::Global(std::string_view name) {
    Reference found = Globals().Child(name);
    if (!found) {
        Log::Warning("There is no Lua global " + std::string(name));
    }
    return found;
}

void State::Update() {
    detail::World& world = Open();
    world.FreeSlots();
    if (!world.IsCalling() && lua_gettop(state_) != 0) {
        Log::Warning("The Lua stack held " + std::to_string(lua_gettop(state_)) + " values between frames");
        lua_settop(state_, 0);
    }
}

int64_t State::MemoryBytes() const {
    lua_State* state = Open().main;
    return int64_t{lua_gc(state, LUA_GCCOUNT, 0)} * 1024 + lua_gc(state, LUA_GCCOUNTB, 0);
}

void State::Collect() {
    Open().FreeSlots();
    lua_gc(state_, LUA_GCCOLLECT, 0);
}

}  // namespace runtime::lua
