#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace runtime {

/// Small values kept between starts, in one file of the persistent folder. A change is on disk when the call returns;
/// when the disk refuses it, that is logged, and the next change writes both. A value of another kind than asked for
/// reads as missing. Main thread only.
class Settings {
public:
    static std::string Text(std::string_view key, std::string_view fallback = "");
    static int32_t Int(std::string_view key, int32_t fallback = 0);
    static float Float(std::string_view key, float fallback = 0);
    static void SetText(std::string_view key, std::string_view value);
    static void SetInt(std::string_view key, int32_t value);
    static void SetFloat(std::string_view key, float value);
    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void Clear();
    /// Forgets what was read, so that the next call reads the file again. For tests.
    static void Reset();
};

}  // namespace runtime
