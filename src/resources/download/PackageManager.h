#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "kernel/core/Singleton.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

class ResInfo;
class RuvoStream;
class UnpackChannel;
struct PackDescription;

using OnUnpackCallback = runtime::Delegate<void()>;
/// Receives whether the Lua scripts are available in the writable folder.
using OnUnpackLua = runtime::Delegate<void(bool)>;

enum class eUnpackState : int32_t {
    eNone,
    eLoadUnpackConfig,     // the request for the description was refused and is repeated every frame
    eLoadingUnpackConfig,  // the description is being loaded
    eLoadFirstResConfig,
    eLoadingFirstResConfig,
    eWaitingUnpack,  // packs are unpacked on demand
    eDone,           // development mode, which has no packs
};

/// The service for the resource packs inside the installed package. It reads the pack description at engine start and
/// unpacks a pack into the writable folder when the download service first needs one of its files. It also knows which
/// resources belong to the extra pack, and unpacks the built-in Lua scripts. Main thread only.
class PackageManager : public Singleton {
public:
    static inline PackageManager* Inst = nullptr;
    static constexpr std::string_view PACK_DESC_FILENAME = "pack_desc.Qz";

    PackageManager();
    ~PackageManager() override;

    void InitSingleton() override;
    void UnInitSingleton() override;
    void UpdateForCreate(double fTime, float fDTime) override;

    /// Reads the description and then calls back. A missing or damaged description means that there are no packs.
    void StartUnpack(OnUnpackCallback callback);
    /// Replaces the list of extra-pack resources with that of a downloaded description.
    void CheckParsePackDescConfig(const std::string& filePath);
    /// False for the resources of the extra pack.
    bool IsFirstRes(int32_t resId) const { return !m_mapFirstResId.contains(resId); }

    /// True when the resource has to wait for its pack, which is then being unpacked or queued.
    bool CheckAndTryUnpack(ResInfo& resInfo, OnUnpackCallback callback);
    bool IsNeedUnpack(ResInfo& resinfo) const { return FindPackToUnpack(resinfo) != nullptr; }
    /// Calls back when the pack has been handled. A pack that failed counts as handled and is not tried again in this
    /// run.
    void UnpackZip(const std::string& zipPath, OnUnpackCallback callback);
    /// Lets every pack be unpacked again on demand. The deep repair calls it after it has emptied the cache.
    void ForgetUnpackedPacks() { m_mapUnpacked.clear(); }

    /// Unpacks the built-in Lua scripts unless the writable folder has them already.
    void CheckUnpackLua(bool b64Bit, OnUnpackLua callback);

    eUnpackState m_state = eUnpackState::eNone;

private:
    using Callbacks = std::vector<OnUnpackCallback>;
    static constexpr int32_t m_nChannalNum = 3;

    void CheckLoadUnpackConfig();
    void OnPackConfigLoaded(std::shared_ptr<RuvoStream> stream);
    void ParseConfig(RuvoStream& stream);
    void LoadPackDesc(PackDescription& description);

    const std::string* FindPackToUnpack(ResInfo& resinfo) const;
    bool StartOnFreeChannel(const std::string& zipPath);
    void CheckWaiting();
    void RealInvokeCallback(const std::string& zipPath);

    void TryUnpackLua(const std::string& cacheName);
    void OnLuaZipLoaded(std::shared_ptr<RuvoStream> stream);

    OnUnpackCallback m_callback;
    std::unordered_map<int32_t, std::size_t> m_mapResId;  // the index of each resource's pack in `m_mapShortPath`
    std::vector<std::string> m_mapShortPath;
    std::unordered_set<int32_t> m_mapFirstResId;  // despite its name, the resources of the extra pack

    // A pack is in at most one of these three.
    runtime::OrderedMap<std::string, Callbacks> m_mapWaitingUnpack;
    std::unordered_map<std::string, Callbacks> m_mapUnpacking;
    std::unordered_set<std::string> m_mapUnpacked;
    std::vector<std::shared_ptr<UnpackChannel>> m_channelList;

    bool m_bNeedWaitUnpackLua = false;
    std::string m_strLuaZipAssetPath;
    OnUnpackLua m_cbUnpackLua;
};

}  // namespace LightQz
