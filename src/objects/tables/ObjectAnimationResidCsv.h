#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "data/csv/CsvTable.h"

namespace LightQz {

/// The animation resources of one model.
struct OBJECTANIMTION {
    static constexpr int32_t IDX_OBJECT_ANIMATION_STAND = 1, IDX_OBJECT_ANIMATION_RUN = 7,
                             IDX_OBJECT_ANIMATION_FLYIDLE = 12, IDX_OBJECT_ANIMATION_FLYRUN = 13,
                             IDX_OBJECT_ANIMATION_EMPTYHANDRUN = 44;
    /// The animations that are preloaded and released together with a model.
    static constexpr std::array kMainAnimations = {IDX_OBJECT_ANIMATION_STAND, IDX_OBJECT_ANIMATION_RUN,
                                                   IDX_OBJECT_ANIMATION_FLYIDLE, IDX_OBJECT_ANIMATION_FLYRUN,
                                                   IDX_OBJECT_ANIMATION_EMPTYHANDRUN};

    int32_t uID = 0;  // the model's resource id
    std::string strDesc;
    std::vector<int32_t> listID;  // resource ids by animation index; 0 means none

    /// The resource id of an animation, or 0 for an index outside the list.
    int32_t ResIDOf(int32_t animation) const {
        return static_cast<uint32_t>(animation) < listID.size() ? listID[animation] : 0;
    }
    /// Lists the cells as "column_value", separated by ";".
    std::string ToString() const;
};

/// The table "objectanimationresid", which has one column for each animation of the animation table. Animation objects
/// look up in it which resource holds a clip.
class ObjectAnimationResidCsv : public CsvTable<&OBJECTANIMTION::uID> {
public:
    /// Null for an unknown model.
    Row GetObjectAnimResIDCSV(int32_t uID) const { return Find(uID); }
    /// Looks the model up in the table service's table. Null also if there is no such table.
    static Row FindModel(int32_t uID);
    /// The resource ids of the model's main animations. Development mode has none.
    static std::vector<int32_t> FindMainAnimations(int32_t uID);
    void AddObjectAnimResIDCSV(Row obj) { Add(std::move(obj)); }

    /// Takes the animation columns from the animation table.
    void ReCreateCSVTitle() override;

protected:
    void Columns(CsvCells& cell, OBJECTANIMTION& model) override;
};

}  // namespace LightQz
