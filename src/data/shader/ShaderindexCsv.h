#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "data/csv/CsvTable.h"
#include "data/shader/ShaderIds.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// One row of the shader table.
struct SHADERIND {
    std::string sMatname;    // the shader's name in the runtime
    int32_t uMatid = 0;      // the key, see ShaderIds
    int32_t strTransId = 0;  // the id of its transparent variant; 0 if it has none
    std::string strPath;     // path in the shader bundle; empty if the shader is not in it
};

/// The table "shaderindex", which lists all shaders that the engine uses. `ShaderManager` loads them.
class ShaderindexCsv : public CsvTable<&SHADERIND::uMatid>, public ShaderIds {
public:
    /// Registers the table with the table service. It is installed as `SingletonManager::OnCreateCSV`.
    static void RegisterCSV();

    void ClearCsv() override;

    /// A duplicate id is logged, and the new row replaces the old one.
    virtual void AddShaderCSV(Row map);
    /// Removes the row from the name index only; it can still be found by id.
    virtual void RemoveShaderCSV(const std::string& uID);
    // These return null if the table has no such row.
    virtual Row GetShaderCSVByString(const std::string& sName) const;
    virtual Row GetShaderCSV(int32_t uID) const { return Find(uID); }
    virtual bool HasShaderName(const std::string& sName) const { return m_mapStringCSV.Contains(sName); }
    const std::vector<Row>& GetAllCSV() const { return Rows(); }
    /// Returns the ids in load order. An id that was loaded twice appears twice.
    const std::vector<int32_t>& GetShaderIDs() const { return m_vShaderIDs; }
    /// For an unknown id, logs it and returns "".
    virtual std::string ShaderIDtoName(int32_t uID) const;

    // For tools that offer shaders in a menu.
    /// Returns the id ranges as "name^first^last", joined by ";".
    virtual std::string GetAllGroup() const;
    /// "id^name;" for each shader that is not hidden, the name without its path.
    virtual std::string GetAllShader() const;
    /// Empty for ids outside the bands that have a submenu.
    virtual std::string GetGroupString(int32_t uID) const;

    static constexpr int32_t DYNAMIC_SHADER_BEGIN = 100;
    static constexpr std::string_view s_HideSign = "hidden/", s_RootSign = "/";
    static constexpr int32_t idx_Matname = 0, idx_Matid = 1, idx_Transname = 2, idx_Path = 3;

protected:
    void Columns(CsvCells& cell, SHADERIND& shader) override;
    void OnAdd(const Row& row) override;

private:
    runtime::OrderedMap<std::string, Row> m_mapStringCSV;
    std::vector<int32_t> m_vShaderIDs;
};

}  // namespace LightQz
