#include "resources/download/DynamicFetches.h"

#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/DynamicResource.h"

namespace LightQz {

bool DynamicFetches::DownDynamicResource(const std::string& strLocalCache, const std::string& strLocalResUrl,
                                         bool /*bCanStop*/, OnDynamicResourceLoaded notify, int32_t uLoadWeigth,
                                         bool bPopStream) {
    const int32_t id = m_local.ChooseId(notify, "请求动态资源的时候，不准不处理完成回调！");
    if (id == 0) {
        return false;
    }
    DataConfig::s_strLocalDynamicResPath = strLocalResUrl;
    return m_local.Start(id, DynamicResource::FLAG_DYNAMIC_LOCAL, strLocalCache, std::move(notify), uLoadWeigth,
                         bPopStream);
}

bool DynamicFetches::DownHttpDyResource(const std::string& strLocalCache, std::vector<std::string> strHttpUrl,
                                        bool bCanStop, OnDynamicResourceLoaded notify, int32_t uLoadWeigth,
                                        bool bPopStream, int64_t listedSize) {
    const int32_t id = m_http.ChooseId(notify, "请求下载资源的时候，不准不处理完成回调！");
    if (id == 0) {
        return false;
    }
    DataConfig::s_HttpsTempfilePath = strLocalCache;
    DataConfig::s_HttpsListedSize = listedSize;
    DataConfig::s_vDynamicResPath = std::move(strHttpUrl);
    DataConfig::s_vDynamicResCanStopDownLoad = bCanStop;
    return m_http.Start(id, DynamicResource::FLAG_DYNAMIC_HTTP, strLocalCache, std::move(notify), uLoadWeigth,
                        bPopStream);
}

void DynamicFetches::ReleaseResults() {
    m_local.ReleaseResult();
    m_http.ReleaseResult();
}

void DynamicFetches::Clear() {
    m_local = {};
    m_http = {};
}

int32_t DynamicFetches::Fetch::ChooseId(const OnDynamicResourceLoaded& callback,
                                        std::string_view noCallbackWarning) const {
    if (GlobalConfig::s_PlatformFlash) {
        LDebug::Error("Flash Platform not support!");
        return 0;
    }
    if (res != nullptr) {
        return 0;
    }
    if (!callback) {
        LDebug::Warning(noCallbackWarning, {}, {}, 2);
        return 0;
    }
    auto* manager = dynamic_cast<DynamicResourceManager*>(ResourceSingleton::Inst->GetManager(eResType::eDynamic));
    if (manager == nullptr) {
        LDebug::Error("dyMgr is null");
        return 0;
    }
    return manager->GetFreeResId();
}

bool DynamicFetches::Fetch::Start(int32_t id, int32_t kind, const std::string& cacheName,
                                  OnDynamicResourceLoaded callback, int32_t weight, bool popStream) {
    const bool http = kind == DynamicResource::FLAG_DYNAMIC_HTTP;
    const OnResourceLoaded deliver = runtime::Bind<&Fetch::Deliver>(this);
    res = std::dynamic_pointer_cast<DynamicResource>(
        ResourceSingleton::Inst->LoadResourceByID(id, deliver, weight, kind, {}, false, !http));
    if (res == nullptr) {
        return false;
    }
    notify = std::move(callback);
    res->SetIsPopStream(popStream);
    res->m_onMissing = deliver;

    if (res->IsLoaded()) {
        LDebug::Log(http ? "http dynamic resource cache hit " : "dynamic resource cache hit ", id, cacheName);
        Deliver(*res);
    } else if (res->GetResState() == eResourceState::eNoFile) {
        LDebug::Warning(http ? "http dynamic res not found " : "dynamic res not found ", cacheName, {}, 2);
        Deliver(*res);
    } else {
        LDebug::Log(http ? "http dyResId can use " : "dyResId can use ", id);
    }
    return true;
}

void DynamicFetches::Fetch::Deliver(Resource& loaded) {
    if (&loaded != res.get()) {
        return;  // it was delivered when it started
    }
    const std::shared_ptr<RuvoStream> stream = res->IsPopStream() ? res->PopStream() : res->GetStream();
    ReleaseResult();
    toUnload = std::exchange(res, nullptr);
    if (const OnDynamicResourceLoaded callback = std::exchange(notify, nullptr)) {
        callback(stream);
    }
}

void DynamicFetches::Fetch::ReleaseResult() {
    if (toUnload != nullptr) {
        ResourceSingleton::Inst->UnLoadResource(std::exchange(toUnload, nullptr));
    }
}

}  // namespace LightQz
