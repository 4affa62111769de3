#include "runtime/lua/Module.h"

#include <map>

#include "runtime/lua/Reference.h"

namespace runtime::lua {

struct Module::Content {
    struct Access {
        detail::Function get;
        detail::Function set;  // does nothing when the property is read-only
    };

    std::string path;
    std::vector<std::string> bases;
    const Type& (*type)() = nullptr;
    std::map<std::string, detail::Function, std::less<>> functions;
    std::map<std::string, Access, std::less<>> properties;
    std::map<std::string, Value, std::less<>> constants;

    // Static objects in many files declare modules, so this is created on first use and never destroyed.
    static std::map<std::string, Content, std::less<>>& All() {
        static auto& all = *new std::map<std::string, Content, std::less<>>;
        return all;
    }

    void Fill(lua_State* state, int table, int properties, int depth) const;
};

namespace {

/// Looks up the key at index 2 among the properties in the upvalue. Returns null if it is not a property.
template <class Access>
const Access* FindProperty(lua_State* state) {
    lua_pushvalue(state, 2);
    lua_rawget(state, lua_upvalueindex(1));
    const auto* found = static_cast<const Access*>(lua_touserdata(state, -1));
    lua_pop(state, 1);
    return found;
}

/// Pushes the table with this path, creating it if it is missing.
void PushTable(lua_State* state, std::string_view path) {
    lua_pushvalue(state, LUA_GLOBALSINDEX);
    while (!path.empty()) {
        const std::string_view name = path.substr(0, path.find('.'));
        path.remove_prefix(std::min(path.size(), name.size() + 1));
        Push(state, name);
        lua_rawget(state, -2);
        if (!lua_istable(state, -1)) {
            lua_pop(state, 1);
            lua_newtable(state);
            Push(state, name);
            lua_pushvalue(state, -2);
            lua_rawset(state, -4);
        }
        lua_remove(state, -2);
    }
}

}  // namespace

Module::Module(std::string_view path) : content_(&Content::All()[std::string(path)]) {
    content_->path = path;
}

Module& Module::Base(std::string_view path) {
    content_->bases.emplace_back(path);
    return *this;
}

Module& Module::SetClass(const Type& (*type)()) {
    content_->type = type;
    return *this;
}

Module& Module::Constant(std::string_view name, const Value& value) {
    content_->constants.insert_or_assign(std::string(name), value);
    return *this;
}

Module& Module::Add(MemberKind kind, std::string_view name, int (*invoke)(detail::Frame&), const LuaType* argumentTypes,
                    const void* target, std::size_t size) {
    detail::Function* function;
    if (kind == MemberKind::Function) {
        function = &content_->functions[std::string(name)];
        while (function->next != nullptr) {
            function = function->next.get();
        }
        if (function->invoke != nullptr) {
            function->next = std::make_unique<detail::Function>();
            function = function->next.get();
        }
    } else {
        Content::Access& access = content_->properties[std::string(name)];
        function = kind == MemberKind::Getter ? &access.get : &access.set;
    }
    function->module = &content_->path;
    function->name = name;
    function->invoke = invoke;
    function->argumentTypes = argumentTypes;
    std::memcpy(function->target, target, size);
    return *this;
}

void Module::Content::Fill(lua_State* state, int table, int properties, int depth) const {
    if (depth > 16) {
        throw ArgumentError("The Lua module " + path + " is its own base");
    }
    for (const std::string& base : bases) {
        const auto found = All().find(base);
        if (found == All().end()) {
            throw KeyError("The Lua module " + path + " has the unknown base " + base);
        }
        found->second.Fill(state, table, properties, depth + 1);
    }
    for (const auto& [name, function] : functions) {
        Push(state, name);
        lua_pushlightuserdata(state, const_cast<detail::Function*>(&function));
        lua_pushcclosure(state, &detail::CallUpvalue, 1);
        lua_rawset(state, table);
    }
    for (const auto& [name, access] : this->properties) {
        Push(state, name);
        lua_pushlightuserdata(state, const_cast<Access*>(&access));
        lua_rawset(state, properties);
    }
    for (const auto& [name, value] : constants) {
        Push(state, name);
        Push(state, value);
        lua_rawset(state, table);
    }
}

void Module::BindAll(lua_State* state) {
    const auto read = [](lua_State* state) {
        const auto* property = FindProperty<Content::Access>(state);
        if (property == nullptr) {
            return 0;
        }
        lua_settop(state, 0);
        return detail::Call(state, property->get);
    };
    const auto write = [](lua_State* state) {
        const auto* property = FindProperty<Content::Access>(state);
        if (property == nullptr) {
            lua_rawset(state, 1);
            return 0;
        }
        if (property->set.invoke == nullptr) {
            return luaL_error(state, "%s.%s is read-only", property->get.module->c_str(), property->get.name.c_str());
        }
        lua_replace(state, 1);
        lua_settop(state, 1);
        return detail::Call(state, property->set);
    };

    const StackGuard guard(state);
    lua_getfield(state, LUA_REGISTRYINDEX, "_LOADED");
    const int loaded = lua_gettop(state);
    for (const auto& [path, content] : Content::All()) {
        PushTable(state, path);
        const int table = loaded + 1;
        lua_newtable(state);
        const int properties = loaded + 2;
        content.Fill(state, table, properties, 0);
        lua_pushnil(state);
        if (lua_next(state, properties) != 0) {
            lua_settop(state, properties);
            lua_createtable(state, 0, 2);
            lua_pushvalue(state, properties);
            lua_pushcclosure(state, read, 1);
            lua_setfield(state, -2, "__index");
            lua_pushvalue(state, properties);
            lua_pushcclosure(state, write, 1);
            lua_setfield(state, -2, "__newindex");
            lua_setmetatable(state, table);
        }
        lua_settop(state, table);
        Push(state, path);
        lua_pushvalue(state, table);
        lua_rawset(state, loaded);
        lua_settop(state, loaded);
    }
}

void Module::PushMethods(lua_State* state, const Type& type) {
    for (const Type* base = &type; base != nullptr; base = base->Base()) {
        for (const auto& [path, content] : Content::All()) {
            if (content.type != nullptr && &content.type() == base) {
                lua_getfield(state, LUA_REGISTRYINDEX, "_LOADED");
                Push(state, path);
                lua_rawget(state, -2);
                lua_remove(state, -2);
                return;
            }
        }
    }
    lua_pushnil(state);
}

}  // namespace runtime::lua
