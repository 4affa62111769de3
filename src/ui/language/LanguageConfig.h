#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/OrderedMap.h"

namespace runtime {
template <class T>
class TypeInfo;
}

namespace LightQz {

class CsvEx;

/// The fonts and the translation of one language. The language load step reads the list of all languages and gives it
/// to `LanguageSingleton`.
struct LanguageConfig {
    using Map = runtime::OrderedMap<std::string, LanguageConfig>;

    /// Reads a JSON array of these records. Of two with the same language, the later one counts. Throws ParseError.
    static Map LoadLangCfgFromJson(std::string_view json);
    /// Reads a table with one column for each field, in which ';' separates the names of a list. Of two rows with the
    /// same language, the first one counts.
    static Map LoadLangCfgFromCsv(CsvEx& csv);
    static void Describe(runtime::TypeInfo<LanguageConfig>& type);

    std::string language;
    /// The fonts with which the UI was authored, their replacements, and the catalogue names of those.
    std::vector<std::string> orgFontName, newFontName, newFontResName;
    /// Further fonts that the language needs, and their catalogue names.
    std::vector<std::string> addFontName, addFontResName;
    /// The feature name of the translation resource.
    std::string translationResName;
};

}  // namespace LightQz
