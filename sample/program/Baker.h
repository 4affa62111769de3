#pragma once

#include <string>
#include <string_view>

namespace sample {

/// Runs sample/bake.lua, which replaces the folders "package" and "origin" in `folder`. `changes` is Lua code in the
/// vocabulary of content.lua and runs after it. `codeKey` is the file with the key that signs code modules, and is
/// created if it is missing. A fault in the description throws LuaError.
void Bake(const std::string& folder, const std::string& codeKey, std::string_view changes);

}  // namespace sample
