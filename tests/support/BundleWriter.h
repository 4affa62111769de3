/*
 * Builds a bundle in memory by collecting the encoded assets first and putting the header with
 * their count in front at the end.
 */
#pragma once

#include <string_view>
#include <vector>

#include "runtime/core/BundleFile.h"

/// Writes a bundle file for a test: `BundleWriter().Add("a", AssetKind::Bytes, "text").Bytes()`.
class BundleWriter {
public:
    // An asset is a 2-byte name length, the name, a 1-byte kind, a 4-byte content length and the
    // content.
    BundleWriter& Add(std::string_view name, runtime::AssetKind kind, std::span<const uint8_t> content) {
        PutInteger(assets_, name.size(), 2);
        assets_.insert(assets_.end(), name.begin(), name.end());
        PutInteger(assets_, static_cast<std::size_t>(kind), 1);
        PutInteger(assets_, content.size(), 4);
        assets_.insert(assets_.end(), content.begin(), content.end());
        ++count_;
        return *this;
    }
    BundleWriter& Add(std::string_view name, runtime::AssetKind kind, std::string_view content) {
        return Add(name, kind, {reinterpret_cast<const uint8_t*>(content.data()), content.size()});
    }

    // Leaves the collected assets as they are, so more can be added and the bundle built again.
    std::vector<uint8_t> Bytes() const {
        std::vector<uint8_t> bytes{'B', 'N', 'D', 'L', 1};
        PutInteger(bytes, count_, 4);
        bytes.insert(bytes.end(), assets_.begin(), assets_.end());
        return bytes;
    }

private:
    // Writes the lowest byte first: 300 in two bytes becomes 0x2C, 0x01. Higher bytes that do not
    // fit are dropped.
    static void PutInteger(std::vector<uint8_t>& bytes, std::size_t value, int byteCount) {
        for (int i = 0; i < byteCount; ++i) {
            bytes.push_back(static_cast<uint8_t>(value >> (8 * i)));
        }
    }

    std::vector<uint8_t> assets_;
    std::size_t count_ = 0;
};
