#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "kernel/core/Singleton.h"

namespace LightQz {

class DiskChecker;
class DownLoadHelper;
class HttpDownLoadHelper;
class Resource;
class SaveFileTaskManager;

/// The download service: a pool of helpers, each of which fetches one resource at a time. The resource service offers
/// resources with `HelpMe` and receives each one back through its `OnDownLoadend` in the per-frame update of this
/// service, whether the fetch succeeded or not. Main thread only.
class DownLoadHelperManager : public Singleton {
public:
    static inline DownLoadHelperManager* Inst = nullptr;
    /// Stops the resumable HTTP download, provided that `DataConfig::s_vDynamicResCanStopDownLoad` is set too.
    static inline std::atomic<bool> s_bStopHttps = false;

    DownLoadHelperManager();
    ~DownLoadHelperManager() override;

    void InitSingleton() override;
    /// Abandons the running downloads without reporting them, and saves the record of the disk cache.
    void UnInitSingleton() override;
    void UpdateForDestroy(double fTime, float fDTime) override;

    /// False when no suitable helper is free or the resource's pack has to be unpacked first. The caller offers the
    /// resource again in a later frame.
    bool HelpMe(const std::shared_ptr<Resource>& res);
    /// Adds two normal helpers while more than six resources wait, and retires them when none waits.
    void AdjustDownloadHelper(int32_t nWaitNums);
    /// From now on the application packs are in use. Dynamic resources get two helpers of their own, so that packs can
    /// be loaded whatever else is waiting.
    void OpenUnpackDownloadHelper();

    SaveFileTaskManager* saveFileMgr() const { return m_SaveFileTaskManager.get(); }
    static bool IsFileExist(std::string_view path);

private:
    /// A helper and the resource that it has taken. The slot is free when `res` is null.
    struct Slot {
        std::unique_ptr<DownLoadHelper> helper;
        std::shared_ptr<Resource> res;
    };
    /// Only the first `active` slots are offered resources and updated.
    struct Group {
        std::vector<Slot> slots;
        std::size_t active = 0;

        void Add(std::unique_ptr<DownLoadHelper> helper);
        bool Load(const std::shared_ptr<Resource>& res);
        void Update();
        void Clear();
    };

    void UpdateHttp();

    std::unique_ptr<SaveFileTaskManager> m_SaveFileTaskManager;
    Group m_dh, m_unpackdh, m_minidh;
    std::size_t m_uInitWWWNums = 0;
    std::unique_ptr<HttpDownLoadHelper> m_httpdh;
    std::shared_ptr<Resource> m_httpRes;
    std::unique_ptr<DiskChecker> m_DiskChecker;  // small client only
};

}  // namespace LightQz
