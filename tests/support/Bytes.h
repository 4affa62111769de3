/*
 * Appends numbers and texts to one growing byte list, lowest byte first, and can hand the result
 * to a RuvoStream for reading.
 */
#pragma once

#include <bit>
#include <cstdint>
#include <string_view>
#include <vector>

#include "data/stream/RuvoStream.h"

/// Stored data put together by hand, without the writer that is tested against it.
class Bytes {
public:
    Bytes& Byte(int value) {
        all.push_back(static_cast<uint8_t>(value));
        return *this;
    }
    // Keeps the low 16 bits, so -1 is stored as FF FF.
    Bytes& Short(int value) { return Byte(value & 0xFF).Byte(value >> 8 & 0xFF); }
    // Each value takes four bytes whatever its type, in the order of the arguments.
    template <class... Values>
    Bytes& Int(Values... values) {
        (Word(static_cast<uint32_t>(values)), ...);
        return *this;
    }
    // Converts to float first, so a double also takes four bytes. 1.0 becomes 00 00 80 3F.
    template <class... Values>
    Bytes& Float(Values... values) {
        (Word(std::bit_cast<uint32_t>(static_cast<float>(values))), ...);
        return *this;
    }
    // The length is in bytes and takes two of them: "ab" becomes 02 00 61 62.
    Bytes& Text(std::string_view text) {
        Short(static_cast<int>(text.size()));
        all.insert(all.end(), text.begin(), text.end());
        return *this;
    }
    Bytes& Add(const Bytes& other) {
        all.insert(all.end(), other.all.begin(), other.all.end());
        return *this;
    }
    /// A table of a csv pack: name, length, bytes.
    Bytes& Table(std::string_view name, const Bytes& table) { return Text(name).Int(table.all.size()).Add(table); }

    LightQz::RuvoStream Stream() const { return LightQz::RuvoStream(all, true); }

    std::vector<uint8_t> all;

private:
    void Word(uint32_t value) {
        for (int shift = 0; shift < 32; shift += 8) {
            Byte(static_cast<int>(value >> shift & 0xFF));
        }
    }
};
