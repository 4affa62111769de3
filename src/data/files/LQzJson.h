#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/OrderedMap.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// The engine's JSON codec for untyped data (runtime/core/Json.h reads into described types). The decoder is lenient:
/// commas may be missing or repeated, and anything after the first value is ignored.
class LQzJson {
public:
    // Besides double, std::string, bool and none, a decoded value can hold these types; see `Value::If`.
    using Object = runtime::OrderedMap<std::string, runtime::Value>;
    using List = std::vector<runtime::Value>;
    /// A string-to-string map, which can also be encoded.
    using Texts = runtime::OrderedMap<std::string, std::optional<std::string>>;

    /// Returns none both for a JSON null and on failure; `LastDecodeSuccessful` distinguishes them. A malformed number
    /// throws ParseError. The escape \u00e9 decodes to "&#x00e9;", which the engine's labels display as that character.
    static runtime::Value JsonDecode(std::optional<std::string_view> json);
    /// Returns none if the value contains something that cannot be encoded. Besides the types above, any list, any
    /// number and single characters (char16_t) can be encoded.
    static std::optional<std::string> JsonEncode(const runtime::Value& value);

    // These describe the calling thread's last decode.
    static bool LastDecodeSuccessful() { return GetLastErrorIndex() == -1; }
    /// Returns the position of the error in UTF-16 code units, or -1.
    static int32_t GetLastErrorIndex();
    /// Returns the text around the error position.
    static std::string GetLastErrorSnippet();
};

}  // namespace LightQz
