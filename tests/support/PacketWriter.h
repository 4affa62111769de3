#pragma once

#include <string>
#include <vector>

#include "resources/core/ResType.h"
#include "resources/download/MD5Checker.h"
#include "tests/support/Bytes.h"

/// A file in a diff packet or in a part of the extra pack.
struct PacketFile {
    std::string name;
    int32_t version = 2;
    std::string content{};
    int32_t id = 0;
    LightQz::eResType type = LightQz::eResType::eCustom;  // Its files end with ".Qz".
};

/// Writes update packets for a test, from the file layout and without the client's writers.
struct PacketWriter {
    static std::string Digest(std::string_view content) {
        return LightQz::MD5Checker::CountMD5ByByteArray(
            {reinterpret_cast<const uint8_t*>(content.data()), content.size()});
    }

    /// The tag and the entries, to which a test can append sections of its own.
    static Bytes Entries(const std::vector<PacketFile>& files, std::string_view tag = "lqz") {
        Bytes packet;
        packet.Text(tag).Int(files.size());
        for (const PacketFile& file : files) {
            packet.Text(file.name).Int(file.version, file.type, file.content.size());
            packet.all.insert(packet.all.end(), file.content.begin(), file.content.end());
        }
        return packet;
    }

    /// A whole packet with digests and ids.
    static std::string Write(const std::vector<PacketFile>& files) {
        Bytes packet = Entries(files);
        packet.Short(0).Int(0, files.size());
        for (const PacketFile& file : files) {
            packet.Text(Digest(file.content));
        }
        packet.Int(files.size());
        for (const PacketFile& file : files) {
            packet.Int(file.id);
        }
        return {packet.all.begin(), packet.all.end()};
    }
};
