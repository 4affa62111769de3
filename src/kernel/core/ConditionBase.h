#pragma once

#include <vector>

#include "kernel/core/LeakTracker.h"
#include "runtime/core/Delegate.h"

namespace LightQz {

using Condition = runtime::Delegate<bool()>;
using SetCondition = runtime::Delegate<void(bool)>;

/// Waits until all of its conditions hold, then tells once. Its owner calls `Update` every frame.
class ConditionBase : public LeakTracker {
public:
    /// Arms the group again, as do `SetOnAllTrue` and `ReCheck`.
    void AddCondition(Condition condition);
    /// Removes the first equal one.
    void RemoveCondition(const Condition& condition);
    void SetOnAllTrue(SetCondition onAllTrue);
    void ReCheck() { m_allTrue = false; }

    /// Asks the conditions in order, up to the first that does not hold. When all do, calls the callback and rests.
    void Update();
    /// The same question without callback; a resting group answers true.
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
