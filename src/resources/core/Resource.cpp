#include "resources/core/Resource.h"

#include <algorithm>
#include <utility>

#include "data/stream/RuvoStream.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/core/ResourceDecrypt.h"
#include "kernel/data/EnginePlatform.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/update/VersionManager.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/core/Clock.h"
#include "runtime/core/Log.h"

namespace LightQz {
namespace {

constexpr std::string_view kSubclassMustImplement = "子类必须自己实现，那怕是没有处理的实现";

/// Whether the load of `res` cannot end before that of `other`, or both are the same resource.
bool WaitsFor(const std::shared_ptr<Resource>& res, const Resource& other) {
    std::vector<std::shared_ptr<Resource>> waiting{res};
    for (std::size_t i = 0; i < waiting.size(); ++i) {
        const std::shared_ptr<Resource> next = waiting[i];
        if (next.get() == &other) {
            return true;
        }
        if (next->IsLoaded() || !next->IsNeedOtherResourceLoaded()) {
            continue;
        }
        for (const int32_t id : next->GetNeedResources()) {
            const std::shared_ptr<Resource> needed = next->GetNeedResource(id);
            if (needed != nullptr && std::ranges::find(waiting, needed) == waiting.end()) {
                waiting.push_back(needed);
            }
        }
    }
    return false;
}

}  // namespace

Resource::Resource(std::shared_ptr<ResInfo> row) : m_resInfo(std::move(row)) {}

Resource::~Resource() {
    SetUnCompressSize(0);
}

void Resource::Init() {
    ReCreateFullPath();
    Setname(Row().name());
}

void Resource::Destroy() {
    {
        const std::lock_guard lock(m_parseLock);
        if (std::exchange(m_bDestroy, true)) {
            return;
        }
    }
    s_ResourceSceneNodeNums.erase(ResID());
    m_nInitResObject = 0;
    ReleaseContent();
    m_resInfo = nullptr;
    m_CallbackLoaded.Clear();
    m_onEnded.Clear();
}

void Resource::ReleaseContent() {
    _DestoryRes();
    CloseBundle(true);
    _DependResource.Unload();
    CloseStream();
    SetUnCompressSize(0);
}

void Resource::ForgetFailure() {
    ReleaseContent();
    m_bFailed = false;
    m_eCurState = eResourceState::eNone;
    m_fDownLoadProcess = 0;
}

ResInfo& Resource::Row() const {
    if (m_resInfo == nullptr) {
        throw runtime::NullReferenceError("The resource " + name() + " has no catalogue row!");
    }
    return *m_resInfo;
}

void Resource::ReCreateFullPath() {
    m_strFullUrl = Row().ReCreateFullPath();
}

bool Resource::Compress() const {
    const eEnginePlatform platform = PlatformDefine::EngineRuntimePlatform();
    return platform < eEnginePlatform::eWebGLWindows || platform > eEnginePlatform::eWebGLNative;
}

bool Resource::IsLoadAssetBundle() const {
    return PlatformDefine::EngineRuntimePlatform() == eEnginePlatform::eWebGLNative;
}

// State and callbacks.

void Resource::_SetResState(eResourceState state) {
    if (state == eResourceState::eNoFile) {
        LDebug::Error(m_strFullUrl, "文件不存在请检查！");
    }
    m_eCurState = state;
}

void Resource::AddEvent(OnResourceLoaded callback) {
    if (callback) {
        m_CallbackLoaded.Add(std::move(callback));
    }
}

void Resource::RemoveEvent(const OnResourceLoaded& callback) {
    if (callback == OnResourceLoaded()) {
        m_CallbackLoaded.Clear();
    } else {
        m_CallbackLoaded.Remove(callback);
    }
}

void Resource::OnLoaded(int32_t /*nUseData*/) {
    m_fDownLoadProcess = 1;
    m_bFailed = m_bFailed || !IsValildResource();
    m_eCurState = m_bFailed ? eResourceState::eNoFile : eResourceState::eLoaded;
    if ((m_bFailed || m_isTruncated) && m_resInfo != nullptr && VersionManager::Inst != nullptr) {
        VersionManager::Inst->ReinstallIfDamaged(*m_resInfo, m_isTruncated);
    }
    // One user's error must not keep the others from being notified.
    if (!m_bFailed) {
        m_CallbackLoaded.Each([this](const OnResourceLoaded& callback) {
            try {
                callback(*this);
            } catch (...) {
                runtime::Log::Caught("Load callback of " + name());
            }
        });
        m_CallbackLoaded.Clear();
    }
    NotifyEnded();
    SetStream(nullptr);
}

void Resource::NotifyEnded() {
    m_onEnded.Each([this](const runtime::Delegate<void(bool)>& callback) {
        try {
            callback(!m_bFailed);
        } catch (...) {
            runtime::Log::Caught("Load callback of " + name());
        }
    });
    m_onEnded.Clear();
}

// The file as bytes.

std::size_t Resource::MaxInflatedSize() const {
    return MemoryBuffer::kMaxSize;
}

void Resource::SetStream(std::shared_ptr<RuvoStream> stream) {
    if (stream == nullptr) {
        CloseStream();
        return;
    }
    m_Streamdata = nullptr;
    if (Encrypt()) {
        ResourceDecrypt::Decrypt(*stream);
    }
    const bool inflated = std::exchange(m_bSkipCompressOnSetStream, false);
    if (!inflated && Compress()) {
        stream->UncompressFromFunctionNameNew(GlobalConfig::s_CompressFunctionName, MaxInflatedSize());
    }
    SetUnCompressSize(stream->Length());
    m_isTruncated = stream->IsTruncated();
    m_Streamdata = std::move(stream);
}

bool Resource::HasData() const {
    return m_Streamdata != nullptr && m_Streamdata->Length() > 0;
}

void Resource::CloseStream() {
    if (const auto stream = std::exchange(m_Streamdata, nullptr)) {
        stream->Close();
    }
}

void Resource::SetUnCompressSize(uint32_t size) {
    s_uTotalSize = s_uTotalSize - m_uUnCompressSize + size;
    m_uUnCompressSize = size;
}

// The file as a bundle.

void Resource::SetAB(runtime::Bundle* bundle) {
    m_ab = bundle;
    m_bNeedLoadAB = m_bNeedLoadAB || bundle != nullptr;
}

void Resource::TryLoadAB() {
    if (!m_bNeedLoadAB || !m_ab || !HasNeedResourceLoaded()) {
        return;
    }
    // The flags come first, so that an asset that throws is not tried again in every frame.
    m_bNeedLoadAB = false;
    m_bNeedIOEnd = true;
    if (!IsLoadBytes()) {
        LoadNativeAsset(*m_ab);
    } else if (runtime::Object* asset = m_ab->Names().empty() ? nullptr : m_ab->Load(m_ab->Names().front())) {
        m_fDownLoadProcess = 0.6f;
        LoadBytesAsset(*asset);
    } else {
        LDebug::Error("资源加载失败", m_strFullUrl);
        m_fDownLoadProcess = 0;
    }
    m_fLoadABTime = runtime::Time::Real();
}

void Resource::LoadNativeAsset(runtime::Bundle& bundle) {
    const std::vector<runtime::Object*> assets = bundle.LoadAll();
    if (assets.empty()) {
        LDebug::Error("资源加载失败", m_strFullUrl);
    }
    for (runtime::Object* asset : assets) {
        SetSceneNode(asset);
    }
}

void Resource::LoadBytesAsset(runtime::Object& asset) {
    const auto* bytes = dynamic_cast<const runtime::BytesAsset*>(&asset);
    if (bytes == nullptr) {
        LDebug::Error("资源加载失败", m_strFullUrl);
        return;
    }
    if (Compress()) {
        LDebug::Warning("ab use compress ", m_strFullUrl, {}, 2);
    }
    SetStream(std::make_shared<RuvoStream>(bytes->bytes, true));
}

bool Resource::IsNeedIOEnd() const {
    return m_bNeedIOEnd && runtime::Time::Real() - m_fLoadABTime > s_fDelayUnloadAB;
}

void Resource::OnIOEnd() {
    if (m_bNeedIOEnd && HasNeedResourceLoaded()) {
        CloseBundle(false);
    }
}

void Resource::CloseBundle(bool withObjects) {
    m_bNeedIOEnd = false;
    if (const runtime::Ref<runtime::Bundle> bundle = std::exchange(m_ab, nullptr)) {
        bundle->Unload(withObjects);
        runtime::Destroy(bundle.Get());
    }
}

// Parsing.

void Resource::ParseOnWorker(const runtime::Value& state) {
    const std::lock_guard lock(m_parseLock);
    if (!m_bDestroy) {
        LoadCustomByParallel(state);
    }
}

bool Resource::LoadCustomByTimeOut(double lastFrameTime, float timeOut) {
    return _LoadByCustomByTimeOut(lastFrameTime, timeOut);
}

void Resource::LogDamaged() const {
    runtime::Log::Error("资源文件已损坏，请检查资源" + Row().name() + " " +
                        std::string(ResType::Type2String(Row().m_Type)));
}

// Dependencies.

std::vector<int32_t> Resource::GetNeedResources() {
    return _DependResource.GetNeedResources(ResID());
}

void Resource::LoadDependResource(int32_t weight) {
    for (const int32_t id : GetNeedResources()) {
        ResourceSingleton& service = *ResourceSingleton::Inst;
        if (service.HasResource(id)) {
            std::shared_ptr<Resource> res = service.LoadResourceByID(id, {}, weight, 0, {}, m_bLocked);
            // Nothing can wait for this resource before it has a user. This spares most loads the search.
            if (res != nullptr && GetRef() > 1 && WaitsFor(res, *this)) {
                LDebug::Error(name() + " is loaded without " + res->name(), ", which depends on it");
                service.UnLoadResource(res);
            } else {
                OnAddNeedResLoaded(std::move(res));
            }
        } else {
            LDebug::Error("[ " + std::to_string(GlobalConfig::CurrentCreateObjType) + "] 资源" + GetOrgName() +
                          "所属资源类型（resinfo表）：" + std::string(ResType::Type2String(Row().m_Type)) +
                          "所依赖的资源" + service.GetResourceName(id) + "(resID=" + std::to_string(id) +
                          ")不存在, 请检查是否配在A包!");
        }
    }
}

void Resource::OnAddNeedResLoaded(std::shared_ptr<Resource> res) {
    _DependResource.OnAddNeedResLoaded(std::move(res), name());
}

std::shared_ptr<Resource> Resource::GetNeedResource(int32_t id) const {
    return id != 0 ? _DependResource.GetNeedResource(id) : nullptr;
}

// Cache time.

void Resource::SetLockResource(bool locked) {
    if (m_bLocked != locked) {  // This also ends the recursion if dependencies form a cycle.
        m_bLocked = locked;
        _DependResource.SetLock(locked);
    }
}

bool Resource::UpdatingCacheTime(float dt) {
    if (m_bLocked || !IsLoaded()) {
        return false;
    }
    m_fCacheTime -= dt;
    return m_fCacheTime < 0;
}

bool Resource::SetNeedUnloadTrue(bool keepCacheTime) {
    if (!keepCacheTime) {
        m_fCacheTime = 0;
    }
    return true;
}

// Instances.

runtime::Object* Resource::InstantiateSceneNode(eCullLayerDefine /*layer*/) {
    SetInstanceCount(m_nInitResObject + 1);
    return nullptr;
}

runtime::Object* Resource::InstantiateSceneNodeAndCombine(eCullLayerDefine layer) {
    runtime::Object* obj = InstantiateSceneNode(layer);
    if (obj != nullptr) {
        ComBinScenenode1(obj, layer);
    }
    ++GlobalConfig::s_RenderObjectNums;
    return obj;
}

void Resource::DestroySceneNode(runtime::Object* obj) {
    if (obj == nullptr) {
        return;
    }
    if (IsNeedComBine()) {
        UnComBinScenenode1(obj);
    }
    --GlobalConfig::s_RenderObjectNums;
    if (m_nInitResObject > 0) {
        SetInstanceCount(m_nInitResObject - 1);
    }
}

void Resource::SetInstanceCount(int32_t count) {
    s_ResourceSceneNodeNums[Row().m_ResID] = count;
    m_nInitResObject = count;
}

// Operations that only subclasses implement. They are not pure virtual, because no subclass needs all of them.

bool Resource::IsLoaded() const {
    throw AbstractMethodError();
}

void Resource::_DestoryRes() {
    throw AbstractMethodError("子类必须重载这个函数");
}

bool Resource::_LoadByCustom() {
    throw AbstractMethodError();
}

bool Resource::_LoadByCustomByTimeOut(double /*lastFrameTime*/, float /*timeOut*/) {
    throw AbstractMethodError();
}

void Resource::SetSceneNode(runtime::Object* /*obj*/) {
    throw AbstractMethodError();
}

void Resource::ComBinScenenode1(runtime::Object* /*obj*/, eCullLayerDefine /*layer*/) {
    throw AbstractMethodError(kSubclassMustImplement);
}

void Resource::UnComBinScenenode1(runtime::Object* /*obj*/) {
    throw AbstractMethodError(kSubclassMustImplement);
}

void Resource::ActiveGO(runtime::Object* /*obj*/, bool /*active*/) {
    throw AbstractMethodError(kSubclassMustImplement);
}

}  // namespace LightQz
