// The list of offered languages, the language configuration and a translation. Each reader gets the same input.

#include "data/stream/RuvoStream.h"
#include "fuzz/Driver.h"
#include "ui/language/LanguageSingleton.h"
#include "ui/language/Localization.h"

static const FuzzTarget kLanguageFilesTarget("LanguageFiles", [](std::span<const uint8_t> bytes) {
    using namespace LightQz;
    const std::string text(bytes.begin(), bytes.end());
    LanguageSingleton languages;
    languages.SetShowLangs(text);
    languages.GetDefaultLanguage();
    // Input that is not a valid configuration is expected and only ends this block, so the
    // translation below is still read. Other exceptions leave the target.
    try {
        const LanguageConfig::Map configs = LanguageConfig::LoadLangCfgFromJson(text);
        languages.SetLangList(configs);
        for (const auto& [key, config] : configs) {
            // The font lookup below takes no language, so each language is made current before its
            // fonts are looked up.
            languages.SetCurLanguage(key);
            for (const std::string& font : config.orgFontName) {
                languages.GetFonNameByOrgName(font);
            }
        }
    } catch (const runtime::ParseError&) {
    }
    RuvoStream stream(std::vector(bytes.begin(), bytes.end()), true);
    Language::Localization().Load(stream);
});
