#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "ui/language/ImageText.h"

namespace LightQz {

class Resource;
class RuvoStream;

namespace Language {

/// The translations of the current language. The language load step fills them; labels and localised images look their
/// texts up. A key without a translation is its own text.
class Localization {
public:
    /// The feature name of the language configuration.
    static constexpr std::string_view s_resname = "custom_1";

    static Localization& Inst();

    /// Replaces all tables and the label styles with those in the resource's stream. Damaged data throws; what was read
    /// before it stays.
    void LoadFormResource(Resource& resource);
    void Load(RuvoStream& stream);
    void Clear();

    std::string Get(const std::string& key) const { return Translate(_dicTranslater, key); }
    /// Returns the translated lines of an image. `entries` receives their keys and styles, or null for an unknown
    /// image; it is valid until the next load.
    std::vector<std::string> GetImageText(const std::string& key, const std::vector<ImageText>*& entries) const;

private:
    using Table = std::unordered_map<std::string, std::string>;

    static void ReadTable(RuvoStream& stream, Table& table);
    static std::string Translate(const Table& table, const std::string& key);

    Table _dicImgTranslater, _dicTranslater;
    std::unordered_map<std::string, std::vector<ImageText>> _dicImageText;
};

}  // namespace Language
}  // namespace LightQz
