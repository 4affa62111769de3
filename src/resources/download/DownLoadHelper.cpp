#include "resources/download/DownLoadHelper.h"

#include "data/stream/RuvoStream.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "kernel/data/EnginePlatform.h"
#include "resources/core/ResInfo.h"
#include "resources/core/Resource.h"
#include "resources/core/ResourceSingleton.h"
#include "resources/download/SaveFileTask.h"
#include "resources/download/URLLoader.h"
#include "resources/download/URLLoaderFile.h"
#include "resources/download/WebLoaders.h"
#include "resources/update/VersionManager.h"
#include "runtime/bundle/Bundle.h"
#include "runtime/core/Numbers.h"
#include "runtime/platform/Files.h"
#include "runtime/scene/Routine.h"

namespace LightQz {
namespace {

/// The part of a resource's progress that the transfer accounts for. Parsing is the rest.
constexpr float kTransferShare = 0.6f;

}  // namespace

void DownLoadHelper::InitNewDownLoad(std::shared_ptr<Resource> res) {
    Clear();
    m_res = std::move(res);
    m_bStart = true;
    TryAsyncLoad();
}

void DownLoadHelper::Clear() {
    if (m_loader != nullptr) {
        m_loader->Reset();
    }
    m_res.reset();
    m_bStart = false;
    m_state = STATE_IDLE;
    m_iPrefixUrlIndex = 0;
}

runtime::Steps DownLoadHelper::DownLoadWeb(std::shared_ptr<Resource> res) {
    InitNewDownLoad(std::move(res));
    while (m_bStart) {
        co_yield runtime::NextFrame();
        UpdateDownLoad();
    }
}

void DownLoadHelper::TryAsyncLoad() {
    m_res_url = GetFinalResUrl();
    if (m_res_url.empty()) {
        LDebug::Error("download failed res_url is null ");
        m_state = STATE_FAIL;
        m_res->_SetResState(eResourceState::eNoFile);
        DataConfig::s_nCurUseHttpUrl = 0;
        return;
    }
    m_isLoadAB = m_res->IsLoadAssetBundle();
    const LoaderType type = GetLoaderType(m_res_url, m_isLoadAB);
    m_loader = &CreateLoader(type);
    if (type == LOADER_TYPE_EX) {
        m_state = STATE_PARSING_URI;
        m_uriProcessor.Start(m_res_url);
    } else {
        StartTransport({});
    }
}

std::string DownLoadHelper::GetFinalResUrl() const {
    ResInfo& row = *m_res->GetResInfo();
    if (m_iPrefixUrlIndex > 0 && m_iPrefixUrlIndex <= s_arrBackupPrefixUrl.size()) {
        return s_arrBackupPrefixUrl[m_iPrefixUrlIndex - 1] + row.GetShortPath();
    }
    if (GlobalConfig::s_UseCache || GlobalConfig::s_NeedUnpackRes) {
        if (std::string cached = row.GetWritablePath(); runtime::Files::Exists(cached)) {
            return cached;
        }
        VersionManager::Inst->ReinstallIfDamaged(row);  // The package may have an older file.
    }
    return m_res->GetFullUrl();
}

DownLoadHelper::LoaderType DownLoadHelper::GetLoaderType(std::string_view url, bool isUseAB) {
    const bool http = url.starts_with("http");
    if (isUseAB) {
        return http ? LOADER_TYPE_WEB : LOADER_TYPE_REQ;
    }
    if (url.starts_with("jar") || PlatformDefine::EngineRuntimePlatform() == eEnginePlatform::eWebGLNative) {
        return LOADER_TYPE_WEB;
    }
    return http ? LOADER_TYPE_EX : LOADER_TYPE_FS;
}

URLLoaderBase& DownLoadHelper::CreateLoader(LoaderType type) {
    std::unique_ptr<URLLoaderBase>& loader = m_loaders[type];
    if (loader == nullptr) {
        switch (type) {
            case LOADER_TYPE_3W: loader = std::make_unique<URLLoader3W>(); break;
            case LOADER_TYPE_EX: loader = std::make_unique<URLLoaderEx>(); break;
            case LOADER_TYPE_REQ: loader = std::make_unique<URLLoader>(); break;
            case LOADER_TYPE_FS: loader = std::make_unique<URLLoaderFile>(); break;
            case LOADER_TYPE_WEB: loader = std::make_unique<URLLoaderWebRequest>(); break;
        }
    }
    return *loader;
}

void DownLoadHelper::StartTransport(const std::string& uri) {
    try {
        m_loader->AsyncLoad(m_res_url, *m_res, uri);
        m_state = STATE_LOADING;
    } catch (const runtime::IoError& failure) {
        LDebug::Error(failure.what(), " url=" + m_res_url);
        m_state = STATE_FAIL;
    }
}

void DownLoadHelper::UpdateDownLoad() {
    if (!m_bStart) {
        return;
    }
    if (m_res->IsDestroyed()) {
        Clear();
        return;
    }
    if (m_loader != nullptr) {
        m_res->SetDownLoadProcess(m_loader->progress() * kTransferShare);
    }
    switch (m_state) {
        case STATE_IDLE: break;
        case STATE_PARSING_URI:
            if (m_uriProcessor.isDone()) {
                StartTransport(m_uriProcessor.uri());
            }
            break;
        case STATE_LOADING:
            if (m_loader->isDone()) {
                m_state = STATE_FAIL;  // if the resource throws, the result is not handed to it again
                m_state = OnAsyncLoadDone();
            }
            break;
        case STATE_UNCOMPRESSING_Qz:
            if (m_streamProcessor.isDone()) {
                m_state = STATE_OK;
            }
            break;
        case STATE_FAIL: OnAttemptFailed(); break;
        case STATE_OK:
            OnDownLoaded(*m_res, *m_loader);
            Clear();
            break;
        case STATE_ERROR: OnLoadFailed(); break;
    }
}

DownLoadHelper::State DownLoadHelper::OnAsyncLoadDone() {
    if (const std::string error = m_loader->error(); !error.empty()) {
        // The log counts the attempts on this URL. There is only ever one.
        LDebug::Error(error + " url=" + m_res_url, " times=1/1");
        return STATE_FAIL;
    }
    return m_isLoadAB ? DeliverBundle() : DeliverBytes();
}

DownLoadHelper::State DownLoadHelper::DeliverBundle() {
    if (runtime::Bundle* bundle = m_loader->assetBundle()) {
        m_res->SetAB(bundle);
        m_res->TryLoadAB();
        return STATE_OK;
    }
    const runtime::Device& device = runtime::Device::Current();
    LDebug::Error("资源加载失败 ab is null " + m_res_url, " gMem=" + runtime::ToText(device.graphicsMemoryMegabytes) +
                                                              " sMem=" + runtime::ToText(device.memoryMegabytes));
    LDebug::Error("URLLoader Type is", m_loader->name());
    if (!ResourceSingleton::Inst->MayComeWithExtraPack(m_res->ResID())) {  // It would never be replaced.
        m_res->UseError();
    }
    DeleteDamagedBundle();
    return STATE_FAIL;
}

void DownLoadHelper::DeleteDamagedBundle() const {
    try {
        if (!runtime::Files::Exists(m_res_url)) {
            return;
        }
        // Only a file that the next start restores is deleted, and neither the package's nor a hotfix.
        ResInfo& row = *m_res->GetResInfo();
        if (m_res_url == row.GetWritablePathOfVersion(row.m_Version) && VersionManager::Inst->ReinstallIfDamaged(row)) {
            runtime::Files::Delete(m_res_url);
        }
        LDebug::Warning("资源文件", m_res_url, "损坏", 2);
    } catch (const runtime::IoError& failure) {
        LDebug::Warning("清理资源文件发生异常 ", failure.what(), {}, 2);
    }
}

DownLoadHelper::State DownLoadHelper::DeliverBytes() {
    m_res->SetDownLoadProcess(kTransferShare);
    const std::span<const uint8_t> bytes = m_loader->bytes();
    if (m_res->Compress() && m_loader->validByteLen() >= COMPRESS_SIZE) {
        m_streamProcessor.Start(m_res, bytes);
        return STATE_UNCOMPRESSING_Qz;
    }
    try {
        m_res->SetStream(std::make_shared<RuvoStream>(std::vector(bytes.begin(), bytes.end()), true));
    } catch (const runtime::Error& failure) {
        // As on the worker, bytes that cannot be inflated do not fail the download. The resource fails when it parses.
        LDebug::Error(failure.what(), " url=" + m_res_url);
    }
    return STATE_OK;
}

void DownLoadHelper::OnAttemptFailed() {
    if (m_iPrefixUrlIndex >= s_arrBackupPrefixUrl.size()) {
        m_state = STATE_ERROR;
        return;
    }
    LDebug::Warning("download error ", m_res_url, "  then try another url", 2);
    ClearRubbish();
    LDebug::Log("OnSwitchUrlLoadAgain");
    ++m_iPrefixUrlIndex;
    TryAsyncLoad();
}

void DownLoadHelper::OnLoadFailed() {
    ClearRubbish();
    m_res->SetDownLoadProcess(0);
    m_res->_SetResState(eResourceState::eNoFile);
    Clear();
}

void DownLoadHelper::ClearRubbish() {
    if (GlobalConfig::s_IsMiniClient) {
        if (const std::string path = m_res->GetResInfo()->GetWritablePath(); runtime::Files::Exists(path)) {
            LDebug::Log("ClearRubbish delete ", path);
            try {
                runtime::Files::Delete(path);
            } catch (const runtime::IoError&) {
                LDebug::Error("delete file error ", path);
            }
        }
    }
    if (m_loader != nullptr) {
        m_loader->Reset();
    }
}

void MiniClientDownLoadHelper::OnDownLoaded(Resource& res, const URLLoaderBase& loader) {
    // The path of a dynamic resource depends only on its id, which the next fetch uses for another file.
    if (!GlobalConfig::s_UseCache || res.IsDynamicRes()) {
        return;
    }
    // What could not be inflated is damaged or an error page, and every later run would load it from the cache.
    if (res.Compress() && !res.IsLoadAssetBundle() && res.GetStream() == nullptr) {
        return;
    }
    const std::string path = res.GetResInfo()->GetWritablePath();
    const std::span<const uint8_t> bytes = loader.bytes();
    if (!bytes.empty() && !runtime::Files::Exists(path)) {
        m_saveMgr.SaveFile(path, {bytes.begin(), bytes.end()}, "0");
    }
}

}  // namespace LightQz
