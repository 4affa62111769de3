/*
 * Chooses the client's language and answers which font replaces an authored one. SetShowLangs
 * supplies the languages on offer and has to run before GetDefaultLanguage, which checks its
 * choice against them. SetLangList and SetCurLanguage may come in either order, because both work
 * out again whether several languages are supported. Font queries go through the current
 * language's record and then to CustomFontManager.
 */
#include "ui/language/LanguageSingleton.h"

#include <algorithm>

#include "kernel/core/LDebug.h"
#include "kernel/core/SingletonDeclare.h"
#include "runtime/core/Text.h"
#include "runtime/platform/Device.h"
#include "ui/language/CustomFontManager.h"

namespace LightQz {
namespace {

/// Returns the key for a system language, or an empty string if the client has none.
std::string_view LanguageKeyOf(std::string_view systemLanguage) {
    // The keys cannot be had by lowering the system name, since "Japanese" becomes "japan". The
    // comparison is exact, case included.
    static constexpr std::pair<std::string_view, std::string_view> kKeys[] = {
        {"English", "english"}, {"French", "french"},      {"German", "german"},
        {"Japanese", "japan"},  {"Korean", "korea"},       {"Portuguese", "portuguesa"},
        {"Russian", "russia"},  {"Spanish", "spain"},      {"Thai", "thailand"},
        {"Turkish", "turkey"},  {"Vietnamese", "vietnam"}, {"ChineseTraditional", "taiwan"},
    };
    for (const auto& [name, key] : kKeys) {
        if (name == systemLanguage) {
            return key;
        }
    }
    return {};
}

}  // namespace

LanguageSingleton::LanguageSingleton()
    : Singleton(true, eSingletonInitDeclare::eLanguageSingleton, eSingletonDeclare::eLanguageSingleton) {}

LanguageSingleton::~LanguageSingleton() {
    SetCurLanguage({});  // This clears the static switches.
}

// The text "a|x;b|y" stores x under a and y under b, and makes a the fallback language. An entry
// without exactly two parts ends the reading, and the entries before it stay.
void LanguageSingleton::SetShowLangs(const std::string& langs) {
    bool first = true;
    for (const std::string& entry : runtime::text::Split(langs, ";")) {
        const std::vector<std::string> parts = runtime::text::Split(entry, "|");
        if (parts.size() != 2) {
            LDebug::Error("语言配置错误！" + langs);
            return;
        }
        if (std::exchange(first, false)) {
            _firstLang = parts[0];
        }
        if (_dicShowLans.Contains(parts[0])) {
            LDebug::Error("语言配置错误！， 重复配置" + parts[0]);
        } else {
            _dicShowLans.Set(parts[0], parts[1]);
        }
    }
}

std::string LanguageSingleton::GetDefaultLanguage() {
    // The device is asked only while no default is known. The check against the shown languages
    // below runs on each call, so "French" first gives "french", and then the first language if
    // "french" is not shown.
    if (_defaultLang.empty()) {
        const std::string& systemLanguage = runtime::Device::Current().language;
        _defaultLang = LanguageKeyOf(systemLanguage);
        if (_defaultLang.empty()) {
            FallBackToFirstLanguage(systemLanguage);
        }
    }
    if (!_dicShowLans.Contains(_defaultLang)) {
        FallBackToFirstLanguage(_defaultLang);
    }
    return _defaultLang;
}

void LanguageSingleton::FallBackToFirstLanguage(const std::string& unsupported) {
    LDebug::Error("don't support language " + unsupported + ", use " + _firstLang + "instead");
    _defaultLang = _firstLang;
}

void LanguageSingleton::SetLangList(LanguageConfig::Map languages) {
    // Pointers that GetCurLanguageCfg returned earlier must not be used after this, because the
    // records they point to are replaced.
    _dicLanguages = std::move(languages);
    UpdateMultiLanguageSupport();
}

void LanguageSingleton::SetCurLanguage(std::string language) {
    _curLanguage = std::move(language);
    // Both switches depend only on whether a language is set, not on whether it has a
    // configuration.
    s_UILabelStyleEnable = s_RepleceUIAtlasEnable = !_curLanguage.empty();
    UpdateMultiLanguageSupport();
}

void LanguageSingleton::UpdateMultiLanguageSupport() {
    // A single configured language leaves nothing to switch to, so at least two are needed, and
    // the current one must be among them.
    _isSuppurtMultiLan = _dicLanguages.Size() > 1 && GetCurLanguageCfg() != nullptr;
}

const LanguageConfig* LanguageSingleton::GetCurLanguageCfg() const {
    return _curLanguage.empty() ? nullptr : _dicLanguages.Find(_curLanguage);
}

std::string LanguageSingleton::GetFonNameByOrgName(const std::string& orgFontName) const {
    if (const LanguageConfig* config = GetCurLanguageCfg()) {
        // The two lists are paired by index, and the shorter one sets the limit so that neither is
        // read past its end.
        for (std::size_t i = 0; i < std::min(config->orgFontName.size(), config->newFontName.size()); ++i) {
            if (config->orgFontName[i] == orgFontName) {
                return config->newFontName[i];
            }
        }
    }
    // Without a configuration or a replacement the name comes back unchanged, so the caller can
    // look it up either way.
    return orgFontName;
}

runtime::Font* LanguageSingleton::GetNewFontByOrgName(const std::string& orgFontName) const {
    // Size 0 selects the dynamic font. The result is null until a font resource has registered
    // that name.
    return CustomFontManager::Inst->GetFontByFontName(GetFonNameByOrgName(orgFontName), 0);
}

}  // namespace LightQz
