#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "data/csv/CsvTable.h"
#include "data/shader/ShaderIds.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {

/// A shader that the engine uses.
struct SHADERIND {
    std::string sMatname;    // as the runtime knows it
    int32_t uMatid = 0;      // the key, see ShaderIds
    int32_t strTransId = 0;  // the id of its transparent twin; 0 when it has none
    std::string strPath;     // in the shader bundle; empty for a shader that is not there
};

/// The list of all shaders that the engine uses, the table "shaderindex". ShaderManager makes them ready.
class ShaderindexCsv : public CsvTable<&SHADERIND::uMatid>, public ShaderIds {
public:
    /// Makes the table known to the table service. For SingletonManager::OnCreateCSV.
    static void RegisterCSV();

    void ClearCsv() override;

    /// Reports an id that is taken; the new row replaces the old one all the same.
    virtual void AddShaderCSV(Row map);
    /// By name, and only from the names: its id stays.
    virtual void RemoveShaderCSV(const std::string& uID);
    // Null for what the table does not have.
    virtual Row GetShaderCSVByString(const std::string& sName) const;
    virtual Row GetShaderCSV(int32_t uID) const { return Find(uID); }
    virtual bool HasShaderName(const std::string& sName) const { return m_mapStringCSV.Contains(sName); }
    const std::vector<Row>& GetAllCSV() const { return Rows(); }
    /// In the order of loading; an id that came twice stands there twice.
    const std::vector<int32_t>& GetShaderIDs() const { return m_vShaderIDs; }
    /// Reports an id that no row has, and answers "".
    virtual std::string ShaderIDtoName(int32_t uID) const;

    // For tools that offer shaders in a menu.
    /// The bands of ids: "name^first^last", joined by ";".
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
