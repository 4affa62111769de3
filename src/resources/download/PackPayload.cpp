/*
 * Turns a pack held in memory into files on disk in three passes: parse the entries, compare the
 * digests, write. `ReadFiles` copies no payload; its spans point into the stream's buffer, so the
 * stream must stay alive and unchanged until `WriteFiles` returns. `CheckDigests` goes on reading
 * where `ReadFiles` stopped, so the two must run in this order.
 */
#include "resources/download/PackPayload.h"

#include "data/stream/ReadCount.h"
#include "kernel/core/EngineErrors.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResType.h"
#include "resources/download/DiskChecker.h"
#include "resources/download/MD5Checker.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace LightQz {

bool PackPayload::UnZipFromStream(RuvoStream& binStream, const std::string& saveDir, bool bNoVersion,
                                  std::string_view packName) {
    binStream.Seek(0);
    if (binStream.ReadString() != PACK_HEADER) {
        LDebug::Error("非法的zip stream ,头部不一致");
        return false;
    }
    const std::vector<File> files = ReadFiles(binStream, saveDir, bNoVersion);
    if (!CheckDigests(binStream, files, packName)) {
        return false;
    }
    WriteFiles(files);
    return true;
}

std::vector<PackPayload::File> PackPayload::ReadFiles(RuvoStream& stream, const std::string& saveDir, bool bNoVersion) {
    std::vector<File> files;
    for (int32_t left = ReadCountOrZero(stream, 14); left > 0; --left) {
        std::string name = stream.ReadString();
        // Covers the three int32 fields behind the name: version, type and length.
        stream.CheckRest(12);
        const int32_t version = stream.ReadInt();
        const auto type = static_cast<eResType>(stream.ReadInt());
        const auto length = static_cast<uint32_t>(ReadCount(stream, 1));

        name.erase(0, name.find_first_not_of("/\\"));  // a leading separator means the folder itself
        if (!bNoVersion) {
            // With version 3, "ui/main" becomes "ui/main_v3" before the extension is added.
            name += "_v" + runtime::ToText(version);
        }
        name += ResType::Type2ExtString(type, false);
        files.push_back({runtime::Files::Inside(saveDir, name), stream.GetBuffer()->Next(length)});
    }
    return files;
}

bool PackPayload::CheckDigests(RuvoStream& stream, std::span<const File> files, std::string_view packName) {
    // A pack that ends right after its last file has no marker and is refused, whereas a nonzero
    // marker is accepted without digests.
    if (stream.GetRest() == 0) {
        LDebug::Warning("缺少MD5校验信息, 解压失败", packName, {}, 2);
        return false;
    }
    stream.CheckRest(2);
    if (stream.ReadShort() != 0) {
        return true;
    }
    // Eight bytes: the unused int32 and the digest count.
    stream.CheckRest(8);
    stream.Skip(4);
    const auto count = static_cast<std::size_t>(ReadCountOrZero(stream, 2));
    // `first(count)` below is undefined for a count above the size of the span, so this check has
    // to come before it.
    if (count > files.size()) {
        throw OutOfRanceError("The pack has more digests than files.");
    }
    for (const File& file : files.first(count)) {
        const std::string expected = stream.ReadString();
        const std::string actual = MD5Checker::CountMD5ByByteArray(file.bytes);
        if (!runtime::text::EqualNoCase(actual, expected)) {
            LDebug::Warning("解压后的文件MD5验证不通过,", file.path, ", 文件MD5=" + actual + ",正确MD5=" + expected, 2);
            return false;
        }
    }
    return true;
}

void PackPayload::WriteFiles(std::span<const File> files) {
    std::size_t written = 0;
    try {
        // `written` counts finished files: if the third write fails it is 2, and the handler
        // deletes the first two.
        for (; written < files.size(); ++written) {
            DiskChecker::CheckCreateDir(files[written].path);
            runtime::Files::WriteWithoutSync(files[written].path, files[written].bytes);
        }
    } catch (const runtime::IoError&) {
        for (const File& file : files.first(written)) {
            try {
                runtime::Files::Delete(file.path);
            } catch (const runtime::IoError& failure) {
                // Logged and not thrown, so that the remaining files are still tried and the
                // `throw` below passes on the original write error.
                LDebug::Warning("删除文件 " + file.path + "失败。", failure.what(), {}, 2);
            }
        }
        throw;
    }
}

}  // namespace LightQz
