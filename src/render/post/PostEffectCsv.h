#pragma once

#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "data/csv/CsvTable.h"
#include "render/post/PostEffectType.h"
#include "runtime/core/OrderedMap.h"
#include "runtime/math/Vectors.h"

namespace LightQz {

/// One item of a parameter text such as "float^Power^0.01&float4^UvDir^1^0^0^0&tex^distortionMap".
struct PostEffectParameter {
    /// Only floats and vectors have a value.
    using Value = std::variant<std::monostate, float, runtime::Vec4>;

    ePostEffectDataType kind = ePostEffectDataType::eOutRange;
    std::string name;
    Value value;

    /// Stops at the first item without a name, and skips items with too few values. Throws ParseError for a value that
    /// is not a number.
    static std::vector<PostEffectParameter> Parse(std::string_view text);
};

/// One row of the post-effect table.
struct POSTEFFECTSTRUCT {
    using Parameters = runtime::OrderedMap<std::string, PostEffectParameter::Value>;

    /// The effect type under which the row is found. Only `SetCsvByString` can make it differ from `id`.
    int32_t key = 0;
    int32_t id = 0;
    std::string name;
    /// It is only stored.
    std::string shaderList;
    /// The parameter text.
    std::string data;
    /// The names of the texture parameters, in the order of the text.
    std::vector<std::string> needSetTexture;
    std::map<ePostEffectDataType, Parameters> m_dicPropetyTypeSet;
};

/// The table "posteffect": the starting parameters of each effect type. A type without a row cannot be shown. The
/// post-effect service registers it, and element tracks look up which texture an effect needs.
class PostEffectCsv : public CsvTable<&POSTEFFECTSTRUCT::key> {
public:
    /// Returns null for a type without a row.
    Row GetCsv(ePostEffectType type) const { return Find(static_cast<int32_t>(type)); }
    /// The row's parameters of one kind, or null if it has none.
    const POSTEFFECTSTRUCT::Parameters* GetPosteffectProperty(ePostEffectType type, ePostEffectDataType kind) const;

    // For editing tools. Neither builds `needSetTexture` and `m_dicPropetyTypeSet`.
    /// Enters the row "id;name;shader list;parameter text".
    void SetCsvByString(ePostEffectType type, std::string_view data);
    /// Replaces the parameter text of an existing row.
    void SetCsvParameters(ePostEffectType type, std::string data);

protected:
    void Columns(CsvCells& cell, POSTEFFECTSTRUCT& row) override;
};

}  // namespace LightQz
