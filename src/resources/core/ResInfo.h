#pragma once

#include <cstdint>
#include <string>

#include "kernel/core/LeakTracker.h"
#include "resources/core/ResType.h"
#include "runtime/core/Value.h"

namespace LightQz {

class RuvoStream;

/// One row of the resource catalogue: the file that a resource id stands for, and the paths of that file in the
/// package, on the resource server and in the writable cache. The catalogue and the resources share their rows, so a
/// resource keeps its row when the catalogue is reloaded. Main thread only, because the path getters fill caches.
///
/// Catalogues are downloaded, so folder and name are not trusted. If they could lead out of the root folder, every
/// path getter logs an error and returns an empty string.
class ResInfo : public LeakTracker {
public:
    static constexpr int32_t kMostUrgentWeight = 0, kLeastUrgentWeight = 5;

    ResInfo() = default;
    ResInfo(std::string name, std::string url, int32_t version, eResType type, int32_t size, int32_t id);

    // Paths relative to a root folder.
    /// Folder, name and extension. Cached.
    std::string GetShortPath();
    /// The same without the cache.
    std::string GetResFilePath() const;
    std::string GetShortPathWithoutExt() const;
    /// The short path with folder and name scrambled, as split-pack builds store it.
    std::string GetChangedShortPath();
    /// The short path under which the file is really stored: scrambled or plain.
    std::string GetRealShortPath();

    // The location from which the file is fetched if it is not in the writable cache.
    /// The package folder, or the resource server for a file that is not in the package.
    std::string GetDefaultPrefixUrl() const;
    /// Computed once and cached.
    std::string GetFullPath();
    /// The full path as a resource uses it: the small client appends the version.
    std::string ReCreateFullPath();
    /// Appends a query that keeps HTTP caches from serving an old file.
    std::string AppendVersionStrToUrl(const std::string& url) const;

    // The path in the writable cache, whose file name contains the version.
    /// Uses the version of a hotfix (`GlobalConfig::s_mapResID2Version`) if that is newer than the row's.
    std::string GetWritablePath();
    /// Uses `maxVersion` if that is newer than the row's, and caches the result for `GetWritablePath`.
    std::string GetWritablePathWithMaxVersion(int32_t maxVersion);
    /// The path of exactly this version, without touching the cache.
    std::string GetWritablePathOfVersion(int32_t version) const;

    void LoadFromStream(RuvoStream& stream);
    void WriteToStream(RuvoStream& stream) const;

    // Both end with "/". The engine facade sets them at engine start.
    static inline std::string s_writablePath;
    static inline std::string s_readonlyPath;

    int32_t m_ResID = 0;
    int32_t m_Size = 0;  // In bytes.
    int32_t m_Version = 0;
    eResType m_Type = eResType::eUnDefine;
    std::string m_OrgName;  // The name exactly as the catalogue has it; `name()` is the one used in paths.
    std::string m_Url;      // The folder, ending with "/".
    std::string m_MD5 = "0";
    std::string m_ExtString;

    // A load request may overwrite these.
    int32_t m_ResExr = 0;  // An extra value whose meaning depends on the type.
    runtime::Value m_ResExrobj;
    int32_t m_DownLoadWeigth = 2;
    bool m_bIsFirstRes = true;  // The file ships in the installed package.

private:
    std::string m_shortPath, m_changedShortPath, m_fullPath, m_writableFullPath;
};

}  // namespace LightQz
