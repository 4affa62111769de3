/*
 * Loads the language data in two stages. Start requests the configuration, OnLanConfigLoad passes
 * it to LanguageSingleton, and LoadFontAndTranslate then requests what the current language needs.
 * Fonts and translation arrive in any order and each ends in OnArrived. The flag m_requested links
 * the stages: while it is false, IsDone stays false and the callback is held back. The failure
 * paths set it too, so that the engine start does not wait for something that will not come.
 */
#include "ui/language/LanaguageLoadProcessSub.h"

#include <algorithm>

#include "data/stream/RuvoStream.h"
#include "kernel/config/DataConfig.h"
#include "kernel/config/GlobalConfig.h"
#include "kernel/core/LDebug.h"
#include "resources/core/CustomResource.h"
#include "resources/core/ResourceSingleton.h"
#include "runtime/core/Log.h"
#include "runtime/core/Required.h"
#include "runtime/core/Text.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/Localization.h"

namespace LightQz {
namespace {

constexpr const char* kConfigFailure = "加载语言配置失败！";

bool LanguageNeedsFont(const LanguageConfig& config, const std::string& resourceName) {
    // Only the configured name is lowered, so the resource name must already be in lower case to
    // match.
    const auto matches = [&](const std::string& name) { return runtime::text::ToLower(name) == resourceName; };
    return std::any_of(config.newFontResName.begin(), config.newFontResName.end(), matches) ||
           std::any_of(config.addFontResName.begin(), config.addFontResName.end(), matches);
}

}  // namespace

// The configuration.

void LanaguageLoadProcessSub::Start() {
    const std::string name(Language::Localization::s_resname);
    const int32_t id = ResourceSingleton::Inst->GetResIDByAttachName(name);
    if (id == 0) {
        LDebug::Error(kConfigFailure + name);
        // With nothing requested, this makes IsDone true at once, and the start goes on without a
        // configuration.
        m_requested = true;
        return;
    }
    _cfgRes.Request(id, runtime::Bind<&LanaguageLoadProcessSub::OnLanConfigLoad>(this), 1);
}

void LanaguageLoadProcessSub::ReStart() {
    if (_cfgRes || _translaterRes) {
        LDebug::Error("错误，须先卸载cfg资源");
    }
    // Uses and the flag from the last run would otherwise count towards IsDone and GetPercent in
    // the new one.
    StopWaiting();
    Start();
}

void LanaguageLoadProcessSub::OnLanConfigLoad(bool loaded) {
    const std::shared_ptr<Resource> config = _cfgRes.Get();
    if (!loaded) {  // A resource that has failed holds no stream.
        const std::string state =
            config != nullptr ? std::to_string(static_cast<int32_t>(config->GetResState())) + " stream:" : "";
        LDebug::Error(kConfigFailure + (config != nullptr ? config->name() : "") + " resState:" + state);
    }
    const bool parsed = loaded && ParseConfig(*config);
    _cfgRes.Release();
    if (parsed) {
        LoadFontAndTranslate();
    }
    // LoadFontAndTranslate has set this already if it ran. The line matters when the configuration
    // could not be loaded or parsed.
    m_requested = true;
}

bool LanaguageLoadProcessSub::ParseConfig(Resource& res) {
    if (dynamic_cast<CustomResource*>(&res) == nullptr) {
        LDebug::Error(kConfigFailure + res.name() + " resState:");
        return false;
    }
    try {
        // The parser throws before SetLangList is called, so damaged JSON leaves the earlier list
        // in place.
        LanguageSingleton::Inst->SetLangList(LanguageConfig::LoadLangCfgFromJson(res.GetStream()->ReadString()));
        return true;
    } catch (const runtime::Error& error) {
        LDebug::Error(kConfigFailure + res.name() + " " + error.what());
        return false;
    }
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
        // Without a configuration nothing tells which fonts are needed, so LoadFonts then requests
        // all font rows it finds.
        LoadFonts(config);
    }
    if (config != nullptr) {
        LoadTranslation(*config);
    }
    m_requested = true;
    // If nothing was requested, or everything arrived during the requests, no later arrival would
    // run the callback, so it is run here.
    if (IsDone()) {
        OnArrived();
    }
}

void LanaguageLoadProcessSub::LoadFonts(const LanguageConfig* config) {
    for (int32_t id = DataConfig::s_FontStart; id <= DataConfig::s_FontEnd; ++id) {
        const std::shared_ptr<ResInfo> row = ResourceSingleton::Inst->CheckResInfo(id);
        if (row != nullptr && (config == nullptr || LanguageNeedsFont(*config, row->name()))) {
            // The result is ignored, because a font that failed has also ended, and IsDone asks
            // for no more than that.
            const auto onEnded = [this](bool) { OnArrived(); };
            m_fonts.emplace_back().Request(id, onEnded, ResInfo::kMostUrgentWeight);
        }
    }
}

void LanaguageLoadProcessSub::LoadTranslation(const LanguageConfig& config) {
    const int32_t id = ResourceSingleton::Inst->GetResIDByAttachName(config.translationResName);
    LDebug::Error("当前语言为：" + config.language + "  当前使用的翻译字典：" + config.translationResName);
    if (id < 1) {
        LDebug::Error("找不到翻译字典资源ID：" + config.translationResName);
        // The use stays empty, so IsDone does not wait for a translation.
        return;
    }
    _translaterRes.Request(id, runtime::Bind<&LanaguageLoadProcessSub::OnTranslationLoaded>(this));
}

void LanaguageLoadProcessSub::OnTranslationLoaded(bool /*loaded*/) {
    try {
        Language::Localization::Inst().LoadFormResource(runtime::Required(_translaterRes.Get().get()));
    } catch (const runtime::Error& error) {
        runtime::Log::Error(std::string("翻译资源加载失败！") + error.what());
    }
    // IsDone takes an empty use as the sign that the translation is finished, read or not. The
    // release therefore comes before OnArrived, whose callback may ask for it.
    _translaterRes.Release();
    OnArrived();
}

void LanaguageLoadProcessSub::OnArrived() {
    // What was loaded already arrives while the rest is still being requested, and is reported at the end of that.
    if (const OnUIFontGlobalLoadedCom callback = m_requested ? _onMultiLanLoadedComCall : nullptr) {
        callback();
    }
}

void LanaguageLoadProcessSub::StopWaiting() {
    _cfgRes.Release();
    _translaterRes.Release();
    m_fonts.clear();
    m_requested = false;
}

// Progress.

bool LanaguageLoadProcessSub::IsDone() {
    return m_requested && !_translaterRes && std::ranges::all_of(m_fonts, &ResourceUse::HasEnded);
}

float LanaguageLoadProcessSub::GetPercent() {
    constexpr float kConfigShare = 0.1f;
    if (_cfgRes) {
        return _cfgRes.Get()->GetDownLoadProcess() * kConfigShare;
    }
    // The configuration is finished, but the requests of the second stage are not complete yet.
    if (!m_requested) {
        return kConfigShare;
    }
    const auto progress = [](const ResourceUse& use) { return use.HasEnded() ? 1 : use.Get()->GetDownLoadProcess(); };
    float arrived = progress(_translaterRes);
    for (const ResourceUse& font : m_fonts) {
        arrived += progress(font);
    }
    // The added 1 stands for the translation and also prevents a division by zero when there are
    // no fonts. With three fonts, if two of the four items have arrived and the others are at 0,
    // the result is 0.1 + 0.9 * 2 / 4 = 0.55.
    return kConfigShare + (1 - kConfigShare) * arrived / static_cast<float>(m_fonts.size() + 1);
}

}  // namespace LightQz
