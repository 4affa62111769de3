/*
 * Runs one unpack as a small state machine, from Idle to Queued to Writing and back, driven by two
 * tasks that `UnLz4File` registers. `Unpack` decompresses every entry and hands the jobs to the
 * workers, and `CheckUnPackFinish` polls them. Once queued, success, failure and timeout all leave
 * through `Report`, which resets the object before it calls back.
 */
#include "app/startup/luapack/LuaLZ4MultiStepHelper.h"

#include <utility>

#include "app/startup/CPUUseManager.h"
#include "app/startup/luapack/LuaLZ4Helper.h"
#include "app/startup/luapack/LuaPackage.h"
#include "app/startup/luapack/LuaUnPackThreadMgr.h"
#include "host/config/ClickStreamMgr.h"
#include "host/util/CLog.h"
#include "runtime/core/Log.h"

namespace ZUroz {

void LuaLZ4MultiStepHelper::UnLz4File(std::string zipedFile, std::string strDirectory, UnZipLZ4Complete callback) {
    if (m_phase != Phase::Idle || LuaUnPackThreadMgr::IsRunning()) {
        runtime::Log::Error(LuaUnPackThreadMgr::kBusyMessage);
        if (callback) {
            callback(false);
        }
        return;
    }
    m_phase = Phase::Queued;
    m_zipedFile = std::move(zipedFile);
    m_strDirectory = std::move(strDirectory);
    m_finishCallback = std::move(callback);
    CPUUseManager::Instance->AddTask(runtime::Bind<&LuaLZ4MultiStepHelper::Unpack>(this), true);
    CPUUseManager::Instance->AddTask(runtime::Bind<&LuaLZ4MultiStepHelper::CheckUnPackFinish>(this), false);
}

void LuaLZ4MultiStepHelper::Unpack() {
    // `Destory` removes only the polling task, so if this one still runs afterwards, the phase
    // check turns it into a no-op.
    if (m_phase != Phase::Queued) {
        return;
    }
    try {
        if (LuaUnPackThreadMgr::IsRunning()) {  // Another helper has started since `UnLz4File`.
            throw runtime::IoError(LuaUnPackThreadMgr::kBusyMessage);
        }
        LuaPackageReader package(m_zipedFile);
        // All jobs are built before `Begin`, so a corrupt entry fails the unpack before any file
        // is written.
        std::vector<LuaFileUnpackJobData> jobs;
        while (const LuaPackageEntry* entry = package.Next()) {
            jobs.push_back(LuaFileUnpackJobData::From(*entry, m_strDirectory));
            if (!jobs.back().content) {  // The workers would try to write it until the time is up.
                throw runtime::ParseError(entry->RelativePath() + " cannot be decompressed");
            }
        }
        LuaUnPackThreadMgr::Begin(package.Count());
        // Set directly after `Begin`: if a later line throws, `Destory` must find Writing, or the
        // unpack would stay registered and block the next one.
        m_phase = Phase::Writing;
        LuaUnPackThreadMgr::RunThreadWithList(std::move(jobs));
        CLog::Info(package.DescribeSize(m_zipedFile));
    } catch (...) {
        LuaLZ4Helper::LogUnpackError("UnLz4File error ", "LuaLZ4MultiStepHelper::Unpack");
        Report(false);
    }
}

void LuaLZ4MultiStepHelper::CheckUnPackFinish() {
    if (m_phase != Phase::Writing) {
        return;
    }
    const LuaUnPackThreadMgr::State state = LuaUnPackThreadMgr::CheckCompleteWithoutSleep();
    if (state == LuaUnPackThreadMgr::STATE_Error) {
        ClickStreamMgr::SendErrorDataToBSD("first unpack lua fail:");
    }
    if (state != LuaUnPackThreadMgr::STATE_Unfinish) {
        Report(state == LuaUnPackThreadMgr::STATE_Finish);
    }
}

void LuaLZ4MultiStepHelper::Report(bool success) {
    // Copied because `Destory` clears the member.
    const UnZipLZ4Complete callback = m_finishCallback;
    Destory();  // It comes first, because the callback may start the next unpack.
    if (callback) {
        callback(success);
    }
}

void LuaLZ4MultiStepHelper::Destory() {
    m_finishCallback = nullptr;
    const Phase phase = std::exchange(m_phase, Phase::Idle);
    // In the Queued phase a running unpack belongs to another helper and must not be ended here.
    if (phase == Phase::Writing) {
        LuaUnPackThreadMgr::End();
    }
    if (phase != Phase::Idle && CPUUseManager::Instance != nullptr) {
        CPUUseManager::Instance->RemoveTask(runtime::Bind<&LuaLZ4MultiStepHelper::CheckUnPackFinish>(this));
    }
}

}  // namespace ZUroz
