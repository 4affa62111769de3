/*
 * Turns a JSON array or a CSV table into a map of language records keyed by language. The CSV
 * reader logs duplicate languages and lists of unequal length, while the JSON reader stores its
 * records without such checks.
 */
#include "ui/language/LanguageConfig.h"

#include "data/csv/CsvEx.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/Json.h"
#include "runtime/core/Text.h"

namespace LightQz {

auto LanguageConfig::LoadLangCfgFromJson(std::string_view json) -> Map {
    Map languages;
    for (const LanguageConfig& config : runtime::FromJson<std::vector<LanguageConfig>>(json)) {
        languages.Set(config.language, config);
    }
    return languages;
}

auto LanguageConfig::LoadLangCfgFromCsv(CsvEx& csv) -> Map {
    Map languages;
    for (int32_t row = 0, rows = csv.GetRows(); row < rows; ++row) {
        LanguageConfig config;
        int32_t column = 0;
        config.language = csv.GetData(row, column++);
        // The order of this list is the column order: the language is in column 0, these five
        // lists are in 1 to 5, and the translation is in 6. The column advances for an empty cell
        // too, which leaves its list empty without shifting the rest.
        for (std::vector<std::string>* names : {&config.orgFontName, &config.newFontName, &config.newFontResName,
                                                &config.addFontName, &config.addFontResName}) {
            if (const std::string cell = csv.GetData(row, column++); !cell.empty()) {
                *names = runtime::text::Split(cell, ";");
            }
        }
        config.translationResName = csv.GetData(row, column);

        if (languages.Contains(config.language)) {
            LDebug::Error("解析Language表时出现错误，重复的Key：" + config.language);
            continue;
        }
        languages.Set(config.language, config);
        // A mismatch is only logged and the record stays in the map. GetFonNameByOrgName stops at
        // the shorter list, so with two original fonts and one replacement the second font keeps
        // its own name.
        if (config.orgFontName.size() != config.newFontName.size() ||
            config.newFontName.size() != config.newFontResName.size()) {
            LDebug::Error("解析Language表时出现错误， 原字体与新字体个数不匹配！");
        }
        if (config.addFontName.size() != config.addFontResName.size()) {
            LDebug::Error("解析Language表时出现错误， 增加字体与字体资源个数不匹配！");
        }
    }
    return languages;
}

void LanguageConfig::Describe(runtime::TypeInfo<LanguageConfig>& type) {
    type.Name("LightQz.CommonSystem.Language.LanguageConfig")
        .Field("language", &LanguageConfig::language)
        .Field("orgFontName", &LanguageConfig::orgFontName)
        .Field("newFontName", &LanguageConfig::newFontName)
        .Field("newFontResName", &LanguageConfig::newFontResName)
        .Field("addFontName", &LanguageConfig::addFontName)
        .Field("addFontResName", &LanguageConfig::addFontResName)
        .Field("translationResName", &LanguageConfig::translationResName);
}

}  // namespace LightQz
