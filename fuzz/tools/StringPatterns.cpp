// A pattern of the string extractor and, after the first line feed, the source. The values must not overlap.

#include <string>
#include <string_view>

#include "fuzz/Driver.h"
#include "tools/tables/StringExtractor.h"

using namespace LightQz;

namespace {

void ReadStringPattern(std::span<const uint8_t> bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const std::size_t cut = text.find('\n');
    std::string_view source = text.substr(cut + 1);
    if (const auto nodes = StringExtractor::Extract(text.substr(0, cut), source)) {
        for (const StringExtractNode& node : *nodes) {
            const std::size_t found = source.find(node.Value.value());
            if (found == source.npos) {
                __builtin_trap();
            }
            source.remove_prefix(found + node.Value->size());
        }
    }
}

const FuzzTarget fuzzStringPatterns("StringPatterns", &ReadStringPattern);

}  // namespace
