#pragma once

#include <vector>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Delegate.h"

namespace LightQz {

using Condition = runtime::Delegate<bool()>;
using SetCondition = runtime::Delegate<void(bool)>;

/// A group of conditions that calls a callback once when all of them hold. Its owner calls `Update` every frame.
class ConditionBase : public LeakTracker {
public:
    /// Also re-arms the group, as `SetOnAllTrue` and `ReCheck` do.
    void AddCondition(Condition condition);
    /// Removes the first equal condition.
    void RemoveCondition(const Condition& condition);
    void SetOnAllTrue(SetCondition onAllTrue);
    void ReCheck() { m_allTrue = false; }

    /// Evaluates the conditions in order, up to the first false one. If all hold, calls the callback and stops checking
    /// until the group is re-armed.
    void Update();
    /// Evaluates the conditions without calling the callback. A group that has already fired returns true.
    bool IsTrue() const { return m_allTrue || AllHold(); }

    void CloneTo(LeakTracker* other, bool bShallowCopy) const override;
    void Destroy() override;

private:
    bool AllHold() const;

    bool m_allTrue = false;
    std::vector<Condition> m_vCondition;
    SetCondition m_onAllTrue;
};

}  // namespace LightQz
