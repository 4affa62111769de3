/*
 * Keeps a record of files to delete on disk, so that their deletion can be finished by a later
 * start. Record stores a text of the versions followed by relative paths. ClearUnusedRes deletes
 * the listed files if that text equals the one made from the versions passed in, either directly
 * or as a queued job.
 */
#include "resources/update/ObsoleteFiles.h"

#include "data/files/FileHelper.h"
#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "resources/download/WorkerJob.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

using runtime::Files;
using runtime::ToText;

/// The file is a sequence of strings: the versions, then the paths relative to the writable folder.
std::string ObsoleteRecordPath(const std::string& writablePath) {
    return writablePath + "/res_obsolete.Qz";
}

// Writing and checking the record both use this text, so a change of its format makes existing
// records mismatch. Base 12 and extra pack 3 give a text that starts with "12 3 ".
std::string VersionsText(const InstalledVersions& versions) {
    return ToText(versions.base) + " " + ToText(versions.extraPack) + " " + ToText(versions.isExtraPackDownloaded);
}

template <class Action>
void TryToClean(const Action& action) {
    try {
        action();
    } catch (const runtime::Error& failure) {
        LDebug::Warning("清理无用文件 ", failure.what(), {}, 2);
    }
}

void DeleteRecordedFiles(const std::string& writablePath, const std::string& storedVersions) {
    const std::string recordPath = ObsoleteRecordPath(writablePath);
    if (!Files::Exists(recordPath)) {
        return;
    }
    std::vector<uint8_t> bytes;
    try {
        bytes = Files::Read(recordPath);
    } catch (const runtime::IoError& failure) {
        LDebug::Warning("清理无用文件 ", failure.what(), {}, 2);
        return;  // The next start tries again.
    }
    TryToClean([&] {
        RuvoStream record(std::move(bytes), true);
        if (record.ReadBigString() != storedVersions) {
            // This leaves just the lambda; the outdated record is still deleted below.
            return;  // The update ended before its versions were stored, so the files are still in use.
        }
        while (record.GetRest() > 0) {
            const std::string name = record.ReadBigString();
            // The inner guard logs a file that cannot be deleted and goes on with the next name.
            TryToClean([&] { Files::Delete(Files::Inside(writablePath, name)); });
        }
    });
    // The record goes last, so a kill during the loop leaves it for the next start. A file whose
    // deletion failed is not tried again.
    TryToClean([&] { Files::Delete(recordPath); });
}

}  // namespace

void ObsoleteFiles::Record(const std::string& writablePath, const InstalledVersions& versions,
                           std::span<const std::string> paths) {
    // Trailing slashes are cut, so "/data/res/" and "/data/res" give the same root.
    const std::string_view root = std::string_view(writablePath).substr(0, writablePath.find_last_not_of('/') + 1);
    RuvoStream record({}, false);
    record.WriteBigString(VersionsText(versions));
    for (const std::string_view path : paths) {
        if (path.starts_with(root)) {
            // With the root /data/res, /data/res/a/b.bin is recorded as a/b.bin. Paths that do not
            // start with the root are left out.
            record.WriteBigString(path.substr(path.find_first_not_of("/\\", root.size())));
        }
    }
    Files::Write(ObsoleteRecordPath(writablePath), record.GetByteBuffer());
}

void ObsoleteFiles::ClearUnusedRes(const std::string& writablePath, const InstalledVersions& versions) {
    DeleteRecordedFiles(writablePath, VersionsText(versions));
}

std::shared_ptr<WorkerJob> ObsoleteFiles::QueueClearUnusedRes(const std::string& writablePath,
                                                              const InstalledVersions& versions) {
    struct Job : WorkerJob {
        void Run() const { DeleteRecordedFiles(folder, versions); }
        std::string folder, versions;
    };
    // The job owns copies of both texts, so it depends neither on the caller's objects nor on
    // later changes of the versions.
    const auto job = std::make_shared<Job>(Job{{}, writablePath, VersionsText(versions)});
    WorkerJob::Queue(job, eWorkerThreadType::eWorkerIO);
    return job;
}

}  // namespace LightQz
