/*
 * Resets and copies play requests for the object pool, and looks up resource names. The request is
 * split into base structs so that each operation can treat a group of fields as one: a reset
 * assigns defaults to the options and the play state, while a clone takes the options but leaves
 * the state behind.
 */
#include "elements/ElementCombineLocation.h"

#include <algorithm>

#include "data/csv/CsvWrapperManager.h"
#include "resources/tables/FeatureCsv.h"
#include "runtime/core/Required.h"

namespace LightQz {

bool ElementPlayOptions::NamesReplacement() const {
    const std::string* const names[] = {&_s2DFlyResName,      &_s3DFlyResName,    &_sSplineFlyResName,
                                        &_sSpecialFlyResName, &_sLinkResName,     &_sLightingBoltResName,
                                        &_sBindPosResName,    &_sBindBoneResName, &_sWeaponRotResName};
    return !std::ranges::all_of(names, [](const std::string* name) { return name->empty(); });
}

void ElementCombineLocation::Initialize() {
    static const ElementPlayOptions kDefaults;  // A copy is cheaper than a new record that is moved from.
    static_cast<ElementPlayOptions&>(*this) = kDefaults;
    // `clear` keeps the vectors' capacity, so a reused request need not allocate again.
    _uOthers.clear();
    _uOthersPos.clear();
    _uOthersPosYRotate.clear();
    _SetPostition.Clear();
    static_cast<ElementPlayState&>(*this) = {};
}

std::unique_ptr<LeakTracker> ElementCombineLocation::NewEmpty() const {
    return std::unique_ptr<LeakTracker>(Take<ElementCombineLocation>().release());
}

void ElementCombineLocation::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    PoolObject::CloneTo(other, bShallowCopy);
    auto* copy = dynamic_cast<ElementCombineLocation*>(other);
    // Cloning onto itself must stop here, as appending a vector's own range to itself is
    // undefined.
    if (copy == nullptr || copy == this) {
        return;
    }
    const auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
    // The play state is not copied, so a clone holds no share in the limit counts that the
    // original must give back.
    static_cast<ElementPlayOptions&>(*copy) = *this;
    copy->_FlightDir = _FlightDir;
    // Targets are added to what the copy already has: 1, 2 cloned onto 9 gives 9, 1, 2.
    append(copy->_uOthers, _uOthers);
    append(copy->_uOthersPos, _uOthersPos);
    append(copy->_uOthersPosYRotate, _uOthersPosYRotate);
}

int32_t ElementCombineUtil::GetResId(const std::string& resName) {
    const auto features = CsvWrapperManager::Inst->GetCsv<FeatureCsv>(eAllCSV::eFeatureInfo);
    return runtime::Required(features.get()).GetFeatureIdByName(resName);
}

}  // namespace LightQz
