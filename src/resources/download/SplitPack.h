#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

namespace LightQz {

/// The scrambling of resource files in a split-pack build, which the URL loaders and `ABFileStream` undo. Byte i of the
/// content is combined by exclusive or with byte i of the repeated key. A scrambled file starts with `kMark`; in an
/// asset bundle the mark is followed by a one-byte count and that many padding bytes.
///
/// Two editions differ: files of "pwqdlm" have no header and are always scrambled, and the bundles of "rkzfo" have the
/// mark but neither count nor padding. `key` is the setting `splite_packreskey`, `curfenbao` the edition
/// `splitePackKey`.
class SplitPack {
public:
    static constexpr std::array<uint8_t, 2> kMark{0xF5, 0x51};

    /// Scrambles or descrambles bytes that start at `offset` of the content.
    static void Apply(std::span<uint8_t> bytes, int64_t offset, std::string_view key);

    /// Descrambles a whole file in place. The content moves to the start and the length stays, so zeros take the
    /// header's room at the end. False when the key is empty or the file is not scrambled.
    static bool DecodeQzFileStream(std::span<uint8_t> file, std::string_view key, std::string_view curfenbao);
    /// The same for an asset bundle.
    static bool DecodeABFileStream(std::span<uint8_t> file, std::string_view key, std::string_view curfenbao);

    static constexpr int32_t kNotScrambled = -1;
    /// The length of the header of a bundle that starts with these bytes (three suffice), or `kNotScrambled`.
    static int32_t BundleHeaderLength(std::span<const uint8_t> start, std::string_view key, std::string_view curfenbao);
};

}  // namespace LightQz
