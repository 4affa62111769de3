#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace LightQz {

class RuvoStream;

/// The files of one resource pack of the installed package, which `UnpackChannel` reads, checks and writes on an IO
/// worker. The layout, in the engine's binary encoding:
///
///     string "lqz_pack", int32 file count
///     for each file: string name, int32 version, int32 resource type, int32 length, the bytes
///     int16 marker; only when it is 0: int32 unused, int32 digest count, an MD5 string for each of the first files
class PackPayload {
public:
    static constexpr std::string_view PACK_HEADER = "lqz_pack";

    /// Reads, checks and writes a whole pack. A wrong header or digest is logged and gives false; other failures throw.
    /// Nothing is written unless the whole pack is sound, and every file appears under its name in one step.
    /// `packName` is for the log.
    static bool UnZipFromStream(RuvoStream& binStream, const std::string& saveDir, bool bNoVersion,
                                std::string_view packName = {});

private:
    struct File {
        std::string path;
        std::span<const uint8_t> bytes;  // in the stream
    };

    static std::vector<File> ReadFiles(RuvoStream& stream, const std::string& saveDir, bool bNoVersion);
    static bool CheckDigests(RuvoStream& stream, std::span<const File> files, std::string_view packName);
    static void WriteFiles(std::span<const File> files);
};

}  // namespace LightQz
