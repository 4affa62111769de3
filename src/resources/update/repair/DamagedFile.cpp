#include "resources/update/repair/DamagedFile.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "host/config/BuildConfig.h"
#include "host/config/SettingBridge.h"
#include "host/util/Md5.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"
#include "resources/core/ResInfo.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/MD5Checker.h"
#include "resources/download/PackageManager.h"
#include "resources/update/repair/RepairFiles.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

using runtime::Files;
using runtime::ToText;

/// Records like "1000_2_DIGEST_1", joined by spaces. Older clients stored the number of a release, which is no record.
constexpr char kReinstalledKey[] = "_reinstalledRes_";
constexpr int32_t kAnyPackage = 0;  // In the record of a file that has come back as it was.

std::vector<DamagedFile> ReadReinstalled() {
    std::vector<DamagedFile> files;
    for (const std::string& record : runtime::text::Split(luaBridge::SettingBridge::ReadValue(kReinstalledKey), " ")) {
        const std::vector<std::string> fields = runtime::text::Split(record, "_");
        const auto id = runtime::ParseInt(fields[0]);
        const auto version = fields.size() == 4 ? runtime::ParseInt(fields[1]) : std::nullopt;
        const auto package = version ? runtime::ParseInt(fields[3]) : std::nullopt;
        if (id && package) {
            files.push_back({*id, *version, fields[2], *package});
        }
    }
    return files;
}

void WriteReinstalled(const std::vector<DamagedFile>& files) {
    std::string text;
    for (const auto& [id, version, digest, package] : files) {
        text += (text.empty() ? "" : " ") + ToText(id) + "_" + ToText(version) + "_" + digest + "_" + ToText(package);
    }
    luaBridge::SettingBridge::SetValue(kReinstalledKey, text);
}

/// The digest of a file, "" for a missing one, and none if an error hides the content.
std::optional<std::string> DigestOnDisk(const std::string& path) {
    try {
        return Files::IsMissing(path) ? "" : ZUroz::Md5::OfFile(path);
    } catch (const runtime::IoError& failure) {
        LDebug::Error(failure.what());
        return std::nullopt;
    }
}

/// A package without a version counts as the first, like a client without stored versions.
int32_t PackageVersion() {
    return std::max(StringProxy::String2Int(ZUroz::BuildConfig::oriResVersion), 1);
}

/// Whether an installed update can have brought a file of this version. The files of a package may have versions above
/// that of its release.
bool MayBeOfUpdate(int32_t version) {
    return std::min(version, GlobalConfig::s_nResVersion) > PackageVersion();
}

}  // namespace

std::optional<DamagedFile> DamagedFile::Find(const ResInfo& row, bool isTruncated) {
    // A resource keeps the row with which it was requested. An update may have deleted that row's file since.
    const auto latest = ResourceSingleton::Inst->CheckResInfo(row.m_ResID);
    if (latest != nullptr && latest->m_Version != row.m_Version) {
        return std::nullopt;
    }
    const std::optional<std::string> digest = DigestOnDisk(row.GetWritablePathOfVersion(row.m_Version));
    const bool isWrong =
        digest && (digest->empty() ||
                   (MD5Checker::IsDigest(row.m_MD5) ? !runtime::text::EqualNoCase(*digest, row.m_MD5) : isTruncated));
    return isWrong ? std::optional(DamagedFile{row.m_ResID, row.m_Version, *digest, PackageVersion()}) : std::nullopt;
}

bool DamagedFile::CameWithUpdate(ResInfo& row) const {
    if (GlobalConfig::s_IsMiniClient) {
        return false;
    }
    if (IsInExtraPack()) {
        return GlobalConfig::s_bExtraPackDownloaded;
    }
    if (!MayBeOfUpdate(version)) {
        return ZUroz::BuildConfig::downLoadResA && Files::IsMissing(row.GetFullPath());
    }
    // The package may have an older file, or this very one.
    const std::optional<std::string> packageDigest = DigestOnDisk(row.GetFullPath());
    return packageDigest && (MD5Checker::IsDigest(row.m_MD5) ? !runtime::text::EqualNoCase(*packageDigest, row.m_MD5)
                                                             : packageDigest->empty() || !IsMissing());
}

bool DamagedFile::IsInExtraPack() const {
    return !PackageManager::Inst->IsFirstRes(id);
}

bool DamagedFile::IsStillDamaged() const {
    const auto row = ResourceSingleton::Inst->CheckResInfo(id);
    if (row == nullptr || row->m_Version != version) {
        return row == nullptr || row->m_Version < version;  // The package's catalogue serves until the next update.
    }
    const std::optional<std::string> now = DigestOnDisk(row->GetWritablePathOfVersion(version));
    return !now || now->empty() || *now == digest;
}

bool DamagedFile::CameBackAsItWas() const {
    std::vector<DamagedFile> files = ReadReinstalled();
    const auto record = std::ranges::find_if(files, [this](const DamagedFile& file) {
        return file == *this || file == DamagedFile{id, version, digest, kAnyPackage};
    });
    if (record == files.end()) {
        return false;
    }
    if (std::exchange(record->package, kAnyPackage) != kAnyPackage) {
        WriteReinstalled(files);
    }
    return true;
}

void DamagedFile::NoteReinstall() const {
    // A file may be of the base unless its version lies between those of the package and of the release.
    if (!IsInExtraPack() && (version <= PackageVersion() || version > GlobalConfig::s_nResVersion)) {
        MarkBaseDownloaded(false);
    }
    // This comes last, because a file with a record is not downloaded again, so a kill must not leave only the record.
    std::vector<DamagedFile> files = ReadReinstalled();
    files.push_back(*this);
    WriteReinstalled(files);
}

void DamagedFile::ForgetRestored() {
    try {
        std::vector<DamagedFile> files = ReadReinstalled();
        if (std::erase_if(files, std::not_fn(&DamagedFile::IsStillDamaged)) > 0) {
            WriteReinstalled(files);
        }
    } catch (const runtime::IoError& failure) {
        LDebug::Error(failure.what());
    }
}

}  // namespace LightQz
