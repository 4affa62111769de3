/*
 * Carries out the runs of the version service as a state machine. A start method fills the run's
 * callbacks and starts the first download; from then on each frame makes one step for the current
 * state, and the handler of a finished channel picks the next one. Downloads that bring a new
 * catalogue lead through its reload, the others go straight to the commit. Handlers change the
 * versions in memory first, the commit stores them, and a failure restores the snapshot taken at
 * the start. The callback at the end comes from a later frame than the one that decided the
 * outcome.
 */
#include <algorithm>
#include <array>
#include <utility>

#include "host/util/CLog.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/GF.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/LoadProcess.h"
#include "resources/core/ResInfoResourceManager.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/PackageManager.h"
#include "resources/download/WorkerJob.h"
#include "resources/update/CatalogueReload.h"
#include "resources/update/HotfixChannel.h"
#include "resources/update/NewCatalogue.h"
#include "resources/update/ObsoleteFiles.h"
#include "resources/update/PacketChannel.h"
#include "resources/update/UpdateChannel.h"
#include "resources/update/VersionManager.h"
#include "resources/update/repair/DamagedFile.h"
#include "resources/update/repair/DeepCheckChannel.h"
#include "resources/update/repair/LiteCheckChannel.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

using runtime::ToText;

constexpr char kAlreadyLatest[] = "This is already the latest version. No update required!";
constexpr char kSettingsError[] = "Update settings error: ";

// The names are looked up by the enumerator's number, so they must stay in the order of
// eUpdateState, without gaps: ePauseExtra is 9 and finds the tenth name. A new enumerator needs
// its name at the same place, or the later states are misnamed and the last one reads past the
// end.
std::string UpdateStateName(eUpdateState state) {
    // clang-format off
    constexpr std::array kNames = {
        "eNone", "eReadyUpdate", "eReadyExtra", "eDownloadHotfix", "eDownloadDiffA", "eDownloadDiffB",
        "eDownloadDiffBranch", "eDownloadDiffMultiLanguage", "eDownloadExtra", "ePauseExtra", "ePauseloadDiffB",
        "eParsing", "eWaitResinfo", "eUpdateResinfo", "eUpdatePreloadProcess", "eUpdated", "eError", "eDone"};
    // clang-format on
    return kNames[static_cast<std::size_t>(state)];
}

// A channel that does not exist counts as one with nothing to do, such as the branch channel
// outside a branch build.
bool NeedsUpdate(const std::unique_ptr<UpdateChannel>& channel) {
    return channel != nullptr && channel->NeedUpdate();
}

// A refusal leaves m_run and m_state as they are, so EndRun does not answer a second time.
void RefuseRun(const OnResUpdateError& onError, const std::string& error) {
    if (onError) {
        onError(error);
    }
}

}  // namespace

std::array<UpdateChannel*, 4> VersionManager::DiffChannels() const {
    return {m_adiffChannel.get(), m_bdiffChannel.get(), m_branchChannel.get(), m_multiLanguageChannel.get()};
}

// Starting and pausing.

void VersionManager::StartResUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress,
                                    OnResUpdateError onError) {
    // The hotfix channel is used without a null test, unlike the diffs, so it must exist before a
    // run is started.
    if (!m_hotfixChannel->NeedHotFix() && !NeedsUpdate(m_adiffChannel) && !NeedsUpdate(m_bdiffChannel) &&
        !NeedsUpdate(m_branchChannel) && !NeedsUpdate(m_multiLanguageChannel)) {
        RefuseRun(onError, kAlreadyLatest);
        return;
    }
    // A missing success callback is only logged. The run goes ahead, and EndRun copes with the
    // empty callback.
    if (!onSuccess) {
        LDebug::Error("StartResUpdate接口传入的回调函数为空, 请检查参数是否正常");
    }
    BeginRun(std::move(onSuccess), std::move(onProgress), std::move(onError));
    if (m_hotfixChannel->NeedHotFix()) {
        Download(*m_hotfixChannel, eUpdateState::eDownloadHotfix);
    } else {
        // Without hotfixes the run enters the chain where a finished hotfix download would, so the
        // choice of the next diff is made in one place.
        OnHotfixDone();
    }
}

void VersionManager::StartMultiLanguageResUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress,
                                                 OnResUpdateError onError) {
    if (!NeedsUpdate(m_multiLanguageChannel)) {
        RefuseRun(onError, kAlreadyLatest);
        return;
    }
    if (!onSuccess) {
        LDebug::Error("StartMultiLanguageResUpdate接口传入的回调函数为空, 请检查参数是否正常");
    }
    BeginRun(std::move(onSuccess), std::move(onProgress), std::move(onError));
    ZUroz::CLog::Info("多语言资源开始下载差异包2");
    // This run skips hotfixes and the diff B. When the channel is done, UpdateResinfo follows
    // directly.
    Download(*m_multiLanguageChannel, eUpdateState::eDownloadDiffMultiLanguage);
}

void VersionManager::StartExtraUpdate(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress,
                                      OnResUpdateError onError) {
    LDebug::Log("StartExtraUpdate");
    // OnBDiffDone would take this number over as the installed version B, so a run with 0 is
    // refused before anything starts.
    if (m_nDestVersionB == 0) {
        const std::string error =
            "The expansion pack version number received through Hot patch is 0. Check whether the Hot patch settings "
            "values match.";
        LDebug::Error(error);
        RefuseRun(onError, error);
        return;
    }
    // Only a warning: the download is started all the same.
    if (!GlobalConfig::s_bHasExtraPack) {
        LDebug::Warning("引擎没有资源扩展包的信息", {}, {}, 2);
    }
    BeginRun(std::move(onSuccess), std::move(onProgress), std::move(onError));
    Download(*m_packetChannel, eUpdateState::eDownloadExtra);
}

bool VersionManager::PauseExtraUpdate(std::string& errorStr) {
    errorStr.clear();
    if (m_state == eUpdateState::eDownloadDiffB) {
        LDebug::Log("PauseDownloadDiffB");
        m_bdiffChannel->PauseUpdate();
        // UpdateForCreate has no case for the paused states, so the channel is not stepped and no
        // progress is reported until RestartExtraUpdate sets the download state again.
        m_state = eUpdateState::ePauseloadDiffB;
        return true;
    }
    LDebug::Log("PauseExtraUpdate");
    if (m_state != eUpdateState::eDownloadExtra) {
        errorStr = "暂停失败,资源origin扩展包不在下载中, state=" + UpdateStateName(m_state);
    } else if (!m_packetChannel->PauseUpdate()) {
        // The state stays eDownloadExtra here, so the next frame steps the channel as usual and
        // finishes it if it is done.
        errorStr = "暂停失败,资源扩展包可能已经下载完毕!";
    } else {
        m_state = eUpdateState::ePauseExtra;
        return true;
    }
    LDebug::Error(errorStr);
    return false;
}

bool VersionManager::RestartExtraUpdate(std::string& errorStr) {
    errorStr.clear();
    if (m_state == eUpdateState::ePauseExtra) {
        LDebug::Log("RestartExtraUpdate");
        // Download passes false for a fresh start. It is bypassed here, and m_downloadedSize is
        // kept, so the progress goes on from where it was.
        m_packetChannel->StartUpdate(true);
        m_state = eUpdateState::eDownloadExtra;
    } else if (m_state == eUpdateState::ePauseloadDiffB) {
        LDebug::Log("RestartDownloadDiffB");
        m_bdiffChannel->StartUpdate(true);
        m_state = eUpdateState::eDownloadDiffB;
    } else {
        errorStr = "恢复下载失败,资源扩展包不在暂停下载中, state=" + UpdateStateName(m_state);
    }
    return errorStr.empty();
}

void VersionManager::BeginRun(OnResUpdateSuccess onSuccess, OnResUpdateProgress onProgress, OnResUpdateError onError) {
    // The snapshot in `before` must be taken before any handler changes GlobalConfig, because Fail
    // restores it. `cleanup` starts out null, which EndRun takes as nothing to wait for.
    m_run = {.onSuccess = std::move(onSuccess),
             .onProgress = std::move(onProgress),
             .onError = std::move(onError),
             .before = InstalledVersions::InUse()};
    m_downloadedSize = 0;
    // A diff that an earlier run has unpacked without storing its version must not count as installed by this one.
    for (UpdateChannel* channel : DiffChannels()) {
        if (channel != nullptr) {
            channel->ForgetRun();
        }
    }
}

// The frame.

void VersionManager::UpdateForCreate(double /*fTime*/, float /*fDTime*/) {
    if (m_liteCheckChannel != nullptr) {  // Frames may run before the service is initialised.
        // Repairs are advanced in every state; they do not go through the switch below.
        m_liteCheckChannel->Update();
        m_deepCheckChannel->Update();
    }
    for (std::size_t i = 0; i < DiffChannels().size(); ++i) {
        // It is looked up anew, because an answer may start a check that replaces the language channel.
        if (UpdateChannel* channel = DiffChannels()[i]) {
            channel->CheckDownloadVersionList();
        }
    }

    using enum eUpdateState;
    // The state is read once, so there is one step per frame: if a handler starts the next
    // download, that channel is first stepped in the next frame. States without a case wait for a
    // call from outside.
    switch (m_state) {
        case eDownloadHotfix: StepChannel(*m_hotfixChannel, &VersionManager::OnHotfixDone); break;
        case eDownloadDiffA: StepChannel(*m_adiffChannel, &VersionManager::OnADiffDone); break;
        case eDownloadDiffB: StepChannel(*m_bdiffChannel, &VersionManager::OnBDiffDone); break;
        case eDownloadDiffBranch: StepChannel(*m_branchChannel, &VersionManager::UpdateResinfo); break;
        case eDownloadDiffMultiLanguage: StepChannel(*m_multiLanguageChannel, &VersionManager::UpdateResinfo); break;
        case eDownloadExtra: StepChannel(*m_packetChannel, &VersionManager::OnPacketDone); break;
        // Tries to read the catalogue again in each frame until there is a result or the file is
        // gone.
        case eWaitResinfo: UpdateResinfo(); break;
        case eUpdateResinfo: StepResinfo(); break;
        case eUpdatePreloadProcess: StepPreLoadProcesses(); break;
        case eUpdated:
        case eError: EndRun(); break;
        default: break;
    }
}

// Downloading.

void VersionManager::Download(DownloadChannel& channel, eUpdateState state) {
    channel.StartUpdate(false);
    m_state = state;
}

// The diff A goes first, and OnADiffDone then sees to the branch diff. False tells the caller that
// no new catalogue is coming, so that it commits at once without a reload.
bool VersionManager::DownloadCatalogueDiff() {
    if (NeedsUpdate(m_adiffChannel)) {
        Download(*m_adiffChannel, eUpdateState::eDownloadDiffA);
    } else if (NeedsUpdate(m_branchChannel)) {
        Download(*m_branchChannel, eUpdateState::eDownloadDiffBranch);
    } else {
        return false;
    }
    return true;
}

void VersionManager::StepChannel(DownloadChannel& channel, void (VersionManager::*onDone)()) {
    channel.CheckDownload();
    if (channel.HasError()) {
        Fail(channel.GetError());
    } else if (channel.IsDone()) {
        // Must come before the handler, which may start the next channel: its progress is counted
        // on top of this sum.
        m_downloadedSize += channel.GetDownloaded();
        (this->*onDone)();
    } else {
        ReportDownload(channel);
    }
}

void VersionManager::ReportDownload(DownloadChannel& channel) {
    // With a total of 1000, a finished hotfix of 300 and 50 of the current diff, done is 350 and
    // the progress 0.35.
    const float done = channel.GetDownloaded() + m_downloadedSize;
    float progress = done / static_cast<float>(m_totalSize);
    if (m_state == eUpdateState::eDownloadHotfix) {
        progress = m_totalSize > 0 ? progress : 0;
    } else {
        // While the extra pack is being installed, its progress reaches 1 only with the success callback.
        const bool installingExtraPack =
            m_state == eUpdateState::eDownloadExtra ||
            (m_state == eUpdateState::eDownloadDiffB && !GlobalConfig::s_bExtraPackDownloaded);
        constexpr float kAlmostDone = 0.99f;  // Also for a total size of 0, where the quotient is not a number.
        // Unpacking a diff outside the installation of the extra pack shows 1. Otherwise the value
        // is capped: 995 of 1000 gives 0.99, not 0.995.
        progress = channel.IsParsing() && !installingExtraPack ? 1 : progress < kAlmostDone ? progress : kAlmostDone;
    }
    // The speed is worked out from the sum over the whole run, not from the channel's own amount.
    Report(channel.IsParsing() ? TYPE_UNZIP : TYPE_DOWN, progress, m_totalSize, channel.GetSpeed(done));
}

void VersionManager::Report(int32_t type, float progress, int32_t size, float speed) const {
    if (m_run.onProgress) {
        const OnResUpdateProgress onProgress = m_run.onProgress;  // The call may replace the run.
        try {
            onProgress(type, progress, size, speed);
        } catch (...) {  // It would end every frame here, and the download would never end.
            runtime::Log::Caught("The progress of an update");
        }
    }
}

void VersionManager::OnHotfixDone() {
    if (NeedsUpdate(m_bdiffChannel)) {
        Download(*m_bdiffChannel, eUpdateState::eDownloadDiffB);
    } else if (!DownloadCatalogueDiff() && Commit()) {
        // Set only if Commit succeeds. A failed one has already set eError, which must not be
        // overwritten, and a diff that was started has set its own state.
        m_state = eUpdateState::eUpdated;
    }
}

void VersionManager::OnBDiffDone() {
    // Comes before Commit, which stores the versions in use. If a later diff fails, Fail takes it
    // back.
    GlobalConfig::s_nResVersionB = m_nDestVersionB;
    // The flag is set by OnPacketDone when this diff completes the extra pack. Only now does the
    // pack count as installed, and the flag is cleared so that a later diff B does not claim the
    // same.
    if (std::exchange(GlobalConfig::s_bNeedDiffExtraPackDownloaded, false)) {
        GlobalConfig::s_bExtraPackDownloaded = true;
    }
    if (!DownloadCatalogueDiff() && Commit()) {
        m_state = eUpdateState::eUpdated;
    }
}

void VersionManager::OnADiffDone() {
    // The catalogue is read only after both diffs have been unpacked.
    if (NeedsUpdate(m_branchChannel)) {
        Download(*m_branchChannel, eUpdateState::eDownloadDiffBranch);
    } else {
        UpdateResinfo();
    }
}

void VersionManager::OnPacketDone() {
    // The pack is complete at this point only if no diff B is known to be needed. With a failed
    // version list that is not known, so the channel is started in that case too.
    if (m_bdiffChannel->NeedUpdate() || m_bdiffChannel->HasVersionListFailed()) {
        Download(*m_bdiffChannel, eUpdateState::eDownloadDiffB);
        GlobalConfig::s_bNeedDiffExtraPackDownloaded = true;
        return;
    }
    // Must be set before Commit, which uses it to decide whether the obsolete files of the pack
    // and of the diff B are collected.
    GlobalConfig::s_bExtraPackDownloaded = true;
    if (Commit()) {
        m_state = eUpdateState::eUpdated;
    }
}

// Reloading.

void VersionManager::UpdateResinfo() {
    // For a destination version of 12 the name ends in "/bytes/resinfo_v12.bytes".
    const std::string path = m_writablePath + "/bytes/resinfo_v" + ToText(m_nDestVersion) + ".bytes";
    if (!runtime::Files::Exists(path)) {
        Fail("Update error. resinfo settings not found. Try updating again.");
        // Comes after Fail, which fills m_strError.
        LDebug::Error(m_strError, ":" + path);
        return;
    }
    m_newCatalogue = NewCatalogue::Read(path);
    m_parseProgress = 0;
    // Null means that the read could not be started yet, and the next frame tries again.
    m_state = m_newCatalogue != nullptr ? eUpdateState::eUpdateResinfo : eUpdateState::eWaitResinfo;
}

void VersionManager::StepResinfo() {
    if (!m_newCatalogue->done) {
        // The reading takes the first half of the reload's progress: 0.01 per frame, so it stands
        // at 0.5 after about 50 frames. The preload steps take the rest.
        m_parseProgress = std::min(m_parseProgress + 0.01f, 0.5f);
        Report(TYPE_RELOAD, m_parseProgress);
        return;
    }
    // After a failure the old rows are put back: they match the stored version, and the next check finds the update.
    const std::shared_ptr<AllResinfo_Csv> table = Catalogue();
    const auto oldRows = std::make_shared<AllResinfo_Csv>();
    // Only the rows move. The table object stays the same, so pointers to it remain valid whether
    // the new rows or the old ones end up in it.
    oldRows->TakeRows(*table);
    try {
        ReloadResinfo(*std::exchange(m_newCatalogue, nullptr));
        // The result is not needed, because a failed Commit sets eError, just as the catch block
        // does, and the test below covers both. It must follow the reload, which sets the version
        // to be stored.
        Commit();
    } catch (const std::exception& failure) {
        Fail(std::string(kSettingsError) + failure.what());
        LDebug::Error(m_strError);
    }
    if (m_state == eUpdateState::eError) {
        table->TakeRows(*oldRows);
        LDebug::Error("更新配置失败!");
        return;
    }
    // A worker frees the old rows, because that takes long. Requests store only plain data in them.
    ThreadPoolSingleton::Inst->QueueWorkItem([oldRows](const runtime::Value&) { oldRows->ClearCsv(); }, nullptr,
                                             eWorkerThreadType::eWorkerLogic);
    LDebug::Log(" UpdateResinfoDoneCallback done!");
    m_state = eUpdateState::eUpdatePreloadProcess;
    for (const std::shared_ptr<LoadProcessSub>& step : m_lstPreLoadPro) {
        // The steps are kept from run to run, so each has to be started afresh before
        // StepPreLoadProcesses asks whether it is done.
        step->ReStart();
    }
}

void VersionManager::ReloadResinfo(NewCatalogue& catalogue) {
    catalogue.Use();
    CatalogueVersion();  // It throws for a catalogue without its own row, from which no later update could start.
    ReloadPreloadedResources(m_preLoadResIds);
    PackageManager::Inst->CheckParsePackDescConfig(m_writablePath + "/pack_desc_v" + ToText(m_nDestVersion) + ".Qz");
    // Comes last, so the new version is in use only if nothing above has thrown.
    GlobalConfig::s_nResVersion = m_nDestVersion;
}

void VersionManager::StepPreLoadProcesses() {
    // Without any steps the loop is skipped, nothing is divided by 0, and the reload is done in
    // its first frame.
    bool done = true;
    for (const std::shared_ptr<LoadProcessSub>& step : m_lstPreLoadPro) {
        m_parseProgress += 0.5f / static_cast<float>(m_lstPreLoadPro.size()) * step->GetPercent();
        done = done && step->IsDone();
    }
    if (done) {
        // Makes the last report exactly 1, whatever the sum has come to.
        m_parseProgress = 1;
        LDebug::Log(" UpdateReloadDoneDoneCallback  done!");
        m_state = eUpdateState::eUpdated;
    }
    Report(TYPE_RELOAD, m_parseProgress);
}

// The end of a run.

bool VersionManager::Commit() {
    // Collected up front because the channels are needed twice: for their obsolete files before
    // storing, and to be cleared after it. BeginRun made them forget earlier runs, so a channel
    // that is done was finished by this run.
    std::vector<UpdateChannel*> finished;
    for (UpdateChannel* channel : DiffChannels()) {
        if (channel != nullptr && channel->IsDone()) {
            finished.push_back(channel);
        }
    }
    try {
        std::vector<std::string> obsolete;
        for (const UpdateChannel* channel : finished) {
            // The diff B is applied again after the extra pack, so its files stay until that is installed.
            if (channel != m_bdiffChannel.get() || GlobalConfig::s_bExtraPackDownloaded) {
                channel->CollectObsoleteFiles(obsolete);
            }
        }
        if (GlobalConfig::s_bExtraPackDownloaded) {
            m_packetChannel->CollectObsoleteFiles(obsolete);
        }
        const InstalledVersions versions = VersionsToStore();
        // The order matters. The list is written before the versions, so that LoadVersion can
        // finish the deletion after a kill. The deletion is queued only after they are stored,
        // because until then the old version still needs these files.
        ObsoleteFiles::Record(m_writablePath, versions, obsolete);
        if (!StoreVersions(versions)) {
            // Thrown to share the failure path below.
            throw runtime::IoError("The resource versions cannot be stored.");
        }
        m_run.cleanup = ObsoleteFiles::QueueClearUnusedRes(m_writablePath, versions);
    } catch (const runtime::IoError& failure) {
        Fail(std::string(kSettingsError) + failure.what());
        LDebug::Error(m_strError);
        return false;
    }
    // From here on the versions are stored. The channels are cleared only now, so a failed commit
    // leaves them untouched.
    DamagedFile::ForgetRestored();
    for (UpdateChannel* channel : finished) {
        channel->Clear();
    }
    m_hotfixChannel->Clear();
    m_packetChannel->Clear();
    return true;
}

// Only records the failure. EndRun calls `onError` in a later frame, so callers may still clean up
// or log after this call.
void VersionManager::Fail(std::string error) {
    m_strError = std::move(error);
    m_state = eUpdateState::eError;

    // Nothing was stored, so the next check must find the same update again.
    m_run.before.Use();
}

void VersionManager::EndRun() {
    // Called again in each frame until the worker has finished deleting. After a failure there is
    // no such job, and the answer is not delayed.
    if (m_run.cleanup != nullptr && !m_run.cleanup->done) {
        return;
    }
    // The run ends before its callback, which may start the next check or run.
    const Run run = std::exchange(m_run, {});
    // The state becomes eDone before the callbacks, because repairs are admitted only there. The
    // old state tells which callback is due.
    if (std::exchange(m_state, eUpdateState::eDone) == eUpdateState::eError) {
        if (run.onError) {
            // A copy, because the callback may start a run that overwrites m_strError.
            run.onError(std::string(m_strError));
        }
        return;
    }
    // True only for the run that has installed the extra pack: the flag is set now but was not in
    // the snapshot. In later runs both are set.
    if (GlobalConfig::s_bExtraPackDownloaded && !run.before.isExtraPackDownloaded) {
        ResourceSingleton::Inst->FetchFailedAgain();
    }
    if (run.onSuccess) {
        run.onSuccess();
    } else {
        LDebug::Warning("热更结束回调函数为空", {}, {}, 2);
    }
    LDebug::Log("热更结束 ", static_cast<float>(GF::RealTimer()));
}

}  // namespace LightQz
