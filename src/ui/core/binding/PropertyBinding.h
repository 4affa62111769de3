#pragma once

#include "ui/core/StreamDataBehaviour.h"
#include "ui/core/UIEnum.h"
#include "ui/core/binding/PropertyReference.h"

namespace LightQz {

/// Keeps a member of one component equal to a member of another. Templates use it to connect widgets without a script.
class PropertyBinding : public StreamDataBehaviour {
public:
    /// Copies the value now. If both ends of a two-way binding have changed, the source wins.
    void UpdateTarget();

    void Start() override;
    void FixedUpdate() override { UpdateOn(UIEnum::eUpdateCondition::eOnFixedUpdate); }
    void Update() override { UpdateOn(UIEnum::eUpdateCondition::eOnUpdate); }
    void LateUpdate() override { UpdateOn(UIEnum::eUpdateCondition::eOnLateUpdate); }
    static void Describe(runtime::TypeInfo<PropertyBinding>& type);

    PropertyReference source, target;
    /// A two-way binding needs two members of the same type.
    UIEnum::ePropertyBindingDirection direction = UIEnum::ePropertyBindingDirection::eSourceUpdatesTarget;
    UIEnum::eUpdateCondition update = UIEnum::eUpdateCondition::eOnUpdate;
    /// Only the authoring tool reads it.
    bool editMode = true;

private:
    void UpdateOn(UIEnum::eUpdateCondition moment);

    /// The value that a two-way binding copied last.
    runtime::Value mLastValue;
};

}  // namespace LightQz
