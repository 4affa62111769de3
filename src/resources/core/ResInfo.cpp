/*
 * Derives the paths of a catalogue row and reads and writes the row itself. The path getters build
 * on `GetShortPathWithoutExt`, which checks folder and name together, and they pass its empty
 * result on instead of adding a prefix or an extension. Several results are cached in the row on
 * first use, so the fields they depend on must be final by then.
 */
#include "resources/core/ResInfo.h"

#include <algorithm>

#include "data/stream/RuvoStream.h"
#include "host/config/BuildConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/Resource.h"
#include "resources/download/EncryptResInfo.h"
#include "runtime/core/Numbers.h"
#include "runtime/core/Random.h"

namespace LightQz {
namespace {

/// A leading "/" is harmless, because the path is appended to its root as a string.
bool StaysInsideRoot(std::string_view path) {
    for (std::size_t start = 0; start < path.size();) {
        // Without another separator the search gives `npos`, which `min` turns into the length, so
        // the last part is checked too. Only a part that is exactly ".." is refused: "a/../b"
        // fails, "a..b/c" passes.
        const std::size_t end = std::min(path.find_first_of("/\\", start), path.size());
        if (path.substr(start, end - start) == "..") {
            return false;
        }
        start = end + 1;
    }
    // File functions that take C strings would cut the path at a null character and open a
    // different file.
    return path.find('\0') == std::string_view::npos;
}

}  // namespace

ResInfo::ResInfo(std::string name, std::string url, int32_t version, eResType type, int32_t size, int32_t id)
    : LeakTracker(name),
      m_ResID(id),
      m_Size(size),
      m_Version(version),
      m_Type(type),
      m_OrgName(std::move(name)),
      m_Url(std::move(url)) {}

std::string ResInfo::GetShortPathWithoutExt() const {
    std::string path = m_Url + name();
    if (StaysInsideRoot(path)) {
        return path;
    }
    LDebug::Error("The path of resource " + std::to_string(m_ResID) + " leads out of its folder: ", path);
    return {};
}

std::string ResInfo::GetResFilePath() const {
    std::string path = GetShortPathWithoutExt();
    return path.empty() ? path : path.append(ResType::Type2ExtString(m_Type, false));
}

std::string ResInfo::GetShortPath() {
    // A refused path is empty and therefore never counts as cached; each call checks and logs it
    // again.
    if (m_shortPath.empty()) {
        m_shortPath = GetResFilePath();
    }
    return m_shortPath;
}

std::string ResInfo::GetChangedShortPath() {
    // The plain path has to pass the check first, because ".." could not be recognised once the
    // text is scrambled. The extension stays readable.
    if (m_changedShortPath.empty() && !GetShortPath().empty()) {
        m_changedShortPath = EncryptResInfo::GetEncodeUrl(m_Url) + EncryptResInfo::GetEncodeStr(name());
        m_changedShortPath += ResType::Type2ExtString(m_Type, false);
    }
    return m_changedShortPath;
}

std::string ResInfo::GetRealShortPath() {
    const std::string& edition = ZUroz::BuildConfig::splitePackKey;
    // Files outside the package keep their plain path in every build, and so do package files when
    // the key is empty or one of these two.
    const bool scrambled = m_bIsFirstRes && !edition.empty() && edition != "pwqdlm" && edition != "rkzfo";
    return scrambled ? GetChangedShortPath() : GetShortPath();
}

std::string ResInfo::GetDefaultPrefixUrl() const {
    // Any one of the three conditions is enough, so the small client fetches even package files
    // from the server.
    const bool remote = GlobalConfig::s_PlatformFlash || GlobalConfig::s_IsMiniClient || !m_bIsFirstRes;
    return remote ? Resource::s_FilePath + "/StreamingAssets/" : s_readonlyPath;
}

std::string ResInfo::GetFullPath() {
    // The cache fixes both the prefix and the choice of scrambling, so `m_bIsFirstRes` must have
    // its final value before the first call.
    if (m_fullPath.empty()) {
        const std::string path = GetRealShortPath();
        m_fullPath = path.empty() ? path : GetDefaultPrefixUrl() + path;
    }
    return m_fullPath;
}

std::string ResInfo::ReCreateFullPath() {
    const std::string path = GetFullPath();
    return GlobalConfig::s_IsMiniClient && !path.empty() ? AppendVersionStrToUrl(path) : path;
}

std::string ResInfo::AppendVersionStrToUrl(const std::string& url) const {
    // With caching on, version 12 gives "?12", and the address changes only with the version.
    // Otherwise a random number makes repeated requests differ.
    return url + "?" +
           (GlobalConfig::s_UseCache ? std::to_string(m_Version) : runtime::ToText(runtime::Random::Next() * 1e8f));
}

std::string ResInfo::GetWritablePathOfVersion(int32_t version) const {
    const std::string path = GetShortPathWithoutExt();
    if (path.empty()) {
        return path;
    }
    // The version stands between name and extension: "bytes/csv" in version 3 becomes
    // "bytes/csv_v3" plus the extension.
    return (s_writablePath + path + "_v" + std::to_string(version)).append(ResType::Type2ExtString(m_Type, false));
}

std::string ResInfo::GetWritablePathWithMaxVersion(int32_t maxVersion) {
    // If the row has version 3, a call with 5 stores the path for version 5. A later call with 0
    // returns that path unchanged, since 3 is not below 0.
    if (m_Version < maxVersion || m_writableFullPath.empty()) {
        m_writableFullPath = GetWritablePathOfVersion(std::max(m_Version, maxVersion));
    }
    return m_writableFullPath;
}

std::string ResInfo::GetWritablePath() {
    const auto& hotfixes = GlobalConfig::s_mapResID2Version;
    const int32_t* hotfix = hotfixes ? hotfixes->Find(m_ResID) : nullptr;
    // Without a hotfix table or an entry, 0 leaves the choice to the row's own version or the
    // cached path.
    const int32_t version = hotfix != nullptr ? *hotfix : 0;
    std::string path = GetWritablePathWithMaxVersion(version);
    if (m_Version < version) {
        LDebug::Log("资源" + std::to_string(m_ResID), "的加载路径是", path, 2);
    }
    return path;
}

void ResInfo::LoadFromStream(RuvoStream& stream) {
    // The fields are told apart by their order alone, so it must match `WriteToStream` exactly.
    // Weight, package flag and `m_ResExrobj` are not stored and keep their values.
    m_ResID = stream.ReadInt();
    m_OrgName = stream.ReadString();
    Setname(m_OrgName);
    m_Size = stream.ReadInt();
    m_Version = stream.ReadInt();
    m_Url = stream.ReadString();
    m_Type = ResType::String2Type(stream.ReadString(), true);
    m_ResExr = stream.ReadInt();
    m_MD5 = stream.ReadString();
    m_ExtString = stream.ReadString();
}

void ResInfo::WriteToStream(RuvoStream& stream) const {
    stream.WriteInt(m_ResID);
    stream.WriteString(name());
    stream.WriteInt(m_Size);
    stream.WriteInt(m_Version);
    stream.WriteString(m_Url);
    stream.WriteString(ResType::Type2String(m_Type));
    stream.WriteInt(m_ResExr);
    stream.WriteString(m_MD5);
    stream.WriteString(m_ExtString);
}

}  // namespace LightQz
