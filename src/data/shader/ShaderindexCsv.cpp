/*
 * Holds the rows of the shader table and answers lookups by id, by name and in load order. The
 * base class keeps the rows by id; OnAdd adds each one to a name index and an id list, and
 * ClearCsv empties all three together. The remaining methods build strings from the rows and the
 * id bands of ShaderIds.
 */
#include "data/shader/ShaderindexCsv.h"

#include "data/csv/CsvWrapperManager.h"
#include "runtime/core/Log.h"

namespace LightQz {

void ShaderindexCsv::RegisterCSV() {
    CsvWrapperManager::Inst->AddCSVCreate<ShaderindexCsv>(eAllCSV::eShaderIndex);
}

void ShaderindexCsv::Columns(CsvCells& cell, SHADERIND& shader) {
    cell(shader.sMatname, "matname", "名字");
    cell(shader.uMatid, "matid", "id");
    cell(shader.strTransId, "transid", "transparent");
    cell(shader.strPath, "path", "path");
}

void ShaderindexCsv::OnAdd(const Row& row) {
    // A repeated name points to the latest row, while the id list below grows with every call.
    // ShaderManager relies on that list being append-only to find new rows.
    m_mapStringCSV[row->sMatname] = row;
    m_vShaderIDs.push_back(row->uMatid);
}

void ShaderindexCsv::ClearCsv() {
    CsvTable::ClearCsv();
    // The base class does not know these two containers. Left filled, they would still lead to
    // rows of the old table.
    m_mapStringCSV.Clear();
    m_vShaderIDs.clear();
}

void ShaderindexCsv::AddShaderCSV(Row map) {
    if (Contains(map->uMatid)) {
        // Only reports the duplicate; the row is added all the same.
        runtime::Log::Error("重复的id" + std::to_string(map->uMatid));
    }
    Add(std::move(map));
}

void ShaderindexCsv::RemoveShaderCSV(const std::string& uID) {
    m_mapStringCSV.Remove(uID);
}

ShaderindexCsv::Row ShaderindexCsv::GetShaderCSVByString(const std::string& sName) const {
    const Row* row = m_mapStringCSV.Find(sName);
    // Find gives a pointer to the stored row, so a miss has to be turned into an empty Row before
    // dereferencing.
    return row != nullptr ? *row : nullptr;
}

std::string ShaderindexCsv::ShaderIDtoName(int32_t uID) const {
    // Zero and negative ids skip the lookup and are reported like unknown ones.
    const Row row = uID > 0 ? Find(uID) : nullptr;
    if (row == nullptr) {
        runtime::Log::Error("无法通过ID查找到shader , ID: " + std::to_string(uID));
        return "";
    }
    return row->sMatname;
}

std::string ShaderindexCsv::GetAllGroup() const {
    static constexpr struct {
        const char* name;
        int32_t first, last;
    } kGroups[] = {
        {"Transparent", SHADER_TRANSPARENT_BEGIN, SHADER_TRANSPARENT_END},
        {"hidden_Transparent/Cutout1", SHADER_TRANSPARENT_CUTOUT_BEGIN, SHADER_TRANSPARENT_CUTOUT_END},
        {"hidden_ImageEffect", SHADER_IMAGE_EFFECT_BEGIN, SHADER_IMAGE_EFFECT_END},
        {"VertexColored", SHADER_VERTEX_COLORED_BEGIN, SHADER_VERTEX_COLORED_END},
        {"LightFlow", SHADER_LIGHT_FLOW_BEGIN, SHADER_LIGHT_FLOW_END},
        {"Handle", SHADER_HANDLE_BEGIN, SHADER_HANDLE_END},
        {"Particle", SHADER_PARTICLE_BEGIN, SHADER_PARTICLE_END},
        {"NonTransparent", SHADER_NONTRANSPARENT_BEGIN, SHADER_NONTRANSPARENT_END},
    };
    std::string text;
    for (const auto& group : kGroups) {
        // The separator goes before every group but the first, so the text does not end in ";".
        text += text.empty() ? "" : ";";
        text += std::string(group.name) + "^" + std::to_string(group.first) + "^" + std::to_string(group.last);
    }
    return text;
}

std::string ShaderindexCsv::GetAllShader() const {
    std::string text;
    for (const auto& [name, row] : m_mapStringCSV) {
        if (!name.starts_with(s_HideSign)) {
            // Id 12 with the name "a/b/c" gives "12^c;". Without a "/", rfind returns npos, and
            // adding 1 wraps to 0, which keeps the whole name.
            text += std::to_string(row->uMatid) + "^" + name.substr(name.rfind(s_RootSign) + 1) + ";";
        }
    }
    return text;
}

std::string ShaderindexCsv::GetGroupString(int32_t uID) const {
    // Both ends are exclusive, so an id equal to a band's BEGIN or END value is outside it.
    const auto within = [uID](int32_t begin, int32_t end) { return uID > begin && uID < end; };
    return within(SHADER_TRANSPARENT_BEGIN, SHADER_TRANSPARENT_END)                 ? "Transparent"
           : within(SHADER_TRANSPARENT_CUTOUT_BEGIN, SHADER_TRANSPARENT_CUTOUT_END) ? "Cutout1"
           : within(SHADER_IMAGE_EFFECT_BEGIN, SHADER_IMAGE_EFFECT_END)             ? "ImageEffect"
                                                                                    : "";
}

}  // namespace LightQz
