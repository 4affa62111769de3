/*
 * Turns the parameter text of an effect into typed items and keeps them in table rows. Reading a
 * table row parses its text at once and sorts the items by kind, while the two setters for tools
 * change only the raw text. `PostEffect` parses that text again when it loads.
 */
#include "render/post/PostEffectCsv.h"

#include "kernel/core/LDebug.h"
#include "kernel/data/StringProxy.h"

namespace LightQz {

std::vector<PostEffectParameter> PostEffectParameter::Parse(std::string_view text) {
    using enum ePostEffectDataType;
    std::vector<PostEffectParameter> parameters;
    for (const std::string& item : StringProxy::Split(text, '&')) {
        // "float^Power^0.01" gives three fields: the kind, the name and one value. A float4 item
        // has four values and so needs six fields.
        const std::vector<std::string> fields = StringProxy::Split(item, '^');
        if (fields.size() < 2) {
            break;
        }
        // Values start at field 2, so `number(0)` reads the first one. It does not check the
        // index; the size tests below must come first.
        const auto number = [&fields](std::size_t index) { return StringProxy::String2Float(fields[2 + index]); };
        if (fields[0] == "float") {
            if (fields.size() >= 3) {
                parameters.push_back({eFloat, fields[1], number(0)});
            }
        } else if (fields[0] == "float4") {
            if (fields.size() >= 6) {
                parameters.push_back({eVector, fields[1], runtime::Vec4{number(0), number(1), number(2), number(3)}});
            }
        } else {
            parameters.push_back({fields[0] == "tex" ? eTexture : eOutRange, fields[1], {}});
        }
    }
    return parameters;
}

void PostEffectCsv::Columns(CsvCells& cell, POSTEFFECTSTRUCT& row) {
    cell(row.id, "Id", "编号");
    cell(row.name, "Name", "名字");
    cell(row.shaderList, "ShaderList", "着色器");
    cell(row.data, "Data", "参数");
    // The same column list also serves passes that do not read, and those must not fill the
    // derived members again.
    if (!cell.Reading()) {
        return;
    }
    row.key = row.id;
    for (const PostEffectParameter& parameter : PostEffectParameter::Parse(row.data)) {
        row.m_dicPropetyTypeSet[parameter.kind].Set(parameter.name, parameter.value);
        if (parameter.kind == ePostEffectDataType::eTexture) {
            row.needSetTexture.push_back(parameter.name);
        }
    }
}

const POSTEFFECTSTRUCT::Parameters* PostEffectCsv::GetPosteffectProperty(ePostEffectType type,
                                                                         ePostEffectDataType kind) const {
    const Row row = GetCsv(type);
    // `contains` guards `at`, which would throw for a missing kind. The result points into the
    // row, so it is valid only while the row exists.
    return row != nullptr && row->m_dicPropetyTypeSet.contains(kind) ? &row->m_dicPropetyTypeSet.at(kind) : nullptr;
}

void PostEffectCsv::SetCsvByString(ePostEffectType type, std::string_view data) {
    const std::vector<std::string> cells = StringProxy::Split(data, ';');
    if (cells.size() < 4) {
        LDebug::Error("缺少足够的post effect csv信息: ", data);
        return;
    }
    const auto row = std::make_shared<POSTEFFECTSTRUCT>();
    row->key = static_cast<int32_t>(type);
    row->id = StringProxy::String2Int(cells[0]);
    row->name = cells[1];
    row->shaderList = cells[2];
    row->data = cells[3];
    Add(row);
}

void PostEffectCsv::SetCsvParameters(ePostEffectType type, std::string data) {
    if (const Row row = GetCsv(type)) {
        // An effect that is already loaded keeps its values, because it reads this text only in
        // `LoadPostEffect`.
        row->data = std::move(data);
    }
}

}  // namespace LightQz
