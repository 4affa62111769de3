#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "data/csv/CsvWrapper.h"

namespace LightQz {

/// The resources that one template or model needs: a list of ids for each kind of dependency and, in development
/// mode, lists of their names.
struct RESOURCERELATIONSHIP {
    /// The kinds of dependencies, in the order in which they are loaded.
    enum Column : int32_t { Mesh, Bone, Tex, Material, Sound, CombineData, Atlas, Templates, Shader, s_colCount };
    static constexpr std::array<std::string_view, s_colCount> s_col = {
        "MeshRes",        "BoneRes",      "TexRes",           "MaterialRes", "SoundRes",
        "CombineDataRes", "AtlasDataRes", "TemplatesDataRes", "ShaderRes"};

    /// The column with this name, or -1.
    static int32_t CheckID(std::string_view name);
    /// The key of a column's list of names, such as "MeshResName".
    static std::string NameKey(Column column) { return std::string(s_col[column]) + "Name"; }

    // The lists as table cells: ids are joined by "_" and names by ";". The setters append.
    void SetIdColData(int32_t colID, std::string_view colData);
    std::string GetIdColData(int32_t colID) const;
    void SetNameColData(const std::string& colName, std::string_view colData);
    std::string GetNameColData(const std::string& colName) const;
    /// Keeps only the first occurrence of each value in every list.
    void Dedup();

    int32_t m_perfResId = 0;  // The resource that needs the others.
    std::array<std::vector<int32_t>, s_colCount> ResRelations;
    std::map<std::string, std::vector<std::string>> ResNameRelations;
};

/// The table "resourcereleaseship", from which `DependResources` takes the ids that a resource needs.
class ResourceRelationshipCsv : public CsvWrapper {
public:
    ResourceRelationshipCsv() { m_bOnlyLoadCsv = false; }

    void ClearCsv() override;

    /// Null for a resource without a row.
    std::shared_ptr<RESOURCERELATIONSHIP> GetRelationship(int32_t uID) const;
    /// The ids of all columns in one list. Warns if there are none.
    std::vector<int32_t> GetNeedResource(int32_t uResID) const;
    /// Stores that list for a record. Tools call it after they have changed the record.
    void _CacheResIdRelease(const RESOURCERELATIONSHIP& record);

protected:
    void _Load() override;

private:
    std::unordered_map<int32_t, std::shared_ptr<RESOURCERELATIONSHIP>> m_mapResRelationship;
    std::unordered_map<int32_t, std::vector<int32_t>> m_mapResDependResID;
};

}  // namespace LightQz
