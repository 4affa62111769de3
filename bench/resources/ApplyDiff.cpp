// Applying a diff packet of 200 MB in 2,000 files, against reading, hashing, writing and syncing the same bytes by
// hand. Packets are not compressed. It also reports the longest share of a frame that the update takes on the main
// thread.

#include <fcntl.h>
#include <openssl/evp.h>
#include <sys/resource.h>
#include <unistd.h>

#include <cstdlib>
#include <thread>

#include "bench/Ratio.h"
#include "data/files/FileHelper.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/download/MD5Checker.h"
#include "resources/download/WorkerJob.h"
#include "resources/update/ChannelHelper.h"
#include "resources/update/FileStreamProxy.h"
#include "resources/update/ObsoleteFiles.h"
#include "runtime/platform/Files.h"
#include "runtime/platform/RandomAccessFile.h"

namespace {

using namespace LightQz;
using runtime::Files;
using runtime::RandomAccessFile;

// The contents add up to 2,000 * 102,400 = 204,800,000 bytes. The ids run from 1000 to 2999.
constexpr int32_t kFileCount = 2000, kFileSize = 100 * 1024, kFirstId = 1000;
// The limit is 8 MB, far below the packet's 200 MB, so an update that held the whole packet in
// memory would fail.
constexpr long kMaxGrowthKilobytes = 8 * 1024;

// The packet, the hand-written files and the catalogue rows all take their names from here, so
// they refer to the same files.
std::string NameOf(int32_t index) {
    return "file" + std::to_string(index);
}

/// Returns the offset of each file's content.
std::vector<int64_t> WritePacket(const std::string& path) {
    RandomAccessFile file(path, RandomAccessFile::Access::ReadWrite);
    FileStreamProxy packet(&file, false);
    const std::vector<uint8_t> content(kFileSize, 'x');
    std::vector<int64_t> offsets;
    packet.WriteString("lqz");
    packet.WriteInt(kFileCount);
    for (int32_t i = 0; i < kFileCount; ++i) {
        // Each entry has its path, the version 2, its type and its size in front of the content.
        // The reader depends on this order.
        packet.WriteString("res/" + NameOf(i));
        packet.WriteInt(2);
        packet.WriteInt(static_cast<int32_t>(eResType::eCustom));
        packet.WriteInt(kFileSize);
        // The offset is taken after the header and before the content, so `ApplyByHand` can read
        // the bytes without parsing the packet.
        offsets.push_back(packet.GetOffset());
        packet.Write(content);
    }
    packet.WriteShort(0);
    packet.WriteInt(0);
    packet.WriteInt(kFileCount);
    // All files have the same content, so one digest serves for the whole list. The digests and
    // the ids follow the order of the entries, and each list starts with its own count.
    const std::string digest = MD5Checker::CountMD5ByByteArray(content);
    for (int32_t i = 0; i < kFileCount; ++i) {
        packet.WriteString(digest);
    }
    packet.WriteInt(kFileCount);
    for (int32_t i = 0; i < kFileCount; ++i) {
        packet.WriteInt(kFirstId + i);
    }
    return offsets;
}

void ApplyByHand(const std::string& path, const std::vector<int64_t>& offsets, const std::string& folder) {
    Files::MakeFolder(folder);
    const int packet = open(path.c_str(), O_RDONLY);
    std::vector<uint8_t> content(kFileSize);
    // The files carry version 1, such as "file0_v1.Qz". `ReportFrames` later needs them as the
    // older files that version 2 replaces.
    const auto pathOf = [&folder](int32_t i) { return folder + "/" + NameOf(i) + "_v1.Qz"; };
    for (int32_t i = 0; i < kFileCount; ++i) {
        const int file = open(pathOf(i).c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
        unsigned char digest[EVP_MAX_MD_SIZE];
        // A failed `open` is caught here too, because reading from or writing to the descriptor -1
        // fails.
        if (pread(packet, content.data(), kFileSize, offsets[i]) != kFileSize ||
            EVP_Digest(content.data(), kFileSize, digest, nullptr, EVP_md5(), nullptr) != 1 ||
            write(file, content.data(), kFileSize) != kFileSize) {
            std::abort();
        }
        // This starts writing the file to disk without waiting for it, so the disk can work while
        // the loop prepares the next files.
        sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE);
        close(file);
    }
    close(packet);
    // Waiting in a second loop lets the writes of many files overlap. The folder comes last,
    // because on Linux syncing a file doesn't guarantee that its directory entry is on disk.
    for (int32_t i = 0; i < kFileCount; ++i) {
        Files::Sync(pathOf(i));
    }
    Files::Sync(folder);
}

struct ApplyJob : WorkerJob {
    ApplyJob(std::string packet, std::string saveDir) : path(std::move(packet)), folder(std::move(saveDir)) {}

    // `main` calls this directly to time it, and `ReportFrames` lets a worker run it. A failure
    // aborts, so a broken update can't pass as a fast one.
    void Run() {
        RandomAccessFile file(path, RandomAccessFile::Access::Read);
        if (!ChannelHelper::UnZipFromFile(file, folder, installed)) {
            std::abort();
        }
        ChannelHelper::FindOlderFiles(installed);
    }

    std::string path, folder;
    // The thread in `Run` fills this list. `ReportFrames` reads it after `waitFor` has seen that
    // the job is done.
    std::vector<PacketEntry> installed;
};

/// Deletes a folder outside the measured time.
struct Cleanup {
    // The timed functions return such an object, so the deletion waits until the result is
    // destroyed. They return it as a temporary, which C++17 doesn't copy, so no copy deletes the
    // folder early.
    ~Cleanup() { Files::DeleteFolder(folder); }
    std::string folder;
};

template <class Work>
double Milliseconds(const Work& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

/// Does on the main thread what the version service does there while the packet replaces 2,000 older files.
void ReportFrames(const std::string& path, const std::string& folder) {
    ResInfo::s_writablePath = folder + "/";
    AllResinfo_Csv catalogue;
    for (int32_t i = 0; i < kFileCount; ++i) {
        // The rows have version 1 and the same ids as the packet's entries, which have version 2,
        // so each of them is out of date.
        catalogue.m_mapResinfo[kFirstId + i] =
            std::make_shared<ResInfo>(NameOf(i), "res/", 1, eResType::eCustom, kFileSize, kFirstId + i);
    }
    ThreadPoolSingleton workers;
    // The pool must be reachable through `Inst` before the job is queued. It is a local object, so
    // it is shut down before this function returns.
    ThreadPoolSingleton::Inst = &workers;
    workers.InitSingleton();
    double waiting = 0;
    const auto waitFor = [&](const WorkerJob& job) {
        while (!job.done) {
            // Each pass stands for the pool's share of one frame. `waiting` keeps the longest over
            // both waits, and the sleep is not part of it.
            waiting = std::max(waiting, Milliseconds([&] { workers.UpdateForCreate(0, 0); }));
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    };
    const auto job = std::make_shared<ApplyJob>(path, folder);
    WorkerJob::Queue(job, eWorkerThreadType::eWorkerIO);
    waitFor(*job);

    // The packet itself heads the list, since it is no longer needed once its files are installed.
    std::vector<std::string> obsolete{path};
    const double collect = Milliseconds([&] { ChannelHelper::CollectUnusedRes(job->installed, catalogue, obsolete); });
    const InstalledVersions versions;
    const double record = Milliseconds([&] { ObsoleteFiles::Record(folder, versions, obsolete); });
    waitFor(*ObsoleteFiles::QueueClearUnusedRes(folder, versions));
    workers.UnInitSingleton();
    std::printf("longest frame: %.2f ms while workers run, %.2f ms to list and %.2f ms to record %zu obsolete files\n",
                waiting, collect, record, obsolete.size());
}

// On Linux `ru_maxrss` is in kilobytes. It is a high-water mark that doesn't fall when memory is
// freed, so a difference shows growth beyond the earlier peak.
long PeakKilobytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
}

}  // namespace

int main() {
    ResType::Init();
    // The process id keeps runs at the same time apart. The folder goes away when `main` returns.
    const Cleanup root{std::filesystem::temp_directory_path() / ("bench-diff-" + std::to_string(getpid()))};
    Files::MakeFolder(root.folder);
    const std::string path = root.folder + "/diff_1to2_0.zip", files = root.folder + "/res";
    const std::vector<int64_t> offsets = WritePacket(path);

    const long before = PeakKilobytes();
    const bool fast = WithinRatio(
        "a diff packet of 200 MB in 2,000 files", 1.5,
        [&] {
            // The entries' paths start with "res/", so unpacking into the root folder fills
            // `files`, the folder that the result deletes.
            ApplyJob(path, root.folder).Run();
            return Cleanup{files};
        },
        [&] {
            ApplyByHand(path, offsets, files);
            return Cleanup{files};
        });
    const long growth = PeakKilobytes() - before;
    std::printf("peak memory grew by %ld KB (at most %ld)\n", growth, kMaxGrowthKilobytes);

    // The timed runs have deleted their files, so the older versions are written again for the
    // packet to replace.
    ApplyByHand(path, offsets, files);
    ReportFrames(path, root.folder);
    return fast && growth <= kMaxGrowthKilobytes ? 0 : 1;
}
