#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "kernel/core/IResource.h"
#include "resources/core/DependResources.h"
#include "resources/core/ResInfo.h"
#include "resources/core/ResourceState.h"
#include "runtime/core/Delegate.h"
#include "runtime/core/Value.h"

namespace runtime {
class Bundle;
}

namespace LightQz {

class Resource;
class RuvoStream;
struct ApplicationDomain;

/// Called once when a resource has loaded. It is not called for a resource that was loaded already or that fails, so
/// users outside this folder wait with a `ResourceUse`, which answers in each case.
using OnResourceLoaded = runtime::Delegate<void(Resource&)>;
/// Receives all bytes of a dynamic fetch as a read stream, or null if the file could not be read.
using OnDynamicResourceLoaded = runtime::Delegate<void(std::shared_ptr<RuvoStream>)>;
/// Receives a UI template, UI texture or UI effect with the tag and the state that its caller passed.
using OnUIResourceLoaded = runtime::Delegate<void(runtime::Object*, int32_t, const runtime::Value&)>;

/// Base class of everything that is loaded by resource id. The `ResourceManager` of its type creates, counts and
/// destroys it, a download helper gives it the file as a stream or a bundle, and `ResourceSingleton` has it parsed.
///
/// A subclass overrides `IsLoaded`, `_DestoryRes`, one way of parsing and the operations that return its content.
///
/// There are two counts. `AddRef` and `SubRef` count the users and decide when the content is destroyed. The
/// `shared_ptr` only keeps the memory valid, so whoever holds one without being a user checks `IsDestroyed`.
/// Main thread only, except for `LoadCustomByParallel` and the download progress.
class Resource : public IResource, public std::enable_shared_from_this<Resource> {
public:
    /// Creates a resource of class `T` for a catalogue row.
    template <class T>
    static std::shared_ptr<T> Make(std::shared_ptr<ResInfo> row) {
        auto resource = std::make_shared<T>(std::move(row));
        static_cast<Resource&>(*resource).Init();
        return resource;
    }
    explicit Resource(std::shared_ptr<ResInfo> row);
    ~Resource() override;
    /// Releases the content, the bundle, the stream, the dependencies and the row. It first waits for a parse that is
    /// running on a worker.
    void Destroy() override;
    bool IsDestroyed() const { return m_bDestroy; }

    // The catalogue row.
    /// Null after `Destroy`.
    const std::shared_ptr<ResInfo>& GetResInfo() const { return m_resInfo; }
    int32_t ResID() const { return m_resInfo != nullptr ? m_resInfo->m_ResID : 0; }
    const std::string& GetOrgName() const { return Row().m_OrgName; }
    int32_t GetDownLoadWeigth() const { return Row().m_DownLoadWeigth; }
    virtual std::string GetFullUrl() { return m_strFullUrl; }
    virtual void ReCreateFullPath();

    // The form in which the file arrives.
    /// Whether the bytes are stored as zlib data.
    virtual bool Compress() const;
    /// A file that inflates to more bytes counts as damaged.
    virtual std::size_t MaxInflatedSize() const;
    virtual bool Encrypt() const { return false; }
    virtual bool IsLoadAssetBundle() const;
    /// Whether the subclass parses a stream. If the file is a bundle, its first asset holds the bytes.
    virtual bool IsLoadBytes() const { return false; }
    virtual bool IsDynamicRes() const { return false; }
    virtual bool UseHttp() const { return false; }
    virtual bool IsNeedLoadLocalFile() const { return false; }

    // State and progress.
    virtual bool IsLoaded() const;
    virtual bool IsValildResource() const { return IsLoaded(); }
    eResourceState GetResState() const { return m_eCurState; }
    /// `eNoFile` logs the missing path.
    void _SetResState(eResourceState state);
    /// Whether the load has ended without content.
    bool HasFailed() const { return m_bFailed; }
    void SetFailed(bool failed) { m_bFailed = failed; }
    /// Returns a failed resource to the state before its load. Users and callbacks stay.
    void ForgetFailure();
    /// From 0 to 1, and slightly above 1 for a loaded resource.
    float GetDownLoadProcess() const { return IsLoaded() ? 1.000001f : m_fDownLoadProcess.load(); }
    /// Any thread.
    void SetDownLoadProcess(float progress) { m_fDownLoadProcess = progress; }

    /// An empty delegate is ignored.
    void AddEvent(OnResourceLoaded callback);
    /// Removes the last registration of the callback. Null removes all callbacks.
    void RemoveEvent(const OnResourceLoaded& callback);
    /// `ResourceUse` is called through these when the load ends, with whether it has succeeded.
    void AddEndEvent(runtime::Delegate<void(bool)> callback) { m_onEnded.Add(std::move(callback)); }
    void RemoveEndEvent(const runtime::Delegate<void(bool)>& callback) { m_onEnded.Remove(callback); }
    /// Calls the end events once. `OnLoaded` does this; a parser that gives up without it must do so itself.
    void NotifyEnded();

    // The file as bytes.
    /// Takes the bytes and inflates them if they are compressed. Data that is not zlib data throws ZlibError and leaves
    /// the resource without a stream. Null closes the stream that is held.
    virtual void SetStream(std::shared_ptr<RuvoStream> stream);
    const std::shared_ptr<RuvoStream>& GetStream() const { return m_Streamdata; }
    /// Tells the next `SetStream` that its bytes are inflated already.
    void SetSkipCompressOnSetStream(bool skip) { m_bSkipCompressOnSetStream = skip; }

    // The file as a bundle. The resource owns the bundle, and the bundle owns the stream it was opened from.
    void SetAB(runtime::Bundle* bundle);
    /// Takes the assets out of the bundle, as soon as no dependency is loading any more.
    void TryLoadAB();
    bool IsNeedLoadAB() const { return m_bNeedLoadAB; }
    /// Receives one asset of the bundle.
    virtual void SetSceneNode(runtime::Object* obj);
    /// Called by the downloader when the bundle could not be opened, to switch to fallback content.
    virtual void UseError() {}
    /// Whether `OnIOEnd` is due: the assets were taken out more than `s_fDelayUnloadAB` seconds ago.
    bool IsNeedIOEnd() const;
    /// Closes the bundle and keeps the objects that were taken out of it.
    virtual void OnIOEnd();

    // Parsing. The service uses the first of these three ways that the resource supports, and then calls `OnLoaded`.
    virtual bool IsSupportParallel() const { return false; }
    /// Runs on a logic worker. It may touch only the resource's own stream and parser, and no runtime object.
    virtual void LoadCustomByParallel(const runtime::Value& /*state*/) {}
    /// Calls `LoadCustomByParallel` unless the resource was destroyed while the work was queued.
    void ParseOnWorker(const runtime::Value& state);

    virtual bool IsSupportTimeOutLoad() const { return false; }
    /// Parses until `timeOut` seconds have passed since the real time `lastFrameTime`. Returns true when finished.
    virtual bool LoadCustomByTimeOut(double lastFrameTime, float timeOut);

    /// Parses everything at once. Returns true on success.
    virtual bool LoadCustom() { return _LoadByCustom(); }
    /// Logs that the file is damaged, with the resource's name and type.
    void LogDamaged() const;

    /// Sets the final state, calls the callbacks if the content is valid, and closes the stream.
    virtual void OnLoaded(int32_t nUseData);
    /// Makes the next parse start from scratch. For the reload after a resource update.
    void SetForceReload(bool force) { m_bForceReload = force; }

    // Dependencies.
    virtual std::vector<int32_t> GetNeedResources();
    /// Requests every dependency with the given download weight.
    void LoadDependResource(int32_t weight);
    virtual void OnAddNeedResLoaded(std::shared_ptr<Resource> res);
    /// The dependency with this id, or null.
    std::shared_ptr<Resource> GetNeedResource(int32_t id) const;
    virtual bool IsNeedComBine() const { return _DependResource.IsNeedCombine(); }
    bool IsNeedOtherResourceLoaded() const { return _DependResource.IsNeedOtherResourceLoaded(); }
    /// Whether every dependency has loaded or failed. A failed one is left out, as if it were not in the package.
    bool HasNeedResourceLoaded() const { return _DependResource.HasNeedResourceLoaded(); }
    void DropFailedDependencies() { _DependResource.DropFailed(name()); }
    /// Whether the resource was loaded without a dependency that had failed.
    bool LacksDependency() const { return _DependResource.HasDroppedAny(); }

    // Users and cache time. The count starts at 1, which stands for the manager.
    int32_t AddRef() { return ++m_Ref; }
    int32_t SubRef() { return --m_Ref; }
    int32_t GetRef() const { return m_Ref; }
    /// The cache time of a locked resource does not run. The lock is passed on to the dependencies.
    void SetLockResource(bool locked);
    bool IsLockResource() const { return m_bLocked; }
    float GetCacheTime() const { return m_fCacheTime; }
    void SetCacheTime(float seconds) { m_fCacheTime = seconds; }
    /// Counts the cache time down. Returns true once it has run out.
    bool UpdatingCacheTime(float dt);
    /// False sets the cache time to 0. Always returns true.
    bool SetNeedUnloadTrue(bool keepCacheTime);
    bool IsInWaitUnLoad() const { return bIsInWaitUnLoad; }
    void SetIsInWaitUnLoad(bool waiting) { bIsInWaitUnLoad = waiting; }

    // The content, as users get it.
    /// Counts one instance and returns null. Subclasses call it and return their content.
    virtual runtime::Object* InstantiateSceneNode(eCullLayerDefine layer);
    runtime::Object* InstantiateSceneNodeAndCombine(eCullLayerDefine layer) override;
    /// Takes an instance out of the counts again.
    virtual void DestroySceneNode(runtime::Object* obj);
    virtual void ComBinScenenode1(runtime::Object* obj, eCullLayerDefine layer);
    virtual void UnComBinScenenode1(runtime::Object* obj);
    virtual void ActiveGO(runtime::Object* obj, bool active);
    /// The number of live instances by resource id.
    static const std::unordered_map<int32_t, int32_t>& GetMapGame2Resource() { return s_ResourceSceneNodeNums; }

    ApplicationDomain* GetPkg() const { return m_pkg; }
    void SetPkg(ApplicationDomain* pkg) { m_pkg = pkg; }

    /// The root of the resource server's URLs. The engine facade sets it at engine start.
    static inline std::string s_FilePath;
    /// The inflated size in bytes of the files of all resources that exist. The service uses it as its memory gauge.
    static inline uint64_t s_uTotalSize = 0;
    static constexpr float s_fDelayUnloadAB = 2;

protected:
    /// Runs once the object is constructed, so it may call virtual operations. Overrides call the base first.
    virtual void Init();
    /// Releases what the subclass has built.
    virtual void _DestoryRes();
    virtual bool _LoadByCustom();
    virtual bool _LoadByCustomByTimeOut(double lastFrameTime, float timeOut);
    /// Passes every asset of the bundle to `SetSceneNode`.
    virtual void LoadNativeAsset(runtime::Bundle& bundle);
    /// Receives the first asset of the bundle if `IsLoadBytes`, and passes its bytes to `SetStream`.
    virtual void LoadBytesAsset(runtime::Object& asset);

    /// Throws NullReferenceError after `Destroy`.
    ResInfo& Row() const;
    /// Whether a stream with at least one byte is held.
    bool HasData() const;
    /// Unloads the bundle if there is one. `withObjects` also destroys the objects that were taken out of it.
    void CloseBundle(bool withObjects);

    std::shared_ptr<RuvoStream> m_Streamdata;
    std::string m_strFullUrl;
    DependResources _DependResource;
    runtime::Ref<runtime::Object> m_go;  // For subclasses whose content is a single object.
    runtime::Ref<runtime::Bundle> m_ab;
    bool m_bForceReload = false;

private:
    void ReleaseContent();
    void CloseStream();
    void SetUnCompressSize(uint32_t size);
    void SetInstanceCount(int32_t count);

    std::shared_ptr<ResInfo> m_resInfo;
    runtime::DelegateList<void(Resource&)> m_CallbackLoaded;
    runtime::DelegateList<void(bool)> m_onEnded;
    eResourceState m_eCurState = eResourceState::eNone;
    std::atomic<float> m_fDownLoadProcess = 0;
    int32_t m_Ref = 1;
    int32_t m_nInitResObject = 0;
    float m_fCacheTime = 30;
    uint32_t m_uUnCompressSize = 0;  // This resource's share of `s_uTotalSize`.
    double m_fLoadABTime = 0;
    ApplicationDomain* m_pkg = nullptr;
    std::mutex m_parseLock;  // Held while a worker parses, and while `m_bDestroy` is set.
    bool m_bDestroy = false;
    bool m_bFailed = false;
    bool m_isTruncated = false;  // the file was loaded without its end
    bool m_bLocked = false;
    bool bIsInWaitUnLoad = false;
    bool m_bNeedLoadAB = false;
    bool m_bNeedIOEnd = false;
    bool m_bSkipCompressOnSetStream = false;

    static inline std::unordered_map<int32_t, int32_t> s_ResourceSceneNodeNums;
};

}  // namespace LightQz
