#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "runtime/core/Delegate.h"
#include "runtime/lua/Userdata.h"
#include "script/callbacks/CallbackId.h"

namespace runtime {
class Node;
class Texture;
}  // namespace runtime
namespace ZUroz {
class TemplateBinder;
}

namespace luaBridge {

class ResDestoryMgr;
class ResLoadCell;
struct ResLoadComponent;

/// Receives the dynamic uid of a shape load. Make it with `runtime::Bind`, so that an equal one can cancel the load.
using LoadCallBack = runtime::Delegate<void(int32_t)>;

/// Loads UI templates and UI textures by path for the scripts and the list widgets, and gives each instance a handle,
/// the find id. Find ids count up from 1 and are never reused. An instance's nodes are created when they are first
/// asked for. A path is unloaded 30 seconds after its last instance and its last load group are gone. Main thread only.
class UIResFacade : public runtime::lua::Shared {
public:
    using Paths = std::vector<std::string>;
    using Cells = std::unordered_map<std::string, std::shared_ptr<ResLoadCell>>;

    /// The facade, created on first use.
    static const std::shared_ptr<UIResFacade>& inst();
    /// Forgets everything without destroying any node. For the end of the engine and for tests.
    static void Reset();
    UIResFacade();
    ~UIResFacade() override;

    // Loading for scripts. The find ids arrive through the callback queue: one for the first path of a template
    // request, or one for each path of a texture request. It is -1 for a path whose file is missing or damaged; the
    // next request tries that file again. A path that the UI table lacks never completes.
    /// `callId` is answered when the first missing path has loaded, or, if none is missing, only with `isOpen`.
    /// `allResCallId` is answered when all have loaded. A `uid` other than 0 names a load group that keeps the paths.
    static void LoadByPath(CallbackId callId, CallbackId allResCallId, bool isOpen, const Paths& paths, bool isTexture,
                           int32_t uid);
    /// Returns the dynamic uid of a new load group that keeps the paths.
    int32_t LoadByPathWithAutoUid(CallbackId callId, CallbackId allResCallId, bool isOpen, const Paths& paths,
                                  bool isTexture);
    /// Drops the next answer to this callback id that has to wait for a load, and makes the scripts forget the id.
    static void Unload(int32_t callId);

    // Loading for widgets, which then create instances with `GetNewFindId`.
    /// Loads the paths under a new dynamic load group, which the receiver of `loadBack` must dissolve. If all paths are
    /// loaded, `loadBack` runs inside the call. Afterwards `IsResLoaded` is false for the paths that failed.
    void ShapeLoad(const Paths& paths, const LoadCallBack& loadBack, bool isTexture);
    /// Cancels the unfinished shape loads with this callback. Their groups are dissolved when the paths arrive.
    void UnloadShapeLoad(const LoadCallBack& loadBack);

    // Instances. The getters return null for a find id that is not registered.
    /// Registers a new instance. Returns -1 if the path is not loaded.
    static int32_t GetNewFindId(const std::string& path);
    /// Does the same, and creates the instance's nodes. Returns -1 also if the path gives none.
    static int32_t CreateInstance(const std::string& path);
    static runtime::Node* GetObjByFindId(int32_t findId);
    static ZUroz::TemplateBinder* GetBinderByFindId(int32_t findId);
    /// The component indexes 0 and -1 name the root of the instance.
    static runtime::Node* GetObjByFindIdAndComponentID(int32_t fatherId, int32_t componentId);
    static runtime::Texture* GetTextureByFindId(int32_t findId);
    /// Registers an existing node as an instance and returns its find id. The node stays with its owner.
    int32_t CreateCellBySceneNode(runtime::Node& node);

    // Releasing.
    static void DestroyObject(int32_t findId);
    /// Unregisters a node that was registered with `CreateCellBySceneNode`.
    static void DestoryStoryObject(int32_t findId);
    /// Schedules the path for unloading, unless it has instances or a load group keeps it.
    static void DestroyResource(const std::string& path);
    /// Drops what waits for a template of the UI object service, and optionally releases it. A path that this facade
    /// loads or has loaded is only given back, since its instances, its load groups and the next request rely on it.
    static void DestroyUIByName(const std::string& path, bool unloadResource);
    static void DestroyResourcesByUid(int32_t uid) { inst()->ExeDestroyResourcesByUid(uid, false); }
    /// Dissolves a load group and releases its paths.
    void ExeDestroyResourcesByUid(int32_t uid, bool isDynUid);
    /// Destroys all instances, the global font and the UI root.
    static void DestroyAllObject();

    // Paths.
    static bool IsResLoaded(const std::string& path) { return inst()->m_pathDic.contains(path); }
    /// Whether the UI table knows the path and its resource is installed.
    static bool HasResByPath(const std::string& path);
    static int32_t GetResId(const std::string& path);
    /// The loaded paths.
    static const Cells& pathDic() { return inst()->m_pathDic; }
    /// Returns null for a path that is not loaded.
    std::shared_ptr<ResLoadCell> GetResCell(const std::string& path) const;
    /// Enters the cell among the loaded paths, unless its path has one.
    void StoreResCell(const std::shared_ptr<ResLoadCell>& cell);

    const runtime::Type& ExactType() const override;
    static void Describe(runtime::TypeInfo<UIResFacade>& type);

    // The two steps that answer a request: the load of its first path has ended, and those of all its paths have. The
    // cell is null if the path failed.
    void MainPanelLoaded(ResLoadComponent& request, const std::shared_ptr<ResLoadCell>& cell);
    void AllResLoadComplete(const std::shared_ptr<ResLoadComponent>& request);

private:
    struct ResInstance {
        std::shared_ptr<ResLoadCell> m_cell;
        runtime::Ref<runtime::Node> m_obj{};
        runtime::Ref<ZUroz::TemplateBinder> m_binder{};
        runtime::Ref<runtime::Texture> m_texture{};
    };
    struct CachedBinder {
        runtime::Ref<ZUroz::TemplateBinder> binder;
        int32_t findId = 0;
    };
    /// The paths of each load group, by uid.
    using Groups = std::unordered_map<int32_t, Paths>;
    using Request = std::shared_ptr<ResLoadComponent>;

    void CreateGroup(Groups& groups, int32_t uid, const Paths& paths);
    void LoadForScript(CallbackId callId, CallbackId allResCallId, bool isOpen, const Paths& paths, bool isTexture);
    /// Keeps the paths from being unloaded, and returns those that are not loaded.
    Paths ClaimPaths(const Paths& paths);
    void StartRequest(const Request& request, const Paths& missing);
    void OnPathEnded(const std::string& path);
    /// Whether the scripts still wait for an answer to this callback id.
    bool IsAwaited(CallbackId callId);
    void FinishShapeLoad(const Request& request);
    /// Queues the answer to a callback id, with find ids that are made once for each request.
    static void Answer(ResLoadComponent& request, CallbackId callId);

    int32_t AddInstance(const std::shared_ptr<ResLoadCell>& cell);
    ResInstance* FindInstance(int32_t findId);
    /// Like FindInstance, but it first creates the instance's nodes if there are none.
    ResInstance* FindInstantiated(int32_t findId);
    CachedBinder& CacheSlot(int32_t findId) {
        return m_binderCache[static_cast<uint32_t>(findId) % m_binderCache.size()];
    }
    ZUroz::TemplateBinder* FindAndCacheBinder(int32_t findId);

    Cells m_pathDic;
    /// The paths that are loading.
    Cells m_nowLoads;
    std::unordered_map<int32_t, ResInstance> m_instances;
    /// Recent answers of GetBinderByFindId, by the low bits of the find id. Every widget call of a script asks for one.
    std::array<CachedBinder, 256> m_binderCache;
    /// The shape loads that are neither finished nor cancelled.
    std::vector<Request> m_shapeLoads;
    Groups uIdDic, dynUIdDic;
    /// The number of load groups that keep each path. Paths without a group have no entry.
    std::unordered_map<std::string, uint32_t> uIdsDic;
    /// The number of script requests for each path since it was last released, without the cancelled ones.
    std::unordered_map<std::string, std::shared_ptr<int32_t>> m_claims;
    /// The callback ids that `Unload` has cancelled.
    std::unordered_set<int32_t> m_unloadDic;
    std::unique_ptr<ResDestoryMgr> m_destroyer;
    // The last find id and the last dynamic uid.
    int32_t m_key = 0;
    int32_t m_dynUid = 0;
};

}  // namespace luaBridge
