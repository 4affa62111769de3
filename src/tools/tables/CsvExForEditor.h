#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "data/csv/CsvEx.h"

namespace LightQz {

/// The authoring tools' model of a table. Unlike the engine's, it keeps every column and the line breaks of the title,
/// reads the fifth header row as the server's column names, and rejects cells that are not numbers where it needs one.
class CsvExForEditor final : public CsvEx {
public:
    std::unique_ptr<CsvEx> NewEmpty() const override { return std::make_unique<CsvExForEditor>(); }

    /// Columns of a type that the engine does not know keep the name that they were loaded with.
    std::string GetTypeName() const override;
    /// Empty outside the list. `ClearTitle` keeps these names, and the binary form has none.
    std::string GetServerNameByIndex(int32_t i) const;
    void SetTitle(Names chineseNames, Names englishNames, Types types, Names serverNames);

    // These throw ParseError for a cell that is not a number. The rows then keep their order.
    float GetFloatData(int32_t row, int32_t col) override;
    double GetDoubleData(int32_t row, int32_t col) override;
    void SortByIndex() override;

    bool CheckCSV() const override;

private:
    void ReadTitle(std::span<const std::string_view> lines) override;
    bool ReadColumns(const HeaderRows& headers, SkippedCells& skipped) override;
    RowLabels Labels() const override { return {"CLIENT", "END"}; }
    std::string FifthLine() override;
    void RequireNumber(int32_t row, int32_t col) const;

    Names m_strArrSName;
    std::map<std::size_t, std::string> m_otherTypes;  // by column
};

}  // namespace LightQz
