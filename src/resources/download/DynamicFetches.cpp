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
    return id != 0 && m_local.Start(id, {.urls = {strLocalResUrl}, .cachePath = strLocalCache}, std::move(notify),
                                    uLoadWeigth, bPopStream);
}

bool DynamicFetches::DownHttpDyResource(const std::string& strLocalCache, std::vector<std::string> strHttpUrl,
                                        bool bCanStop, OnDynamicResourceLoaded notify, int32_t uLoadWeigth,
                                        bool bPopStream, int64_t listedSize) {
    const int32_t id = m_http.ChooseId(notify, "请求下载资源的时候，不准不处理完成回调！");
    if (id == 0) {
        return false;
    }
    DataConfig::s_vDynamicResCanStopDownLoad = bCanStop;
    return m_http.Start(
        id, {.http = true, .urls = std::move(strHttpUrl), .cachePath = strLocalCache, .listedSize = listedSize},
        std::move(notify), uLoadWeigth, bPopStream);
}

std::shared_ptr<DynamicResource> DynamicFetches::GetHttpDyRes() const {
    return std::dynamic_pointer_cast<DynamicResource>(m_http.use.Get());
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
    if (use) {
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

bool DynamicFetches::Fetch::Start(int32_t id, DynamicSource source, OnDynamicResourceLoaded callback, int32_t weight,
                                  bool pop) {
    const char* const accepted = source.http ? "http dyResId can use " : "dyResId can use ";
    notify = std::move(callback);
    popStream = pop;
    isStarting = true;
    use.Request(id, runtime::Bind<&Fetch::Deliver>(this), weight, 0, runtime::Value::Pack(std::move(source)));
    if (!std::exchange(isStarting, false)) {
        return true;  // The file was there already.
    }
    if (!use) {  // The service has refused the request.
        notify = nullptr;
        return false;
    }
    LDebug::Log(accepted, id);
    return true;
}

void DynamicFetches::Fetch::Deliver(bool /*loaded*/) {
    const ResourceUse ended = std::move(use);  // The callback may start the next fetch.
    auto* res = dynamic_cast<DynamicResource*>(ended.Get().get());
    if (res == nullptr) {
        return;
    }
    const DynamicSource& source = res->Source();
    const bool isCached = std::exchange(isStarting, false);
    if (res->HasFailed()) {
        LDebug::Warning(source.http ? "http dynamic res not found " : "dynamic res not found ", source.cachePath, {},
                        2);
    } else if (isCached) {
        LDebug::Log(source.http ? "http dynamic resource cache hit " : "dynamic resource cache hit ", res->ResID(),
                    source.cachePath);
    }
    const std::shared_ptr<RuvoStream> stream = popStream ? res->PopStream() : res->GetStream();
    if (const OnDynamicResourceLoaded callback = std::exchange(notify, nullptr)) {
        callback(stream);
    }
}

}  // namespace LightQz
