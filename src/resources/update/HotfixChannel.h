#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "resources/update/DownloadChannel.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

class AllResinfo_Csv;
class ResInfo;

/// Downloads single resources at given versions into the cache, for `VersionManager`. The files are not compared with
/// the catalogue's digests, because a hotfix may change a file without changing its version.
class HotfixChannel final : public DownloadChannel {
public:
    /// Replaces the list of hotfixes. An item is "ID" or "ID_VERSION". Unknown and repeated ids are skipped; a
    /// malformed item ends the list.
    void ParseResNames(const std::vector<std::string>& vResIDAndVersion, const AllResinfo_Csv& catalogue);
    bool NeedHotFix() const { return m_hotfixResSize > 0; }
    int64_t GetHotFixKb() const { return m_hotfixResSize / 1024; }
    /// The version of the catalogue, which hotfixes do not change.
    int32_t GetDestVersion() const { return m_nDestVersion; }
    /// The version of each resource whose file has been downloaded; 0 if its item had none.
    runtime::OrderedMap<int32_t, int32_t> GetMapResID2Version() const;

    float GetDownloaded() override;
    void Clear() override;

private:
    struct Item {
        std::shared_ptr<ResInfo> row;
        int32_t version = 0;

        std::string ServerPath() const;
        std::string SavePath() const;
        /// The download goes here, so that a partial file never has the name of a cache file.
        std::string DownloadPath() const { return SavePath() + ".hotfix~"; }
    };

    const Item& Current() const { return m_hotfixResList[static_cast<std::size_t>(cur_packet_i)]; }
    int32_t PartCount() const override { return static_cast<int32_t>(m_hotfixResList.size()); }
    void FetchPart() override;
    void OnPartFetched(const std::string& digest) override;

    std::vector<Item> m_hotfixResList;
    int64_t m_hotfixResSize = 0;  // In bytes.
    int32_t m_nDestVersion = 0;
};

}  // namespace LightQz
