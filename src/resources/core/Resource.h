#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Delegate.h"

namespace runtime {
class Bundle;
class Node;
}  // namespace runtime

namespace LightQz {

class DependResources;
class ResInfo;
class Resource;
class RuvoStream;
struct ApplicationDomain;

enum class eResourceState { eLoading, eWaitNeedResources, eLoaded, eNone, eNoFile };

using OnResourceLoaded = runtime::Delegate<void(Resource*)>;
/// Receives all bytes of a file that was fetched by its address.
using OnDynamicResourceLoaded = runtime::Delegate<void(RuvoStream*)>;

/// One asset in memory, described by a catalogue row; the base of every asset type. The manager of its type creates,
/// counts and destroys it, and the resource service drives it through download and parsing. Callers hold plain pointers
/// while they hold a reference count; downloads and work items hold a shared_ptr and test IsDestroyed. Operations
/// marked "Abstract" throw AbstractMethodError. Main thread only, except for LoadCustomByParallel.
class Resource : public LeakTracker, public std::enable_shared_from_this<Resource> {
public:
    explicit Resource(std::shared_ptr<ResInfo> info);
    ~Resource() override;
    /// Computes the full url. The manager calls it once after construction.
    virtual void Init();
    void Destroy() override;
    bool IsDestroyed() const { return m_bDestroy; }

    // The catalogue row.
    int32_t ResID() const;
    const std::shared_ptr<ResInfo>& GetResInfo() const { return m_resInfo; }
    virtual std::string GetOrgName() const;
    virtual void ReCreateFullPath();
    virtual const std::string& GetFullUrl() const { return m_strFullUrl; }
    virtual int GetDownLoadWeigth() const;

    // How the file is stored, fetched and parsed.
    virtual bool Compress() const;
    virtual bool Encrypt() const { return false; }
    virtual bool IsLoadAssetBundle() const;
    virtual bool IsLoadBytes() const { return false; }
    virtual bool IsDynamicRes() const { return false; }
    virtual bool IsNeedLoadLocalFile() const { return false; }
    virtual bool UseHttp() const { return false; }
    virtual bool IsSupportParallel() const { return false; }
    virtual bool IsSupportTimeOutLoad() const { return false; }

    // The load state.
    eResourceState GetResState() const { return m_eCurState; }
    virtual void _SetResState(eResourceState state);
    virtual bool IsLoaded() const;  // Abstract.
    virtual bool IsValildResource() const { return IsLoaded(); }
    virtual float GetDownLoadProcess() const;
    virtual void SetDownLoadProcess(float progress) { m_fDownLoadProcess = progress; }
    void SetForceReload(bool value) { m_bForceReload = value; }
    /// Registers a callback that is called once, when the resource becomes loaded.
    virtual void AddEvent(const OnResourceLoaded& callback);
    /// Removes the last equal registration. An empty delegate removes all callbacks.
    virtual void RemoveEvent(const OnResourceLoaded& callback);

    // Loading from bytes.
    /// Takes the file's bytes and inflates them if they are compressed. Null drops the stream.
    virtual void SetStream(std::unique_ptr<RuvoStream> stream);
    RuvoStream* GetStream() const { return m_Streamdata.get(); }
    bool SkipCompressOnSetStream() const { return m_bSkipCompressOnSetStream; }
    void SetSkipCompressOnSetStream(bool value) { m_bSkipCompressOnSetStream = value; }
    /// Parses the whole stream. Returns false if the file is damaged.
    virtual bool LoadCustom();
    /// Parses until `timeOut` seconds after the start of the frame. Returns true when parsing has ended.
    virtual bool LoadCustomByTimeOut(double lastFrameTime, float timeOut);
    /// Parses on a worker thread. It may touch only this resource's loader and stream.
    virtual void LoadCustomByParallel() {}
    /// Sets the final state, calls the callbacks of a valid resource and drops the stream.
    virtual void OnLoaded(int nUseData);

    // Loading from a bundle.
    virtual void SetAB(runtime::Ref<runtime::Bundle> bundle);
    virtual void TryLoadAB();
    virtual bool IsNeedLoadAB() const { return m_bNeedLoadAB; }
    virtual bool IsNeedIOEnd() const;
    virtual void OnIOEnd();
    /// Receives one asset that was taken out of the bundle. Abstract.
    virtual void SetSceneNode(runtime::Object* asset);
    /// The downloader calls it when the bundle could not be opened.
    virtual void UseError() {}

    // The resources that this one needs.
    void LoadDependResource(int weight);
    virtual std::vector<int32_t> GetNeedResources();
    virtual Resource* GetNeedResource(int32_t id) const;
    virtual void OnAddNeedResLoaded(Resource* resource);
    virtual bool IsNeedOtherResourceLoaded() const;
    virtual bool HasNeedResourceLoaded() const;
    virtual bool IsNeedComBine() const;

    // Reference count and cache time. The count starts at 1, so one holder means a count of 2.
    virtual int AddRef() { return ++m_Ref; }
    virtual int SubRef() { return --m_Ref; }
    int GetRef() const { return m_Ref; }
    bool IsLockResource() const { return m_bLocked; }
    void SetLockResource(bool lock);
    bool IsInWaitUnLoad() const { return bIsInWaitUnLoad; }
    void SetIsInWaitUnLoad(bool value) { bIsInWaitUnLoad = value; }
    float GetCacheTime() const { return m_fCacheTime; }
    virtual void SetCacheTime(float seconds) { m_fCacheTime = seconds; }
    /// Counts the cache time down and returns whether it has run out.
    virtual bool UpdatingCacheTime(float dt);
    virtual bool SetNeedUnloadTrue(bool keep);

    // Instances.
    virtual runtime::Object* InstantiateSceneNode(int layer);
    virtual runtime::Object* InstantiateSceneNodeAndCombine(int layer);
    virtual void DestroySceneNode(runtime::Object* instance);
    virtual void ActiveGO(runtime::Object* instance, bool active);        // Abstract.
    virtual void ComBinScenenode1(runtime::Object* instance, int layer);  // Abstract.
    virtual void UnComBinScenenode1(runtime::Object* instance);           // Abstract.
    /// The number of live instances for each resource id.
    static std::map<int32_t, int32_t>& GetMapGame2Resource();

    void SetPkg(ApplicationDomain* pkg) { m_pkg = pkg; }
    ApplicationDomain* GetPkg() const { return m_pkg; }

    /// The remote root of resource paths, set at engine start.
    static inline std::string s_FilePath;
    /// The inflated size of the accepted streams in bytes, which the service compares with its memory limit.
    static inline uint64_t s_uTotalSize = 0;
    static constexpr float s_fDelayUnloadAB = 2;

protected:
    virtual bool _LoadByCustom();                                              // Abstract.
    virtual bool _LoadByCustomByTimeOut(double lastFrameTime, float timeOut);  // Abstract.
    /// Releases what the subclass has built. Abstract.
    virtual void _DestoryRes();
    virtual void LoadNativeAsset(runtime::Bundle& bundle);

    std::shared_ptr<ResInfo> m_resInfo;
    std::string m_strFullUrl;
    std::unique_ptr<RuvoStream> m_Streamdata;
    std::unique_ptr<DependResources> m_dependencies;
    std::vector<OnResourceLoaded> m_CallbackLoaded;
    runtime::Ref<runtime::Object> m_go;
    runtime::Ref<runtime::Bundle> m_ab;
    ApplicationDomain* m_pkg = nullptr;
    eResourceState m_eCurState = eResourceState::eNone;
    int32_t m_Ref = 1;
    int32_t m_nInitResObject = 0;
    uint32_t m_uUnCompressSize = 0;
    float m_fCacheTime = 30;
    float m_fDownLoadProcess = 0;
    double m_fLoadABTime = 0;
    bool m_bLocked = false;
    bool bIsInWaitUnLoad = false;
    bool m_bNeedLoadAB = false;
    bool m_bNeedIOEnd = false;
    bool m_bSkipCompressOnSetStream = false;
    bool m_bForceReload = false;
    bool m_bDestroy = false;
};

}  // namespace LightQz
