#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>

#include "data/csv/CsvWrapper.h"

namespace LightQz {

/// One row of the table of 2D scene elements.
struct SCENE2DINFOCSV {
    std::string resName;
    int32_t resId = 0;
};

/// The table "scene2dinfo", which the 2D world uses to convert between element names and resource ids. Where several
/// rows match, the first one counts.
class Scene2DCsv : public CsvWrapper {
public:
    using Row = std::shared_ptr<const SCENE2DINFOCSV>;

    /// Null if no row matches.
    Row FindInfoByName(const std::string& strName) const;
    Row FindInfoById(int32_t id) const;
    /// 0 for an unknown name.
    int32_t GetResIdByName(const std::string& strName) const;
    /// "nullres" for an unknown id.
    std::string GetResNameById(int32_t id) const;

    // The same two lookups in the table that the table service holds.
    static int32_t GetResourceIdByName(const std::string& strName);
    static std::string GetResourceNameById(int32_t id);

    void ClearCsv() override;

protected:
    void _Load() override;

private:
    std::unordered_map<std::string, Row> m_byName;
    std::unordered_map<int32_t, Row> m_byId;
};

}  // namespace LightQz
