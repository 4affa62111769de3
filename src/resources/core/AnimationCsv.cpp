/*
 * Fills and serves process-wide lookups over the animation rows, by name and by id. A load puts
 * the rows into the name map, and a load that finds the id array empty also copies them there. The
 * static getters read these lookups without a table object. A later load renews the names and the
 * count but leaves the array as it is until `Reset`.
 */
#include "resources/core/AnimationCsv.h"

#include <optional>
#include <unordered_map>
#include <vector>

#include "data/csv/CsvCells.h"
#include "kernel/core/LDebug.h"
#include "runtime/core/OrderedMap.h"

namespace LightQz {
namespace {

struct AnimationLookups {
    runtime::OrderedMap<std::string, std::shared_ptr<const ANIMATIONDATA>> byName;
    std::vector<ANIMATIONDATA> byId;  // Empty until the first load.
    int32_t count = 1;
    int32_t standIndex = 1;
    std::unordered_map<int32_t, float> startTimes, minTimes;
};

AnimationLookups& Animations() {
    static AnimationLookups lookups;
    return lookups;
}

// The one list of columns for both directions: the mode of `cell` decides whether the fields are
// filled or written. Changing the order here changes the layout for loading and saving alike.
void AnimationColumns(CsvCells& cell, ANIMATIONDATA& row) {
    cell(row.uAnimID);
    cell(row.strName);
    cell(row.bLoop);
}

}  // namespace

// The id array stays, so `GetAnimNameByIndex` still answers between a clear and the next load.
void AnimationCsv::ClearCsv() {
    CsvWrapper::ClearCsv();
    Animations().byName.Clear();
}

void AnimationCsv::Reset() {
    Animations() = {};
}

// Does not empty the name map itself, so names from an earlier load stay unless `ClearCsv` ran
// first.
void AnimationCsv::_Load() {
    AnimationLookups& all = Animations();
    all.count = 1;
    std::optional<int64_t> expectedId;
    CsvCells cells(*m_csv, CsvCells::Read);
    while (cells.NextRow()) {
        ANIMATIONDATA row;
        AnimationColumns(cells, row);
        if (row.strName.empty()) {
            continue;
        }
        // A gap is only reported; the row is kept. With the ids 1, 2, 4 the error names 4, and 5
        // is expected next. The first row has nothing to be compared with.
        if (expectedId && row.uAnimID != *expectedId) {
            LDebug::Error("animation CSV , ID不连续，ID:", std::to_string(row.uAnimID));
        }
        // Widened before the addition, so that the largest 32-bit id does not overflow.
        expectedId = int64_t{row.uAnimID} + 1;
        all.byName.Set(row.strName, std::make_shared<const ANIMATIONDATA>(row));
        ++all.count;
        if (row.strName == "stand") {
            all.standIndex = row.uAnimID;
        }
    }
    InitAllAnimation();
}

/// A row whose id lies outside the count can be found by its name only.
void AnimationCsv::InitAllAnimation() {
    AnimationLookups& all = Animations();
    if (!all.byId.empty()) {
        return;
    }
    // Three rows with the ids 1, 2 and 5 give a count of 4 and the slots 0 to 3. Id 5 gets no
    // slot, and slot 3 keeps an empty name.
    all.byId.resize(static_cast<std::size_t>(all.count));
    all.byId.front().strName = "error";
    for (const auto& [name, row] : all.byName) {
        if (row->uAnimID > 0 && row->uAnimID < all.count) {
            all.byId[row->uAnimID] = *row;
        }
    }
}

void AnimationCsv::_Save(bool bClearOldData) {
    CsvWrapper::_Save(bClearOldData);
    if (m_csv == nullptr) {
        return;
    }
    CsvCells cells(*m_csv, CsvCells::Write);
    for (const auto& [name, stored] : Animations().byName) {
        // The column function takes a mutable row because it also reads, so the shared const row
        // is copied.
        ANIMATIONDATA row = *stored;
        cells.NextRow();
        AnimationColumns(cells, row);
    }
}

int32_t AnimationCsv::GetAnimationCount() {
    return Animations().count;
}

int32_t AnimationCsv::MaxAnimationNums() {
    return static_cast<int32_t>(Animations().byId.size());
}

std::shared_ptr<const ANIMATIONDATA> AnimationCsv::GetAniCSV(const std::string& name) {
    const auto* row = Animations().byName.Find(name);
    return row != nullptr ? *row : nullptr;
}

int32_t AnimationCsv::GetAnimIndex(const std::string& name) {
    const auto* row = Animations().byName.Find(name);
    return row != nullptr ? (*row)->uAnimID : 0;
}

int32_t AnimationCsv::GetStandAnimIndex() {
    return Animations().standIndex;
}

const std::string& AnimationCsv::GetAnimNameByIndex(int32_t uIdx) {
    if (uIdx > 0 && uIdx < MaxAnimationNums()) {
        return Animations().byId[uIdx].strName;
    }
    LDebug::Warning("anim out of rance!", uIdx, {}, 2);
    // Static, because the function returns a reference.
    static const std::string kStand = "stand";
    return kStand;
}

// False for an id outside the table, and for 0, whose slot keeps the default flag.
bool AnimationCsv::IsLoop(int32_t idx) {
    // A reload can raise the count above the size of the array.
    return idx >= 0 && idx < GetAnimationCount() && idx < MaxAnimationNums() && Animations().byId[idx].bLoop;
}

float AnimationCsv::GetAnimationStartTime(int32_t id) {
    const auto found = Animations().startTimes.find(id);
    return found != Animations().startTimes.end() ? found->second : 0;
}

void AnimationCsv::SetAnimationStartTime(int32_t id, float value) {
    Animations().startTimes[id] = value;
}

void AnimationCsv::SetMinAnimationTime(int32_t id, float fTime) {
    Animations().minTimes[id] = fTime;
}

}  // namespace LightQz
