/*
 * Builds stored data by hand for tests: integers go out lowest byte first, and the result can be
 * nested in another one or read through a RuvoStream. The appending calls return the object so
 * that they chain, and the order of the calls is the order of the bytes.
 */
#pragma once

#include <bit>
#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "data/stream/RuvoStream.h"

namespace LightQz {

/// Stored bytes, put together without the writer that is tested against them.
struct PackBytes {
    std::vector<uint8_t> bytes;

    PackBytes& Byte(uint8_t value) {
        bytes.push_back(value);
        return *this;
    }
    PackBytes& Ints(std::initializer_list<int32_t> values) {
        for (const int32_t value : values) {
            for (int shift = 0; shift < 32; shift += 8) {
                // Going through unsigned keeps the bits of negative values: -2 becomes FE FF FF
                // FF.
                Byte(static_cast<uint8_t>(static_cast<uint32_t>(value) >> shift));
            }
        }
        return *this;
    }
    PackBytes& Float(float value) { return Ints({std::bit_cast<int32_t>(value)}); }
    PackBytes& Text(std::string_view text) {
        // The length counts bytes, not characters, and has 16 bits, so a text must stay below
        // 65536 bytes.
        Byte(static_cast<uint8_t>(text.size())).Byte(static_cast<uint8_t>(text.size() >> 8));
        bytes.insert(bytes.end(), text.begin(), text.end());
        return *this;
    }
    PackBytes& Add(const PackBytes& other) {
        bytes.insert(bytes.end(), other.bytes.begin(), other.bytes.end());
        return *this;
    }
    /// A table of a pack: name, length, bytes.
    PackBytes& Table(std::string_view name, const PackBytes& table) {
        return Text(name).Ints({static_cast<int32_t>(table.bytes.size())}).Add(table);
    }
    RuvoStream Reader() const { return RuvoStream(MemoryBuffer(bytes), true); }
};

}  // namespace LightQz
