/*
 * Matches a source against a pattern in one pass from left to right, without backtracking. The
 * pattern is first cut into nodes and literal pieces, always one piece more than nodes, and each
 * value is then the text between two neighbouring pieces.
 */
#include "tools/tables/StringExtractor.h"

namespace LightQz {

namespace {

constexpr std::string_view kNodeBegin = "{-", kNodeEnd = "-}";

std::vector<std::size_t> PositionsOf(std::string_view marker, std::string_view text) {
    std::vector<std::size_t> positions;
    for (std::size_t at = text.find(marker); at != text.npos; at = text.find(marker, at + 1)) {
        positions.push_back(at);
    }
    return positions;
}

/// Splits the pattern into its nodes and the literal pieces before, between and after them, of which any may be empty.
bool ResolvePattern(std::string_view pattern, std::vector<StringExtractNode>& nodes,
                    std::vector<std::string_view>& pieces) {
    const std::vector<std::size_t> begins = PositionsOf(kNodeBegin, pattern), ends = PositionsOf(kNodeEnd, pattern);
    if (begins.size() != ends.size()) {
        return false;
    }
    std::size_t position = 0;
    for (std::size_t i = 0; i < begins.size(); ++i) {
        const std::size_t name = begins[i] + kNodeBegin.size();
        // Rejects a node that opens inside the one before it, or closes before its name starts. In
        // "{-}" the two markers share the dash: the end is at 1 but the name starts at 2, so it
        // fails.
        if (begins[i] < position || ends[i] < name) {
            return false;
        }
        pieces.push_back(pattern.substr(position, begins[i] - position));
        nodes.push_back({std::string(pattern.substr(name, ends[i] - name)), std::nullopt});
        position = ends[i] + kNodeEnd.size();
    }
    pieces.push_back(pattern.substr(position));
    return true;
}

}  // namespace

std::optional<std::vector<StringExtractNode>> StringExtractor::Extract(std::string_view pattern,
                                                                       std::string_view source) {
    std::vector<StringExtractNode> nodes;
    std::vector<std::string_view> pieces;
    if (!ResolvePattern(pattern, nodes, pieces)) {
        return std::nullopt;
    }
    // A pattern without nodes skips this loop and gives an empty list, whatever the source is.
    for (std::size_t i = 0; i < nodes.size(); ++i) {
        // The search is not anchored, so text before the first piece is skipped. Later pieces are
        // found at position 0, because the previous round stopped right in front of them.
        const std::size_t before = source.find(pieces[i]);
        if (before == source.npos) {
            return std::nullopt;
        }
        source.remove_prefix(before + pieces[i].size());
        // An empty last piece would be found at once and give an empty value, so the last node
        // takes the remainder instead.
        const bool takesTheRest = i + 1 == nodes.size() && pieces.back().empty();
        const std::size_t length = takesTheRest ? source.size() : source.find(pieces[i + 1]);
        if (length == source.npos) {
            return std::nullopt;
        }
        nodes[i].Value = source.substr(0, length);
        source.remove_prefix(length);
    }
    return nodes;
}

}  // namespace LightQz
