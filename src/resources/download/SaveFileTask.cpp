/*
 * Checks downloaded bytes against their digest and writes them to disk on a worker. `SaveFile`
 * creates the folder, fills a pooled task and queues its `Save`, which then works on the task's
 * own data. The caller gets no result: a failed save shows only in the log and in the missing
 * file.
 */
#include "resources/download/SaveFileTask.h"

#include <utility>

#include "kernel/core/LDebug.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "kernel/pool/PoolManager.h"
#include "resources/download/DiskChecker.h"
#include "resources/download/MD5Checker.h"
#include "runtime/platform/Files.h"

namespace LightQz {

void SaveFileTask::Save() {
    // Empties the pooled task, so that the buffer is freed when this call ends and is not kept by
    // the pool.
    const std::vector<uint8_t> bytes = std::exchange(m_rawBytes, {});
    try {
        const std::string digest = MD5Checker::CountMD5ByByteArray(bytes);
        if (m_originalMD5 == "0" || m_originalMD5 == digest) {
            runtime::Files::Write(m_savePath, bytes);
        } else {
            // Also removes an older file at this path, so that it cannot pass for the new
            // download.
            runtime::Files::Delete(m_savePath);
        }
        LDebug::Log("download file write to disk done", m_savePath,
                    " oriMD5: " + m_originalMD5 + " bytesMD5: " + digest);
    } catch (const std::exception& failure) {
        LDebug::Error("save download file fail " + m_savePath, failure.what());
        // Has its own handler so that a failed delete is logged too and does not leave the worker
        // function as an exception.
        try {
            runtime::Files::Delete(m_savePath);
        } catch (const runtime::IoError& second) {
            LDebug::Error("cannot save download file then try to delete unused file error.  ", second.what());
        }
    }
}

SaveFileTaskManager::SaveFileTaskManager() {
    if (PoolManager::Inst != nullptr) {
        PoolManager::Inst->RegObjectPool(SaveFileTask::kPoolType, MakePool<SaveFileTaskPool>(5));
    }
}

void SaveFileTaskManager::SaveFile(std::string savePath, std::vector<uint8_t> rawBytes, std::string originalMD5) {
    if (rawBytes.empty()) {
        LDebug::Error("字节数组为空 请检查下文件是否存在 ", savePath);
        return;
    }
    // Has to come before `savePath` is moved into the task below.
    DiskChecker::CheckCreateDir(savePath);
    // The work item is released on the main thread, also when it never ran, and returns the task to its pool then.
    const std::shared_ptr<SaveFileTask> task = Take<SaveFileTask>();
    task->m_savePath = std::move(savePath);
    task->m_rawBytes = std::move(rawBytes);
    task->m_originalMD5 = std::move(originalMD5);
    ThreadPoolSingleton::Inst->QueueWorkItem([task](const runtime::Value&) { task->Save(); }, nullptr,
                                             eWorkerThreadType::eWorkerIO);
}

void SaveFileTaskManager::Dispose() {
    if (PoolManager::Inst != nullptr) {
        PoolManager::Inst->ClearCache(SaveFileTask::kPoolType);
    }
}

}  // namespace LightQz
