#pragma once

#include <string>

#include "runtime/core/Delegate.h"

namespace ZUroz {

/// Receives true if every file was written.
using UnZipLZ4Complete = runtime::Delegate<void(bool)>;

/// Unpacks a package into separate files while the frames go on, for the first unpack of the built-in Lua package. One
/// task of `CPUUseManager` decompresses it, workers write the files, and a second task polls them every frame. The
/// object must live until it has called back.
class LuaLZ4MultiStepHelper {
public:
    /// The callback may be empty. It receives false at once if another unpack is running.
    void UnLz4File(std::string zipedFile, std::string strDirectory, UnZipLZ4Complete callback);
    /// Abandons the unpack without calling back.
    void Destory();

private:
    enum class Phase { Idle, Queued, Writing };

    void Unpack();
    void CheckUnPackFinish();
    void Report(bool success);

    Phase m_phase = Phase::Idle;
    std::string m_zipedFile;
    std::string m_strDirectory;
    UnZipLZ4Complete m_finishCallback;
};

}  // namespace ZUroz
