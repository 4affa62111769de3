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
    return "All alive tracker : \n";
}

}  // namespace LightQz
