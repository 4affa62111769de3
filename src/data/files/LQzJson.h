#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/OrderedMap.h"
#include "runtime/core/Value.h"

namespace LightQz {

/// The engine's own JSON codec, for texts whose members no type describes (runtime/core/Json.h fills described types).
/// It is forgiving: commas may be missing or repeated, and what follows the first value is ignored.
class LQzJson {
public:
    // What a decoded value holds, besides double, std::string, bool and none; see Value::If.
    using Object = runtime::OrderedMap<std::string, runtime::Value>;
    using List = std::vector<runtime::Value>;
    /// Texts by text, which can be encoded as well.
    using Texts = runtime::OrderedMap<std::string, std::optional<std::string>>;

    /// None after a failure, as for a null: `LastDecodeSuccessful` tells. Throws ParseError for what begins like a
    /// number and is none. An escape \u00e9 becomes the text "&#x00e9;", which the engine's texts show as the
    /// character.
    static runtime::Value JsonDecode(std::optional<std::string_view> json);
    /// None if something in the value cannot be encoded: besides the above, lists of any kind, numbers and single
    /// characters (char16_t) can.
    static std::optional<std::string> JsonEncode(const runtime::Value& value);

    // About the calling thread's last decode.
    static bool LastDecodeSuccessful() { return GetLastErrorIndex() == -1; }
    /// Where it failed, in 16-bit characters, or -1.
    static int32_t GetLastErrorIndex();
    /// The text around that place.
    static std::string GetLastErrorSnippet();
};

}  // namespace LightQz
