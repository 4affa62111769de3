/*
 * Decides whether a requested resource has to wait for its pack, and spreads the unpacking over a
 * few channels. The pack description, requested by `StartUnpack`, maps resource ids to packs.
 * `UnpackZip` enters a pack in the unpacking map if a channel takes it, otherwise in the waiting
 * map; `UpdateForCreate` moves waiting packs on, and `RealInvokeCallback` marks a pack as handled
 * and runs its callbacks. Refused requests for the description or the Lua archive are also
 * repeated from `UpdateForCreate`, so it has to be called regularly.
 */
#include "resources/download/PackageManager.h"

#include <algorithm>

#include "data/files/FileHelper.h"
#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "resources/core/ResInfo.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/DownLoadHelperManager.h"
#include "resources/download/EncryptResInfo.h"
#include "resources/download/PackDescription.h"
#include "resources/download/UnpackChannel.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"

namespace LightQz {
namespace {

// Shared by the two start-up requests, for the pack description and for the Lua archive.
constexpr int32_t kStartupFetchWeight = 2;

/// Any of these files in the writable folder means that the Lua scripts are complete.
constexpr std::string_view kLuaMarkerFiles[] = {"/Luabind/luabind.lua", "/32/Luabind/luabind.lua",
                                                "/64/Luabind/luabind.lua"};

/// Unpacks into a side folder and moves the marker files last, so that an interrupted run starts over next time.
bool UnpackLuaScripts(const std::string& packPath, const std::string& folder) {
    using runtime::Files;
    try {
        const std::string side = (Files::Path(folder) / "lua.unfinished").string();
        // Leftovers of an interrupted run would otherwise be listed and moved together with the
        // new files.
        Files::DeleteFolder(side);
        const bool unpacked = FileHelper::UnpackLuaFile(packPath, side);
        if (unpacked) {
            std::vector<std::string> files = Files::List(side, true);
            // The other two markers also end with "/Luabind/luabind.lua", so this one suffix test
            // puts each marker behind the ordinary files.
            std::partition(files.begin(), files.end(),
                           [](const std::string& file) { return !file.ends_with(kLuaMarkerFiles[0]); });
            for (const std::string& file : files) {
                // Cuts off the side folder and the separator: with the side folder
                // "w/lua.unfinished", "w/lua.unfinished/32/a.lua" becomes "32/a.lua".
                Files::MoveAndSync(file, Files::Inside(folder, file.substr(side.size() + 1)));
            }
        }
        Files::DeleteFolder(side);
        return unpacked;
    } catch (const runtime::IoError& failure) {
        LDebug::Error("UnpackLuaFile : ", failure.what());
        return false;
    }
}

}  // namespace

PackageManager::PackageManager()
    : Singleton(true, eSingletonInitDeclare::ePackageManager, eSingletonDeclare::ePackageManager) {}

PackageManager::~PackageManager() = default;

void PackageManager::InitSingleton() {
    // Development mode creates no channels, so `StartOnFreeChannel` finds none.
    if (GlobalConfig::UseDevelop()) {
        m_state = eUnpackState::eDone;
        return;
    }
    m_state = eUnpackState::eNone;
    for (int32_t i = 0; i < m_nChannalNum; ++i) {
        m_channelList.push_back(
            std::make_shared<UnpackChannel>(i, runtime::Bind<&PackageManager::RealInvokeCallback>(this)));
    }
}

// Callbacks that are still pending are dropped without being run.
void PackageManager::UnInitSingleton() {
    m_channelList.clear();
    m_mapResId.clear();
    m_mapShortPath.clear();
    m_mapWaitingUnpack.Clear();
    m_mapUnpacking.clear();
    m_mapUnpacked.clear();
    m_callback = nullptr;
    m_cbUnpackLua = nullptr;
    m_bNeedWaitUnpackLua = false;
}

// Starts at most one waiting pack per call, and none while the request for the description still
// has to be repeated.
void PackageManager::UpdateForCreate(double /*fTime*/, float /*fDTime*/) {
    if (m_state == eUnpackState::eLoadUnpackConfig) {
        CheckLoadUnpackConfig();
    } else {
        CheckWaiting();
    }
    if (m_bNeedWaitUnpackLua) {
        TryUnpackLua(m_strLuaZipAssetPath);
    }
}

void PackageManager::StartUnpack(OnUnpackCallback callback) {
    if (GlobalConfig::UseDevelop()) {
        if (callback) {
            callback();
        }
    } else if (m_state == eUnpackState::eWaitingUnpack) {
        LDebug::Error("eUnpackState is loaded ");
    } else {
        // Stored before the request, because `OnPackConfigLoaded` may run inside the call below
        // and takes the callback from here.
        m_callback = std::move(callback);
        CheckLoadUnpackConfig();
    }
}

void PackageManager::CheckLoadUnpackConfig() {
    // Only the part before the dot is encoded: "pack_desc" goes through `GetEncodeStr`, and ".Qz"
    // is appended unchanged.
    const std::size_t dot = PACK_DESC_FILENAME.find('.');
    const std::string name =
        EncryptResInfo::GetEncodeStr(PACK_DESC_FILENAME.substr(0, dot)).append(PACK_DESC_FILENAME.substr(dot));
    m_state = eUnpackState::eLoadingUnpackConfig;  // before the request, which may call back at once
    if (!ResourceSingleton::Inst->DownDynamicResource(ResInfo::s_writablePath + name, ResInfo::s_readonlyPath + name,
                                                      false, runtime::Bind<&PackageManager::OnPackConfigLoaded>(this),
                                                      kStartupFetchWeight, false)) {
        // Setting the state back makes `UpdateForCreate` call this method again; `m_callback`
        // stays stored meanwhile.
        m_state = eUnpackState::eLoadUnpackConfig;
        LDebug::Log("稍后重试 ");
    }
}

void PackageManager::OnPackConfigLoaded(std::shared_ptr<RuvoStream> stream) {
    m_mapResId.clear();
    m_mapShortPath.clear();
    if (stream != nullptr) {
        try {
            ParseConfig(*stream);
        } catch (const runtime::Error& failure) {
            LDebug::Error("非法pack_desc文件 ", failure.what());
        }
    }
    // Reached without a stream and after a parse error too, so that the caller of `StartUnpack` is
    // not left waiting.
    m_state = eUnpackState::eWaitingUnpack;
    if (const OnUnpackCallback callback = std::exchange(m_callback, nullptr)) {
        callback();
    }
}

void PackageManager::ParseConfig(RuvoStream& stream) {
    using runtime::ToText;
    std::optional<PackDescription> description = PackDescription::Read(stream);
    if (!description) {
        LDebug::Warning("非法pack_desc文件 头部不一致", {}, {}, 2);
        return;
    }
    if (description->version == PackDescription::PACK_VERSION_3) {
        LDebug::Log("bzip=" + ToText(description->bzip) + " bex=" + ToText(description->bex) +
                    " bexpak=" + ToText(description->bexpak) + " exsize=" + ToText(description->exsize) +
                    " nzip=" + ToText(description->nzip) + " nMD5=" + ToText(description->partDigests.size()));
        // Without `bex` the present list stays as it is.
        if (description->bex) {
            m_mapFirstResId = {description->extraResIds.begin(), description->extraResIds.end()};
        }
        GlobalConfig::s_bHasExtraPack = description->bexpak;
        GlobalConfig::s_nExtraPackSize = description->exsize;
        GlobalConfig::s_nExtraZipCount = description->nzip;
        // The vectors are moved out here, so the log above, which reads the size of `partDigests`,
        // has to stay ahead of this.
        GlobalConfig::s_vExtraZipMD5 = std::move(description->partDigests);
        GlobalConfig::s_vExtraZipSize = std::move(description->partSizes);
    } else if (description->version != PackDescription::PACK_VERSION_2) {
        LDebug::Warning("pack_desc 非法文件 版本不一致", {}, {}, 2);
    }
    if (description->bzip) {
        LoadPackDesc(*description);
        DownLoadHelperManager::Inst->OpenUnpackDownloadHelper();
    }
}

void PackageManager::LoadPackDesc(PackDescription& description) {
    for (PackDescription::Zip& zip : description.zips) {
        for (const int32_t id : zip.resIds) {
            // The path is pushed only after its ids, so the current size is the index it will get.
            // An id listed twice keeps its first pack: a pack with ids 7 and 9 followed by one
            // with 9 and 12 gives 7 and 9 index 0, and 12 index 1.
            m_mapResId.try_emplace(id, m_mapShortPath.size());
        }
        m_mapShortPath.push_back(std::move(zip.path));
    }
}

void PackageManager::CheckParsePackDescConfig(const std::string& filePath) {
    if (!runtime::Files::Exists(filePath)) {
        LDebug::Log("pack_desc不存在: ", filePath);
        return;
    }
    LDebug::Log("解析pack_desc配置: ", filePath);
    try {
        RuvoStream stream(runtime::Files::Read(filePath), true);
        const std::optional<PackDescription> description = PackDescription::Read(stream);
        // Cleared only once the description has been read: an error thrown before this keeps the
        // old list, while a wrong header or version leaves it empty, which makes `IsFirstRes` true
        // for every id.
        m_mapFirstResId.clear();
        if (!description) {
            LDebug::Warning("非法pack_desc文件, 头部不一致", {}, {}, 2);
        } else if (description->version != PackDescription::PACK_VERSION_3) {
            LDebug::Warning("pack_desc 非法文件 版本不一致", {}, {}, 2);
        } else {
            m_mapFirstResId.insert(description->extraResIds.begin(), description->extraResIds.end());
        }
    } catch (const runtime::Error& failure) {
        LDebug::Error("非法pack_desc文件 ", failure.what());
    }
    LDebug::Log("解析pack_desc配置结束");
}

// The result points into `m_mapShortPath` and is valid only until that vector changes. Null means
// that the resource does not have to wait for a pack.
const std::string* PackageManager::FindPackToUnpack(ResInfo& resinfo) const {
    const auto found = m_mapResId.find(resinfo.m_ResID);
    if (found == m_mapResId.end()) {
        return nullptr;
    }
    const std::string& zipPath = m_mapShortPath[found->second];
    if (m_mapUnpacked.contains(zipPath)) {
        return nullptr;
    }
    // While the pack is under way the resource waits even if its file exists, because
    // `PackPayload` deletes the files it has written when a later one fails.
    const bool underWay = m_mapUnpacking.contains(zipPath) || m_mapWaitingUnpack.Contains(zipPath);
    return underWay || !runtime::Files::Exists(resinfo.GetWritablePath()) ? &zipPath : nullptr;
}

// On false the callback is neither kept nor run, so the caller has to carry on by itself.
bool PackageManager::CheckAndTryUnpack(ResInfo& resInfo, OnUnpackCallback callback) {
    const std::string* zipPath = GlobalConfig::s_NeedUnpackRes ? FindPackToUnpack(resInfo) : nullptr;
    if (zipPath != nullptr) {
        UnpackZip(*zipPath, std::move(callback));
    }
    return zipPath != nullptr;
}

void PackageManager::UnpackZip(const std::string& zipPath, OnUnpackCallback callback) {
    if (m_mapUnpacked.contains(zipPath)) {
        if (callback) {
            callback();
        }
        return;
    }
    // A pack that already waits is left in its place for `CheckWaiting`, and this call only adds
    // its callback. A new pack may take a free channel at once, even when others are waiting.
    const bool unpacking =
        m_mapUnpacking.contains(zipPath) || (!m_mapWaitingUnpack.Contains(zipPath) && StartOnFreeChannel(zipPath));
    // The entry is created even without a callback, because it is what marks the pack as unpacking
    // or waiting.
    Callbacks& callbacks = unpacking ? m_mapUnpacking[zipPath] : m_mapWaitingUnpack[zipPath];
    if (callback) {
        callbacks.push_back(std::move(callback));
    }
}

bool PackageManager::StartOnFreeChannel(const std::string& zipPath) {
    const auto channel = std::ranges::find_if(m_channelList, &UnpackChannel::IsFree);
    // False both when no channel is free and when the free one refuses; the callers then leave the
    // pack in the waiting map.
    return channel != m_channelList.end() && (*channel)->StartUnpack(zipPath);
}

void PackageManager::CheckWaiting() {
    // A refusal never depends on the pack, so only the oldest one is tried.
    if (m_mapWaitingUnpack.Empty() || !StartOnFreeChannel(m_mapWaitingUnpack.begin()->first)) {
        return;
    }
    auto& [zipPath, callbacks] = *m_mapWaitingUnpack.begin();
    const auto started = m_mapUnpacking.emplace(zipPath, std::move(callbacks)).first;
    // `zipPath` refers to the key inside the entry that is being removed, so the copy held by
    // `m_mapUnpacking` is passed instead.
    m_mapWaitingUnpack.Remove(started->first);
}

void PackageManager::RealInvokeCallback(const std::string& zipPath) {
    // Marked before the callbacks run, so that a callback which asks for this pack again is
    // answered at once.
    m_mapUnpacked.insert(zipPath);
    // With the entry taken out of the map, the callbacks may start further packs and so change
    // `m_mapUnpacking` without disturbing the loop below.
    const auto entry = m_mapUnpacking.extract(zipPath);
    if (entry.empty()) {
        LDebug::Warning("RealInvokeCallback m_mapUnpacking not find ", zipPath, {}, 2);
        return;
    }
    for (const OnUnpackCallback& callback : entry.mapped()) {
        callback();
    }
}

// The callback runs inside this call when a marker file exists, and otherwise from
// `OnLuaZipLoaded`, possibly many frames later.
void PackageManager::CheckUnpackLua(bool b64Bit, OnUnpackLua callback) {
    for (const std::string_view marker : kLuaMarkerFiles) {
        if (runtime::Files::Exists(ResInfo::s_writablePath + std::string(marker))) {
            if (callback) {
                callback(true);
            }
            return;
        }
    }
    m_strLuaZipAssetPath = ResInfo::s_readonlyPath + (b64Bit ? "/lua64.zip" : "/lua32.zip");
    m_cbUnpackLua = std::move(callback);
    TryUnpackLua(ResInfo::s_writablePath + "/lua.zip");
}

void PackageManager::TryUnpackLua(const std::string& cacheName) {
    // The flag is true only after a refusal, and `UpdateForCreate` then repeats the request.
    m_bNeedWaitUnpackLua = !ResourceSingleton::Inst->DownDynamicResource(
        cacheName, m_strLuaZipAssetPath, false, runtime::Bind<&PackageManager::OnLuaZipLoaded>(this),
        kStartupFetchWeight, false);
}

void PackageManager::OnLuaZipLoaded(std::shared_ptr<RuvoStream> stream) {
    LDebug::Log("unpack lua ");
    // The stream only shows that the archive could be loaded; the scripts are unpacked from the
    // asset path.
    const bool available = stream != nullptr && UnpackLuaScripts(m_strLuaZipAssetPath, ResInfo::s_writablePath);
    // Runs on failure too, with false, and is taken out of the member first so that it runs once.
    if (const OnUnpackLua callback = std::exchange(m_cbUnpackLua, nullptr)) {
        callback(available);
    }
}

}  // namespace LightQz
