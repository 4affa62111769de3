#pragma once

#include <string>
#include <string_view>

namespace luaBridge {

/// The persistent store of string settings: the cached versions, the start-up flags, the device id and whatever Lua
/// stores. The pairs are held in memory and mirrored in the file "tavtg.a", one line of key, tab and value per write.
/// A kill during a write leaves that key with its old or its new value and harms no other. File errors throw IoError,
/// and the next write repeats those that have failed. Main thread only.
class SettingBridge {
public:
    /// The number of overwrites after which the file is rewritten with one line per key.
    static constexpr int MAX_REPEAT_COUNT = 1000;

    /// A key or value that contains a tab or a line feed is logged as an error and not stored.
    static void SetValue(std::string_view key, std::string_view value);
    /// Returns the empty string for an unknown key.
    static std::string ReadValue(std::string_view key);

    /// Forgets the pairs in memory, so that the next call reads the file again. For tests.
    static void Reset();
};

}  // namespace luaBridge
