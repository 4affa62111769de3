#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace runtime {

/// Persistent key-value store for small values, kept in one file in the persistent folder. A change is on disk when the
/// call returns. A failed write is logged and retried with the next change, and a failed read with the next use. A
/// value of a different type than requested reads as missing. Several clients may share the folder: each keeps the
/// others' changes, but may read them only after its own next change. Main thread only.
class Settings {
public:
    static std::string Text(std::string_view key, std::string_view fallback = "");
    static int32_t Int(std::string_view key, int32_t fallback = 0);
    static float Float(std::string_view key, float fallback = 0);
    static void SetText(std::string_view key, std::string_view value);
    static void SetInt(std::string_view key, int32_t value);
    static void SetFloat(std::string_view key, float value);
    /// False while the last read of the file has failed, so that stored values read as missing.
    static bool IsLoaded();
    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void Clear();
    /// For tests: discards the cached values, so that the next call reads the file again.
    static void Reset();
};

}  // namespace runtime
