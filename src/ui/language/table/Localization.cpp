/*
 * Looks up UI texts by key in three stores: overrides, a table with a column for each language,
 * and the pairs of a single language. All of them sit in one state object behind Translations().
 * The first lookup loads the table or the pairs through loadFunction. Choosing a language goes
 * from Setlanguage over LoadAndSelect to SelectLanguage, which stores the choice and tells the
 * listeners. Loads set localizationHasBeenSet before listeners run, so that their lookups do not
 * start another load.
 */
#include "ui/language/table/Localization.h"

#include <algorithm>

#include "runtime/bundle/Bundle.h"
#include "runtime/core/Log.h"
#include "runtime/core/Scope.h"
#include "runtime/platform/Settings.h"
#include "ui/core/panel/UIRoot.h"
#include "ui/input/UICamera.h"

namespace LightQz {
namespace {

constexpr std::string_view kLanguageSetting = "Language";

struct TranslationState {
    /// Returns -1 for an unknown language.
    int ColumnOf(const std::string& language) const {
        const auto found = std::ranges::find(mLanguages, language);
        return found != mLanguages.end() ? static_cast<int>(found - mLanguages.begin()) : -1;
    }

    /// Returns the language's column. A new language starts with the texts of the first one.
    std::size_t AddLanguage(const std::string& language) {
        if (const int column = ColumnOf(language); column >= 0) {
            return column;
        }
        mLanguages.push_back(language);
        // With the languages English and French, adding German turns the row Yes, Oui into Yes,
        // Oui, Yes.
        for (auto& [key, texts] : mDictionary) {
            texts.resize(mLanguages.size());
            texts.back() = texts.front();
        }
        return mLanguages.size() - 1;
    }

    /// Returns the texts of the key, one for each language.
    Localization::Table::mapped_type& TextsOf(const std::string& key) {
        auto& texts = mDictionary[key];
        texts.resize(mLanguages.size());
        return texts;
    }

    std::vector<std::string> mLanguages;
    Localization::Table mDictionary;
    /// The pairs of a single language.
    ByteReader::Dictionary mOldDictionary;
    ByteReader::Dictionary mReplacement;
    std::string mLanguage;
    // -1 means that the column is not looked up yet; Get does so on demand.
    int mLanguageIndex = -1;
    /// Set while the change callback of a CSV load runs. What that callback loads is merged.
    bool mMerging = false;
};

TranslationState& Translations() {
    static TranslationState state;
    return state;
}

template <class Map>
const typename Map::mapped_type* FindIn(const Map& map, const std::string& key) {
    const auto found = map.find(key);
    return found != map.end() ? &found->second : nullptr;
}

std::string StoredLanguage() {
    return runtime::Settings::Text(kLanguageSetting, "English");
}

void LoadIfUnset() {
    if (!Localization::localizationHasBeenSet) {
        Localization::LoadDictionary(StoredLanguage());
    }
}

std::optional<Localization::Bytes> Fetch(const std::string& name) {
    return Localization::loadFunction ? Localization::loadFunction(name) : std::nullopt;
}

void StoreAndAnnounceLanguage() {
    runtime::Settings::SetText(kLanguageSetting, Translations().mLanguage);
    // The call goes through a copy, so the callback may reassign onLocalize while it runs.
    if (const OnLocalizeNotification callback = Localization::onLocalize) {
        callback();
    }
    UIRoot::Broadcast("OnLocalize");
}

}  // namespace

LoadFunction Localization::loadFunction;
OnLocalizeNotification Localization::onLocalize;

// The stored language setting is kept, and the next load reads it again.
void Localization::Reset() {
    Translations() = {};
    loadFunction = nullptr;
    onLocalize = nullptr;
    localizationHasBeenSet = false;
}

// Looking up.

std::optional<std::string> Localization::Get(const std::string& key) {
    if (key.empty()) {
        return std::nullopt;
    }
    TranslationState& state = Translations();
    if (knownLanguages().empty()) {
        runtime::Log::Error("No localization data present");
        return std::nullopt;
    }
    const std::string& selected = language();
    if (state.mLanguageIndex < 0) {
        state.mLanguageIndex = state.ColumnOf(selected);
    }
    if (state.mLanguageIndex < 0) {
        // selected refers to mLanguage itself, so the warning has to come before mLanguage
        // changes. The fallback to the first language is neither stored nor announced here.
        runtime::Log::Warning("Language not found: " + selected);
        state.mLanguageIndex = 0;
        state.mLanguage = state.mLanguages.at(0);
    }
    const auto column = static_cast<std::size_t>(state.mLanguageIndex);

    // For the key Ok in the touch scheme, all three stores are asked for "Ok Mobile" before any is
    // asked for "Ok".
    if (const UIEnum::eControlScheme scheme = UICamera::currentScheme(); scheme != UIEnum::eControlScheme::eMouse) {
        const std::string variant = key + (scheme == UIEnum::eControlScheme::eTouch ? " Mobile" : " Controller");
        if (const std::string* text = FindIn(state.mReplacement, variant)) {
            return *text;
        }
        if (const auto* texts = FindIn(state.mDictionary, variant); texts != nullptr && column < texts->size()) {
            return (*texts)[column];
        }
        if (const std::string* text = FindIn(state.mOldDictionary, variant)) {
            return *text;
        }
    }
    if (const std::string* text = FindIn(state.mReplacement, key)) {
        return *text;
    }
    if (const auto* texts = FindIn(state.mDictionary, key); texts != nullptr && !texts->empty()) {
        // An empty cell counts as untranslated: with Yes in the first column and nothing in the
        // French one, French shows Yes.
        const bool isTranslated = column < texts->size() && !(*texts)[column].value_or("").empty();
        return (*texts)[isTranslated ? column : 0];
    }
    const std::string* text = FindIn(state.mOldDictionary, key);
    return text != nullptr ? *text : key;
}

// Looks for the plain key and its " Mobile" form in the table and the pairs, whatever the control
// scheme. Overrides do not count.
bool Localization::Exists(const std::string& key) {
    if (!localizationHasBeenSet) {
        Setlanguage(StoredLanguage());
    }
    const auto isKnown = [](const std::string& name) {
        return Translations().mDictionary.contains(name) || Translations().mOldDictionary.contains(name);
    };
    return isKnown(key + " Mobile") || isKnown(key);
}

// Languages.

const std::string& Localization::language() {
    if (Translations().mLanguage.empty()) {
        // mLanguage is assigned before the load, so a callback that asks for the language
        // meanwhile gets this name and starts no second load.
        LoadAndSelect(Translations().mLanguage = StoredLanguage());
    }
    return Translations().mLanguage;
}

void Localization::Setlanguage(std::string value) {
    if (value != Translations().mLanguage) {
        LoadAndSelect(Translations().mLanguage = std::move(value));
    }
}

const std::vector<std::string>& Localization::knownLanguages() {
    LoadIfUnset();
    return Translations().mLanguages;
}

bool Localization::HasLanguage(const std::string& name) {
    return Translations().ColumnOf(name) >= 0;
}

bool Localization::SelectLanguage(std::string name) {
    TranslationState& state = Translations();
    state.mLanguageIndex = state.mDictionary.empty() ? -1 : state.ColumnOf(name);
    if (state.mLanguageIndex < 0) {
        return false;
    }
    // The table serves the language from here on, so the single-language pairs go.
    state.mOldDictionary.clear();
    state.mLanguage = std::move(name);
    StoreAndAnnounceLanguage();
    return true;
}

// Tries the table first, loading it or the pairs if it is empty. Pairs alone make SelectLanguage
// fail, since it needs a table; the check of mOldDictionary then turns that into success.
bool Localization::LoadAndSelect(std::string name) {
    TranslationState& state = Translations();
    if (!name.empty()) {
        if (state.mDictionary.empty() && !LoadDictionary(name)) {
            return false;
        }
        if (SelectLanguage(name)) {
            return true;
        }
    }
    if (!state.mOldDictionary.empty()) {
        return true;
    }
    // Reached for an empty name or one without a column when there are no pairs. The empty table
    // makes the next named call go through LoadDictionary again.
    state.mDictionary.clear();
    if (name.empty()) {
        runtime::Settings::Delete(kLanguageSetting);
    }
    return false;
}

// Loading.

bool Localization::LoadDictionary(std::string name) {
    if (!localizationHasBeenSet) {
        std::optional<Bytes> table = Fetch("Localization");
        // Set before the load, since LoadCSVByBytes then keeps a language already in mLanguage
        // instead of taking the stored one.
        localizationHasBeenSet = true;
        if (table && LoadCSVByBytes(std::move(*table))) {
            return true;
        }
    }
    if (name.empty()) {
        name = Translations().mLanguage;
    }
    std::optional<Bytes> pairs = name.empty() ? std::nullopt : Fetch(name);
    if (pairs) {
        SetLanguaBytes(std::move(name), std::move(*pairs));
    }
    // Moving the bytes out leaves the optional engaged, so this still tells whether the fetch
    // succeeded.
    return pairs.has_value();
}

bool Localization::LoadCSVByBytes(Bytes bytes, bool merge) {
    ByteReader reader(std::move(bytes));
    ByteReader::Row header = reader.ReadCSV().value_or(ByteReader::Row{});
    if (header.size() < 2) {
        return false;
    }
    header.erase(header.begin());
    TranslationState& state = Translations();
    // Has to be read before the flag is set below.
    const bool wasSet = localizationHasBeenSet && !state.mLanguage.empty();
    const bool replaces = !wasSet || !(merge || state.mMerging) || state.mLanguages.empty();
    localizationHasBeenSet = true;
    if (replaces) {
        state.mDictionary.clear();
        state.mLanguages = header;
        if (!wasSet) {
            state.mLanguage = runtime::Settings::Text(kLanguageSetting, header.front());
        }
        if (const int column = state.ColumnOf(state.mLanguage); column >= 0) {
            state.mLanguageIndex = column;
        }
    }
    std::vector<std::size_t> columns;
    // Maps each language field to a column. A replacing load counts from 0; merging French and
    // German into English and French gives 1 and 2.
    for (const std::string& name : header) {
        columns.push_back(replaces ? columns.size() : state.AddLanguage(name));
    }

    for (auto row = reader.ReadCSV(); row && !row->empty(); row = reader.ReadCSV()) {
        const std::string& key = row->front();
        if (row->size() < 2 || key.empty()) {
            continue;
        }
        // In a replacing load the last row of a key wins as a whole. When merging, cells that the
        // new row does not cover keep their text.
        if (replaces && state.mDictionary.erase(key) != 0) {
            runtime::Log::Warning("Localization key " + key + " isalready present");
        }
        auto& texts = state.TextsOf(key);
        // Field 0 is the key, so language i is in field i + 1. A short row leaves the remaining
        // cells alone, and surplus fields are ignored.
        for (std::size_t i = 0; i < columns.size() && i + 1 < row->size(); ++i) {
            texts[columns[i]] = std::move((*row)[i + 1]);
        }
    }

    if (const OnLocalizeNotification callback = onLocalize; callback && !state.mMerging) {
        const runtime::ScopedAssign merging(state.mMerging, true);
        // Without this, a language change inside the callback would call it again through
        // StoreAndAnnounceLanguage. The local copy is what still runs.
        const runtime::ScopedAssign detached(onLocalize, nullptr);
        callback();
    }
    return true;
}

bool Localization::LoadCSVByAsset(const runtime::BytesAsset& asset, bool merge) {
    return LoadCSVByBytes(asset.bytes, merge);
}

void Localization::Load(const runtime::BytesAsset& asset) {
    SetLanguaBytes(asset.Name(), asset.bytes);
}

void Localization::SetLanguaBytes(std::string name, Bytes bytes) {
    Set(std::move(name), ByteReader(std::move(bytes)).ReadDictionary());
}

void Localization::Set(std::string name, ByteReader::Dictionary pairs) {
    TranslationState& state = Translations();
    state.mLanguages = {name};
    state.mLanguage = std::move(name);
    state.mLanguageIndex = -1;
    state.mOldDictionary = std::move(pairs);
    // Listeners may look up texts at once, so the flag must be set before the announcement, or
    // their lookups would start another load.
    localizationHasBeenSet = true;
    StoreAndAnnounceLanguage();
}

Localization::Table& Localization::dictionary() {
    LoadIfUnset();
    return Translations().mDictionary;
}

void Localization::Setdictionary(std::optional<Table> value) {
    // None clears the flag, so the next use loads again.
    localizationHasBeenSet = value.has_value();
    Translations().mDictionary = std::move(value).value_or(Table{});
}

// Single texts.

void Localization::ReplaceKey(const std::string& key, const std::string& value) {
    if (value.empty()) {
        Translations().mReplacement.erase(key);
    } else {
        Translations().mReplacement[key] = value;
    }
}

void Localization::ClearReplacements() {
    Translations().mReplacement.clear();
}

// Get asks these pairs last, so a table row with the same key wins, and selecting a table column
// discards them.
void Localization::SetKeyValue(const std::string& key, const std::string& value) {
    Translations().mOldDictionary[key] = value;
}

void Localization::SetLanguageKeyVale(const std::string& languageName, const std::string& key,
                                      const std::string& text) {
    LoadIfUnset();
    TranslationState& state = Translations();
    const std::size_t column = state.AddLanguage(languageName);
    // Tested first, because TextsOf inserts the key.
    const bool isNewKey = !state.mDictionary.contains(key);
    auto& texts = state.TextsOf(key);
    texts[column] = text;
    // With English as the first language, a new key set to Salut in French shows Salut in English
    // too until English gets its own text.
    if (isNewKey) {
        texts.front() = text;  // The other languages fall back to the first one.
    }
}

}  // namespace LightQz
