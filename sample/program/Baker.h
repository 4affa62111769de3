#pragma once

#include <string>
#include <string_view>

namespace sample {

/// Runs sample/bake.lua, which replaces the folders "package" and "origin" in `folder`. `changes` is Lua code in the
/// vocabulary of content.lua and runs after it. A fault in the description throws LuaError.
void Bake(const std::string& folder, std::string_view changes);

}  // namespace sample
