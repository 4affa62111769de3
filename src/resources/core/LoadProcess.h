#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "resources/core/Resource.h"
#include "resources/core/ResourceUse.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// A step of a `LoadProcess` that is not the load of a single resource, such as loading a language.
class LoadProcessSub : public LeakTracker {
public:
    /// Called when the step is added to a group.
    virtual void Start() {}
    /// Called after a resource update.
    virtual void ReStart() {}
    virtual bool IsDone() { return true; }
    /// From 0 to 1.
    virtual float GetPercent() { return 1; }
};

/// One resource of a `LoadProcess`, with the description that its owner gave.
struct NeedLoadResource {
    int32_t uID = 0;
    std::string strInfo;
    std::shared_ptr<Resource> res;
};

/// A group of loads that its owner waits for as a whole: the engine start, a map or a preload. The owner adds
/// resources and steps, calls `GetPercent` once a frame and then reads `m_bDone`. The group holds a reference on each
/// resource until `UnLoadResource` or `ResetLoadProcess`.
class LoadProcess : public LeakTracker {
public:
    LoadProcess() = default;
    ~LoadProcess() override;

    /// Requests the resource. An id that is in the group already is ignored; one that cannot be loaded is logged.
    void AddNeedDownLoadResources(int32_t id, int32_t weight, bool lock, const runtime::Value& extra, std::string info);
    /// Adds the step and starts it.
    void AddSubProcess(std::shared_ptr<LoadProcessSub> sub);
    /// The engine's first load: has the application pack unpacked, then loads the catalogue.
    void QuestResFileDown(std::string info);
    /// Requests the csv pack. The group holds it, but does not wait for it. The callback replaces an earlier one.
    void LazyLoadCsv(ResourceUse::OnEnded callback);

    /// Returns the progress from 0 to 1 and decides whether the group is done. The progress never falls below a
    /// simulated one that reaches 1 after 30 seconds. A group without resources returns 1 and is not marked as done.
    float GetPercent();
    int64_t GetCurDownLoadedSize() const { return m_CurDownLoadSize; }
    /// The first resource whose load has failed, or null. A group with such a resource never completes.
    const NeedLoadResource* FindFailed() const;
    /// Why the catalogue could not be requested, or "".
    const std::string& Error() const { return m_error; }
    /// Whether the group is done, or would be if its failed resources had loaded.
    bool HasEnded() const;

    /// Unlocks and releases one resource, and takes it out of the group. Returns false if the group does not hold it.
    bool UnLockResource(int32_t id);
    /// Releases the resources. The counters keep their values.
    void UnLoadResource();
    /// Forgets the resources without releasing them, drops the steps and zeroes the counters.
    void Clear();
    /// Releases the resources and clears the group.
    void ResetLoadProcess();

    int32_t m_TotleDownLoadResNumber = 0;
    int32_t m_DownLoadedResNumber = 0;
    int64_t m_TotalDownLoadSize = 0;  // In bytes; 0 until `GetPercent` has summed it.
    float m_Percent = 0;
    bool m_bDone = false;
    std::vector<std::shared_ptr<LoadProcessSub>> m_lstSubProcess;

private:
    void OnUnpackCallback();
    void RealQuestResFileDown(std::string info);
    void Track(int32_t id, std::string info, std::shared_ptr<Resource> res);
    void OnLoaded(Resource& res);
    OnResourceLoaded Callback();
    void ForgetResources();

    runtime::OrderedMap<int32_t, NeedLoadResource> m_mapNeedDownLoadID;
    float m_SimulatePercent = 0;
    int64_t m_CurDownLoadSize = 0;
    ResourceUse m_csvPack;
    /// The description of the catalogue request. It is set while the pack is being unpacked; the unpack callback refers
    /// to it weakly, and does nothing once the group is cleared or gone.
    std::shared_ptr<std::string> m_unpackRequest;
    std::string m_error;
};

}  // namespace LightQz
