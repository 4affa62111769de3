#include "kernel/core/LeakTracker.h"

#include "kernel/core/EngineErrors.h"

namespace LightQz {

std::unique_ptr<LeakTracker> LeakTracker::NewEmpty() const {
    throw AbstractMethodError();
}

void LeakTracker::CloneTo(LeakTracker* other, bool /*bShallowCopy*/) const {
    if (other != nullptr) {
        other->m_bClone = true;
        other->m_name = m_name;
    }
}

std::unique_ptr<LeakTracker> LeakTracker::Clone(bool bShallowCopy) const {
    std::unique_ptr<LeakTracker> copy = NewEmpty();
    CloneTo(copy.get(), bShallowCopy);
    return copy;
}

std::string LeakTracker::PrintDebugInfo() {
    std::string text = "All alive tracker : \n";
    for (const auto& [type, nums] : s_mapObjectNums) {
        text += type + "TotalNums--" + std::to_string(nums[0]) + "\tAliveNums--" + std::to_string(nums[1]) + "\n";
    }
    return text;
}

}  // namespace LightQz
