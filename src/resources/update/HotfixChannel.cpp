/*
 * Downloads the files of a list of resources, given as id and version texts, into the cache under
 * the versions asked for. ParseResNames turns the texts into catalogue rows and adds up their
 * sizes. FetchPart and OnPartFetched then both work on the item at cur_packet_i: the first
 * downloads it under a temporary name, the second moves it to its cache path and accepts it. The
 * same index tells GetMapResID2Version which items to report.
 */
#include "resources/update/HotfixChannel.h"

#include <algorithm>
#include <cmath>

#include "kernel/config/DataConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/AllResinfo_Csv.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {

using runtime::Files;
using runtime::ToText;

std::string HotfixChannel::Item::ServerPath() const {
    // Version 0 means that the item named none, so the plain path is asked for. With version 7,
    // a/b becomes a/b_7 plus the extension of the type.
    if (version < 1) {
        return row->GetShortPath();
    }
    return (row->GetShortPathWithoutExt() + "_" + ToText(version)).append(ResType::Type2ExtString(row->m_Type, false));
}

std::string HotfixChannel::Item::SavePath() const {
    // The higher version names the file: a row at 5 with an item at 3 is saved as version 5, and
    // an item without a version takes the row's.
    return row->GetWritablePathOfVersion(std::max(row->m_Version, version));
}

void HotfixChannel::ParseResNames(const std::vector<std::string>& vResIDAndVersion, const AllResinfo_Csv& catalogue) {
    Clear();
    const AllResinfo_Csv::Row own = catalogue.GetResInfo(DataConfig::s_Resinfo);
    m_nDestVersion = own != nullptr ? own->m_Version : 0;

    for (const std::string& text : vResIDAndVersion) {
        const std::size_t separator = text.find('_');
        // Without a separator the version is 0 and the substr below takes the whole text as the
        // id, so "12" gives 12 and 0, and "12_7" gives 12 and 7.
        const auto version = separator == std::string::npos ? 0 : runtime::ParseInt(text.substr(separator + 1));
        const auto id = runtime::ParseInt(text.substr(0, separator));
        if (!version || !id) {
            LDebug::Error("单独热更传入的参数" + text, !version ? "格式不对,正确格式例如:2_3004,请检查!"
                                                                : "格式不对,正确格式例如:资源ID_版本号,请检查!");
            // Items taken before the malformed one stay in the list and in the size.
            return;
        }
        const AllResinfo_Csv::Row row = catalogue.GetResInfo(*id);
        if (row == nullptr) {
            LDebug::Warning("单独热更传入资源ID和版本号找不到相应配置,请检查参数是否正常:", text, {}, 2);
        } else if (row->GetShortPath().empty()) {
            LDebug::Warning("The hotfix is skipped, because its path leads out of the cache: ", text, {}, 2);
        } else if (std::ranges::find(m_hotfixResList, row, &Item::row) != m_hotfixResList.end()) {
            LDebug::Warning("The hotfix is skipped, because its resource is listed already: ", text, {}, 2);
        } else {
            m_hotfixResList.push_back({row, *version});
            m_hotfixResSize += row->m_Size;
            LDebug::Log("hot fix res " + row->m_OrgName + " resIDAndVersion=", text);
        }
    }
}

runtime::OrderedMap<int32_t, int32_t> HotfixChannel::GetMapResID2Version() const {
    runtime::OrderedMap<int32_t, int32_t> versions;
    for (std::size_t i = 0; i < static_cast<std::size_t>(cur_packet_i); ++i) {
        versions.Set(m_hotfixResList[i].row->m_ResID, m_hotfixResList[i].version);
    }
    return versions;
}

float HotfixChannel::GetDownloaded() {
    return IsDone() ? static_cast<float>(GetHotFixKb()) : std::floor(DownloadChannel::GetDownloaded());
}

void HotfixChannel::Clear() {
    // m_nDestVersion survives this; ParseResNames sets it again after clearing.
    DownloadChannel::Clear();
    m_hotfixResList.clear();
    m_hotfixResSize = 0;
}

void HotfixChannel::FetchPart() {
    const Item& item = Current();
    // A leftover is discarded because the server may hold other bytes under the same version, and
    // resuming would join the two.
    Fetch(item.DownloadPath(), OriginFetch::Urls(item.ServerPath(), OriginFetch::DefaultPort::Write),
          OriginFetch::Existing::Discard, item.row->m_Size / 1024);
}

void HotfixChannel::OnPartFetched(const std::string& digest) {
    const Item& item = Current();
    // The digest only shows that the download is complete; it is not compared with anything.
    if (digest.empty() || Files::Size(item.DownloadPath()) == 0) {
        Files::Delete(item.DownloadPath());
        Fail("Failure to download exclusive Hot patch. Please verify whether the server settings are correct. " +
             item.ServerPath());
        LDebug::Warning(GetError(), {}, {}, 2);
        return;
    }
    // The move comes before AcceptPart, so an item whose move throws is not counted as downloaded.
    Files::MoveAndSync(item.DownloadPath(), item.SavePath());
    AcceptPart();
    LDebug::Log("hot fix download ok " + item.SavePath() + " ", cur_packet_i, " / " + ToText(PartCount()));
}

}  // namespace LightQz
