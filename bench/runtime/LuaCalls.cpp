#include <algorithm>
#include <chrono>
#include <cstdio>

#include "runtime/lua/Module.h"
#include "runtime/lua/State.h"

// What a Lua script pays for calling a bound C++ function, against the same function written by hand for Lua's C
// interface. Fails when it pays more than 1.3 times as much.

namespace {

using namespace runtime;

float Place(int handle, float x, bool snap) {
    return snap ? static_cast<float>(handle) : x;
}

int PlaceByHand(lua_State* state) {
    const int handle = static_cast<int>(luaL_checkinteger(state, 1));
    const float x = static_cast<float>(luaL_checknumber(state, 2));
    luaL_checktype(state, 3, LUA_TBOOLEAN);
    lua_pushnumber(state, Place(handle, x, lua_toboolean(state, 3) != 0));
    return 1;
}

const lua::Module module = lua::Module("bench").Function("Place", &Place);

constexpr int kCalls = 2'000'000;

double Nanoseconds(const lua::Reference& loop, const lua::Reference& function) {
    const auto start = std::chrono::steady_clock::now();
    loop.Call(function, kCalls);
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count() / kCalls;
}

}  // namespace

int main() {
    lua::State state;
    state.Run("function Loop(f, count) for i = 1, count do f(i, 0.5, false) end end", "bench");
    lua_pushcfunction(state.Raw(), &PlaceByHand);
    const lua::Reference byHand = lua::Reference::Pop(state.Raw());
    const lua::Reference bound = state.Global("bench").Child("Place");
    const lua::Reference loop = state.Global("Loop");

    double best = 1e9;
    double floor = 1e9;
    for (int round = 0; round < 15; ++round) {  // in turns, so that both see the same machine
        floor = std::min(floor, Nanoseconds(loop, byHand));
        best = std::min(best, Nanoseconds(loop, bound));
    }
    std::printf("bound %.1f ns, by hand %.1f ns, ratio %.2f (at most 1.3)\n", best, floor, best / floor);
    return best / floor <= 1.3 ? 0 : 1;
}
