#pragma once

#include "runtime/core/Delegate.h"
#include "ui/language/table/ByteReader.h"

namespace runtime {
class BytesAsset;
}

namespace LightQz {

/// Returns the bytes of a named text, or none.
using LoadFunction = runtime::Delegate<std::optional<std::vector<uint8_t>>(const std::string& name)>;
using OnLocalizeNotification = runtime::Delegate<void()>;

/// The UI toolkit's own translation table, which `UILocalize` and popup lists use. It is independent of the language
/// service and of `Language::Localization`. It holds a CSV table with one column for each language, or the key=value
/// pairs of one language, and is empty until something is loaded. The stored settings keep the selected language.
/// Selecting one sends "OnLocalize" to all nodes below the UI roots.
class Localization {
public:
    using Bytes = std::vector<uint8_t>;
    /// Maps a key to its text in each known language.
    using Table = std::unordered_map<std::string, std::vector<std::optional<std::string>>>;

    /// Fetches the table "Localization", or else the pairs that are named after a language.
    static LoadFunction loadFunction;
    /// Called whenever the language or the table changes.
    static OnLocalizeNotification onLocalize;
    /// Until this is set, the first use loads the stored language.
    static inline bool localizationHasBeenSet = false;

    /// Returns the key itself if it has no translation, and none if it is empty or nothing is loaded. In the touch and
    /// controller schemes, the keys with " Mobile" and " Controller" appended take precedence.
    static std::optional<std::string> Get(const std::string& key);
    static std::optional<std::string> Localize(const std::string& key) { return Get(key); }
    static bool Exists(const std::string& key);

    // Languages.
    static const std::string& language();
    static void Setlanguage(std::string value);
    static const std::vector<std::string>& knownLanguages();
    static bool HasLanguage(const std::string& name);
    /// Selects a column of the table. Returns false if there is none of that name.
    static bool SelectLanguage(std::string name);
    static bool LoadAndSelect(std::string name);

    // Loading.
    static bool LoadDictionary(std::string name);
    /// Returns false if the text has no language column. Merging keeps the present keys and languages.
    static bool LoadCSVByBytes(Bytes bytes, bool merge = false);
    static bool LoadCSVByAsset(const runtime::BytesAsset& asset, bool merge = false);
    /// Makes the asset's key=value pairs the only language, under the asset's name.
    static void Load(const runtime::BytesAsset& asset);
    /// Makes key=value pairs the only language.
    static void SetLanguaBytes(std::string name, Bytes bytes);
    static void Set(std::string name, ByteReader::Dictionary pairs);
    static Table& dictionary();
    static void Setdictionary(std::optional<Table> value);

    // Single texts.
    /// Overrides the key in all languages. An empty value removes the override.
    static void ReplaceKey(const std::string& key, const std::string& value);
    static void ClearReplacements();
    static void SetKeyValue(const std::string& key, const std::string& value);
    /// Sets a cell of the table. A new language starts as a copy of the first one.
    static void SetLanguageKeyVale(const std::string& languageName, const std::string& key, const std::string& text);

    /// Restores the initial state. For tests.
    static void Reset();
};

}  // namespace LightQz
