/*
 * Packs and unpacks zip archives with libzip and inflates gzip data with zlib. Both ways of
 * packing open a new archive, add entries and then finish it; the files are read and compressed
 * only in that last step. Both ways of unpacking share one loop over the entries, whether the
 * archive lies in a file or in memory. An owning pointer discards an archive that is not closed,
 * also when an exception passes through.
 */
#include "host/util/ZipUtils.h"

#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <climits>
#include <memory>
#include <new>

#include "runtime/core/Clock.h"
#include "runtime/core/Errors.h"
#include "runtime/core/Log.h"
#include "runtime/platform/Files.h"

namespace ZUroz {
namespace {

using runtime::Files;

constexpr int32_t kDefaultZipLevel = 6;

using ZipArchive = std::unique_ptr<zip_t, decltype(&zip_discard)>;

/// Receives the error of a libzip call that has no archive to store it in.
struct ZipOpenError {
    ZipOpenError() { zip_error_init(&error); }
    ~ZipOpenError() { zip_error_fini(&error); }

    zip_error_t error;
};

/// Opens the source that `makeSource` creates.
template <class MakeSource>
ZipArchive OpenZip(std::string_view name, int flags, const MakeSource& makeSource) {
    ZipOpenError failure;
    zip_source_t* source = makeSource(&failure.error);
    zip_t* archive = source != nullptr ? zip_open_from_source(source, flags, &failure.error) : nullptr;
    if (archive == nullptr) {
        // Only a successful open takes over the source, so it is still ours here. Freeing null
        // does nothing, which covers a source that could not be created.
        zip_source_free(source);
        throw runtime::IoError("Cannot open the archive " + std::string(name) + ": " +
                               zip_error_strerror(&failure.error));
    }
    return {archive, &zip_discard};
}

ZipArchive OpenZipFile(std::string_view path, int flags) {
    const std::filesystem::path file = Files::Path(path);
    // The 0 and -1 select the whole file, from its start to its end.
    return OpenZip(path, flags, [&](zip_error_t* error) { return zip_source_file_create(file.c_str(), 0, -1, error); });
}

/// The file is read only when the archive is finished.
void AddZipEntry(zip_t* archive, const std::string& name, const std::filesystem::path& file, int32_t level) {
    zip_source_t* source = zip_source_file(archive, file.c_str(), 0, -1);
    const zip_int64_t index = source != nullptr ? zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
    if (index < 0) {
        // The archive owns the source only once the entry has been added.
        zip_source_free(source);
    }
    // The first test keeps a negative index out of the calls after it. Level 0 stores the bytes
    // unchanged, and higher levels deflate them. The entry gets the time of packing, in seconds,
    // not the time of the file.
    if (index < 0 || zip_set_file_compression(archive, index, level == 0 ? ZIP_CM_STORE : ZIP_CM_DEFLATE, level) != 0 ||
        zip_file_set_mtime(archive, index, runtime::Time::UtcMilliseconds() / 1000, 0) != 0) {
        throw runtime::IoError("Cannot add " + file.string() + " to the archive: " + zip_strerror(archive));
    }
}

/// libzip writes a temporary file and renames it, so a failure keeps an older archive.
void FinishZip(ZipArchive archive, std::string_view path) {
    // A successful close frees the archive, so the pointer must give it up or it would be freed
    // twice. After a failed close the archive still exists, so its error can be read before the
    // pointer discards it. The branch for an empty archive never closes it and leaves it to the
    // pointer as well.
    if (zip_get_num_entries(archive.get(), 0) == 0) {
        // libzip writes no file for an empty archive, which consists of the end record alone.
        constexpr uint8_t kEndRecord[22] = {'P', 'K', 5, 6};
        Files::Write(path, kEndRecord);
    } else if (zip_close(archive.get()) == 0) {
        (void)archive.release();
    } else {
        throw runtime::IoError("Cannot write the archive " + std::string(path) + ": " + zip_strerror(archive.get()));
    }
}

void ExtractZipEntry(zip_t* archive, const zip_stat_t& entry, std::string_view folder, bool overWrite) {
    const std::string name = entry.name;
    std::string target;
    try {
        // A name that leads out of the folder throws here. That entry is logged and skipped, and
        // the others are still extracted.
        target = Files::Inside(folder, name);
    } catch (const runtime::IoError& error) {
        runtime::Log::Warning(error.what());
        return;
    }
    if (name.ends_with('/') || name.ends_with('\\')) {
        Files::MakeFolder(target);
        return;
    }
    // This comes before the entry is opened, so a file that is kept costs no decompression.
    if (!overWrite && Files::Exists(target)) {
        return;
    }
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen_index(archive, entry.index, 0),
                                                                  &zip_fclose);
    if (file == nullptr) {
        throw runtime::IoError("Cannot extract " + name + ": " + zip_strerror(archive));
    }
    Files::WriteBlocks(target, [&](std::span<uint8_t> block) {
        // A size of 0 marks the end of the entry, and a negative one an error, such as a wrong
        // checksum.
        const zip_int64_t size = zip_fread(file.get(), block.data(), block.size());  // checks the CRC at the end
        if (size < 0) {
            throw runtime::IoError("Cannot extract " + name + ": " + zip_file_strerror(file.get()));
        }
        return static_cast<std::size_t>(size);
    });
}

/// Calls `onEntry` with the compressed size of each entry that has been handled.
void ExtractZip(zip_t* archive, std::string_view folder, bool overWrite, const std::function<void(uint64_t)>& onEntry) {
    const zip_int64_t count = zip_get_num_entries(archive, 0);
    for (zip_int64_t index = 0; index < count; ++index) {
        zip_stat_t entry;
        // The raw flag returns the name's bytes as they are stored, without converting their
        // encoding.
        if (zip_stat_index(archive, index, ZIP_FL_ENC_RAW, &entry) != 0) {
            throw runtime::IoError(std::string("Cannot read the archive: ") + zip_strerror(archive));
        }
        ExtractZipEntry(archive, entry, folder.empty() ? "." : folder, overWrite);
        // Skipped entries are reported too, so that progress covers the whole archive.
        onEntry(entry.comp_size);
    }
}

}  // namespace

void ZipUtils::ZipFile(std::string_view fileToZip, std::string_view zipedFile, int32_t compressionLevel) {
    if (!Files::Exists(fileToZip)) {
        throw runtime::IoError("指定要压缩的文件: " + std::string(fileToZip) + " 不存在!");
    }
    if (compressionLevel < 0 || compressionLevel > 9) {
        throw runtime::ArgumentError("The compression level must be between 0 and 9.");
    }
    const std::filesystem::path file = Files::Path(fileToZip);
    // The flags allow a missing archive and ignore the content of an existing one, so the result
    // holds only what is added below.
    ZipArchive archive = OpenZipFile(zipedFile, ZIP_CREATE | ZIP_TRUNCATE);
    // The entry is named without its folders: "a/b.txt" is stored as "b.txt".
    AddZipEntry(archive.get(), file.filename().string(), file, compressionLevel);
    FinishZip(std::move(archive), zipedFile);
}

void ZipUtils::ZipFileDirectory(std::string_view strDirectory, std::string_view zipedFile,
                                const EntryCallback& callback, std::span<const std::string> excludeExtension) {
    if (!Files::FolderExists(strDirectory)) {
        throw runtime::IoError("There is no folder " + std::string(strDirectory));
    }
    const std::filesystem::path folder = Files::Path(strDirectory);
    ZipArchive archive = OpenZipFile(zipedFile, ZIP_CREATE | ZIP_TRUNCATE);
    for (const std::string& file : Files::List(strDirectory, true)) {
        const std::string name = std::filesystem::path(file).lexically_relative(folder).string();
        // Whichever comes last, a dot or a slash, decides: "a/b.txt" has the extension ".txt",
        // while "a.b/c" has none. Excluded extensions must be given with their dot and in the same
        // case.
        const std::size_t dot = name.find_last_of("./");
        const std::string extension = dot != std::string::npos && name[dot] == '.' ? name.substr(dot) : "";
        if (std::ranges::find(excludeExtension, extension) != excludeExtension.end()) {
            continue;
        }
        AddZipEntry(archive.get(), name, file, kDefaultZipLevel);
        // The entry has only been registered at this point. The callback must leave the file in
        // place, because its content is read by `FinishZip`.
        if (callback) {
            callback(name);
        }
    }
    FinishZip(std::move(archive), zipedFile);
}

void ZipUtils::UnZip(std::string_view zipedFile, std::string_view strDirectory, bool overWrite) {
    // The temporary archive lives until the end of this full expression, so the raw pointer stays
    // valid throughout the extraction.
    ExtractZip(OpenZipFile(zipedFile, ZIP_RDONLY).get(), strDirectory, overWrite, [](uint64_t) {});
}

void ZipUtils::UnZip(std::span<const uint8_t> archive, std::string_view strDirectory, bool overWrite,
                     const ProgressCallback& progress) {
    const ZipArchive opened = OpenZip("in memory", ZIP_RDONLY, [&](zip_error_t* error) {
        // The 0 tells libzip not to free the buffer. It belongs to the caller and must stay
        // unchanged until `opened` is gone.
        return zip_source_buffer_create(archive.data(), archive.size(), 0, error);
    });
    double done = 0;
    ExtractZip(opened.get(), strDirectory, overWrite, [&](uint64_t compressedSize) {
        done += static_cast<double>(compressedSize);
        if (progress) {
            // Headers are not counted. In an archive of 1000 bytes, entries of 400 and 500
            // compressed bytes report 0.4 and 0.9, and the call after the loop reports 1. The
            // minimum caps the result if the sizes given in the archive add up to more.
            progress(static_cast<float>(std::min(done / static_cast<double>(archive.size()), 1.0)));
        }
    });
    if (progress) {
        progress(1);
    }
}

std::string ZipUtils::UnCompressByGZip(std::span<const uint8_t> bytes, std::size_t maxSize) {
    std::string text;
    if (bytes.empty()) {
        return text;
    }
    z_stream stream{};
    if (inflateInit2(&stream, 16 + MAX_WBITS) != Z_OK) {  // the 16 selects the gzip format
        throw std::bad_alloc();
    }
    // This owns no memory of its own; it only makes sure that zlib's state is released on every
    // return and throw below.
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> cleanUp(&stream, &inflateEnd);
    for (;;) {
        char block[16384];
        stream.next_in = const_cast<uint8_t*>(bytes.data());
        // zlib counts input in a `uInt`, so longer data is handed over in parts, one per round.
        stream.avail_in = static_cast<uInt>(std::min<std::size_t>(bytes.size(), UINT_MAX));
        stream.next_out = reinterpret_cast<uint8_t*>(block);
        stream.avail_out = sizeof block;
        const int result = inflate(&stream, Z_NO_FLUSH);
        const std::size_t inflated = sizeof block - stream.avail_out;
        // The text never exceeds `maxSize`, so the subtraction cannot wrap. With a limit of 20000,
        // a first full block of 16384 leaves room for 3616 bytes, and a second block of 5000
        // throws before it is appended.
        if (inflated > maxSize - text.size()) {
            throw runtime::ParseError("The gzip data inflates to more than " + std::to_string(maxSize) + " bytes.");
        }
        text.append(block, inflated);
        // Drops the input that zlib has consumed, so the next round continues right behind it.
        bytes = bytes.subspan(static_cast<std::size_t>(stream.next_in - bytes.data()));
        if (result == Z_STREAM_END) {
            // Gzip data may consist of several members. Anything else after a member is ignored.
            if (bytes.size() < 2 || bytes[0] != 0x1F || bytes[1] != 0x8B) {
                return text;
            }
            // The next member is inflated with the same settings, and its output follows in the
            // same text.
            inflateReset(&stream);
        } else if (result != Z_OK) {
            // When the input runs out before the end of a member, zlib can make no progress and
            // reports an error without a message.
            throw runtime::ParseError(std::string("Invalid gzip data: ") +
                                      (stream.msg != nullptr ? stream.msg : "it is cut short"));
        }
    }
}

}  // namespace ZUroz
