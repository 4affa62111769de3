#include "ui/language/LanaguageLoadProcessSub.h"

#include <algorithm>

#include "data/stream/RuvoStream.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/CustomResource.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/Localization.h"

namespace LightQz {
namespace {

bool LanguageNeedsFont(const LanguageConfig& config, const std::string& resourceName) {
    const auto matches = [&](const std::string& name) { return runtime::text::ToLower(name) == resourceName; };
    return std::any_of(config.newFontResName.begin(), config.newFontResName.end(), matches) ||
           std::any_of(config.addFontResName.begin(), config.addFontResName.end(), matches);
}

/// The file is of no use once it was read, so it must not stay in the cache.
void ReleaseUncached(std::shared_ptr<Resource>& held) {
    if (const std::shared_ptr<Resource> res = std::exchange(held, nullptr)) {
        res->SetCacheTime(0);
        ResourceSingleton::Inst->UnLoadResource(res);
    }
}

}  // namespace

LanaguageLoadProcessSub::~LanaguageLoadProcessSub() {
    if (_cfgRes != nullptr) {
        _cfgRes->RemoveEvent(ConfigCallback());
    }
    for (const std::shared_ptr<Resource>& res : m_awaited) {
        res->RemoveEvent(ResourceCallback());
    }
}

OnResourceLoaded LanaguageLoadProcessSub::ConfigCallback() {
    return runtime::Bind<&LanaguageLoadProcessSub::OnLanConfigLoad>(this);
}

OnResourceLoaded LanaguageLoadProcessSub::ResourceCallback() {
    return runtime::Bind<&LanaguageLoadProcessSub::OnResLoaded>(this);
}

// The configuration.

void LanaguageLoadProcessSub::Start() {
    const std::string name(Language::Localization::s_resname);
    const int32_t id = ResourceSingleton::Inst->GetResIDByAttachName(name);
    _cfgRes = id != 0 ? ResourceSingleton::Inst->LoadResourceByID(id, ConfigCallback(), 1) : nullptr;
    if (_cfgRes == nullptr) {
        LDebug::Error("加载语言配置失败！" + name);
        m_requested = true;
    } else if (_cfgRes->IsLoaded()) {
        OnLanConfigLoad(*_cfgRes);
    }
}

void LanaguageLoadProcessSub::ReStart() {
    if (_cfgRes != nullptr || _translaterRes != nullptr) {
        LDebug::Error("错误，须先卸载cfg资源");
    }
    if (_cfgRes != nullptr) {
        ResourceSingleton::Inst->UnLoadResource(std::exchange(_cfgRes, nullptr), ConfigCallback());
    }
    StopWaiting();
    Start();
}

void LanaguageLoadProcessSub::OnLanConfigLoad(Resource& res) {
    res.RemoveEvent(ConfigCallback());
    const bool parsed = ParseConfig(res);
    ReleaseUncached(_cfgRes);
    if (parsed) {
        LoadFontAndTranslate();
    }
    m_requested = true;
}

bool LanaguageLoadProcessSub::ParseConfig(Resource& res) {
    const std::string failure = "加载语言配置失败！";
    if (res.HasFailed()) {
        LDebug::Error(failure + res.name() + " resState:" + std::to_string(static_cast<int>(res.GetResState())) +
                      " stream:" + (res.GetStream() != nullptr ? res.GetStream()->ToFormatString() : ""));
    } else if (dynamic_cast<CustomResource*>(&res) == nullptr) {
        LDebug::Error(failure + res.name() + " resState:");
    } else if (res.GetStream() == nullptr) {
        LDebug::Error(failure + "流为空");
    } else {
        try {
            LanguageSingleton::Inst->SetLangList(LanguageConfig::LoadLangCfgFromJson(res.GetStream()->ReadString()));
            return true;
        } catch (const runtime::Error& error) {
            LDebug::Error(failure + res.name() + " " + error.what());
        }
    }
    return false;
}

// The fonts and the translation.

void LanaguageLoadProcessSub::MultiLan_LoadFontAndTranslate(OnUIFontGlobalLoadedCom onLoaded) {
    StopWaiting();
    _onMultiLanLoadedComCall = std::move(onLoaded);
    LoadFontAndTranslate();
}

void LanaguageLoadProcessSub::LoadFontAndTranslate() {
    const LanguageConfig* config = LanguageSingleton::Inst->GetCurLanguageCfg();
    if (config == nullptr) {
        LDebug::Error("the language res don't contain :  " + _curLan);
    }
    if (!GlobalConfig::UseDevelop()) {
        LoadFonts(config);
    }
    if (config != nullptr) {
        LoadTranslation(*config);
    }
    m_requested = true;
    if (m_awaited.empty() && _onMultiLanLoadedComCall) {
        _onMultiLanLoadedComCall();
    }
}

void LanaguageLoadProcessSub::LoadFonts(const LanguageConfig* config) {
    ResourceSingleton& resources = *ResourceSingleton::Inst;
    for (int32_t id = DataConfig::s_FontStart; id <= DataConfig::s_FontEnd; ++id) {
        const std::shared_ptr<ResInfo> row = resources.CheckResInfo(id);
        if (row == nullptr || (config != nullptr && !LanguageNeedsFont(*config, row->name()))) {
            continue;
        }
        // The reference is never released: the fonts stay for the whole run.
        const auto font = resources.LoadResourceByID(id, ResourceCallback(), ResInfo::kMostUrgentWeight);
        if (font != nullptr && !font->IsLoaded()) {
            m_awaited.push_back(font);
        }
    }
}

void LanaguageLoadProcessSub::LoadTranslation(const LanguageConfig& config) {
    const int32_t id = ResourceSingleton::Inst->GetResIDByAttachName(config.translationResName);
    LDebug::Error("当前语言为：" + config.language + "  当前使用的翻译字典：" + config.translationResName);
    _translaterRes = id >= 1 ? ResourceSingleton::Inst->LoadResourceByID(id, ResourceCallback()) : nullptr;
    if (_translaterRes == nullptr) {
        LDebug::Error("找不到翻译字典资源ID：" + config.translationResName);
        return;
    }
    m_awaited.push_back(_translaterRes);
    if (_translaterRes->IsLoaded()) {
        OnResLoaded(*_translaterRes);
    }
}

void LanaguageLoadProcessSub::OnResLoaded(Resource& res) {
    res.RemoveEvent(ResourceCallback());
    _needResLoadCount += static_cast<int>(std::erase(m_awaited, res.shared_from_this()));
    if (&res == _translaterRes.get()) {
        try {
            Language::Localization::Inst().LoadFormResource(res);
        } catch (const runtime::Error& error) {
            runtime::Log::Error("翻译资源加载失败！" + res.name() + " " + error.what());
        }
        ReleaseUncached(_translaterRes);
    }
    if (const OnUIFontGlobalLoadedCom callback = _onMultiLanLoadedComCall) {
        callback();
    }
}

void LanaguageLoadProcessSub::StopWaiting() {
    for (const std::shared_ptr<Resource>& res : std::exchange(m_awaited, {})) {
        res->RemoveEvent(ResourceCallback());
    }
    ResourceSingleton::Inst->UnLoadResource(std::exchange(_translaterRes, nullptr));
    _needResLoadCount = 0;
    m_requested = false;
}

// Progress.

void LanaguageLoadProcessSub::CollectFailures() {
    if (const std::shared_ptr<Resource> config = _cfgRes; config != nullptr && config->HasFailed()) {
        OnLanConfigLoad(*config);
    }
    for (std::size_t i = 0; i < m_awaited.size();) {
        if (const std::shared_ptr<Resource> res = m_awaited[i]; res->HasFailed()) {
            OnResLoaded(*res);
        } else {
            ++i;
        }
    }
}

bool LanaguageLoadProcessSub::IsDone() {
    CollectFailures();
    return m_requested && m_awaited.empty();
}

float LanaguageLoadProcessSub::GetPercent() {
    constexpr float kConfigShare = 0.1f;
    CollectFailures();
    if (_cfgRes != nullptr) {
        return _cfgRes->GetDownLoadProcess() * kConfigShare;
    }
    auto arrived = static_cast<float>(_needResLoadCount);
    const float total = arrived + static_cast<float>(m_awaited.size());
    for (const std::shared_ptr<Resource>& res : m_awaited) {
        arrived += res->GetDownLoadProcess();
    }
    return total > 0 ? kConfigShare + (1 - kConfigShare) * arrived / total : kConfigShare;
}

}  // namespace LightQz
