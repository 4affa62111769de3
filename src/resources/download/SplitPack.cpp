/*
 * Finds the header of a scrambled file, moves the content over it and applies the repeated key.
 * The two decoders differ only in how they measure the header; `MarkLength` settles the cases they
 * share.
 */
#include "resources/download/SplitPack.h"

#include <algorithm>

namespace LightQz {
namespace {

int32_t MarkLength(std::span<const uint8_t> start, std::string_view key, std::string_view edition) {
    if (key.empty()) {
        return SplitPack::kNotScrambled;
    }
    // Tested before the mark, because these files carry none; 0 means scrambled without a header.
    if (edition == "pwqdlm") {
        return 0;
    }
    const bool marked = start.size() >= 2 && std::ranges::equal(start.first(2), SplitPack::kMark);
    return marked ? 2 : SplitPack::kNotScrambled;
}

bool DescrambleBehindHeader(std::span<uint8_t> file, int32_t header, std::string_view key) {
    if (header == SplitPack::kNotScrambled || header > std::ssize(file)) {
        return false;
    }
    // With 10 bytes and a header of 4, bytes 4 to 9 move to 0 to 5, bytes 6 to 9 become zero, and
    // the key is applied to the first six.
    const auto contentEnd = std::shift_left(file.begin(), file.end(), header);
    std::fill(contentEnd, file.end(), 0);
    SplitPack::Apply({file.begin(), contentEnd}, 0, key);
    return true;
}

}  // namespace

void SplitPack::Apply(std::span<uint8_t> bytes, int64_t offset, std::string_view key) {
    if (key.empty()) {
        return;
    }
    // With a key of 4 bytes, offset 10 starts at key byte 2, then come 3 and 0. The empty key has
    // to be ruled out before this modulo.
    std::size_t index = static_cast<std::size_t>(offset) % key.size();
    for (uint8_t& byte : bytes) {
        byte ^= static_cast<uint8_t>(key[index]);
        index = index + 1 < key.size() ? index + 1 : 0;
    }
}

bool SplitPack::DecodeQzFileStream(std::span<uint8_t> file, std::string_view key, std::string_view curfenbao) {
    return DescrambleBehindHeader(file, MarkLength(file, key, curfenbao), key);
}

bool SplitPack::DecodeABFileStream(std::span<uint8_t> file, std::string_view key, std::string_view curfenbao) {
    return DescrambleBehindHeader(file, BundleHeaderLength(file, key, curfenbao), key);
}

int32_t SplitPack::BundleHeaderLength(std::span<const uint8_t> start, std::string_view key,
                                      std::string_view curfenbao) {
    const int32_t mark = MarkLength(start, key, curfenbao);
    if (mark <= 0 || curfenbao == "rkzfo") {
        return mark;
    }
    // The mark, the count byte and the padding: a count of 4 gives a header of 7 bytes.
    return start.size() > 2 ? 3 + start[2] : kNotScrambled;
}

}  // namespace LightQz
