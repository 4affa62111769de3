/*
 * Reads and writes the table that gives each model one resource id per animation. Its columns are
 * not fixed: ReCreateCSVTitle builds them from the animation table, and Columns relies on the same
 * layout, with animation k in column k + 2.
 */
#include "objects/tables/ObjectAnimationResidCsv.h"

#include "data/csv/CsvWrapperManager.h"
#include "kernel/config/GlobalConfig.h"
#include "resources/core/AnimationCsv.h"

namespace LightQz {

// Id 5 without a description and with the list {0, 77} gives "0_5;1_autocreate;2_0;3_77".
std::string OBJECTANIMTION::ToString() const {
    std::string text = "0_" + std::to_string(uID) + ";1_" + (strDesc.empty() ? "autocreate" : strDesc) + ";";
    for (std::size_t k = 0; k < listID.size(); ++k) {
        text += (k > 0 ? ";" : "") + std::to_string(k + 2) + "_" + std::to_string(listID[k]);
    }
    return text;
}

void ObjectAnimationResidCsv::ReCreateCSVTitle() {
    CsvEx::Names names = {"id", "desc", "error"};
    CsvEx::Types types = {eCsvValueType::eTypeInt, eCsvValueType::eTypeString, eCsvValueType::eTypeString};
    // Counting starts at 1 because column 2, where animation 0 would fall, holds the error note.
    for (int32_t animation = 1; animation < AnimationCsv::GetAnimationCount(); ++animation) {
        names.push_back(AnimationCsv::GetAnimNameByIndex(animation));
        types.push_back(eCsvValueType::eTypeInt);
    }
    SetTitle(names, names, std::move(types));
}

void ObjectAnimationResidCsv::Columns(CsvCells& cell, OBJECTANIMTION& model) {
    cell(model.uID);
    cell(model.strDesc);
    // The note is not stored in the row, but its cell must still be visited to keep the following
    // ones aligned.
    std::string errorNote = "0";
    cell(errorNote);

    // Column k + 2 holds animation k.
    const std::size_t columns = m_csv->ColumnTypes().size();
    if (cell.Reading()) {
        model.listID.assign(columns, 0);
    }
    // With 6 columns, animations 1 to 3 come from columns 3 to 5 and the other entries stay 0.
    // When writing, a shorter list ends the loop early.
    for (std::size_t k = 1; k + 2 < columns && k < model.listID.size(); ++k) {
        cell(model.listID[k]);
    }
}

ObjectAnimationResidCsv::Row ObjectAnimationResidCsv::FindModel(int32_t uID) {
    const auto table = CsvWrapperManager::Inst->GetCsv<ObjectAnimationResidCsv>(eAllCSV::eObjectAnimationResID);
    return table != nullptr ? table->Find(uID) : nullptr;
}

std::vector<int32_t> ObjectAnimationResidCsv::FindMainAnimations(int32_t uID) {
    const Row model = GlobalConfig::UseDevelop() ? nullptr : FindModel(uID);
    std::vector<int32_t> ids;
    for (const int32_t animation : OBJECTANIMTION::kMainAnimations) {
        // Animations without a resource are skipped, so a position in the result does not tell
        // which animation it is.
        if (model != nullptr && model->ResIDOf(animation) > 0) {
            ids.push_back(model->ResIDOf(animation));
        }
    }
    return ids;
}

}  // namespace LightQz
