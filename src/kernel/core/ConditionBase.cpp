#include "kernel/core/ConditionBase.h"

#include <algorithm>

namespace LightQz {

void ConditionBase::AddCondition(Condition condition) {
    m_vCondition.push_back(std::move(condition));
    m_allTrue = false;
}

void ConditionBase::RemoveCondition(const Condition& condition) {
    const auto found = std::find(m_vCondition.begin(), m_vCondition.end(), condition);
    if (found != m_vCondition.end()) {
        m_vCondition.erase(found);
    }
}

void ConditionBase::SetOnAllTrue(SetCondition onAllTrue) {
    m_onAllTrue = std::move(onAllTrue);
    m_allTrue = false;
}

bool ConditionBase::AllHold() const {
    // Each condition is copied and found by its index, because it may change the group while it is called. A condition
    // whose target has been destroyed can never become true, so it is ignored.
    for (std::size_t i = 0; i < m_vCondition.size(); ++i) {
        const Condition condition = m_vCondition[i];
        if (!condition.TargetGone() && !condition()) {
            return false;
        }
    }
    return true;
}

void ConditionBase::Update() {
    if (m_allTrue) {
        return;
    }
    m_allTrue = AllHold();
    if (m_allTrue) {
        // The callback may destroy this group, so no member may be used after the call.
        if (const SetCondition onAllTrue = m_onAllTrue) {
            onAllTrue(true);
        }
    }
}

void ConditionBase::CloneTo(LeakTracker* other, bool bShallowCopy) const {
    LeakTracker::CloneTo(other, bShallowCopy);
    if (auto* copy = dynamic_cast<ConditionBase*>(other); copy != nullptr && copy != this) {
        copy->m_onAllTrue = m_onAllTrue;
        copy->m_vCondition = m_vCondition;
        copy->m_allTrue = false;
    }
}

void ConditionBase::Destroy() {
    m_allTrue = false;
    m_vCondition.clear();
    m_onAllTrue = nullptr;
    LeakTracker::Destroy();
}

}  // namespace LightQz
