/*
 * Carries one pack through a chain of callbacks: StartUnpack requests the file, OnPackLoaded
 * queues the unzip on a worker, and OnUnpackEnd reports the result. A non-null m_job marks the
 * channel as busy for that whole time. The callbacks hold the channel weakly, so it must be owned
 * by a shared_ptr, or they find nothing to lock and the chain stops without a report.
 */
#include "resources/download/UnpackChannel.h"

#include "data/stream/RuvoStream.h"
#include "kernel/core/LDebug.h"
#include "kernel/parallel/ThreadPoolSingleton.h"
#include "resources/core/ResInfo.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/PackPayload.h"
#include "resources/download/SplitPack.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Required.h"
#include "script/calls/CsCallLuaMgr.h"

namespace LightQz {

struct UnpackChannel::Job {
    std::string zipPath;
    std::string tempSavePath;  // names the pack in the log
    std::string saveDir;
    std::shared_ptr<RuvoStream> stream;  // null when the pack is missing
    bool unpacked = false;
    std::string alert;

    void Run() {
        try {
            // A null stream leaves unpacked false without throwing, so the failure is logged later
            // but no alert is shown. An exception also sets the alert text.
            unpacked = stream != nullptr && PackPayload::UnZipFromStream(*stream, saveDir, false, tempSavePath);
        } catch (const std::exception& failure) {
            LDebug::Error(failure.what(), " " + zipPath);
            alert = std::string("解压合并文件失败，原因：") + failure.what();
        }
    }
};

UnpackChannel::UnpackChannel(int32_t number, OnEnded onEnded) : m_number(number), m_onEnded(std::move(onEnded)) {}

bool UnpackChannel::StartUnpack(const std::string& zipPath) {
    if (!IsFree()) {
        LDebug::Error("Unpack Channel Not Free");
        return false;
    }
    m_job = std::make_shared<Job>();
    m_job->zipPath = zipPath;
    m_job->saveDir = ResInfo::s_writablePath;
    // The channel number keeps the names of parallel channels apart; channel 2 uses
    // "/unpack_2.zip" under the writable path.
    m_job->tempSavePath = ResInfo::s_writablePath + "/unpack_" + runtime::ToText(m_number) + ".zip";
    const auto onLoaded = [weak = weak_from_this()](std::shared_ptr<RuvoStream> stream) {
        if (const auto channel = weak.lock()) {
            channel->OnPackLoaded(std::move(stream));
        }
    };
    // The job is filled before this request because OnPackLoaded stores the stream in it. If the
    // request is refused, the job is dropped so that the channel is free again, and the caller
    // learns of it from the return value alone.
    if (!ResourceSingleton::Inst->DownDynamicResource(m_job->tempSavePath, ResInfo::s_readonlyPath + zipPath + ".zip",
                                                      false, onLoaded, UNPACK_DOWN_WEIGHT, true)) {
        m_job.reset();
    }
    return m_job != nullptr;
}

void UnpackChannel::OnPackLoaded(std::shared_ptr<RuvoStream> stream) {
    m_job->stream = std::move(stream);
    const auto onEnd = [weak = weak_from_this()](int32_t) {
        if (const auto channel = weak.lock()) {
            channel->OnUnpackEnd();
        }
    };
    // The work captures the job and not the channel, so the worker never touches a channel that
    // may be gone.
    ThreadPoolSingleton::Inst->QueueWorkItem([job = m_job](const runtime::Value&) { job->Run(); }, onEnd,
                                             eWorkerThreadType::eWorkerIO);
}

void UnpackChannel::OnUnpackEnd() {
    // Taking the job out first makes the channel free before the report, so m_onEnded can start
    // the next pack on it from inside the call.
    const std::shared_ptr<Job> job = std::exchange(m_job, nullptr);
    if (!job->unpacked) {
        LDebug::Error("unpack zip failed ", job->zipPath);
    }
    try {
        // The report comes first: an alert that fails must not leave the pack's resources waiting.
        m_onEnded(job->zipPath);
        if (!job->alert.empty()) {
            ZUroz::CsCallLuaMgr::LuaGlobalAlertMessage(job->alert);
        }
    } catch (const std::exception& failure) {
        LDebug::Error("解压文件失败 " + job->zipPath + ",", failure.what());
    }
}

std::shared_ptr<RuvoStream> UnpackChannel::DecodeSplitPakcageStream(std::shared_ptr<RuvoStream> binStream,
                                                                    std::string_view key) {
    const std::span<const uint8_t> stored = runtime::Required(binStream.get()).GetByteBuffer();
    // The decoder changes its buffer in place, so it gets a copy and the bytes of binStream stay
    // as they were for other holders.
    std::vector<uint8_t> bytes(stored.begin(), stored.end());
    return SplitPack::DecodeQzFileStream(bytes, key, "") ? std::make_shared<RuvoStream>(std::move(bytes), true)
                                                         : binStream;
}

}  // namespace LightQz
