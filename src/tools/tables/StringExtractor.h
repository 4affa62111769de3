#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

/// One value that `StringExtractor` has found.
struct StringExtractNode {
    std::string Name;
    std::optional<std::string> Value;

    /// "<name, value>".
    std::string ToString() const { return "<" + Name + ", " + Value.value_or("") + ">"; }
};

/// Pulls named values out of a string by matching it against a pattern, for the authoring tools. The pattern
/// "name={-n-};lv={-l-}" and the source "name=abc;lv=12" give "abc" for n and "12" for l.
class StringExtractor {
public:
    /// Returns the pattern's nodes in order, or none if its markers are unbalanced or nested, or the source lacks one
    /// of its literal pieces. Of two nodes with nothing between them, the second takes all of the text.
    static std::optional<std::vector<StringExtractNode>> Extract(std::string_view pattern, std::string_view source);
};

}  // namespace LightQz
