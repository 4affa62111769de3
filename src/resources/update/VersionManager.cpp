#include "resources/update/VersionManager.h"

#include <algorithm>
#include <functional>

#include "data/stream/RuvoStream.h"
#include "host/config/BuildConfig.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "kernel/data/GF.h"
#include "kernel/data/StringProxy.h"
#include "resources/core/AllResinfo_Csv.h"
#include "resources/core/ResInfoResourceManager.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/MD5Checker.h"
#include "resources/download/PackageManager.h"
#include "resources/update/HotfixChannel.h"
#include "resources/update/ObsoleteFiles.h"
#include "resources/update/PacketChannel.h"
#include "resources/update/UpdateChannel.h"
#include "resources/update/repair/DamagedFile.h"
#include "resources/update/repair/DeepCheckChannel.h"
#include "resources/update/repair/LiteCheckChannel.h"
#include "resources/update/repair/RepairFiles.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

using runtime::Bind;
using runtime::ToText;

constexpr std::string_view kSeparatedListFailed =
    "Failure to download separated build version_list. Check cdn settings.";

std::string RealTimeText() {
    return ToText(static_cast<float>(GF::RealTimer()));
}

}  // namespace

VersionManager::VersionManager()
    : Singleton(true, eSingletonInitDeclare::eVersionManager, eSingletonDeclare::eVersionManager) {}

VersionManager::~VersionManager() = default;

void VersionManager::InitSingleton() {
    m_state = eUpdateState::eNone;
    m_writablePath = ResInfo::s_writablePath;
    m_strError = "Update failed";
    m_hotfixChannel = std::make_unique<HotfixChannel>();
    m_adiffChannel = std::make_unique<UpdateChannel>(
        m_writablePath, GlobalConfig::s_bSplitABRes ? eUpdateType::eUpdateA : eUpdateType::eAll);
    m_bdiffChannel = std::make_unique<UpdateChannel>(m_writablePath, eUpdateType::eUpdateB);
    if (GlobalConfig::IsBranch()) {
        m_branchChannel =
            std::make_unique<UpdateChannel>(m_writablePath, eUpdateType::eBranch, GlobalConfig::s_branchTag);
    }
    m_packetChannel = std::make_unique<PacketChannel>(m_writablePath);
    m_liteCheckChannel = std::make_unique<LiteCheckChannel>(m_writablePath);
    m_deepCheckChannel = std::make_unique<DeepCheckChannel>(m_writablePath);
}

void VersionManager::UnInitSingleton() {
    m_state = eUpdateState::eNone;
    m_writablePath.clear();
    m_hotfixChannel.reset();
    m_adiffChannel.reset();
    m_bdiffChannel.reset();
    m_branchChannel.reset();
    m_multiLanguageChannel.reset();
    m_packetChannel.reset();
    m_liteCheckChannel.reset();
    m_deepCheckChannel.reset();
    m_onCheckResUpdate = nullptr;
    m_onCheckExtraUpdate = nullptr;
    m_onCheckError = nullptr;
    m_run = {};
    m_preLoadResIds.clear();
    m_lstPreLoadPro.clear();
}

void VersionManager::ResetDiffABChannel() {
    m_adiffChannel->Reset();
    m_bdiffChannel->Reset();
    m_packetChannel->Reset();
}

void VersionManager::AbandonCheck() {
    if (m_state == eUpdateState::eReadyUpdate || m_state == eUpdateState::eReadyExtra) {
        m_state = eUpdateState::eDone;
    }
}

void VersionManager::AddPreLoadResId(int32_t resId) {
    if (std::ranges::find(m_preLoadResIds, resId) == m_preLoadResIds.end()) {
        m_preLoadResIds.push_back(resId);
    }
}

// The stored versions.

int32_t VersionManager::LoadVersion() {
    const int32_t version = FileHelper::LoadVersion(ResInfo::s_writablePath + kVersionFile);
    ObsoleteFiles::ClearUnusedRes(ResInfo::s_writablePath, InstalledVersions::InUse());
    return version;
}

bool VersionManager::DeleteVersion() {
    GlobalConfig::s_mapResID2Version.reset();
    return runtime::Files::Delete(ResInfo::s_writablePath + kVersionFile);
}

bool VersionManager::SaveVersion() {
    return StoreVersions(VersionsToStore());
}

InstalledVersions VersionManager::VersionsToStore() {
    CollectMappingResID2VersionMap();
    InstalledVersions versions = InstalledVersions::InUse();
    std::erase_if(m_damagedFiles, std::not_fn(&DamagedFile::IsStillDamaged));
    if (IsDamaged(Pack::Base)) {
        versions.base = 1;  // A newer package replaces it by its own version.
    }
    versions.isExtraPackDownloaded = versions.isExtraPackDownloaded && !IsDamaged(Pack::Extra);
    return versions;
}

bool VersionManager::IsDamaged(Pack pack) const {
    return std::ranges::count(m_damagedFiles, pack == Pack::Extra, &DamagedFile::IsInExtraPack) > 0;
}

bool VersionManager::StoreVersions(const InstalledVersions& versions) const {
    return FileHelper::SaveVersion(m_writablePath + kVersionFile, versions);
}

bool VersionManager::ReinstallIfDamaged(ResInfo& row, bool isTruncated) {
    if (row.m_Type == eResType::eDynamic || m_deepCheckChannel->IsRunning()) {  // The deep repair deletes all files.
        return false;
    }
    const std::optional<DamagedFile> file = DamagedFile::Find(row, isTruncated);
    if (!file) {
        return false;
    }
    const bool isNoted = std::ranges::any_of(m_damagedFiles, [&file](const DamagedFile& noted) {
        return noted.id == file->id && noted.version == file->version;
    });
    try {
        // Once a base file is noted, the base counts as missing, and the others are noted for the same download.
        const bool awaitsBase = !file->IsInExtraPack() && !IsDamaged(Pack::Base) && IsBaseMissing();
        if (isNoted || (!awaitsBase && file->CameWithUpdate(row))) {
            return (isNoted || Reinstall(*file)) && !file->IsMissing();
        }
        // Without the damaged copy, the package's file serves, or the next request downloads the file.
        if (!file->IsMissing()) {
            runtime::Files::Delete(row.GetWritablePathOfVersion(row.m_Version));
        }
    } catch (const runtime::IoError& failure) {
        LDebug::Error(failure.what());
    }
    return false;
}

bool VersionManager::Reinstall(const DamagedFile& file) {
    // Another client on the same folder may have installed a release, which deletes the files that it replaces.
    const bool isReplaced = FileHelper::ReadVersionConf()[0] > GlobalConfig::s_nResVersion;
    if (isReplaced || file.CameBackAsItWas()) {
        return false;
    }
    const bool isMarked = IsDamaged(file.IsInExtraPack() ? Pack::Extra : Pack::Base);
    m_damagedFiles.push_back(file);
    if (!isMarked && !SaveVersion()) {
        std::erase(m_damagedFiles, file);
        return false;
    }
    LDebug::Error("The next start installs the update again that has the damaged or missing file of resource ",
                  ToText(file.id));
    file.NoteReinstall();
    return true;
}

void VersionManager::KeepRepairedUpdate() {
    DamagedFile::ForgetRestored();
    if (m_damagedFiles.empty()) {
        return;
    }
    const bool wasBaseDamaged = IsDamaged(Pack::Base);
    SaveVersion();
    try {
        if (wasBaseDamaged && !IsDamaged(Pack::Base)) {
            MarkBaseDownloaded(true);
        }
    } catch (const runtime::IoError& failure) {
        LDebug::Error(failure.what());
    }
}

const std::optional<runtime::OrderedMap<int32_t, int32_t>>& VersionManager::CollectMappingResID2VersionMap() {
    auto& versions = GlobalConfig::s_mapResID2Version;
    for (const auto& [id, version] : m_hotfixChannel->GetMapResID2Version()) {
        (versions ? *versions : versions.emplace()).Set(id, version);
    }
    return versions;
}

std::shared_ptr<RuvoStream> VersionManager::LoadStreamSync(const std::string& filePath) {
    if (!runtime::Files::Exists(filePath)) {
        LDebug::Error("资源路径" + filePath, "不存在请检查！");
        return nullptr;
    }
    return std::make_shared<RuvoStream>(runtime::Files::Read(filePath), true);
}

std::shared_ptr<AllResinfo_Csv> VersionManager::Catalogue() {
    const ResInfoResourceManager* manager = ResourceSingleton::Inst->GetResInfoManager();
    std::shared_ptr<AllResinfo_Csv> table = manager != nullptr ? manager->GetCsv() : nullptr;
    if (table == nullptr) {
        throw runtime::NullReferenceError("The catalogue is not loaded!");
    }
    return table;
}

int32_t VersionManager::CatalogueVersion() {
    const AllResinfo_Csv::Row own = Catalogue()->GetResInfo(DataConfig::s_Resinfo);
    if (own == nullptr) {
        throw runtime::NullReferenceError("The catalogue has no row for itself!");
    }
    return own->m_Version;
}

// Checks.

void VersionManager::CheckAppUpdate(const OnCheckAppUpdate& callback) {
    LDebug::Warning("引擎不支持AppUpdate", {}, {}, 2);
    if (callback) {
        callback(false, 0);
    }
}

void VersionManager::BeginCheck(OnCheckResUpdate callback, const std::vector<std::string>& vResIDAndVersion,
                                OnResUpdateError onCheckError) {
    m_state = eUpdateState::eReadyUpdate;
    m_bCheckError = false;
    m_onCheckResUpdate = std::move(callback);
    m_onCheckError = std::move(onCheckError);
    m_hotfixChannel->ParseResNames(vResIDAndVersion, *Catalogue());
}

bool VersionManager::UpdatesExtraPack() {
    return GlobalConfig::s_bSplitABRes && GlobalConfig::s_bExtraPackDownloaded;
}

void VersionManager::CheckResUpdate(OnCheckResUpdate callback, const std::vector<std::string>& vResIDAndVersion,
                                    int32_t cdnTopVersion, bool forceDownLoadResA, OnResUpdateError onCheckError) {
    LDebug::Log("CheckResUpdate " + RealTimeText() + " ", cdnTopVersion, " " + ToText(forceDownLoadResA));
    BeginCheck(std::move(callback), vResIDAndVersion, std::move(onCheckError));
    m_nDestVersion = CatalogueVersion();

    const int32_t versionA = forceDownLoadResA ? 0 : m_nDestVersion;
    m_adiffChannel->DownloadVersionList(versionA, Bind<&VersionManager::OnVersionALoaded>(this), cdnTopVersion,
                                        Catalogue());
    if (UpdatesExtraPack()) {
        m_bdiffChannel->DownloadVersionList(GlobalConfig::s_nResVersionB, Bind<&VersionManager::OnVersionBLoaded>(this),
                                            cdnTopVersion, Catalogue());
    }
    if (m_branchChannel != nullptr) {
        m_branchChannel->DownloadVersionList(versionA, Bind<&VersionManager::OnVersionBranchLoaded>(this),
                                             cdnTopVersion, Catalogue());
    }
}

void VersionManager::CheckMultiLanguageResUpdate(OnCheckResUpdate callback,
                                                 const std::vector<std::string>& vResIDAndVersion,
                                                 int32_t cdnTopVersion, OnResUpdateError onCheckError,
                                                 const std::string& multiLanguage, int32_t curMultiLanguageVersion) {
    LDebug::Log("ChecMultiLanguageResUpdate " + RealTimeText() + " ", cdnTopVersion);
    BeginCheck(std::move(callback), vResIDAndVersion, std::move(onCheckError));
    m_multiLanguageChannel = std::make_unique<UpdateChannel>(m_writablePath, eUpdateType::eMultiLanguage);
    m_multiLanguageChannel->SetMultiLanguageConfig(multiLanguage);
    m_multiLanguageChannel->DownloadVersionList(
        curMultiLanguageVersion, Bind<&VersionManager::OnVersionMultiLanguageLoaded>(this), cdnTopVersion, Catalogue());
}

void VersionManager::CheckExtraUpdate(int32_t v, OnCheckExtraResUpdate callback, int32_t cdnTopVersion) {
    if (GlobalConfig::s_bExtraPackDownloaded) {
        LDebug::Warning("已下载过资源扩展包", {}, {}, 2);
        if (callback) {
            callback(false, v, 0, 0);
        }
        return;
    }
    if (!GlobalConfig::s_bHasExtraPack) {
        LDebug::Warning("引擎没有资源扩展包信息", {}, {}, 2);
    }
    m_onCheckExtraUpdate = std::move(callback);
    m_state = eUpdateState::eReadyExtra;
    GlobalConfig::s_nResVersionB = m_nDestVersionB = v;
    m_totalSize = GlobalConfig::s_nExtraPackSize;
    m_packetChannel->SetPacketInfo(v, GlobalConfig::s_nExtraPackSize);
    m_bdiffChannel->DownloadVersionList(0, Bind<&VersionManager::OnExtraVersionLoaded>(this), cdnTopVersion,
                                        Catalogue());
}

void VersionManager::NoteVersionList(std::string_view name, const UpdateChannel& channel, int32_t state,
                                     std::string_view failure) {
    LDebug::Log("OnVersion " + std::string(name) + " Loaded : ", state);
    if (state != 0) {
        m_bCheckError = true;
        m_strError = channel.ListStorageError().empty() ? failure : channel.ListStorageError();
        LDebug::Warning(m_strError, {}, {}, 2);
    }
}

void VersionManager::OnVersionALoaded(int32_t state) {
    NoteVersionList("A", *m_adiffChannel, state,
                    "Failure to download complete build/A build version_list. Check cdn settings.");
    OnResVersionLoaded();
}

void VersionManager::OnVersionBLoaded(int32_t state) {
    NoteVersionList("B", *m_bdiffChannel, state, "Failure to download B build version_list. Check cdn settings.");
    OnResVersionLoaded();
}

void VersionManager::OnVersionBranchLoaded(int32_t state) {
    NoteVersionList("Branch", *m_branchChannel, state, kSeparatedListFailed);
    OnResVersionLoaded();
}

void VersionManager::OnResVersionLoaded() {
    if (m_adiffChannel->IsWaitingForVersionList()) {
        return;
    }
    if (UpdatesExtraPack() && m_bdiffChannel->IsWaitingForVersionList()) {
        LDebug::Log("B包版本配置尚未下载下来,请稍等!");
        return;
    }
    if (m_branchChannel != nullptr && m_branchChannel->IsWaitingForVersionList()) {
        LDebug::Log("分包版本配置尚未下载下载,请稍等!");
        return;
    }

    bool needed = false;
    int64_t size = 0;
    const auto add = [&](const UpdateChannel* channel, int32_t& destVersion) {
        if (channel != nullptr && channel->NeedUpdate()) {
            needed = true;
            size += channel->GetUpdateKb();
            destVersion = channel->GetDestVersion();
        }
    };
    add(m_bdiffChannel.get(), m_nDestVersionB);
    add(m_adiffChannel.get(), m_nDestVersion);
    add(m_branchChannel.get(), m_nDestVersion);
    if (m_hotfixChannel->NeedHotFix()) {
        needed = true;
        size += m_hotfixChannel->GetHotFixKb();
        m_nDestVersion = std::max(m_nDestVersion, m_hotfixChannel->GetDestVersion());
    }
    AnswerCheck(needed, size, "check res need_update ", "m_onCheckResUpdate is null");
}

void VersionManager::OnVersionMultiLanguageLoaded(int32_t state) {
    NoteVersionList("MultiLanguage", *m_multiLanguageChannel, state, kSeparatedListFailed);
    const bool needed = m_multiLanguageChannel->NeedUpdate();
    if (needed) {
        m_nDestVersion = m_multiLanguageChannel->GetDestVersion();
    }
    AnswerCheck(needed, needed ? m_multiLanguageChannel->GetUpdateKb() : 0, "check multilanguage res need_update ",
                "m_onCheckMultiLanguageResUpdate is null");
}

void VersionManager::AnswerCheck(bool needed, int64_t size, std::string_view logText, std::string_view noCallbackText) {
    if (m_bCheckError) {
        if (const OnResUpdateError onError = m_onCheckError) {
            onError(std::string(m_strError));
        } else {
            LDebug::Warning("下载配置有异常,没有设置异常回调函数，异常原因:", m_strError, {}, 2);
        }
        return;
    }
    const OnCheckResUpdate answer = std::exchange(m_onCheckResUpdate, nullptr);
    if (!answer) {
        LDebug::Log(noCallbackText);
        return;
    }
    if (needed) {
        GlobalConfig::s_nResVersion = CatalogueVersion();  // Only the reload sets the target version.
    }
    LDebug::Log(logText, needed, ", v=" + ToText(m_nDestVersion) + "  " + RealTimeText());
    m_totalSize = runtime::ToInt(static_cast<double>(size));
    answer(needed, m_nDestVersion, m_totalSize);
}

void VersionManager::OnExtraVersionLoaded(int32_t /*state*/) {
    int64_t downloaded = m_packetChannel->GetCacheFileSizeKb();
    if (m_bdiffChannel->NeedUpdate()) {
        m_nDestVersionB = m_bdiffChannel->GetDestVersion();
        m_totalSize = runtime::ToInt(static_cast<double>(m_totalSize) + m_bdiffChannel->GetUpdateKb());
        downloaded += m_bdiffChannel->GetCacheFileSizeKb();
    }
    if (const OnCheckExtraResUpdate answer = std::exchange(m_onCheckExtraUpdate, nullptr)) {
        answer(true, m_nDestVersionB, m_totalSize, runtime::ToInt(static_cast<double>(downloaded)));
    } else {
        LDebug::Log("m_onCheckEtraUpdate is null");
    }
}

// Repairs.

void VersionManager::LiteCheck(OnResCheckSuccess onSuccess, OnResCheckProgress onProgress, OnResCheckError onError) {
    if (AdmitRepair(onError)) {
        const auto onRepaired = [this, onSuccess = std::move(onSuccess)] {
            KeepRepairedUpdate();
            if (onSuccess) {
                onSuccess();
            }
        };
        m_liteCheckChannel->StartCheck(*Catalogue(), onRepaired, std::move(onProgress), std::move(onError));
    }
}

void VersionManager::DeepCheck(OnResCheckSuccess onSuccess, OnResCheckProgress onProgress, OnResCheckError onError) {
    if (AdmitRepair(onError)) {
        m_damagedFiles.clear();
        ResetDiffABChannel();
        m_deepCheckChannel->StartDeepCheck(*Catalogue(), std::move(onSuccess), std::move(onProgress),
                                           std::move(onError));
    }
}

bool VersionManager::IsRepairing() const {
    return m_liteCheckChannel->IsRunning() || m_deepCheckChannel->IsRunning();
}

bool VersionManager::AdmitRepair(const OnResCheckError& onError) const {
    if (m_state == eUpdateState::eDone && !IsRepairing()) {
        return true;
    }
    const std::string error = "正在进行更新或者下载B包，此时不能进行修复";
    LDebug::Error(error);
    if (onError) {
        onError(error);
    }
    return false;
}

}  // namespace LightQz
