#pragma once

#include <string>

#include "kernel/core/Singleton.h"
#include "ui/language/LanguageConfig.h"

namespace runtime {
class Font;
}

namespace LightQz {

/// The language service: which language the client shows, and which fonts that language uses. The start-up sequence
/// chooses the language once. While there is none, nothing is translated or replaced.
class LanguageSingleton : public Singleton {
public:
    /// Maps the key of a language to its display name.
    using Names = runtime::OrderedMap<std::string, std::string>;

    static inline LanguageSingleton* Inst = nullptr;

    LanguageSingleton();
    ~LanguageSingleton() override;
    void InitSingleton() override {}
    void UnInitSingleton() override {}

    /// Adds the languages that the player is offered, from a string such as "english|English;korea|Korean".
    void SetShowLangs(const std::string& langs);
    const Names& GetShowLangs() const { return _dicShowLans; }
    /// Returns the device's language if it is offered, and otherwise the first one offered.
    std::string GetDefaultLanguage();

    void SetLangList(LanguageConfig::Map languages);
    const LanguageConfig::Map& GetLangList() const { return _dicLanguages; }
    void SetCurLanguage(std::string language);
    /// Empty while there is no language.
    const std::string& GetCurLanguage() const { return _curLanguage; }
    /// Null if the current language is not configured. The result is valid until the next SetLangList.
    const LanguageConfig* GetCurLanguageCfg() const;

    /// Returns the name of the font that replaces an authored font, or the given name.
    std::string GetFonNameByOrgName(const std::string& orgFontName) const;
    /// Returns that font if it is loaded as a dynamic font, or null.
    runtime::Font* GetNewFontByOrgName(const std::string& orgFontName) const;

    /// Whether several languages are configured and the current one is among them.
    static inline bool _isSuppurtMultiLan = false;
    // Both are set while there is a current language.
    static inline bool s_UILabelStyleEnable = false;
    static inline bool s_RepleceUIAtlasEnable = false;

private:
    void UpdateMultiLanguageSupport();
    void FallBackToFirstLanguage(const std::string& unsupported);

    LanguageConfig::Map _dicLanguages;
    Names _dicShowLans;
    std::string _curLanguage;
    std::string _defaultLang;
    std::string _firstLang;
};

}  // namespace LightQz
