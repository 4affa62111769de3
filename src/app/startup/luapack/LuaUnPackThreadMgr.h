#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ZUroz {

struct LuaPackageEntry;

/// One decompressed file that a worker has to write.
struct LuaFileUnpackJobData {
    /// Decompresses the entry. Throws IoError if its path leads out of `folder`.
    static LuaFileUnpackJobData From(const LuaPackageEntry& entry, std::string_view folder);

    std::string filename;                         // As in the package, for the log.
    std::string path;                             // The full path of the target.
    std::optional<std::vector<uint8_t>> content;  // None if the block is not valid; writing it then fails.
};

/// Writes the files of an unpack on the runtime's thread pool and tracks their completion, for
/// `LuaLZ4Helper::UnpackToDiscreteFile` and `LuaLZ4MultiStepHelper`. Only one unpack runs at a time, and it fails
/// after 60 seconds. Call it on the main thread only.
class LuaUnPackThreadMgr {
public:
    enum State { STATE_Error = -1, STATE_Unfinish = 0, STATE_Finish = 1 };
    /// The error with which an unpack is refused while another one is running.
    static constexpr const char* kBusyMessage = "LuaUnPackThreadMgr IsRunning";

    static bool IsRunning() { return s_current != nullptr; }
    /// Starts an unpack of so many files.
    static void Begin(int64_t needDoTask);
    /// Ends the unpack, if there is one. Files that no worker has started on are not written.
    static void End();

    // The blocking form. A file is tried three times.
    /// Waits while there are as many workers as processors, then gives the job to a new one.
    static void RunThread(LuaFileUnpackJobData job);
    /// Waits for the end of the unpack and returns whether every file was written. Throws DiskFullError if that is why
    /// one was not.
    static bool Complete();

    // The form that is polled every frame. A file is tried again until the time is up.
    static void RunThreadWithList(std::vector<LuaFileUnpackJobData> jobs);
    /// Returns the state of the unpack, and replaces workers that have stopped at a failed write.
    static State CheckCompleteWithoutSleep();

private:
    struct Unpack;

    static State CheckComplete();
    static void StartListWorkers(int32_t count);
    static void RunAction(Unpack& unpack, const LuaFileUnpackJobData& job);
    static void RunAction2(Unpack& unpack);

    /// Workers share the record of their own unpack, so those that outlive it cannot affect the next one.
    static std::shared_ptr<Unpack> s_current;
};

}  // namespace ZUroz
